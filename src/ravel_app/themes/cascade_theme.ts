// Where elements find their look: in lists of themes, each holding for everything below it.
import type { ComponentChildren } from 'preact';
import { type Context, State } from '~/toolkit/state';
import type { Complete, Fields, Settings, Theme, ThemeEntry } from './define_theme';
import { firstRecord, listsAt, PageThemes } from './page_themes';

/** The props by which an element is told apart; without `variant` its `name` serves as one. */
export type ThemeKey = {
  /** The field's id: errors that carry it belong to this element. */
  name?: string;
  /** The look asked for, such as "light"; "name.class" asks for a narrower one first. */
  variant?: string;
};

/** A list for whatever stands in it. */
export class CascadeTheme extends PageThemes(State<{ themes: readonly ThemeEntry[]; children?: ComponentChildren }>) {
  get themes(): readonly ThemeEntry[] {
    return this.props.themes;
  }

  /**
   * The element's theme: what is declared for its variant, or the defaults, with further layers on top. A layer is a
   * group of settings, or the name of a state such as "error": then the settings that themes declare for that state.
   */
  static of<F extends Fields>(
    context: Context,
    theme: Theme<F>,
    ...layers: readonly (Settings<F> | string | false | undefined)[]
  ): Complete<F> {
    const { name, variant = name } = context.props as ThemeKey;
    let result = CascadeTheme.ofKey(context, theme, variant) ?? theme.getDefault();
    for (const layer of layers) {
      const settings = typeof layer === 'string' ? declared(context, theme, layer) : layer;
      if (settings) result = theme.merge(settings, result);
    }
    return result;
  }

  /** What the nearest list with this theme has for the key, else without key; nothing when no list has the theme. */
  static ofKey<F extends Fields>(context: Context, theme: Theme<F>, key = ''): Complete<F> | undefined {
    return firstRecord(listsAt(context), theme, key);
  }

  build(): ComponentChildren {
    return this.props.children;
  }
}

function declared<F extends Fields>(context: Context, theme: Theme<F>, key: string): Settings<F> | undefined {
  for (const { themes } of listsAt(context)) {
    const entry = themes.findLast(({ name, settings }) => name === theme.name && settings.key === key);
    if (entry) return entry.settings as Settings<F>;
  }
  return undefined;
}
