// Theme of the rounded upper edge of a page's body.
import { cssValue, defineTheme, px } from '~/ravel_app/themes/define_theme';

export const ShadowTopTheme = defineTheme('ShadowTopTheme', {
  borderRadius: px(12),
  blurRadius: px(13),
  /** The default margin leaves space for the shadow above the edge. */
  margin: cssValue(),
});
