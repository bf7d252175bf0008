// Help icon beside a field. A tap opens a sheet with the explanation.
import type { ComponentChildren } from 'preact';
import { replaceable } from '~/ravel_app/app/replaceable';
import { automationAttributes } from '~/ravel_app/controls/element/automation_attributes';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { bottomSheet } from '~/ravel_app/controls/ui_popup/bottom_sheet';
import { Icon } from '~/ravel_app/icons/icon';
import { L10n } from '~/ravel_app/localization/l10n';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { navigatorOf } from '~/toolkit/navigator';
import { State } from '~/toolkit/state';
import { UiTooltipTheme } from './ui_tooltip_theme';
import css from './ui_tooltip_widget.module.css';

type Props = ThemeKey & {
  title?: string;
  text: string;
  /** Shown instead of the usual icon. */
  children?: ComponentChildren;
};

class DefaultTooltip extends L10n(State<Props>) {
  build(): ComponentChildren {
    const theme = CascadeTheme.of(this, UiTooltipTheme);
    const { name, title, text, children = <Icon name={theme.icon} /> } = this.props;
    return (
      <button
        {...automationAttributes('ui_tooltip', name)}
        class={css.trigger}
        style={{ padding: theme.iconPadding }}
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
    const theme = CascadeTheme.of(this, UiTooltipTheme);
    const look = { ...UiTooltipTheme.style(theme), ...(!theme.useSafeArea && { '--safe-bottom': '0px' }) };
    const build = (close: () => void) => (
      <>
        {title && <h2 class={css.title}>{title}</h2>}
        <p class={css.text}>{text}</p>
        <UiButton onPressed={close}>{this.l10n('adaptiveHint.ok')}</UiButton>
      </>
    );
    navigatorOf(this).push(bottomSheet(title ?? text, build, look));
  };
}

export const UiTooltipWidget = replaceable('UiTooltipWidget', DefaultTooltip);
