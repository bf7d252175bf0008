// The mixin for elements that provide themes to everything inside them, and the lookup of an element's theme.
import type { ComponentChildren } from 'preact';
import { type AbstractClass, type Mixed, mixin } from '~/toolkit/mixin';
import { type Context, nearest, type State } from '~/toolkit/state';
import type { Complete, Fields, Settings, Theme, ThemeEntry } from './define_theme';

/** The variants of one theme, by key. All fields are filled in. */
type Variants = Map<string, Complete<Fields>>;
type Scope = Mixed<typeof PageThemes>;

/**
 * An element with a list of themes, which apply to the element itself and everything inside it.
 *
 * Each entry in `themes` sets some fields of a theme, for the variant that is the entry's `key`. The other fields come
 * from the first of these that exists:
 *
 * 1. an earlier entry in the same list for the same variant. For the variant "light.small", an earlier entry for
 *    "light"
 * 2. an earlier entry in the same list without a key
 * 3. the lists of themes that parent elements provide
 * 4. the defaults of the fields
 *
 * If `themes` changes, the new list applies from the next render on.
 */
export const PageThemes = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class PageThemes extends Base {
    abstract readonly themes: readonly ThemeEntry[];
    /**
     * Caches the finished variants of each theme, together with the lists that they were made from. When a list has
     * changed, the variants are made again.
     */
    readonly #cache = new Map<string, { themes: readonly ThemeEntry[]; outer?: Variants; variants: Variants }>();

    variantsOf<F extends Fields>(theme: Theme<F>): Variants {
      const { themes } = this;
      const outer = nearestList(this)?.variantsOf(theme);
      const known = this.#cache.get(theme.name);
      if (known?.themes === themes && known.outer === outer) return known.variants;
      const variants: Variants = new Map();
      for (const { name, settings } of themes) {
        if (name !== theme.name) continue;
        const { key = '' } = settings;
        const variant = withoutClasses(key);
        const base = pick(variants, variant) ?? findVariant(listsAbove(this), theme, variant) ?? theme.getDefault();
        variants.set(key, theme.merge(settings as Settings<F>, base as Complete<F>));
      }
      this.#cache.set(theme.name, { themes, outer, variants });
      return variants;
    }

    /**
     * If `themes` has an entry with `inherited`, puts an element around the content. The element has no box of its own,
     * and only sets the CSS properties that the content inherits.
     */
    override wrap(content: ComponentChildren): ComponentChildren {
      const theme = this.themes.find(({ inherited }) => inherited)?.inherited;
      const look = theme && this.variantsOf(theme).get('');
      const inner = super.wrap(content);
      return look ? <div style={{ display: 'contents', ...theme.style(look) }}>{inner}</div> : inner;
    }
  }
  return PageThemes;
});

/** Yields the lists of themes that apply to the element, beginning with the nearest. */
export function* themeListsOf(context: Context): Generator<Scope> {
  if (context instanceof PageThemes) yield context;
  yield* listsAbove(context);
}

function* listsAbove(context: Context): Generator<Scope> {
  for (let list = nearestList(context); list; list = nearestList(list)) yield list;
}

const nearestList = (context: Context): Scope | undefined => nearest(context, PageThemes);

/**
 * Returns the theme for the variant `key` from the nearest list that has one. A theme without a key is for all variants
 * that have no theme of their own in the same list.
 */
export function findVariant<F extends Fields>(lists: Iterable<Scope>, theme: Theme<F>, key: string) {
  for (const list of lists) {
    const found = pick(list.variantsOf(theme), key);
    if (found) return found as Complete<F>;
  }
  return undefined;
}

function pick(variants: Variants, key: string) {
  return variants.get(key) ?? variants.get(withoutClasses(key)) ?? variants.get('');
}

const withoutClasses = (key: string) => key.split('.', 1)[0] as string;
