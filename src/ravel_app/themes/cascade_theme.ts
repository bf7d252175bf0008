// Finds the theme of an element in the lists of themes that the element itself and its parent elements provide.
import type { ComponentChildren } from 'preact';
import { type Context, State } from '~/toolkit/state';
import type { Complete, Fields, Settings, Theme, ThemeEntry } from './define_theme';
import { findVariant, PageThemes, themeListsOf } from './page_themes';

/** Props that identify an element to themes and forms. Without a `variant`, the `name` is used as the variant. */
export type ThemeKey = {
  /** ID of the form field. Errors with this ID belong to this element. */
  name?: string;
  /**
   * Selects one of several themes for this kind of element, such as "light". If there is no theme for the variant
   * "light.small", the theme for "light" is used.
   */
  variant?: string;
};

/** Provides a list of themes to its content. */
export class CascadeTheme extends PageThemes(State<{ themes: readonly ThemeEntry[]; children?: ComponentChildren }>) {
  get themes(): readonly ThemeEntry[] {
    return this.props.themes;
  }

  /**
   * Returns the theme for the element's variant, or the default theme, with all layers applied on top. A layer consists
   * of settings, or is the name of a state such as "error". The name stands for the settings that the lists of themes
   * have for that state.
   */
  static of<F extends Fields>(
    context: Context,
    theme: Theme<F>,
    ...layers: readonly (Settings<F> | string | false | undefined)[]
  ): Complete<F> {
    const { name, variant = name } = context.props as ThemeKey;
    let result = CascadeTheme.ofKey(context, theme, variant) ?? theme.getDefault();
    for (const layer of layers) {
      const settings = typeof layer === 'string' ? settingsOfState(context, theme, layer) : layer;
      if (settings) result = theme.merge(settings, result);
    }
    return result;
  }

  /**
   * Returns the theme for the variant `key` from the nearest list that has one. A theme without a key is for all
   * variants that have no theme of their own in the same list.
   */
  static ofKey<F extends Fields>(context: Context, theme: Theme<F>, key = ''): Complete<F> | undefined {
    return findVariant(themeListsOf(context), theme, key);
  }

  build(): ComponentChildren {
    return this.props.children;
  }
}

function settingsOfState<F extends Fields>(context: Context, theme: Theme<F>, key: string): Settings<F> | undefined {
  for (const { themes } of themeListsOf(context)) {
    const entry = themes.findLast(({ name, settings }) => name === theme.name && settings.key === key);
    if (entry) return entry.settings as Settings<F>;
  }
  return undefined;
}
