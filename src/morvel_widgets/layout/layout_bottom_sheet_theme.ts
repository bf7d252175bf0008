// Theme of sheets.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const LayoutBottomSheetTheme = defineTheme('LayoutBottomSheetTheme', {
  /** Whether the sheet has a close button and a handle. */
  withCloseButton: data(true),
  titlePadding: cssValue('0'),
  /** The minimum height of the title. */
  titleHeight: px(24),
  /** Minimum distance from the sheet's upper edge to its content. With a title, the content starts one line lower. */
  contentTop: px(),
});
export type LayoutBottomSheetTheme = SettingsOf<typeof LayoutBottomSheetTheme>;
