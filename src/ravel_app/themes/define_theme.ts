// Defines themes. A theme consists of fields that determine the look of an element. Each field can have a default, and
// pages and the shell can set other values.

type Field<T> = {
  readonly initial: T;
  /**
   * Converts the value into CSS. Without this function, the field isn't available in style sheets, but only in code.
   */
  css?(value: NonNullable<T>): string;
  /**
   * Combines the value in this theme with the value in another theme. By default, the value in this theme is used if it
   * is set, otherwise the value in the other theme.
   */
  merge?(own: T | undefined, other: T): T;
};
export type Fields = Readonly<Record<string, Field<unknown>>>;
type Keyed = {
  /**
   * The variant for which the settings are: `key: 'light'` is for elements with `variant="light"`. Without a key, the
   * settings are for all variants that have none of their own. A key can also be the name of a state, such as "error".
   */
  readonly key?: string;
};

/**
 * The settings of a theme. `null` clears a field that has no default, so that it doesn't take its value from another
 * theme.
 */
export type Settings<F extends Fields> = Keyed & {
  readonly [K in keyof F]?: F[K]['initial'] | (undefined extends F[K]['initial'] ? null : never);
};
/** The settings of a theme after the defaults were filled in. Only fields without a default can be undefined. */
export type Complete<F extends Fields> = Keyed & { readonly [K in keyof F]: F[K]['initial'] };

/** An entry in a list of themes. `name` is the name of the theme that the settings are for. */
export type ThemeEntry = {
  readonly name: string;
  readonly settings: Keyed & { readonly [field: string]: unknown };
  /**
   * The theme again, if elements of all kinds need its values, such as the application's colours. `PageThemes` then
   * sets these values as CSS properties for everything inside it. Missing for all other themes, whose values are set
   * only on the kind of element that they belong to.
   */
  readonly inherited?: Theme<Fields>;
};

type Kind<D> = { <T = D>(): Field<T | undefined>; <T = D>(initial: T): Field<T> };

function kind<D>(css?: (value: unknown) => string): Kind<D> {
  return (<T>(initial?: T) => ({ initial, css })) as Kind<D>;
}

/** A length in pixels. */
export const px = kind<number>((length) => `${length}px`);
/** Anything that is written as in CSS, such as colours, margins, borders, shadows and font weights. */
export const cssValue = kind<string>(String);
/**
 * A value for code, and not for style sheets, such as a flag, a function, an element, a list or the style of a single
 * text.
 */
export const data = kind<unknown>();

/** The name identifies the theme, so it must be unique. */
export function defineTheme<const N extends string, F extends Fields>(name: N, fields: F) {
  const table = Object.entries(fields).map(([field, rules]) => ({
    field,
    rules,
    property: `--${field.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}`,
  }));
  const defaults = Object.fromEntries(table.map(({ field, rules }) => [field, rules.initial])) as Complete<F>;
  return {
    name,

    /** Makes an entry for a list of themes, of the application or of a page. */
    with: (settings: Settings<F>): ThemeEntry => ({ name, settings }),

    getDefault: () => defaults,

    /** Returns a theme with the fields that `own` sets. All other fields are taken from `other`. */
    merge(own: Settings<F>, other: Complete<F>): Complete<F> {
      const merged: Record<string, unknown> = { key: own.key ?? other.key };
      for (const { field, rules } of table) {
        const [mine, theirs] = [own[field], other[field]];
        if (rules.merge) merged[field] = rules.merge(mine, theirs);
        else merged[field] = mine === undefined ? theirs : (mine ?? undefined);
      }
      return merged as Complete<F>;
    },

    /**
     * Returns the fields as CSS custom properties for the root of the element. For `backgroundColor`, that is
     * `--background-color`. A field that isn't set becomes `initial`, so that `var()` uses its fallback and not the
     * value of an outer element.
     */
    style(theme: Complete<F>): Record<string, string> {
      const style: Record<string, string> = {};
      for (const { field, rules, property } of table) {
        const value = theme[field];
        if (rules.css) style[property] = value === undefined ? 'initial' : rules.css(value as object);
      }
      return style;
    },
  };
}

export type Theme<F extends Fields> = ReturnType<typeof defineTheme<string, F>>;
/** The settings of a theme: `type ToastTheme = SettingsOf<typeof ToastTheme>`. */
export type SettingsOf<T> = T extends Theme<infer F> ? Settings<F> : never;
/** All fields of a theme, as its element reads them: `type Look = CompleteOf<typeof ToastTheme>`. */
export type CompleteOf<T> = T extends Theme<infer F> ? Complete<F> : never;

/**
 * Returns the same entry as `ToastTheme.with({ radius: 8 })`, but doesn't need the code of `ToastTheme`:
 * `themeEntry<typeof ToastTheme>('ToastTheme', { radius: 8 })`
 * Use this for elements whose code is loaded later, and import only the type of the theme.
 */
export function themeEntry<T extends { readonly name: string }>(name: T['name'], settings: SettingsOf<T>): ThemeEntry {
  return { name, settings };
}
