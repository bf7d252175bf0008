// Lets elements follow the customer's products, including the wallet: an element that reads them is drawn again when
// they change.
import { Known } from '~/toolkit/known';

/** Code that returns products calls `read`. Code that changes the products, or a wallet object, calls `changed`. */
export const knownProducts = new Known();
