// The language is the saved one, otherwise the phone's, otherwise the default. Each change is reported once.
import { expect, onTestFinished, test, vi } from 'vitest';
import { LocalizationProvider } from './localization_provider';

test.each([
  ['en', 'ru_RU', 'en'],
  ['fr', 'en_GB', 'en'],
  [undefined, 'en', 'en'],
  [7, 'fr_FR', 'ru'],
  [undefined, '', 'ru'],
  [undefined, 'iw_IL', 'he'],
])('with the saved language %s and the phone locale "%s", the language is %s', (saved, locale, language) => {
  const device = { preferences: new Map([['currentLanguage', saved]]), locale };
  expect(new LocalizationProvider(device, ['ru', 'en', 'he']).languageCode).toBe(language);
});

test('reports a change of the language, but not if the same language is set again', async () => {
  const localization = new LocalizationProvider({ preferences: new Map(), locale: 'ru_RU' });
  const received: string[] = [];
  localization.changed.subscribe((language) => received.push(`${language} ${localization.languageCode}`));
  for (const language of ['ru', 'en', 'en', 'ru']) await localization.setLocale(language);
  expect(received).toEqual(['en en', 'ru ru']);
});

test('pages wait at most five seconds for downloaded texts, which are requested only once', async () => {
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
