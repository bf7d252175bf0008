// The look of the rounded upper edge of pages.
import { cssValue, defineTheme, px } from '~/ravel_app/themes/define_theme';

export const ShadowTopTheme = defineTheme('ShadowTopTheme', {
  borderRadius: px(12),
  blurRadius: px(13),
  /** Unset, the shadow has its room above. */
  margin: cssValue(),
});
