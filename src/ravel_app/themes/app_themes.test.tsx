import { createRef } from 'preact';
import { expect, test } from 'vitest';
import { State } from '~/toolkit/state';
import { mount, settled } from '~standin/driver/mount';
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

/** A page with its own themes. They apply to the page itself and to all elements inside it. */
class Page extends PageThemes(State) {
  themes = [TextTheme.with({ weight: 700 })];
  build() {
    return [<Text key="0" />, ` ${CascadeTheme.of(this, TextTheme).weight}`];
  }
}

const mode = (modeName: string, color: string): AppTheme => ({
  modeName,
  buildThemes: () => [TextTheme.with({ color })],
  loadThemes: async () => [TextTheme.with({ color: `light${color}` })],
});

test('applies a new mode, or new themes of a page, from the next redraw on', async () => {
  const preferences = new Map<string, unknown>();
  const [app, page] = [createRef<App>(), createRef<Page>()];
  class App extends AppThemes(State) {
    override readonly themes = [
      mode('light', 'gray'),
      mode('dark', 'white'),
      TextTheme.with({ color: 'red', weight: 300 }),
    ];
    override readonly device = {
      preferences,
      setPreference: async (key: string, value: unknown) => preferences.set(key, value).has(key),
    };
    build() {
      return [<Text key="0" />, ' ', <Page key="1" ref={page} />];
    }
  }
  const root = mount(<App ref={app} />);
  const seen = [[root.textContent, app.current?.mode]];
  for (const chosen of [undefined, 'dark', 'sepia']) {
    preferences.set('currentTheme', chosen);
    await Promise.all([app.current?.loadThemes(), app.current?.loadThemes()]);
    app.current?.redraw();
    await settled();
    seen.push([root.textContent, app.current?.mode]);
  }
  expect(seen).toEqual([
    ['gray 300 gray 700 700', 'light'],
    ['lightgray 300 lightgray 700 700', 'light'],
    ['lightwhite 300 lightwhite 700 700', 'dark'],
    ['lightgray 300 lightgray 700 700', 'light'],
  ]);
  expect(preferences.get('themes')).toEqual(['light', 'dark']);
  if (page.current) page.current.themes = [TextTheme.with({ weight: 900 })];
  page.current?.redraw();
  await settled();
  expect(root.textContent).toBe('lightgray 300 lightgray 900 900');
});
