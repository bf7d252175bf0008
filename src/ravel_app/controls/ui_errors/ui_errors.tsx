// Block with the error texts of one form field or of the whole page. A form without such blocks shows no error texts.
import type { ComponentChildren } from 'preact';
import { ViewError } from '~/ravel_app/controls/element/view_error';
import { errorsId } from '~/ravel_app/controls/ui_label/field_attributes';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import css from './ui_errors.module.css';
import { UiErrorsTheme } from './ui_errors_theme';

type Props = ThemeKey & {
  /**
   * Name of the field whose errors the block shows. If unset or "common", the block shows the errors of the whole page,
   * and those of fields without a block.
   */
  forKey?: string;
  /** Texts to show instead of the page's errors. */
  errors?: readonly string[];
  /**
   * Values for settings that the application's `UiErrorsTheme` leaves unset. Ignored if the application has no such
   * theme.
   */
  theme?: UiErrorsTheme;
};

export class UiErrors extends ViewError(State<Props>) {
  get forKey(): string | undefined {
    return this.props.forKey;
  }

  build(): ComponentChildren {
    const { forKey, errors = this.errors } = this.props;
    const theme = this.theme();
    return (
      <div
        ref={this.nodeRef}
        id={forKey && errorsId(this, forKey)}
        role="alert"
        class={`${css.errors} ${forKey ? css.ofField : ''} ${theme.hideEmpty ? css.hideEmpty : ''}`}
        style={UiErrorsTheme.style(theme)}
      >
        {theme.showAll ? errors.join('\n') : errors[0]}
      </div>
    );
  }

  private theme() {
    const { name, variant = name, theme } = this.props;
    const unset = UiErrorsTheme.getDefault();
    const found = CascadeTheme.ofKey(this, UiErrorsTheme, variant);
    return found ? UiErrorsTheme.merge(found, UiErrorsTheme.merge(theme ?? {}, unset)) : unset;
  }
}
