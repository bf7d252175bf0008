// The language is the saved one, else the phone's, else the default; each change is told once.
import { expect, onTestFinished, test, vi } from 'vitest';
import { LocalizationProvider } from './localization_provider';

test.each([
  ['en', 'ru_RU', 'en'],
  ['fr', 'en_GB', 'en'],
  [undefined, 'en', 'en'],
  [7, 'fr_FR', 'ru'],
  [undefined, '', 'ru'],
  [undefined, 'iw_IL', 'he'],
])('saved %s on a phone in %s gives %s', (saved, locale, language) => {
  const platform = { preferences: new Map([['currentLanguage', saved]]), locale };
  expect(new LocalizationProvider(platform, ['ru', 'en', 'he']).languageCode).toBe(language);
});

test('a change is told, the same language again is not', async () => {
  const localization = new LocalizationProvider({ preferences: new Map(), locale: 'ru_RU' });
  const heard: string[] = [];
  localization.changed.subscribe((language) => heard.push(`${language} ${localization.languageCode}`));
  for (const language of ['ru', 'en', 'en', 'ru']) await localization.setLocale(language);
  expect(heard).toEqual(['en en', 'ru ru']);
});

test('pages that wait for texts from outside ask once, and open without them when they hang', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const localization = new LocalizationProvider({ preferences: new Map(), locale: 'ru_RU' });
  localization.download = vi.fn(() => new Promise<undefined>(() => {}));
  const pages = Promise.all([localization.load(), localization.load()]);
  await vi.advanceTimersByTimeAsync(5_000);
  await pages;
  await localization.load();
  expect(localization.download).toHaveBeenCalledTimes(1);
});
