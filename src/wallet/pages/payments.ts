// All kinds of payment, a row for each: their routes, their names in the history and what the wallet's page offers are
// made of this table. It is loaded at the start, so it holds names, and imports whose code comes later. How to add a
// row: docs/payments.md.
import type firstIcons from '~/ravel_app/icons/first_icons.json';
import type { LayoutGuard } from '~/ravel_app/router/page_router';
import { page } from '~/wallet/widgets/route_rows';
import { checkRestrictionsAppGuard } from './petition/check_restrictions_app_guard';
import { type Pages, paymentRoutes } from './petition/payment_routes';
import { merchantPaymentRoutes } from './wallet_c2b_transfer/routes';

export type PaymentKind = {
  /** The pages under "petition/" and the kind's code. */
  readonly routes: Pages;
  /** Whoever they refuse sees none of the pages. */
  readonly guards: readonly LayoutGuard[];
  /** The row of the wallet's page that leads there. False: the customer comes from elsewhere. */
  readonly action: WalletAction | false;
  /** What the wallet's history has of it, by the operation's type. */
  readonly operations: Readonly<Record<string, OperationNames>>;
};

type WalletAction = {
  /** Names the row in the setting "ovant.cbr_pm.actions.transfer_items". */
  readonly code: string;
  /** One of those that are loaded before the wallet's page. */
  readonly icon: keyof typeof firstIcons;
  readonly text: string;
  /** Only these customers are offered it. */
  readonly allowedType?: 'physical' | 'corporate';
  /** Where it leads, if not to the form. */
  readonly route?: string;
};

type OperationNames = {
  /** In the list of the history, whose search finds it by this. */
  readonly short: string;
  /** On the page of the payment. */
  readonly full: string;
};

type Kinds = Readonly<Record<string, PaymentKind>>;
type OperationTypes<K extends Kinds> = { [Code in keyof K]: keyof K[Code]['operations'] }[keyof K];
type ActionCode<Kind> = Kind extends { action: { code: infer Code } } ? Code : undefined;
type ActionCodes<K extends Kinds> = Exclude<{ [Code in keyof K]: ActionCode<K[Code]> }[keyof K], undefined>;
/**
 * Refuses what another kind has already: an operation type, by which the history finds the payment's page, and an
 * action's code, by which the wallet's page finds the text.
 */
type WithOwnNames<K extends Kinds> = {
  [Code in keyof K]: {
    operations: {
      [Type in keyof K[Code]['operations']]: Type extends OperationTypes<Omit<K, Code>>
        ? 'Another kind has operations of this type'
        : OperationNames;
    };
    action: ActionCode<K[Code]> extends ActionCodes<Omit<K, Code>>
      ? 'Another kind has an action of this code'
      : unknown;
  };
};
const kindsOfPayment = <const K extends Kinds>(rows: K & WithOwnNames<K>): Kinds => rows;

