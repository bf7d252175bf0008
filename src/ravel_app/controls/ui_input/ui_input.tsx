// The one text field of every form. What can be typed, and how it becomes the form's value, depends on its kind.
import type { ComponentChildren } from 'preact';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import { FormController } from '~/ravel_app/controls/element/form_controller';
import { FormElement } from '~/ravel_app/controls/element/form_element';
import {
  builtInKinds,
  defaultInputFormatter,
  type InputKind,
  type UiInputFormatter,
} from '~/ravel_app/controls/masks/input_kinds';
import { limited, written } from '~/ravel_app/controls/masks/mask';
import { fieldAttributes } from '~/ravel_app/controls/ui_label/field_attributes';
import { FormControl } from '~/ravel_app/forms/form_control';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import { MaskedText, withoutSeparators } from './masked_text';
import css from './ui_input.module.css';
import { UiInputTheme } from './ui_input_theme';

type Props = ThemeKey & {
  control: FormControl<unknown>;
  /** Without a kind the field takes any text. */
  type?: InputKind;
  placeholder?: string;
  maxLength?: number;
  enabled?: boolean;
  readOnly?: boolean | FormControl<boolean>;
  /** What the browser may fill in, as `autocomplete` names it. */
  autocomplete?: string;
  theme?: UiInputTheme;
  onTap?(): void;
};

export class UiInput extends UnSubscriber(FormController(FormElement(State<Props>))) {
  readonly controller = this.props.control;
  private kind = defaultInputFormatter;
  /** The type that the kind was chosen for; null before the first draw. */
  private type: InputKind | null | undefined = null;
  private readonly text = new MaskedText((text) => this.emitValue(text));

  /** Shows the value. One that the field can't show whole is cleared: the customer sees what the form sends. */
  override emitFromController(value: unknown): void {
    const { mask, strToValue } = this.kind;
    let text = mask ? written(mask, value) : String(value ?? '');
    if (mask && !isEmpty(value)) {
      const shown = strToValue(text);
      const whole = isSame(shown, value);
      if (!whole) text = '';
      this.controller.setValue(whole ? shown : undefined, { onlyOwner: true });
    }
    this.text.text = this.text.focused ? text : this.tidy(text);
  }

  focus(): void {
    this.text.focus();
  }

  override initState(): void {
    super.initState();
    const { readOnly } = this.props;
    if (readOnly instanceof FormControl) this.subscriptions.add(readOnly.valueChanges.subscribe(() => this.redraw()));
  }

  build(): ComponentChildren {
    const { type, placeholder, maxLength, enabled = true, onTap } = this.props;
    const readOnly = this.props.readOnly instanceof FormControl ? this.props.readOnly.value : this.props.readOnly;
    const theme = CascadeTheme.of(
      this,
      UiInputTheme,
      type === 'textarea' && type,
      this.props.theme,
      readOnly && 'readOnly',
      this.hasError && 'error',
    );
    this.bindKind(type, theme.formatters);
    const { mask, keyboardType, nullMaxLines, obscureText } = this.kind;
    this.text.mask = mask && maxLength ? limited(mask, maxLength) : mask;

    const attributes = {
      ...fieldAttributes(this, 'ui_input'),
      ref: this.text.ref,
      class: css.input,
      placeholder,
      disabled: !enabled,
      readonly: readOnly,
      // A mask counts its separators, and what it drops doesn't count.
      maxlength: mask ? undefined : maxLength,
      inputmode: keyboardType,
      autocomplete: this.props.autocomplete ?? (mask ? 'off' : undefined),
      ...(mask && noWords),
      onClick: onTap,
      onBlur: this.leave,
    };
    const line = obscureText ? <input type="password" {...attributes} /> : <input type="text" {...attributes} />;
    const floats = theme.placeholderType === 'float' && placeholder;
    return (
      <div ref={this.nodeRef} class={`${css.field} ${floats ? css.floating : ''}`} style={UiInputTheme.style(theme)}>
        {nullMaxLines ? <textarea {...attributes} /> : line}
        {floats && (
          <span class={css.placeholder} aria-hidden="true">
            {placeholder}
          </span>
        )}
        {theme.suffix && <div class={css.suffix}>{theme.suffix}</div>}
      </div>
    );
  }

  /** Another type shows the form's value afresh. */
  private bindKind(type: InputKind | undefined, formatters: readonly UiInputFormatter[]): void {
    if (type === this.type) return;
    this.type = type;
    this.kind = [...formatters, ...builtInKinds].find(({ key }) => key === type) ?? defaultInputFormatter;
    const { value } = this.controller;
    if (!isEmpty(value)) this.emitFromController(value);
  }

  private emitValue(text: string): void {
    this.controller.setValue(this.kind.strToValue(text), { onlyOwner: true });
  }

  private readonly leave = (): void => {
    const text = this.tidy(this.text.text);
    if (text !== this.text.text) this.text.text = text;
  };

  /** What stands in a field without focus: a text that holds no value goes. */
  private tidy(text: string): string {
    const { strToValue, onFocusChange } = this.kind;
    if (strToValue(text) === undefined) return '';
    return onFocusChange ? onFocusChange(text) : text;
  }
}

/** Keyboards that correct and complete words get in the way of a mask. */
const noWords = { autocorrect: 'off', autocapitalize: 'none', spellcheck: false } as const;

const isEmpty = (value: unknown): boolean => value === undefined || value === null || value === '';

/** Whether a field that reads `shown` shows all of `value`: only separators and a phone's country prefix may differ. */
function isSame(shown: unknown, value: unknown): boolean {
  // A part of a kopeck is no money: the form takes the amount that is shown.
  if (typeof shown === 'number') return Math.abs(shown - Number(value)) < 0.01;
  return ownCharacters(shown) === ownCharacters(value);
}

const ownCharacters = (value: unknown): string => withoutSeparators(String(value)).replace(/^[78](?=\d{10}$)/, '');
