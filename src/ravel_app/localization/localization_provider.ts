// The language of the texts: how it is chosen at the start, and word of its change.
import { type Observable, Subject } from 'rxjs';
import type { Platform } from '~/host/platform';
import type { AppLocalizations } from './translation_table';

/** Phones still tell three languages by codes of old. */
const renamed = new Map<unknown, string>([
  ['iw', 'he'],
  ['in', 'id'],
  ['ji', 'yi'],
]);

export class LocalizationProvider {
  protected readonly changes = new Subject<string>();
  /** Gives the language code when other texts hold. */
  readonly changed: Observable<string> = this.changes.asObservable();
  #languageCode: string;

  /** The saved language counts before the phone's, both only if supported. The first supported one is the default. */
  constructor(
    platform: Pick<Platform, 'preferences' | 'locale'>,
    readonly supportedLocales: readonly [string, ...string[]] = ['ru'],
  ) {
    const supported = (wanted: unknown) => supportedLocales.find((code) => code === (renamed.get(wanted) ?? wanted));
    const { preferences, locale } = platform;
    this.#languageCode =
      supported(preferences.get('currentLanguage')) ?? supported(locale.slice(0, 2)) ?? this.defaultLocale;
  }

  get defaultLocale(): string {
    return this.supportedLocales[0];
  }

  get languageCode(): string {
    return this.#languageCode;
  }

  /** Holds until the module ends; nothing is saved. */
  setLocale(languageCode: string): void {
    if (languageCode === this.#languageCode) return;
    this.#languageCode = languageCode;
    this.changes.next(languageCode);
  }

  /** Awaited before a page opens: brings what `tableOf` is asked for then. */
  async load(_pages: readonly string[]): Promise<void> {}

  /**
   * What holds in the language in force for a page, or for the application when no page is named. There are built-in
   * texts in the default language only.
   */
  tableOf(builtIn: AppLocalizations, _page?: string): AppLocalizations | undefined {
    return this.languageCode === this.defaultLocale ? builtIn : undefined;
  }
}
