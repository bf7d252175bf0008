// Describes a kind of payment as data. The pages of this folder do the rest: see docs/payments.md.
import type { ComponentType } from 'preact';
import type { JsonObject } from '~/host/json';
import type { Dictionary } from '~/toolkit/dictionary';
import type { HistoryOperation } from '~/wallet/core/history/wallet_history';
import type { ViewRow, ViewRows } from '~/wallet/widgets/view_rows/view_rows';
import type { HistoryKey, TextKey } from './text_keys';

/** Error codes for what can be wrong with the customer's wallet. */
export type WalletFault = 'wallet_blocked' | 'wallet_close' | 'cert_revoked';

/**
 * Props of a payment's form, confirmation page and result page. They don't include `history`, because some kinds of
 * payment never appear in the wallet's history. For example, the history doesn't show auto-payments, but only the
 * transfers that the platform makes for them.
 */
export type PaymentProps = { payment: Omit<Payment, 'history'> };

export type Payment<T = JsonObject> = {
  /** The page with the form, which extends `PaymentEditPage`. */
  readonly EditPage: ComponentType<PaymentProps>;
  /** Name of the form's theme variant. Has no effect in themes that don't define the variant. */
  readonly variant?: string;
  /** Key of the title of the form and the result page, among the payment's texts. */
  readonly title: TextKey<T>;
  /**
   * The faults of the wallet for which the form rejects the payment. By default "wallet_blocked" and "cert_revoked".
   */
  readonly walletFaults?: readonly WalletFault[];
  /**
   * Whether the customer sees all faults of the wallet together with the errors of the form. By default they see only
   * the first fault.
   */
  readonly showsAllErrors?: boolean;
  /** What the customer reads before confirming. The source of the rows is the document as saved by the bank. */
  readonly signRows: ViewRows<Dictionary, TextKey<T>>;
  /** The details on the result page, if they differ from `signRows`. */
  readonly resultRows?: ViewRows<Dictionary, TextKey<T>>;
  /** False if the platform doesn't need a separate signature for the payment's digest. */
  readonly signDigest?: boolean;
  /** Called by the confirmation page when the payment has succeeded, before the result is shown. */
  onSigned?(): void;
  /**
   * If the host has opened the payment, the module sends the host a message after a success. This is the prefix of the
   * message's name: "c2b" for "c2bFinished".
   */
  readonly nativePrefix?: string;
  readonly history: {
    /** Returns the key of the page title. */
    title(isIncoming: boolean): TextKey<T>;
    /**
     * Returns the key of the operation's name. By default, the page shows the name `full` from the table in
     * payments.ts.
     */
    operationType?(): TextKey<T> | undefined;
    /** The rows between the amount and the operation's id. Their labels are under "history_view". */
    readonly rows: readonly ViewRow<HistoryOperation, HistoryKey<T>>[];
  };
};
