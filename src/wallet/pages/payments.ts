// The table of the kinds of payment that appear in the history. It defines the payments' routes, their names in the
// history and the links on the wallet's page. The table is loaded at the start, so it imports the pages' code and texts
// dynamically. docs/payments.md says how to add a row.
import type firstIcons from '~/ravel_app/icons/first_icons.json';
import type { LayoutGuard } from '~/ravel_app/router/page_router';
import { page } from '~/wallet/widgets/route_rows';
import { checkRestrictionsAppGuard } from './petition/check_restrictions_app_guard';
import { type Pages, paymentRoutes } from './petition/payment_routes';
import { merchantPaymentRoutes } from './wallet_c2b_transfer/routes';

export type PaymentKind = {
  /** The payment's pages. Their routes begin with "petition/" and the payment's key in this table. */
  readonly routes: Pages;
  /**
   * If one of these guards rejects the customer, the payment's pages don't open, except for the result of a payment
   * that was just confirmed.
   */
  readonly guards: readonly LayoutGuard[];
  /** The link on the wallet's page that starts the payment. False if the payment starts elsewhere. */
  readonly action: WalletAction | false;
  /** This payment's labels in the history, keyed by operation type. */
  readonly operations: Readonly<Record<string, OperationNames>>;
};

type WalletAction = {
  /** Identifies the link in the setting "ovant.cbr_pm.actions.transfer_items". */
  readonly code: string;
  /** Must be one of the icons that are loaded before the wallet's page. */
  readonly icon: keyof typeof firstIcons;
  readonly text: string;
  /** Type of customer who sees the link. By default, everybody sees it. */
  readonly allowedType?: 'physical' | 'corporate';
  /** Route that the link opens. By default, the payment's form. */
  readonly route?: string;
};

type OperationNames = {
  /** Label in the list of operations. The history's search also looks for these words. */
  readonly short: string;
  /** Label on the page of a single payment. */
  readonly full: string;
};

type Kinds = Readonly<Record<string, PaymentKind>>;
type OperationTypes<K extends Kinds> = { [Code in keyof K]: keyof K[Code]['operations'] }[keyof K];
type ActionCode<Kind> = Kind extends { action: { code: infer Code } } ? Code : undefined;
type ActionCodes<K extends Kinds> = Exclude<{ [Code in keyof K]: ActionCode<K[Code]> }[keyof K], undefined>;
/**
 * Makes the compiler report an error if two kinds of payment have the same operation type or the same action code. The
 * history finds a payment's page by its operation type, and the wallet's page finds a link's text by its action code.
 */
type UniqueNames<K extends Kinds> = {
  [Code in keyof K]: {
    operations: {
      [Type in keyof K[Code]['operations']]: Type extends OperationTypes<Omit<K, Code>>
        ? 'Another kind of payment has the same operation type'
        : OperationNames;
    };
    action: ActionCode<K[Code]> extends ActionCodes<Omit<K, Code>>
      ? 'Another kind of payment has the same action code'
      : unknown;
  };
};
const kindsOfPayment = <const K extends Kinds>(rows: K & UniqueNames<K>): Kinds => rows;

/** The wallet's page offers the payments in this order. */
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
  // Payments that a company makes with a registry. Registries have pages of their own.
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
    // The wallet's page has no link for refunds. A refund starts on the page of the payment that is refunded.
    action: false,
    operations: { B2C: { short: 'Возврат средств', full: 'Возврат цифровых рублей' } },
  },
});

const kinds = Object.entries(payments);
const operations = kinds.flatMap(([code, kind]) =>
  Object.entries(kind.operations).map(([type, names]) => ({ type, code, ...names })),
);
const codes = new Map<string | undefined, string>(operations.map(({ type, code }) => [type, code]));

/** Returns the code of the payment that has this operation type, or undefined if there is none. */
export const paymentOf = (operationType: string | undefined) => codes.get(operationType);

export const walletActions = kinds.flatMap(([code, { action }]) =>
  action ? [{ route: `petition/${code}`, ...action }] : [],
);

/** The table's texts, under the keys by which pages look them up. */
export const paymentNames = {
  details: { type: Object.fromEntries(walletActions.map(({ code, text }) => [code, text])) },
  wallet_transfer: {
    type: {
      ...Object.fromEntries(operations.map(({ type, short }) => [type, short])),
      // A payout by the platform itself. It has no row in the table of payments.
      OPTR: 'Выплата Оператором',
    },
  },
  walletOperationTypes: Object.fromEntries(operations.map(({ type, full }) => [type, full])),
};
