// What the bank stand-in knows: customers, their money in whole kopecks, their documents and files.
import type { Authority } from '~standin/sdk/authority';
import type { Bytes } from '~standin/sdk/keys';
import type { KeyOwner } from '~standin/sdk/seed';
import type { AutoPayment } from './auto_payments';
import type { CertificateOrder } from './certificates';
import type { ClosedWallet } from './closed_wallets';
import type { PlatformDocument } from './documents';
import { refuse } from './http';
import type { Notification } from './notifications';
import type { PetitionType } from './petition_types';
import type { Silence } from './terse';
import type { TransferRegistry } from './transfer_registries';

/** The ids on the digital-ruble platform are those of the customer's keys in the SDK stand-in. */
export interface Customer extends Pick<KeyOwner, 'name' | 'participantId' | 'walletId'> {
  id: number;
  phone: string;
  /** Only a company has them. */
  requisites?: { ogrn: string; inn: string; kpp: string };
  /** Certificates for such a customer aren't issued before their order's script is taken away. */
  isServedByHand?: boolean;
  /** As the bank lists them; an account's balance is that of the account with its number. */
  products: { category: string; number?: string; [key: string]: unknown }[];
}

export interface Account {
  number: string;
  customer: Customer;
  kopecks: number;
}

/** Active, blocked, closed, suspended. */
export type WalletStatus = 'ACTV' | 'BLCK' | 'CLSD' | 'SUSP';

/** An account in digital rubles, as the platform keeps it. */
export interface Wallet extends Account {
  status: WalletStatus;
  /** Signatures are checked against it. There is none before the first is sent in, and after a revocation. */
  certificate: { id: string | null; fingerprint: string; bytes: Bytes } | null;
  /** Arrests and the like, in the form in which the bank tells them. While there are any, no money leaves. */
  restrictions: { name: string; code: string; amount?: number; [key: string]: unknown }[];
  /** What the customer allows others, in the form in which the bank tells it. */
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

/** How far the platform has come with a document; it begins anew with each change. */
export interface Approval {
  /** The last answer to the fraud check; none while it is to be asked again. */
  fraud: string | null;
  /** The customer's key has signed what the platform made of the document. */
  isSigned: boolean;
}

/** From the first code that was sent for a document until the document is changed. */
export interface Signing {
  contextId: string;
  /** Empty when a tap is enough. */
  code: string;
  codeNumber: number;
  codeEnds: number;
  wrongCodes: number;
  script: Script;
}

/** How the bank deals with something that can take its time: a document after the right code, or a certificate. */
export interface Script {
  /** How many times it answers "ask again" before the matter is settled. */
  polls?: number;
  /** The reason for which it then refuses. */
  refusal?: string;
}

export interface StoredFile {
  id: number;
  uuid: string;
  customer: Customer;
  name: string;
  bytes: Uint8Array;
}

/** A one-time code on its way to the customer's phone. */
export interface Sms {
  phone: string;
  text: string;
  code: string;
}

export interface BankState {
  customers: Customer[];
  /** By number, the wallets among them. */
  accounts: Map<string, Account>;
  wallets: Wallet[];
  /** Those that customers had before. */
  closedWallets: ClosedWallet[];
  petitionTypes: Map<string, PetitionType>;
  petitions: Petition[];
  autoPayments: AutoPayment[];
  registries: TransferRegistry[];
  files: StoredFile[];
  /** For the next documents that get their right code, one each. */
  signingScripts: Script[];
  /** For the next certificates that are ordered or revoked. */
  certificateScripts: Script[];
  /** The next answers to the fraud check. */
  fraudAnswers: string[];
  /** Those that await the customer's signature, by message id. */
  documents: Map<string, PlatformDocument>;
  notifications: Notification[];
  archives: { id: number; wallet: Wallet; startDate: string; endDate: string }[];
  certificateOrders: CertificateOrder[];
  /** Made when it is first needed. */
  authority: () => Promise<Authority>;
  /** Of whatever has a number. */
  lastId: number;
  codesSent: number;
  sendSms: (sms: Sms) => void;
  silence: Silence | undefined;
}

/** Amounts come as rubles; a part of a kopeck is refused. */
export function toKopecks(rubles: number): number {
  const kopecks = Math.round(rubles * 100);
  if (kopecks <= 0) refuse('nullable', 'Введите сумму', { field: 'amount' });
  if (Math.abs(rubles * 100 - kopecks) > 1e-4) refuse('invalid', 'Неверная сумма', { field: 'amount' });
  return kopecks;
}

/** Checks a movement of money and returns what makes it. */
export function transfer(from: Account, to: Account, rubles: number): () => void {
  const kopecks = toKopecks(rubles);
  if (from.kopecks < kopecks) refuse('D008', 'Недостаточно средств для выполнения операции', { field: 'amount' });
  return () => {
    from.kopecks -= kopecks;
    to.kopecks += kopecks;
  };
}