/** The wallet's page offers them in this order. */
export const payments = kindsOfPayment({
  wallet_replenishment: {
    routes: paymentRoutes(async () => (await import('./wallet_replenishment/module')).walletReplenishmentModule),
    guards: [],
    action: { code: 'replenish', icon: 'top_up', text: 'Пополнение' },
    operations: { BUY: { short: 'Пополнение', full: 'Пополнение счета цифрового рубля' } },
  },
  wallet_sell: {
    routes: paymentRoutes(async () => (await import('./wallet_sell/module')).walletSellModule),
    guards: [checkRestrictionsAppGuard],
    action: { code: 'sell', icon: 'transfer_to_yourself', text: 'Вывод' },
    operations: { SELL: { short: 'Вывод', full: 'Вывод средств со счета цифрового рубля' } },
  },
  wallet_x2g_transfer: {
    routes: paymentRoutes(async () => (await import('./wallet_x2g_transfer/module')).walletX2GTransferModule, {
      canBeCopied: false,
    }),
    guards: [checkRestrictionsAppGuard],
    action: { code: 'budget', icon: 'gis-gmp', text: 'Перевод в бюджет', route: 'cbr_pm/budget' },
    operations: {
      CTOG: { short: 'Платеж в бюджет', full: 'Перевод цифровых рублей в бюджетную систему Российской Федерации' },
      BTOG: { short: 'Платеж в бюджет', full: 'Перевод цифровых рублей в бюджетную систему Российской Федерации' },
      GTOC: { short: 'Поступление из бюджета', full: 'Поступление выплат из бюджетной системы Российской Федерации' },
      GTOB: { short: 'Поступление из бюджета', full: 'Поступление выплат из бюджетной системы Российской Федерации' },
    },
  },
  wallet_by_phone_transfer: {
    routes: paymentRoutes(async () => (await import('./wallet_by_phone_transfer/module')).walletByPhoneTransferModule),
    guards: [checkRestrictionsAppGuard],
    action: { code: 'by_phone', icon: 'transfer_to_another', text: 'Перевод', allowedType: 'physical' },
    operations: { C2C: { short: 'Перевод', full: 'Перевод цифровых рублей' } },
  },
  wallet_c2b_transfer: {
    routes: merchantPaymentRoutes,
    guards: [checkRestrictionsAppGuard],
    action: { code: 'qr', icon: 'qr', text: 'Оплата по QR', allowedType: 'physical', route: 'payment/qr' },
    operations: { C2B: { short: 'Оплата по QR коду', full: 'Оплата товаров и услуг' } },
  },
  wallet_b2b_transfer: {
    routes: paymentRoutes(async () => (await import('./wallet_b2b_transfer/module')).walletB2BTransferModule),
    guards: [checkRestrictionsAppGuard],
    action: { code: 'b2b_transfer', icon: 'transfer_to_another', text: 'Перевод', allowedType: 'corporate' },
    operations: { B2B: { short: 'Перевод', full: 'Перевод цифровых рублей' } },
  },
  // Made by the registries of a company, which have pages of their own.
  wallet_register_transfer: {
    routes: {
      locale: async () => (await import('./transfer_registry/texts')).registryTexts,
      children: [
        {
          path: 'history_view/:id',
          loader: page(
            async () => (await import('./transfer_registry/registry_payment')).TransferRegistryHistoryViewPage,
          ),
        },
      ],
    },
    guards: [checkRestrictionsAppGuard],
    action: {
      code: 'transfer_registry',
      icon: 'transfer_to_another',
      text: 'Реестры распоряжений',
      allowedType: 'corporate',
      route: 'cbr_pm/transfer_registry/list',
    },
    operations: {
      REGISTER: { short: 'Выплата по реестру распоряжений', full: 'Выплата по реестру распоряжений' },
    },
  },
  wallet_b2c_refund_transfer: {
    routes: paymentRoutes(async () => (await import('./wallet_b2c_refund_transfer/module')).walletB2CRefundModule),
    guards: [checkRestrictionsAppGuard],
    // It begins with the payment that is returned.
    action: false,
    operations: { B2C: { short: 'Возврат средств', full: 'Возврат цифровых рублей' } },
  },
});

const kinds = Object.entries(payments);
const operations = kinds.flatMap(([code, kind]) =>
  Object.entries(kind.operations).map(([type, names]) => ({ type, code, ...names })),
);
const codes = new Map<string | undefined, string>(operations.map(({ type, code }) => [type, code]));

/** The code of the payment behind an operation of the history. Those of other types have none. */
export const paymentOf = (operationType: string | undefined) => codes.get(operationType);

export const walletActions = kinds.flatMap(([code, { action }]) =>
  action ? [{ route: `petition/${code}`, ...action }] : [],
);

/** The table's texts, for the application: pages look them up by these keys. */
export const paymentNames = {
  details: { type: Object.fromEntries(walletActions.map(({ code, text }) => [code, text])) },
  wallet_transfer: {
    type: {
      ...Object.fromEntries(operations.map(({ type, short }) => [type, short])),
      // The platform's own, without a payment behind it.
      OPTR: 'Выплата Оператором',
    },
  },
  walletOperationTypes: Object.fromEntries(operations.map(({ type, full }) => [type, full])),
};
