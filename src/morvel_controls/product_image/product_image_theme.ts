// The look of the products' pictures, by kind of product.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const ProductImageTheme = defineTheme('ProductImageTheme', {
  backgroundColor: cssValue('#7e94b4'),
  borderRadius: px(4),
  padding: cssValue('3px'),
  icon: data<string>(),
  iconSize: data(16),
  iconColor: cssValue('#fff'),
  /** Two sticks stand to the right of the picture. */
  withSticks: data(false),
  stickColor: cssValue('#7e94b4'),
  /** Cards show their last digits and not the icon. */
  showNumber: data(true),
  /** Where a card's own picture stands, as `object-position` has it, and how high it is. */
  imageAlignment: cssValue('left center'),
  imageHeight: px(22),
});
export type ProductImageTheme = SettingsOf<typeof ProductImageTheme>;
