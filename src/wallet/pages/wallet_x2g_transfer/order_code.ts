// The input kind of what payment orders have without blanks: a tax period, a document's number or its date.
import type { UiInputFormatter } from '~/ravel_app/controls/masks/input_kinds';
import { flowing, mask } from '~/ravel_app/controls/masks/mask';

const layOut = flowing({ foreign: /\s/g, cut: (all) => all, show: (kept) => kept });

/**
 * Of a copied text the first word with a number stays: of "от 31.12.2026 г." the date. Cut off at the field's length,
 * the text would end with another date.
 */
export const orderCode: UiInputFormatter = {
  key: 'default',
  mask: mask(/\S/g, (change) => {
    const { typed } = change;
    return layOut({ ...change, typed: typed.split(/\s/).find((word) => /\d/.test(word)) ?? typed });
  }),
  strToValue: (text) => text,
};
