// The look of the sheets that pages open in.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const LayoutBottomSheetTheme = defineTheme('LayoutBottomSheetTheme', {
  /** Also draws a handle. */
  withCloseButton: data(true),
  titlePadding: cssValue('0'),
  /** The room for the title; a longer one takes more. */
  titleHeight: px(24),
  /** Where the content begins, below the sheet's upper edge; a title puts it a line lower. */
  contentTop: px(),
});
export type LayoutBottomSheetTheme = SettingsOf<typeof LayoutBottomSheetTheme>;
