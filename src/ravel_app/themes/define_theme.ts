// Themes as tables: what pages and the shell can change in the look of an element, each field with its default.

type Field<T> = {
  readonly initial: T;
  /** The value in the style sheet; a field without it is read by code alone. */
  css?(value: NonNullable<T>): string;
  /** For a field that doesn't simply take its own value when set, else the other. */
  merge?(own: T | undefined, other: T): T;
};
export type Fields = Readonly<Record<string, Field<unknown>>>;
type Keyed = {
  /** The variant that the theme is for; "name.class" narrows it further. */
  readonly key?: string;
};

/** What can be set. `null` clears a field that has no default: it then takes no other theme's value either. */
export type Settings<F extends Fields> = Keyed & {
  readonly [K in keyof F]?: F[K]['initial'] | (undefined extends F[K]['initial'] ? null : never);
};
/** What an element reads: every field with a default has a value. */
export type Complete<F extends Fields> = Keyed & { readonly [K in keyof F]: F[K]['initial'] };

/** Some settings in a list of themes. `name` is that of the theme. */
export type ThemeEntry = {
  readonly name: string;
  readonly settings: Keyed & { readonly [field: string]: unknown };
  /** The theme itself, when style sheets read it by inheritance and not from the element that it is for. */
  readonly inherited?: Theme<Fields>;
};

type Kind<D> = { <T = D>(): Field<T | undefined>; <T = D>(initial: T): Field<T> };

function kind<D>(css?: (value: unknown) => string): Kind<D> {
  return (<T>(initial?: T) => ({ initial, css })) as Kind<D>;
}

/** A length in pixels. */
export const px = kind<number>((length) => `${length}px`);
/** Anything written as CSS has it: colours, insets, borders, shadows, weights. */
export const cssValue = kind<string>(String);
/** Flags, functions, elements, lists, styles of single texts: whatever code reads. */
export const data = kind<unknown>();

/** The name is kept by minifiers and must be the only one of its kind. */
export function defineTheme<const N extends string, F extends Fields>(name: N, fields: F) {
  const table = Object.entries(fields).map(([field, rules]) => ({
    field,
    rules,
    property: `--${field.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}`,
  }));
  const defaults = Object.fromEntries(table.map(({ field, rules }) => [field, rules.initial])) as Complete<F>;
  return {
    name,

    /** An entry for the list of themes of the application or of a page. */
    with: (settings: Settings<F>): ThemeEntry => ({ name, settings }),

    getDefault: () => defaults,

    /** Each field as set here, else as in the other theme. */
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
     * The fields as custom properties for the element's root: `backgroundColor` is `var(--background-color)`. An unset
     * one is `initial`, which makes `var()` take its fallback and not the value of an element further out.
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
/** What pages can set: `type ToastTheme = SettingsOf<typeof ToastTheme>`. */
export type SettingsOf<T> = T extends Theme<infer F> ? Settings<F> : never;
/** What the element reads. */
export type CompleteOf<T> = T extends Theme<infer F> ? Complete<F> : never;

/**
 * The same entry as `with` gives, for the theme of an element that is loaded later: it needs only a type import.
 * `themeEntry<typeof ToastTheme>('ToastTheme', { radius: 8 })`
 */
export function themeEntry<T extends { readonly name: string }>(name: T['name'], settings: SettingsOf<T>): ThemeEntry {
  return { name, settings };
}
