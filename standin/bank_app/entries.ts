// The places in the bank's app that lead into the module.
import type { Owner } from './host';

export type Entry = { route: string; args?: object };

export const entries = {
  /** The wallet card. Without a wallet it leads to the opening of one. */
  wallet: (id: unknown): Entry => ({ route: id ? `cbr_pm/details/${id}` : 'petition/wallet_agreement' }),
  payments: {
    person: [{ title: 'Перевод по телефону', route: 'petition/wallet_by_phone_transfer' }],
    company: [{ title: 'Перевод организации', route: 'petition/wallet_b2b_transfer' }],
  } satisfies Record<Owner, (Entry & { title: string })[]>,
};
