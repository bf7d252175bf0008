// Theme of the rounded upper edge of a page's body.
import { cssValue, defineTheme, px } from '~/ravel_app/themes/define_theme';

export const ShadowTopTheme = defineTheme('ShadowTopTheme', {
  borderRadius: px(12),
  blurRadius: px(13),
  /** Defaults to a top margin as high as `blurRadius`, which leaves space for the shadow. */
  margin: cssValue(),
});
