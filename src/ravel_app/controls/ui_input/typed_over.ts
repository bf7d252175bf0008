// Whoever comes to a number and types another one means that one, wherever the caret stands in the old one.
import { caretAtEnd, type Edit, type Mask } from '~/ravel_app/controls/masks/mask';

/** Watches over a field's edits for the moment at which what is typed turns out to be another value. */
export class TypedOver {
  /**
   * How many characters have to find no room beside the old value. A single one may be a slip, but amounts can be that
   * short.
   */
  least = 3;
  /** What was typed since the customer came to a value; nothing once they do anything else. */
  #added: string | undefined;
  /** How many characters of that have found no room. */
  #surplus = 0;
  /** Where it goes on. */
  #end = 0;
  /** The field has a "0", which says that there is no number: whatever is typed takes its place. */
  #isNone = false;

  /** The customer has come to the field, or to another place in it. */
  arrive(text: string): void {
    this.#added = text === '' ? undefined : '';
    this.#isNone = text === '0';
  }

  /** Gives the other value, as soon as it is one. `next` is what the mask has made of the edit. */
  take(mask: Mask, before: Edit, after: Edit, next: Edit): Edit | undefined {
    const [added, isNone, end] = [this.#added, this.#isNone, this.#end];
    const typed = after.text.slice(before.start, after.end);
    // Whoever has erased something can go on with another one as well, unless it is as short as an amount.
    this.#added = typed === '' && this.least > 1 ? '' : undefined;
    this.#isNone = false;
    this.#end = next.end;
    const goesOn = before.start === before.end && (added === '' || before.start === end);
    if (added === undefined || !goesOn || !/^[\p{L}\d+]+$/u.test(typed)) return undefined;

    const all = added + typed;
    if (added === '') this.#surplus = 0;
    if (next.text === before.text) this.#surplus += typed.length;
    // An amount is another one with its first digit behind the old one, or not at all.
    const canBeOther = this.least > 1 || (added === '' && before.start === before.text.length);
    const isOther = canBeOther && this.#surplus >= this.least;
    const other = isOther || isNone ? mask(caretAtEnd(''), caretAtEnd(all)) : undefined;
    if (other?.text) return other;
    this.#added = all;
    return undefined;
  }
}
