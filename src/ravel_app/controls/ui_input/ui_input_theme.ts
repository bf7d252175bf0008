// The look of text inputs, and the input kinds that a page adds to the usual ones.
import type { ComponentChildren } from 'preact';
import type { UiInputFormatter } from '~/ravel_app/controls/masks/input_kinds';
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiInputTheme = defineTheme('UiInputTheme', {
  /** The least one, with the line below: a field with many lines grows with its text. */
  height: px(45),
  textColor: cssValue(),
  cursorColor: cssValue(),
  fillColor: cssValue(),
  /** The accent of what stands in the field, such as an icon that shows the focus. */
  primaryColor: data<string>(),
  borderColor: cssValue('#e0e0e0'),
  focusedBorderColor: cssValue('#9e9e9e'),
  disabledBorderColor: cssValue(),
  /** A line below, or "1px" for a frame. */
  borderWidth: cssValue('0 0 1px'),
  focusedBorderWidth: cssValue(),
  borderRadius: cssValue('4px 4px 0 0'),
  contentPadding: cssValue('0'),
  /** Where the text stands in a field that is higher. */
  textAlignVertical: cssValue<'start' | 'center' | 'end'>(),
  fontSize: px(14),
  placeholderColor: cssValue(),
  /** Whether the placeholder moves above the text, or gives way to it. */
  placeholderType: data<'float' | 'static'>('float'),
  /** True leaves out a placeholder that would give way to the text. */
  hideHint: data<boolean>(),
  minLines: cssValue(1),
  /** The tap that brings the focus selects all the text. */
  selectAllOnFocus: data<boolean>(),
  /** False keeps the focus, and the keyboard, when the customer presses beside the fields. */
  unfocusOnTapOutside: data(true),
  /** Looked through before the built-in kinds. */
  formatters: data<readonly UiInputFormatter[]>([]),
  /** Stands at the end of the field. */
  suffix: data<ComponentChildren>(),
});
export type UiInputTheme = SettingsOf<typeof UiInputTheme>;
