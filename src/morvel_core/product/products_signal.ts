// Redraws the elements that show the customer's products, including the wallet, when the products change.
import { ChangeSignal } from '~/toolkit/change_signal';

/** Code that returns products calls `track`. Code that changes the products, or a wallet object, calls `notify`. */
export const productsSignal = new ChangeSignal();
