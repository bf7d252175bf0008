import { expect, test } from 'vitest';
import { type Context, State } from '~/toolkit/state';
import { CascadeTheme, type ThemeKey } from './cascade_theme';
import { cssValue, data, defineTheme, px, type SettingsOf, type ThemeEntry } from './define_theme';

const ButtonTheme = defineTheme('ButtonTheme', {
  textColor: cssValue('black'),
  width: px(),
  minWidth: px(88),
  weight: cssValue<number>(),
  action: data<() => void>(),
  scrollable: { ...data<boolean>(), merge: (own, other) => own || other },
});
type ButtonTheme = SettingsOf<typeof ButtonTheme>;

class Place extends State<ThemeKey> {
  build() {
    return null;
  }
}
const place = (above: Context | undefined, key: ThemeKey = {}) => new Place(key, { above });
const cascade = (themes: readonly ThemeEntry[], above?: Context) => new CascadeTheme({ themes }, { above });
const button = ButtonTheme.with;

test("merging themes overrides fields that are set, clears null fields and uses a field's own merge function", () => {
  const other = ButtonTheme.merge({ width: 200, weight: 500, scrollable: true }, ButtonTheme.getDefault());
  const merged = ButtonTheme.merge({ textColor: 'red', weight: undefined, width: null, scrollable: false }, other);
  expect(merged).toEqual({ textColor: 'red', minWidth: 88, weight: 500, scrollable: true });
  expect(ButtonTheme.merge({}, merged).width).toBeUndefined();
  expect(ButtonTheme.style(merged)).toEqual({
    '--text-color': 'red',
    '--width': 'initial',
    '--min-width': '88px',
    '--weight': '500',
  });
});

test('finds the most specific entry in the nearest list that has the theme', () => {
  const app = cascade([
    button({ key: 'early', textColor: 'blue' }),
    button({ minWidth: 10 }),
    button({ key: 'light', textColor: 'white' }),
    button({ key: 'light.small', minWidth: 5 }),
    { name: 'ButtonTheme', settings: { key: 'late', textColor: 'green' } satisfies ButtonTheme },
  ]);
  const otherPage = cascade([{ name: 'OtherTheme', settings: {} }], app);
  const page = cascade([button({ textColor: 'red' })], app);
  const look = (context: Context, key?: string) => {
    const found = CascadeTheme.ofKey(context, ButtonTheme, key);
    return found && `${found.textColor} ${found.minWidth}`;
  };
  for (const [above, key, expected] of [
    [app, undefined, 'black 10'],
    [app, 'unknown', 'black 10'],
    [app, 'early', 'blue 88'],
    [app, 'light', 'white 10'],
    [app, 'light.small', 'white 5'],
    [app, 'light.large', 'white 10'],
    [otherPage, 'late', 'green 10'],
    [page, 'light', 'red 10'],
    [undefined, 'light', undefined],
  ] as const) {
    expect(look(place(above), key), key).toBe(expected);
  }
});

test('the theme of an element depends on its variant or name, and on states such as "error"', () => {
  const app = cascade([
    button({ textColor: 'white', minWidth: 10 }),
    button({ key: 'code', width: 48 }),
    button({ key: 'error', textColor: 'red' }),
  ]);
  const own = { minWidth: 300 };
  const field = place(app, { name: 'code' });
  expect(CascadeTheme.of(field, ButtonTheme)).toMatchObject({ key: 'code', width: 48 });
  expect(CascadeTheme.of(place(app, { name: 'code', variant: 'plain' }), ButtonTheme).width).toBeUndefined();
  // A state changes only the fields that its theme sets. A state without a theme changes nothing.
  expect(CascadeTheme.of(field, ButtonTheme, own, 'error', 'readOnly', false)).toMatchObject({
    textColor: 'red',
    minWidth: 300,
    width: 48,
  });
  expect(CascadeTheme.of(place(undefined), ButtonTheme, own)).toMatchObject({ textColor: 'black', minWidth: 300 });
});
