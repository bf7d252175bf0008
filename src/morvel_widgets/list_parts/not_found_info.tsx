// Shown in place of a list that is loading or empty.
import type { ComponentChildren } from 'preact';
import { Spinner } from '~/ravel_app/controls/spinner/spinner';
import { Icon } from '~/ravel_app/icons/icon';
import { L10n } from '~/ravel_app/localization/l10n';
import { State } from '~/toolkit/state';
import css from './not_found_info.module.css';

/** The page must have the text "not_found", and can have "not_found_subtitle". */
export class NotFoundInfo extends L10n(State<{ loading: boolean }>) {
  build(): ComponentChildren {
    if (this.props.loading) {
      return (
        <div class={css.info}>
          <Spinner />
        </div>
      );
    }
    const subtitle = this.l10nOptional('not_found_subtitle');
    return (
      <div class={css.info} role="status">
        <Icon class={css.picture} name="no_message" size={130} />
        <p class={css.title}>{this.l10n('not_found')}</p>
        {subtitle && <p class={css.subtitle}>{subtitle}</p>}
      </div>
    );
  }
}
