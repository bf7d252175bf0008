// The look of the sheets that pages open in.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const LayoutBottomSheetTheme = defineTheme('LayoutBottomSheetTheme', {
  /** Also draws a handle. */
  withCloseButton: data(true),
  titlePadding: cssValue('0'),
  /** Where the content begins, below the sheet's upper edge; a title puts it a line lower. */
  contentTop: px(0),
});
export type LayoutBottomSheetTheme = SettingsOf<typeof LayoutBottomSheetTheme>;
