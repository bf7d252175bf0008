// The theme of product images. `imageKey` gives the key for each kind of product.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const ProductImageTheme = defineTheme('ProductImageTheme', {
  backgroundColor: cssValue('#7e94b4'),
  borderRadius: px(4),
  padding: cssValue('3px'),
  icon: data<string>(),
  iconSize: data(16),
  iconColor: cssValue('#fff'),
  /** Whether two vertical bars are shown to the right of the image. */
  withSticks: data(false),
  stickColor: cssValue('#7e94b4'),
  /** Whether cards show their last digits instead of the icon. */
  showNumber: data(true),
  /** Position of a card's own picture, as in the CSS property `object-position`, and its height. */
  imageAlignment: cssValue('left center'),
  imageHeight: px(22),
});
export type ProductImageTheme = SettingsOf<typeof ProductImageTheme>;
