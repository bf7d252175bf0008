// Theme of the badges of options.
import { cssValue, defineTheme, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const ItemImageTheme = defineTheme('ItemImageTheme', { backgroundColor: cssValue('transparent') });
export type ItemImageTheme = SettingsOf<typeof ItemImageTheme>;
