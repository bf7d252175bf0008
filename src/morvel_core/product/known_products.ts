// The customer's products, the wallet among them, as something that elements follow by reading it.
import { Known } from '~/toolkit/known';

/** Whatever gives products says `read`, whatever changes them, or a wallet's record, `changed`. */
export const knownProducts = new Known();
