// Gives an element access to its texts.
import type { Subscription } from 'rxjs';
import { isJsonObject, type JsonObject } from '~/host/json';
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import { nearest, type State } from '~/toolkit/state';
import { AppLocale } from './app_locale';
import { Texts } from './page_texts';
import { interpolateString } from './translation_table';

/** Values for the placeholders in a text, such as "{name}". */
export type TextArgs = { readonly [name: string]: string | undefined };

/** Finds texts by keys such as "view.title", and renders the element again when the language changes. */
export const L10n = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class L10n extends Base {
    #texts: Texts | undefined;
    #language: Subscription | undefined;

    /** Returns the text, or the key if there is no text. Can be passed on as a callback. */
    readonly l10n = (key: string, args?: TextArgs): string => this.l10nOptional(key, args) ?? this.#lookup.missing(key);

    l10nOptional(key: string, args: TextArgs = {}): string | undefined {
      const text = this.#find(key);
      return typeof text === 'string' ? toNonBreaking(interpolateString(text, args)) : undefined;
    }

    /** Returns the raw value: an array, number or boolean. Its type isn't checked. */
    l10nValue<T>(key: string): T | undefined {
      return this.#find(key) as T | undefined;
    }

    /** Returns a nested table. The types of its values aren't checked. */
    l10nTable<T extends JsonObject = JsonObject>(key: string): T | undefined {
      const table = this.#find(key);
      return isJsonObject(table) ? (table as T) : undefined;
    }

    override initState(): void {
      this.#language = nearest(this, AppLocale)?.localization.changed.subscribe(() => this.redraw());
      super.initState();
    }

    override dispose(): void {
      this.#language?.unsubscribe();
      super.dispose();
    }

    #find(key: string): unknown {
      return this.#lookup.find(key);
    }

    get #lookup(): Texts {
      this.#texts ??= new Texts(this);
      return this.#texts;
    }
  }
  return L10n;
});

/** In the text tables, a non-breaking space is written as "&nbps;", in this spelling. */
export function toNonBreaking(text: string): string {
  return text.replaceAll('&nbps;', '\u00A0');
}
