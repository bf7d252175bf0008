// The look of the rounded edges of lists.
import { defineTheme, px } from '~/ravel_app/themes/define_theme';

export const ShadowTopTheme = defineTheme('ShadowTopTheme', { borderRadius: px(12), blurRadius: px(13) });
