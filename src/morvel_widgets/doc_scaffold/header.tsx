// What can stand above the blocks of a document: the document's state, or any element.
import type { ComponentChildren } from 'preact';
import { L10n } from '~/ravel_app/localization/l10n';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import css from './doc_scaffold.module.css';
import { HeaderTheme } from './doc_scaffold_themes';

type Props = {
  /** The bank's name for the document's state, a key of the texts "stateInfos". */
  stateCode?: string;
  /** Shown in place of the state. */
  children?: ComponentChildren;
};

export class Header extends L10n(State<Props>) {
  build(): ComponentChildren {
    const { stateCode, children } = this.props;
    const { label, type } = this.l10nTable(`stateInfos.${stateCode}`) ?? {};
    return (
      <div class={css.state} style={HeaderTheme.style(CascadeTheme.of(this, HeaderTheme))}>
        {children ?? <p style={{ color: petitionStateTypeToColor(type) }}>{String(label ?? '')}</p>}
      </div>
    );
  }
}

const colors = new Map<unknown, string>([
  ['wait', 'var(--app-secondary-text-color)'],
  ['error', 'var(--app-error-color)'],
  ['done', 'var(--app-success-color)'],
]);

/** For the "type" of a state in "stateInfos". */
export const petitionStateTypeToColor = (type: unknown): string => colors.get(type) ?? 'var(--app-text-color)';
