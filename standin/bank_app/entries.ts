// The pages that the bank's app opens in the module, and when. They follow the table in docs/host.md, with sample data.

/** The wallet as described by the last `walletInfo`. */
export interface Wallet {
  id?: string;
  state?: string;
  certificate?: boolean | null;
  certsReady?: boolean | null;
  balance?: number;
}

export interface Entry {
  title: string;
  /** Path of the page. "{id}" is replaced by the wallet's id, and "{link}" by `link`. */
  page: string;
  link?: string;
  args?: Record<string, unknown>;
}

const channelForFinish = 'wallet_channel';
const filledIn = { FROM_NATIVE: 'true', channelForFinish };

/**
 * What the wallet's card shows and opens. The first entry that fits the wallet is used. If it has no page, the customer
 * can only wait.
 */
export const card: readonly (Entry & { fits(wallet: Wallet): boolean })[] = [
  { title: 'Загружается', fits: ({ id }) => id === undefined, page: '' },
  {
    title: 'Установить сертификаты',
    fits: ({ state, certsReady }) => state === 'pending' && certsReady === true,
    page: 'cbr_pm/issue/certs_ready',
  },
  { title: 'Банк выпускает сертификаты', fits: ({ state }) => state === 'pending', page: '' },
  {
    title: 'Счёт',
    fits: ({ state, certificate }) => state === 'blocked' || (state === 'open' && certificate === true),
    page: 'cbr_pm/details/{id}',
  },
  { title: 'Сертификат отозван', fits: ({ certificate }) => certificate === false, page: 'cbr_pm/revokeCertWarning' },
  { title: 'Открыть', fits: () => true, page: 'petition/wallet_agreement' },
];

/** The same card as a page of the module, for an app that has no card of its own. */
export const cardPage: Entry = { title: 'Карточка счёта в модуле', page: 'cbr_pm/adaptive_card' };

/** Opened when the module calls `needPassword`. */
export const password: Entry = { title: 'Пароль', page: 'cbr_pm/request_password' };

const payment = (title: string, qrcId: string): Entry => ({
  title,
  page: 'petition/wallet_c2b_transfer',
  args: { uri: `https://qr.example/${qrcId}` },
});

/** The QR codes that the camera can see when the module calls `scanQr`. */
export const codes: readonly Entry[] = [
  payment('«Ромашка», любая сумма', 'AS10000000000004'),
  payment('«Василек», 350,50 ₽', 'AD10000000000001'),
  {
    title: '«Василек», привязка счёта',
    page: 'petition/wallet_change_client_auth/qr/{link}',
    link: 'https://qr.example/AS10000000000005',
    args: { channelForFinish },
  },
  payment('Код не для цифрового рубля', 'AD10000000000003'),
];

/** A payment to the state. The app has found out what the customer owes, and fills in the form. */
const charge: Entry = {
  title: 'Оплата налога по УИН',
  page: 'petition/wallet_x2g_transfer',
  args: {
    ...filledIn,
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

export const personPayments: readonly Entry[] = [
  { title: 'Перевод по телефону', page: 'petition/wallet_by_phone_transfer' },
  {
    title: 'Оплата по QR-коду',
    page: 'petition/wallet_c2b_transfer',
    args: {
      ...filledIn,
      SKIP_NATIVE_EDIT: 'true',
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
    page: 'petition/wallet_change_client_auth/qr/{link}',
    link: 'https://qr.example/AS10000000000005',
    args: {
      ...filledIn,
      merchantWallet: '40901810000000003003',
      merchantName: 'Василек',
      shortName: 'ООО "Василек"',
      merchantId: 'MB0000000001',
      subscriptionPurpose: 'Букет каждую неделю',
    },
  },
  charge,
];

export const companyPayments: readonly Entry[] = [
  { title: 'Перевод организации', page: 'petition/wallet_b2b_transfer' },
  charge,
];
