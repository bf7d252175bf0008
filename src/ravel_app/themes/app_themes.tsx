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
    /** The name of the mode in force. */
    mode = 'light';
    #entries: readonly ThemeEntry[] = [];

    abstract readonly platform: Pick<Platform, 'preferences' | 'setPreference'>;
    abstract readonly themes: readonly AppTheme[];

    /** The host offers the modes to the customer under "themes" and keeps the choice under "currentTheme". */
    override initState(): void {
      super.initState();
      const { platform, themes } = this;
      const modes = [...new Set(themes.map((theme) => theme.modeName))];
      const wanted = platform.preferences.get('currentTheme');
      this.mode = modes.find((mode) => mode === wanted) ?? 'light';
      this.#entries = themes.filter(({ modeName }) => modeName === this.mode).flatMap((theme) => theme.buildThemes());
      if (modes.length > 0) platform.setPreference('themes', modes);
    }

    override wrap(content: ComponentChildren): ComponentChildren {
      return <CascadeTheme themes={this.#entries}>{super.wrap(content)}</CascadeTheme>;
    }
  }
  return AppThemes;
});
