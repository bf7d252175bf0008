// Texts that don't come with the module's code: in the bank's own wording, or in further languages.
import type { Platform } from '~/host/platform';
import { logFailure } from '~/toolkit/log_failure';
import { LocalizationProvider } from './localization_provider';
import { mergeDeep, type Table } from './merge_deep';
import { AppLocalizations } from './translation_table';

/**
 * Brings the texts of a page in a language, or those of the application when no page is named; nothing where there are
 * none. A page goes by the path of the row in the route table that has texts.
 */
export type TextSource = (language: string, page?: string) => Promise<Table | undefined>;

/**
 * Takes the place of the application's `localization`. What the source brings is there before a page opens. It lies over
 * the built-in texts, and is all there is in other languages than the first. What couldn't be loaded is asked for again
 * with the next page.
 */
export class OutsideTexts extends LocalizationProvider {
  private readonly pages = new Set<string | undefined>([undefined]);
  private readonly loading = new Map<string, Promise<void>>();
  private readonly tables = new Map<string, Table>();
  private readonly merged = new WeakMap<Table, AppLocalizations>();

  constructor(
    platform: Pick<Platform, 'preferences' | 'locale'>,
    supportedLocales: readonly [string, ...string[]],
    private readonly source: TextSource,
  ) {
    super(platform, supportedLocales);
  }

  override async load(pages: readonly string[]): Promise<void> {
    for (const page of pages) this.pages.add(page);
    await Promise.all([undefined, ...pages].map((page) => this.bring(page)));
  }

  /** The pages that are open follow as soon as their texts are there. */
  override setLocale(languageCode: string): void {
    super.setLocale(languageCode);
    for (const page of this.pages) this.bring(page);
  }

  override tableOf(builtIn: AppLocalizations, page?: string): AppLocalizations | undefined {
    const own = super.tableOf(builtIn, page);
    const table = this.tables.get(this.keyOf(page));
    if (!table) return own;
    const merged = this.merged.get(table) ?? new AppLocalizations(mergeDeep(own?.translations ?? {}, table));
    this.merged.set(table, merged);
    return merged;
  }

  private bring(page?: string): Promise<void> {
    const key = this.keyOf(page);
    const loading = this.loading.get(key) ?? this.fetch(key, page);
    this.loading.set(key, loading);
    return loading;
  }

  private async fetch(key: string, page?: string): Promise<void> {
    try {
      const table = await this.source(this.languageCode, page);
      if (!table) return;
      this.tables.set(key, table);
      this.changes.next(this.languageCode);
    } catch (error) {
      logFailure('error download locale', error);
      this.loading.delete(key);
    }
  }

  private keyOf(page?: string): string {
    return `${this.languageCode}_${page}`;
  }
}
