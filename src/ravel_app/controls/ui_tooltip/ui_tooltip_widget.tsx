// The icon beside a field that explains it: a tap opens the explanation in a sheet.
import type { ComponentChildren } from 'preact';
import { automationHook } from '~/ravel_app/controls/element/automation_hook';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { bottomSheet } from '~/ravel_app/controls/ui_popup/bottom_sheet';
import { Icon } from '~/ravel_app/icons/icon';
import { L10n } from '~/ravel_app/localization/l10n';
import { navigatorOf } from '~/toolkit/navigator';
import { State } from '~/toolkit/state';
import css from './ui_tooltip_widget.module.css';

type Props = {
  name?: string;
  title?: string;
  text: string;
  /** Stands in place of the usual icon. */
  children?: ComponentChildren;
};

export class UiTooltipWidget extends L10n(State<Props>) {
  build(): ComponentChildren {
    const { name, title, text, children = <Icon name="information" /> } = this.props;
    return (
      <button
        {...automationHook('ui_tooltip', name)}
        class={css.trigger}
        type="button"
        aria-label={title ?? text}
        aria-haspopup="dialog"
        onClick={this.open}
      >
        {children}
      </button>
    );
  }

  private readonly open = (): void => {
    const { title, text } = this.props;
    const sheet = bottomSheet(title ?? text, (close) => (
      <>
        {title && <h2 class={css.title}>{title}</h2>}
        <p class={css.text}>{text}</p>
        <UiButton onPressed={close}>{this.l10n('adaptiveHint.ok')}</UiButton>
      </>
    ));
    navigatorOf(this).push(sheet);
  };
}
