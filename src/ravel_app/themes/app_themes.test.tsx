import { expect, test } from 'vitest';
import { State } from '~/toolkit/state';
import { mount } from '~standin/driver/mount';
import { type AppTheme, AppThemes } from './app_themes';
import { CascadeTheme } from './cascade_theme';
import { cssValue, defineTheme } from './define_theme';
import { PageThemes } from './page_themes';

const TextTheme = defineTheme('TextTheme', { color: cssValue('black'), weight: cssValue(400) });

class Text extends State {
  build() {
    const { color, weight } = CascadeTheme.of(this, TextTheme);
    return `${color} ${weight}`;
  }
}

class Page extends PageThemes(State) {
  override readonly themes = [TextTheme.with({ weight: 700 })];
  build() {
    return <Text />;
  }
}

const mode = (modeName: string, color: string): AppTheme => ({
  modeName,
  buildThemes: () => [TextTheme.with({ color })],
});

test.each([
  ['dark', 'white 700', 'dark'],
  [undefined, 'gray 700', 'light'],
  ['sepia', 'gray 700', 'light'],
])('with the mode %s chosen the page shows %s', (chosen, text, inForce) => {
  const preferences = new Map<string, unknown>([['currentTheme', chosen]]);
  let app: App | undefined;
  class App extends AppThemes(State) {
    override readonly themes = [mode('light', 'gray'), mode('dark', 'white')];
    override readonly platform = {
      preferences,
      setPreference: async (key: string, value: unknown) => preferences.set(key, value).has(key),
    };
    build() {
      app = this;
      return <Page />;
    }
  }
  expect(mount(<App />).textContent).toBe(text);
  expect([app?.mode, preferences.get('themes')]).toEqual([inForce, ['light', 'dark']]);
});
