// The places in the bank's app that lead into the module.

export type Entry = { route: string; args?: object };

export const entries = {
  /** The wallet card. Without a wallet it leads to the opening of one. */
  wallet: (_id: unknown): Entry => ({ route: 'sample/page/Анна' }),
  payments: [{ title: 'Проверка модуля', route: 'sample/page/Анна' }] as (Entry & { title: string })[],
};
