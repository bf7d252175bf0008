// Theme of text inputs. In the field `formatters`, a theme can also add input kinds.
import type { ComponentChildren } from 'preact';
import type { UiInputFormatter } from '~/ravel_app/controls/masks/input_kinds';
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiInputTheme = defineTheme('UiInputTheme', {
  /** Minimum height, including the line below. Fields with several lines grow with their text. */
  height: px(45),
  textColor: cssValue(),
  cursorColor: cssValue(),
  fillColor: cssValue(),
  /** Accent colour for elements in the field, such as an icon that shows the focus. */
  primaryColor: data<string>(),
  borderColor: cssValue('#e0e0e0'),
  focusedBorderColor: cssValue('#9e9e9e'),
  disabledBorderColor: cssValue(),
  /** CSS border widths. By default there is only a line below the field. "1px" draws a frame. */
  borderWidth: cssValue('0 0 1px'),
  focusedBorderWidth: cssValue(),
  borderRadius: cssValue('4px 4px 0 0'),
  contentPadding: cssValue('0'),
  /** Vertical position of the text if the field is higher than the text. */
  textAlignVertical: cssValue<'start' | 'center' | 'end'>(),
  fontSize: px(14),
  placeholderColor: cssValue(),
  /** With "float", the placeholder moves above the text. With "static", it disappears when there is a text. */
  placeholderType: data<'float' | 'static'>('float'),
  /** If true, placeholders are hidden, except those with the `placeholderType` "float". */
  hideHint: data<boolean>(),
  minLines: cssValue(1),
  /** Whether the tap that focuses the input also selects all of its text. */
  selectAllOnFocus: data<boolean>(),
  /** If false, the focus and the keyboard stay when the customer presses a place without a field, button or link. */
  unfocusOnTapOutside: data(true),
  /** Additional input kinds. They take precedence over built-in kinds with the same key. */
  formatters: data<readonly UiInputFormatter[]>([]),
  /** Shown at the end of the field. */
  suffix: data<ComponentChildren>(),
});
export type UiInputTheme = SettingsOf<typeof UiInputTheme>;
