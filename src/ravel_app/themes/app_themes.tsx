// The look of the whole application, in the mode that the customer chose.
import type { ComponentChildren } from 'preact';
import type { Platform } from '~/host/platform';
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import type { State } from '~/toolkit/state';
import { CascadeTheme } from './cascade_theme';
import type { ThemeEntry } from './define_theme';

export type AppTheme = { readonly modeName: string; buildThemes(): readonly ThemeEntry[] };

export const AppThemes = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class AppThemes extends Base {
    readonly #entries = new Map<string, readonly ThemeEntry[]>();

    abstract readonly platform: Pick<Platform, 'preferences' | 'setPreference'>;
    abstract readonly themes: readonly AppTheme[];

    /** The name of the mode in force: what the host keeps under "currentTheme", if there is such a mode. */
    get mode(): string {
      const wanted = this.platform.preferences.get('currentTheme');
      return this.themes.find(({ modeName }) => modeName === wanted)?.modeName ?? 'light';
    }

    /** The host offers the modes to the customer under "themes". */
    override initState(): void {
      super.initState();
      const modes = new Set(this.themes.map((theme) => theme.modeName));
      if (modes.size > 0) this.platform.setPreference('themes', [...modes]);
    }

    override wrap(content: ComponentChildren): ComponentChildren {
      const { mode } = this;
      const build = () =>
        this.themes.filter(({ modeName }) => modeName === mode).flatMap((theme) => theme.buildThemes());
      const entries = this.#entries.get(mode) ?? build();
      this.#entries.set(mode, entries);
      return <CascadeTheme themes={entries}>{super.wrap(content)}</CascadeTheme>;
    }
  }
  return AppThemes;
});
