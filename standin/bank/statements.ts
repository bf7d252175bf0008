// Orders of statements: documents that are signed once with the wallet's key. The file is ready as soon as the customer
// has confirmed the order.
import * as v from 'valibot';
import { acceptDocument, issueDocument, signedDocument } from './documents';
import { check, reject } from './http';
import { pdf } from './pdf';
import type { PetitionType } from './petition_types';
import { checkUnsigned, findPetition, typeOf } from './petitions';
import { type Routes, withBody } from './route';
import type { BankState, Customer } from './state';
import { ownWallet } from './wallets';

const filled = v.pipe(v.string(), v.nonEmpty());
const time = v.pipe(v.string(), v.regex(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}$/));
const common = { docName: filled, fingerprint: v.string() };

function statement<T extends v.ObjectEntries>(
  name: string,
  entries: T,
  checkMore: (sent: v.InferOutput<v.ObjectSchema<T, undefined>>, bank: BankState, customer: Customer) => void,
): PetitionType {
  return {
    name,
    category: 'wallet_order_document',
    platform: 'signedOnce',
    prepare({ customer, fields }, bank) {
      const sent = Object.fromEntries(fields);
      const { fingerprint } = check(v.object(common), sent);
      ownWallet(bank, customer, { fingerprint, participantId: customer.participantId });
      checkMore(check(v.object(entries), sent), bank, customer);
      return () => {
        const named = { id: ++bank.lastId, uuid: crypto.randomUUID(), name: `${name}.pdf` };
        const file = { ...named, customer, bytes: pdf(['Statement']) };
        bank.files.push(file);
        bank.petitions.find((petition) => petition.fields === fields)?.attachments.push(file);
      };
    },
  };
}

/** Rejects a wallet that has never been the customer's. Accepts the customer's closed wallets. */
function checkWallet(bank: BankState, customer: Customer, walletId: string): void {
  const closed = bank.closedWallets.some((wallet) => wallet.customer === customer && wallet.walletId === walletId);
  if (!closed && walletId !== customer.walletId) reject('L018', 'Счет цифрового рубля не принадлежит клиенту');
}

export const statementPetitions: Record<string, PetitionType> = {
  wallet_order_notice: statement(
    'Извещение об операциях',
    { walletId: filled, fromDate: time, toDate: time },
    ({ walletId, fromDate, toDate }, bank, customer) => {
      checkWallet(bank, customer, walletId);
      if (fromDate > toDate) reject('invalid', 'Неверный период', { field: 'date' });
    },
  ),
  wallet_order_report_account: statement(
    'Справка о наличии счетов',
    { accountType: v.picklist(['active', 'all_account']) },
    () => {},
  ),
  wallet_order_report_balance: statement(
    'Справка о доступном остатке',
    { walletId: filled, reportingDate: time },
    ({ walletId }, bank, customer) => checkWallet(bank, customer, walletId),
  ),
  wallet_order_report: statement('Распоряжение', { linkedOperationId: filled }, ({ linkedOperationId }, bank) => {
    if (!bank.petitions.some(({ fields }) => fields.get('operationId') === linkedOperationId))
      reject('not_found', 'Операция не найдена');
  }),
};

const named = { itemCode: v.string(), petitionId: v.pipe(v.number(), v.integer()) };

export const statements = (bank: BankState): Routes => {
  const findUnsigned = (customer: Customer, { itemCode, petitionId }: { itemCode: string; petitionId: number }) => {
    const petition = findPetition(bank, customer, petitionId, itemCode);
    checkUnsigned(petition);
    if (!typeOf(bank, itemCode).category) reject('PETITION_UNAVAILABLE', 'Операция недоступна');
    return petition;
  };

  return {
    'POST /cbr_pm/get_document/pre_sign': withBody(v.strictObject(named), (sent, { customer }) =>
      issueDocument(bank, customer, 'statement', findUnsigned(customer, sent)),
    ),
    'POST /cbr_pm/get_document/save_signed': withBody(
      v.strictObject({ ...named, ...signedDocument }),
      async ({ itemCode, petitionId, ...sent }, { customer }) => {
        const petition = findUnsigned(customer, { itemCode, petitionId });
        if ((await acceptDocument(bank, customer, 'statement', sent)) !== petition)
          reject('PETITION_NOT_FOUND', 'Документ платформы относится к другому запросу');
        petition.approval = { fraud: 'GOOD', isSigned: true };
        return { success: true };
      },
    ),
    'POST /cbr_pm/get_linked_documents': withBody(
      v.strictObject({ operationId: filled }),
      ({ operationId }, { customer }) => {
        const orders = bank.petitions.filter(
          ({ customer: owner, fields }) => owner === customer && fields.get('linkedOperationId') === operationId,
        );
        const files = orders.flatMap(({ attachments }) => attachments);
        return {
          attachments: files.map(({ id, uuid, name, bytes }) => ({ id, uuid, name, size: bytes.length })),
          petitionId: orders.at(-1)?.id.toString() ?? null,
        };
      },
    ),
  };
};
