// The themes of the whole application, in the mode that the customer has chosen, such as "dark".
import type { ComponentChildren } from 'preact';
import type { Device } from '~/host/device';
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import type { State } from '~/toolkit/state';
import { CascadeTheme } from './cascade_theme';
import type { ThemeEntry } from './define_theme';

export type AppTheme = {
  readonly modeName: string;
  /** Themes that apply from the start: the colours, and the themes of elements that are shown without a layout. */
  buildThemes(): readonly ThemeEntry[];
  /** Themes for pages. They are loaded before a page with a layout opens for the first time. */
  loadThemes?(): Promise<readonly ThemeEntry[]>;
};

export const AppThemes = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class AppThemes extends Base {
    /**
     * The list of themes for each mode. Every render gets the same array, because `PageThemes` detects a change by
     * identity.
     */
    readonly #entries = new Map<string, readonly ThemeEntry[]>();
    readonly #loaded = new Set<string>();

    abstract readonly device: Pick<Device, 'preferences' | 'setPreference'>;
    /**
     * The modes with their themes, and common themes that apply in every mode. The themes of the current mode override
     * the common ones.
     */
    abstract readonly themes: readonly (AppTheme | ThemeEntry)[];

    /**
     * Name of the current mode. The host keeps it in the preference "currentTheme". If there is no mode with the stored
     * name, "light" is used.
     */
    get mode(): string {
      const wanted = this.device.preferences.get('currentTheme');
      return this.#modes.find(({ modeName }) => modeName === wanted)?.modeName ?? 'light';
    }

    get #modes(): readonly AppTheme[] {
      return this.themes.filter((theme) => 'modeName' in theme);
    }

    /** Writes the names of the modes to the preference "themes", so that the host can offer them to the customer. */
    override initState(): void {
      super.initState();
      const modes = new Set(this.#modes.map((theme) => theme.modeName));
      if (modes.size > 0) this.device.setPreference('themes', [...modes]);
    }

    /** Loads the themes that pages need in the current mode. */
    async loadThemes(): Promise<void> {
      const { mode } = this;
      // Don't wait for themes that are already loaded. Otherwise each page would open a frame later.
      if (this.#loaded.has(mode)) return;
      const loaded = await Promise.all(this.#themesOf(mode).map((theme) => theme.loadThemes?.() ?? []));
      if (this.#loaded.has(mode)) return;
      this.#loaded.add(mode);
      this.#entries.set(mode, [...this.#entriesOf(mode), ...loaded.flat()]);
      this.redraw();
    }

    override wrap(content: ComponentChildren): ComponentChildren {
      return <CascadeTheme themes={this.#entriesOf(this.mode)}>{super.wrap(content)}</CascadeTheme>;
    }

    #entriesOf(mode: string): readonly ThemeEntry[] {
      const known = this.#entries.get(mode);
      if (known) return known;
      const commonThemes = this.themes.filter((theme): theme is ThemeEntry => !('modeName' in theme));
      const entries = [...commonThemes, ...this.#themesOf(mode).flatMap((theme) => theme.buildThemes())];
      this.#entries.set(mode, entries);
      return entries;
    }

    #themesOf(mode: string): readonly AppTheme[] {
      return this.#modes.filter(({ modeName }) => modeName === mode);
    }
  }
  return AppThemes;
});
