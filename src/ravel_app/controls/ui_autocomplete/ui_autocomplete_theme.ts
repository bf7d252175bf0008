// Theme of suggestions.
import { data, defineTheme, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const UiAutocompleteTheme = defineTheme('UiAutocompleteTheme', {
  /** Padding of each suggestion. */
  padding: data('5px 10px'),
});
export type UiAutocompleteTheme = SettingsOf<typeof UiAutocompleteTheme>;
