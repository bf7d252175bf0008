// The input of a one-time code, with a cell for each digit.
import type { ComponentChildren } from 'preact';
import { FormController } from '~/ravel_app/controls/element/form_controller';
import { FormElement } from '~/ravel_app/controls/element/form_element';
import { limited, written } from '~/ravel_app/controls/masks/mask';
import { digits } from '~/ravel_app/controls/masks/number_masks';
import { MaskedText } from '~/ravel_app/controls/ui_input/masked_text';
import { fieldAttributes } from '~/ravel_app/controls/ui_label/field_attributes';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import { cellSize } from './cell_size';
import css from './ui_pin_input.module.css';
import { UiPinInputTheme } from './ui_pin_input_theme';

type Props = ThemeKey & { length: number; control: FormControl<string> };

/** The keyboard goes when the last digit is in. What follows then is up to the page, which watches the control. */
export class UiPinInput extends FormController(FormElement(State<Props>)) {
  readonly controller = this.props.control;
  private readonly mask = limited(digits, this.props.length);
  private readonly text = new MaskedText((text) => this.emitValue(text));
  private width = 0;
  private readonly size = new ResizeObserver(([row]) => {
    this.width = row?.contentRect.width ?? 0;
    this.redraw();
  });

  /** A code that doesn't fit the cells is cleared: the customer sees what the page sends. */
  override emitFromController(value: unknown): void {
    const text = String(value ?? '');
    const fits = written(this.mask, text) === text;
    if (!fits) this.controller.setValue(undefined, { onlyOwner: true });
    this.text.text = fits ? text : '';
  }

  focus(): void {
    this.text.focus();
  }

  override initState(): void {
    super.initState();
    this.text.mask = this.mask;
    this.emitFromController(this.controller.value);
  }

  override dispose(): void {
    this.size.disconnect();
    super.dispose();
  }

  build(): ComponentChildren {
    const { length } = this.props;
    const cell = cellSize(this.width, length);
    const gap = (this.width - cell * length) / Math.max(1, length - 1);
    const theme = CascadeTheme.of(this, UiPinInputTheme, this.hasError && 'error');
    return (
      <div
        ref={this.row}
        class={css.cells}
        style={{ ...UiPinInputTheme.style(theme), '--cell': `${cell}px`, '--gap': `${gap}px` }}
      >
        <input
          {...fieldAttributes(this, 'ui_pin_input')}
          ref={this.text.ref}
          class={css.input}
          inputmode="numeric"
          autocomplete="one-time-code"
        />
      </div>
    );
  }

  private readonly row = (row: HTMLElement | null): void => {
    this.nodeRef(row);
    if (row) this.size.observe(row);
  };

  private emitValue(text: string): void {
    this.controller.setValue(text, { onlyOwner: true });
    if (text.length === this.props.length) this.text.blur();
  }
}
