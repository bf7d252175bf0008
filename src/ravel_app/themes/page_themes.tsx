// A page's own themes, for everything that the page builds.
import type { ComponentChildren } from 'preact';
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import type { State } from '~/toolkit/state';
import { CascadeTheme } from './cascade_theme';
import type { ThemeEntry } from './define_theme';

export const PageThemes = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class PageThemes extends Base {
    readonly themes: readonly ThemeEntry[] = [];

    override wrap(content: ComponentChildren): ComponentChildren {
      return <CascadeTheme themes={this.themes}>{super.wrap(content)}</CascadeTheme>;
    }
  }
  return PageThemes;
});
