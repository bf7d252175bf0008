// Lists of themes that states bring, and the search for a look in those around a place.
import type { ComponentChildren } from 'preact';
import { type AbstractClass, type Mixed, mixin } from '~/toolkit/mixin';
import { type Context, nearest, type State } from '~/toolkit/state';
import type { Complete, Fields, Settings, Theme, ThemeEntry } from './define_theme';

/** The finished looks of one theme by key. */
type Records = Map<string, Complete<Fields>>;
type Scope = Mixed<typeof PageThemes>;

/**
 * A page's own themes, for itself and everything in it. An entry is laid over an earlier one of its key in the list,
 * else over an earlier one without key, else over what the lists further out have, else over the defaults. Another list
 * holds from the next drawing on.
 */
export const PageThemes = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class PageThemes extends Base {
    abstract readonly themes: readonly ThemeEntry[];
    /** By the theme's name, together with what they were made of. */
    readonly #finished = new Map<string, { themes: readonly ThemeEntry[]; outer?: Records; records: Records }>();

    recordsOf<F extends Fields>(theme: Theme<F>): Records {
      const { themes } = this;
      const outer = listAround(this)?.recordsOf(theme);
      const known = this.#finished.get(theme.name);
      if (known?.themes === themes && known.outer === outer) return known.records;
      const records: Records = new Map();
      for (const { name, settings } of themes) {
        if (name !== theme.name) continue;
        const { key = '' } = settings;
        const variant = withoutClasses(key);
        const base = pick(records, variant) ?? firstRecord(around(this), theme, variant) ?? theme.getDefault();
        records.set(key, theme.merge(settings as Settings<F>, base as Complete<F>));
      }
      this.#finished.set(theme.name, { themes, outer, records });
      return records;
    }

    /** What style sheets read by inheritance stands on an element without a box of its own. */
    override wrap(content: ComponentChildren): ComponentChildren {
      const theme = this.themes.find(({ inherited }) => inherited)?.inherited;
      const look = theme && this.recordsOf(theme).get('');
      const inner = super.wrap(content);
      return look ? <div style={{ display: 'contents', ...theme.style(look) }}>{inner}</div> : inner;
    }
  }
  return PageThemes;
});

/** The lists that hold at a place, the nearest first. */
export function* listsAt(context: Context): Generator<Scope> {
  if (context instanceof PageThemes) yield context;
  yield* around(context);
}

function* around(context: Context): Generator<Scope> {
  for (let list = listAround(context); list; list = listAround(list)) yield list;
}

const listAround = (context: Context): Scope | undefined => nearest(context, PageThemes);

/** What the first list with this theme has for the key, else without key; nothing when no list has the theme. */
export function firstRecord<F extends Fields>(lists: Iterable<Scope>, theme: Theme<F>, key: string) {
  for (const list of lists) {
    const found = pick(list.recordsOf(theme), key);
    if (found) return found as Complete<F>;
  }
  return undefined;
}

function pick(records: Records, key: string) {
  return records.get(key) ?? records.get(withoutClasses(key)) ?? records.get('');
}

const withoutClasses = (key: string) => key.split('.', 1)[0] as string;
