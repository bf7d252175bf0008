// Input format for the codes of a payment order, such as a tax period or the number of a document. Removes spaces and
// invisible characters, which copied codes often contain.
import type { UiInputFormatter } from '~/ravel_app/controls/masks/input_kinds';
import { mask, separatorLayout } from '~/ravel_app/controls/masks/mask';

export const orderCode: UiInputFormatter = {
  key: 'default',
  mask: mask(/\S/g, separatorLayout({ foreign: /[\s\p{Cf}]/gu, cut: (all) => all, show: (kept) => kept })),
  strToValue: (text) => text,
};
