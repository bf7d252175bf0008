// The look of the whole application, in the mode that the customer chose.
import type { ComponentChildren } from 'preact';
import type { Platform } from '~/host/platform';
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import type { State } from '~/toolkit/state';
import { CascadeTheme } from './cascade_theme';
import type { ThemeEntry } from './define_theme';

export type AppTheme = {
  readonly modeName: string;
  /** In force from the start: the palette, and the look of what needs no page. */
  buildThemes(): readonly ThemeEntry[];
  /** The themes of pages. They are loaded before the first page with a layout opens. */
  loadThemes?(): Promise<readonly ThemeEntry[]>;
};

export const AppThemes = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class AppThemes extends Base {
    /** By mode, the same list at each drawing. */
    readonly #entries = new Map<string, readonly ThemeEntry[]>();
    readonly #loaded = new Set<string>();

    abstract readonly platform: Pick<Platform, 'preferences' | 'setPreference'>;
    /** The modes, and looks that hold in all of them where a mode says nothing else. */
    abstract readonly themes: readonly (AppTheme | ThemeEntry)[];

    /** The name of the mode in force: what the host keeps under "currentTheme", if there is such a mode. */
    get mode(): string {
      const wanted = this.platform.preferences.get('currentTheme');
      return this.#modes.find(({ modeName }) => modeName === wanted)?.modeName ?? 'light';
    }

    get #modes(): readonly AppTheme[] {
      return this.themes.filter((theme) => 'modeName' in theme);
    }

    /** The host offers the modes to the customer under "themes". */
    override initState(): void {
      super.initState();
      const modes = new Set(this.#modes.map((theme) => theme.modeName));
      if (modes.size > 0) this.platform.setPreference('themes', [...modes]);
    }

    /** Brings the themes that pages need in the mode in force. */
    async loadThemes(): Promise<void> {
      const { mode } = this;
      // Or each page would open a frame later.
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
      const always = this.themes.filter((theme): theme is ThemeEntry => !('modeName' in theme));
      const entries = [...always, ...this.#themesOf(mode).flatMap((theme) => theme.buildThemes())];
      this.#entries.set(mode, entries);
      return entries;
    }

    #themesOf(mode: string): readonly AppTheme[] {
      return this.#modes.filter(({ modeName }) => modeName === mode);
    }
  }
  return AppThemes;
});
