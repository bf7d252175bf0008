// What the bank stand-in knows: customers, their money in whole kopecks, their documents and files.
import type { KeyOwner } from '~standin/sdk/seed';
import { refuse } from './http';
import type { PetitionType } from './petition_types';

/** The ids on the digital-ruble platform are those of the customer's keys in the SDK stand-in. */
export interface Customer extends Pick<KeyOwner, 'name' | 'participantId' | 'walletId'> {
  id: number;
  phone: string;
  /** Only a company has them. */
  requisites?: { ogrn: string; inn: string; kpp: string };
  /** As the bank lists them; an account's balance is that of the account with its number. */
  products: { category: string; number?: string; [key: string]: unknown }[];
}

export interface Account {
  customer: Customer;
  kopecks: number;
  isWallet: boolean;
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
}

/** From the first code that was sent for a document until the document is changed. */
export interface Signing {
  contextId: string;
  /** Empty when a tap is enough. */
  code: string;
  codeNumber: number;
  codeEnds: number;
  wrongCodes: number;
  script: SigningScript;
}

/** How the bank deals with a document after the right code. */
export interface SigningScript {
  /** How many times it answers "ask again" before the document is final. */
  polls?: number;
  /** The reason for which it then refuses the document. */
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
  /** By number. */
  accounts: Map<string, Account>;
  petitionTypes: Map<string, PetitionType>;
  petitions: Petition[];
  files: StoredFile[];
  /** For the next documents that get their right code, one each. */
  signingScripts: SigningScript[];
  /** Of documents and files. */
  lastId: number;
  codesSent: number;
  sendSms: (sms: Sms) => void;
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
