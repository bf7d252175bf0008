// The look of the products' pictures, by kind of product.
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const ProductImageTheme = defineTheme('ProductImageTheme', {
  backgroundColor: cssValue('#7e94b4'),
  borderRadius: px(4),
  padding: cssValue('3px'),
  icon: data<string>(),
  iconSize: px(16),
  iconColor: cssValue('#fff'),
});
export type ProductImageTheme = SettingsOf<typeof ProductImageTheme>;
