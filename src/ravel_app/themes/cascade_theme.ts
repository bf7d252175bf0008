// Where elements find their look: lists of themes, each holding for everything below it.
import type { ComponentChildren } from 'preact';
import { type Context, nearest, State } from '~/toolkit/state';
import type { Complete, Fields, Settings, Theme, ThemeEntry } from './define_theme';

/** The props by which an element is told apart; without `variant` its `name` serves as one. */
export type ThemeKey = {
  /** The field's id: errors that carry it belong to this element. */
  name?: string;
  /** The look asked for, such as "light"; "name.class" asks for a narrower one first. */
  variant?: string;
};

type Records = Map<string, Complete<Fields>>;

/**
 * An entry is laid over an earlier one of its key in the list, else over an earlier one without key, else over what the
 * lists further out have, else over the defaults. The list is read once.
 */
export class CascadeTheme extends State<{ themes: readonly ThemeEntry[]; children?: ComponentChildren }> {
  /** The finished records by key, made when a theme is first asked for. */
  private readonly records = new Map<string, Records>();

  /**
   * The element's theme: what is declared for its variant, or the defaults, with further layers on top. A layer is a
   * group of settings, or the name of a state such as "error": it changes what is declared under just that key.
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
    for (const cascade of around(context)) {
      const found = pick(cascade.recordsOf(theme), key);
      if (found) return found as Complete<F>;
    }
    return undefined;
  }

  build(): ComponentChildren {
    return this.props.children;
  }

  private recordsOf<F extends Fields>(theme: Theme<F>): Records {
    const known = this.records.get(theme.name);
    if (known) return known;
    const records: Records = new Map();
    for (const { name, settings } of this.props.themes) {
      if (name !== theme.name) continue;
      const { key = '' } = settings;
      const variant = withoutClasses(key);
      const base = pick(records, variant) ?? CascadeTheme.ofKey(this, theme, variant) ?? theme.getDefault();
      records.set(key, theme.merge(settings as Settings<F>, base as Complete<F>));
    }
    this.records.set(theme.name, records);
    return records;
  }
}

function* around(context: Context): Generator<CascadeTheme> {
  let cascade = nearest(context, CascadeTheme);
  for (; cascade; cascade = nearest(cascade, CascadeTheme)) yield cascade;
}

function declared<F extends Fields>(context: Context, theme: Theme<F>, key: string): Settings<F> | undefined {
  for (const { props } of around(context)) {
    const entry = props.themes.findLast(({ name, settings }) => name === theme.name && settings.key === key);
    if (entry) return entry.settings as Settings<F>;
  }
  return undefined;
}

function pick(records: Records, key: string) {
  return records.get(key) ?? records.get(withoutClasses(key)) ?? records.get('');
}

const withoutClasses = (key: string) => key.split('.', 1)[0] as string;
