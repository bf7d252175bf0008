// Button for an action of a page, dialog or sheet, such as "Далее" or "Отмена".
import type { ComponentChildren } from 'preact';
import { automationAttributes } from '~/ravel_app/controls/element/automation_attributes';
import { SpinnerIcon } from '~/ravel_app/controls/spinner/spinner_icon';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import css from './ui_button.module.css';
import { UiButtonTheme } from './ui_button_theme';

type Props = ThemeKey & {
  /**
   * While this value is true, the button shows a spinner and ignores presses. Set the value before a request is sent,
   * so that a double tap can't send the request twice.
   */
  loading?: FormControl<boolean>;
  /** If unset, the button is disabled. */
  onPressed?(): void;
  theme?: UiButtonTheme;
  children: ComponentChildren;
};

export class UiButton extends State<Props> {
  build(): ComponentChildren {
    const { name, variant, theme, loading, onPressed, children } = this.props;
    const light = CascadeTheme.of(this, UiButtonTheme).key?.includes('light');
    const appTheme = CascadeTheme.of(this, UiButtonTheme, !onPressed && (light ? 'light_readOnly' : 'readOnly'));
    const look = UiButtonTheme.merge({ ...theme, ...(!appTheme.borderColor && { borderColor: null }) }, appTheme);
    const busy = loading?.value === true;
    return (
      <button
        {...automationAttributes('ui_button', name ?? variant)}
        class={`${css.button} ${look.elevationZero || look.backgroundColor === 'transparent' ? '' : css.raised}`}
        style={UiButtonTheme.style(look)}
        type="button"
        disabled={!onPressed}
        // Not `disabled`, because that would take the focus away from the busy button.
        aria-disabled={busy}
        aria-busy={busy}
        onClick={this.press}
      >
        <span class={css.content}>{children}</span>
        {busy && <SpinnerIcon class={css.ring} />}
      </button>
    );
  }

  /** Ignores presses while `loading` is true. A busy button still gets them, because it isn't `disabled`. */
  private readonly press = (): void => {
    if (this.props.loading?.value !== true) this.props.onPressed?.();
  };
}
