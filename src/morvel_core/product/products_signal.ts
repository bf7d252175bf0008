// Lets elements follow the customer's products, including the wallet: an element that reads them is drawn again when
// they change.
import { ChangeSignal } from '~/toolkit/change_signal';

/** Code that returns products calls `read`. Code that changes the products, or a wallet object, calls `changed`. */
export const productsSignal = new ChangeSignal();
