// Input format for codes in payment orders, which contain no spaces: a tax period, a date or the number of a document.
import type { UiInputFormatter } from '~/ravel_app/controls/masks/input_kinds';
import { mask, reflowLayout } from '~/ravel_app/controls/masks/mask';

export const orderCode: UiInputFormatter = {
  key: 'default',
  mask: mask(/\S/g, reflowLayout({ foreign: /[\s\p{Cf}]/gu, cut: (all) => all, show: (kept) => kept })),
  strToValue: (text) => text,
};
