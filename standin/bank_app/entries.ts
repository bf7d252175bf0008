// The places in the bank's app that lead into the module.
export type Entry = { route: string; args?: object };

/** The app's own page of payments to the state has found what the customer owes. */
const charge = {
  title: 'Оплата налога по УИН',
  route: 'petition/wallet_x2g_transfer',
  args: {
    FROM_NATIVE: 'true',
    channelForFinish: 'wallet_channel',
    amount: '120.50',
    payeeName: 'Налоговая служба',
    payeeInn: '7700000050',
    payeeKpp: '770001001',
    payeeAccount: '03100000000000005005',
    payeeBankBic: '044525000',
    payeeBankAccount: '40102810000000005005',
    uin: '10000000000000000001',
    purpose: 'Транспортный налог',
    tax101: '13',
    tax104: '10000000000000000005',
    tax105: '45000000',
    tax106: 'ТП',
    tax107: '0',
    tax108: '0',
    tax109: '0',
  },
};

export const entries = {
  /** The wallet card. Without a wallet it leads to the opening of one. */
  wallet: (id: unknown): Entry => ({ route: id ? `cbr_pm/details/${id}` : 'petition/wallet_agreement' }),
  /** What the camera sees when the module wants a code scanned. The customer enters how much to pay. */
  scannedCode: { route: 'petition/wallet_c2b_transfer', args: { uri: 'https://qr.example/AS10000000000004' } },
  /** For those who have a wallet. */
  payments: {
    person: [
      { title: 'Перевод по телефону', route: 'petition/wallet_by_phone_transfer' },
      {
        title: 'Оплата по QR-коду',
        route: 'petition/wallet_c2b_transfer',
        args: {
          FROM_NATIVE: 'true',
          SKIP_NATIVE_EDIT: 'true',
          channelForFinish: 'wallet_channel',
          redirectUrl: 'https://shop.example/paid',
          payeeWallet: '40901810000000003003',
          payeeName: 'Василек',
          qrcId: 'AD10000000000001',
          amount: 350.5,
          purpose: 'Букет',
        },
      },
      {
        title: 'Привязка счета к магазину',
        route: `petition/wallet_change_client_auth/qr/${encodeURIComponent('https://qr.example/AS10000000000005')}`,
        args: { channelForFinish: 'wallet_channel' },
      },
      charge,
    ],
    company: [{ title: 'Перевод организации', route: 'petition/wallet_b2b_transfer' }, charge],
  } satisfies Record<string, (Entry & { title: string })[]>,
};
