// The data of the bank stand-in: customers, their money in kopecks, their documents and files.
import type { Authority } from '~standin/sdk/authority';
import type { Bytes } from '~standin/sdk/keys';
import type { KeyOwner } from '~standin/sdk/seed';
import type { AutoPayment } from './auto_payments';
import type { CertificateOrder } from './certificates';
import type { ClosedWallet } from './closed_wallets';
import type { PlatformDocument } from './documents';
import { reject } from './http';
import type { OmissionStyle } from './minimal_replies';
import type { Notification } from './notifications';
import type { PetitionType } from './petition_types';
import type { TransferRegistry } from './transfer_registries';

/**
 * A customer of the bank. If standin/sdk/seed.ts has a key for this customer, `participantId` and `walletId` are the
 * same in both places.
 */
export interface Customer extends Pick<KeyOwner, 'name' | 'participantId' | 'walletId'> {
  id: number;
  phone: string;
  /** Only set for companies. */
  requisites?: { ogrn: string; inn: string; kpp: string };
  /**
   * Whether the bank issues the customer's certificates by hand. An order for a certificate then stays pending until
   * the order's `script` is cleared.
   */
  isServedByHand?: boolean;
  /**
   * The customer's accounts, cards and so on, in the format of the bank's reply. An account's balance comes from the
   * entry in `accounts` with the same number.
   */
  products: { category: string; number?: string; [key: string]: unknown }[];
}

export interface Account {
  number: string;
  customer: Customer;
  kopecks: number;
}

/** Active, blocked, closed or suspended. */
export type WalletStatus = 'ACTV' | 'BLCK' | 'CLSD' | 'SUSP';

/** An account in digital rubles on the platform. */
export interface Wallet extends Account {
  status: WalletStatus;
  /** Verifies the wallet's signatures. Null until the first certificate is activated, and after a revocation. */
  certificate: { id: string | null; fingerprint: string; bytes: Bytes } | null;
  /**
   * Restrictions such as arrests, in the format of the bank's reply. While there are any, no money can leave the
   * wallet.
   */
  restrictions: { name: string; code: string; amount?: number; [key: string]: unknown }[];
  /** Consents that the customer has given, in the format of the bank's reply. */
  consents: { authId: string; authType: string; participantId: string; name: string; [key: string]: unknown }[];
}

export type PetitionState = 'NEW' | 'SIGNING' | 'SIGNED' | 'REJECTED' | 'REVOKED';

export interface Petition {
  id: number;
  type: string;
  customer: Customer;
  fields: Map<string, unknown>;
  attachments: StoredFile[];
  state: PetitionState;
  stateInfo: string | null;
  created: Date;
  signedAt: Date | null;
  signing: Signing | null;
  approval: Approval;
}

/** How far the platform has approved a document. The approval starts again after each change of the document. */
export interface Approval {
  /** Last result of the fraud check. Null if a new check is needed. */
  fraud: string | null;
  /** Whether the platform's own document for the petition is signed with the wallet's key. */
  isSigned: boolean;
}

/** The signing of a document, from the first code until the document is changed or the signing is stopped. */
export interface Signing {
  contextId: string;
  /** Empty if the document needs no code. */
  code: string;
  codeNumber: number;
  codeEnds: number;
  wrongCodes: number;
  script: Script;
}

/**
 * How the bank carries out a document that was confirmed with the correct code, or an order for a certificate: at once,
 * after some time, or not at all.
 */
export interface Script {
  /** How many queries of the state the bank answers with "not ready yet". */
  polls?: number;
  /** If set, the bank then rejects the document or the order with this reason. */
  rejection?: string;
}

export interface StoredFile {
  id: number;
  uuid: string;
  customer: Customer;
  name: string;
  bytes: Uint8Array;
}

/** An SMS with a one-time code. */
export interface Sms {
  phone: string;
  text: string;
  code: string;
}

export interface BankState {
  customers: Customer[];
  /** All accounts by number, including the wallets. */
  accounts: Map<string, Account>;
  wallets: Wallet[];
  /** Wallets that customers had before the present one. */
  closedWallets: ClosedWallet[];
  petitionTypes: Map<string, PetitionType>;
  petitions: Petition[];
  autoPayments: AutoPayment[];
  registries: TransferRegistry[];
  files: StoredFile[];
  /** Scripts for the next documents that are confirmed with the correct code. Each script is used once. */
  signingScripts: Script[];
  /** Scripts for the next orders and revocations of certificates. Each script is used once. */
  certificateScripts: Script[];
  /** Results of the next fraud checks. Each result is used once. */
  fraudAnswers: string[];
  /** Documents of the platform that wait for the customer's signature, by message id. */
  documents: Map<string, PlatformDocument>;
  notifications: Notification[];
  archives: { id: number; wallet: Wallet; startDate: string; endDate: string }[];
  certificateOrders: CertificateOrder[];
  /** Returns the authority that issues the bank's certificates. The first call creates it. */
  authority: () => Promise<Authority>;
  /** The last numeric id that was given to anything. All kinds of data share one sequence. */
  lastId: number;
  codesSent: number;
  sendSms: (sms: Sms) => void;
  omittedFields: OmissionStyle | undefined;
}

/** Converts rubles to kopecks. Rejects an amount that isn't positive or has a fraction of a kopeck. */
export function toKopecks(rubles: number): number {
  const kopecks = Math.round(rubles * 100);
  if (kopecks <= 0) reject('nullable', 'Введите сумму', { field: 'amount' });
  if (Math.abs(rubles * 100 - kopecks) > 1e-4) reject('invalid', 'Неверная сумма', { field: 'amount' });
  return kopecks;
}

/** Checks a transfer of money and returns a function that makes it. */
export function transfer(from: Account, to: Account, rubles: number): () => void {
  const kopecks = toKopecks(rubles);
  if (from.kopecks < kopecks) reject('D008', 'Недостаточно средств для выполнения операции', { field: 'amount' });
  return () => {
    from.kopecks -= kopecks;
    to.kopecks += kopecks;
  };
}
