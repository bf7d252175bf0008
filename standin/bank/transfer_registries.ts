// Registries, which are payments to many people at once: a company uploads a file and has the platform make all
// payments in it. standin/sample/salaries.xml is an example.
import * as v from 'valibot';
import { fromBase64, toBase64 } from '~/host/bytes';
import { localDateFormat } from '~/ravel_app/date_utils/date_format';
import { acceptDocument, issueDocument, signedDocument } from './documents';
import { check, reject } from './http';
import type { PetitionType } from './petition_types';
import { addSigned } from './petitions';
import { type Routes, withBody } from './route';
import { type BankState, type Customer, toKopecks, transfer } from './state';
import { checkActive, ownWallet, walletOf } from './wallets';

interface Entry {
  number: number;
  amount: number;
  payeeWalletAccountNumber: string;
  payeeInn?: string | undefined;
  payeeLastName: string;
  payeeFirstName: string;
  payeeMiddleName?: string | undefined;
  purpose: string;
  status?: 'PROCESSED' | 'REJECTED';
  operationId?: string;
  statusReasonCode?: string;
  reasonAnnotation?: string;
}

export interface TransferRegistry {
  paymentId: string;
  customer: Customer;
  state: 'UPLOADED' | 'SENT' | 'PROCESSED' | 'REJECTED' | 'FRAUD_PODFT';
  created: Date;
  settled?: Date;
  purpose: string;
  incomeCode: string;
  priority: string;
  entries: Entry[];
}

const type = 'wallet_register_transfer';

/** The bank adds such a document for each payment of a registry. Customers can't create them. */
export const registryPetitions: Record<string, PetitionType> = {
  [type]: {
    name: 'Выплата по реестру распоряжений',
    operationType: 'REGISTER',
    prepare: () => reject('PETITION_UNAVAILABLE', 'Операция недоступна'),
  },
};

export const registryOperation = (fields: Map<string, unknown>) => ({
  registerId: fields.get('registerId'),
  incomeKind: fields.get('incomeKind'),
  priority: fields.get('priority'),
});

const filled = v.pipe(v.string(), v.nonEmpty());
const count = v.pipe(v.number(), v.integer(), v.minValue(0));
const day = v.optional(v.pipe(v.string(), v.isoDate()));
const paymentKey = v.strictObject({ paymentId: filled });

const registrySchema = v.object({ Назначение: filled, КодВидаДохода: v.string(), Очередность: v.string() });
const entrySchema = v.object({
  Номер: v.pipe(v.string(), v.digits(), v.transform(Number)),
  Сумма: v.pipe(v.string(), v.decimal(), v.transform(Number)),
  Счет: v.pipe(v.string(), v.length(20)),
  ИНН: v.optional(v.string()),
  Фамилия: filled,
  Имя: filled,
  Отчество: v.optional(v.string()),
});

/** Reads a registry in the encoding that its XML declares. Accounting systems write "windows-1251". */
function readFile(file: string) {
  const bytes = fromBase64(file);
  const encoding = /^<\?xml[^>]* encoding="([\w-]+)"/.exec(atob(file))?.[1] ?? 'utf-8';
  const xml = new TextDecoder(encoding).decode(bytes);
  const elements = (name: string) =>
    [...xml.matchAll(new RegExp(`<${name}\\s([^>]*)>`, 'g'))].map(([, attributes = '']) =>
      Object.fromEntries([...attributes.matchAll(/(\p{L}+)="([^"]*)"/gu)].map(([, key, value]) => [key, value])),
    );
  const registry = elements('Реестр')[0] ?? reject('invalid', 'В файле нет реестра');
  const { Назначение: purpose, КодВидаДохода: incomeCode, Очередность: priority } = check(registrySchema, registry);
  const lines = check(v.pipe(v.array(entrySchema), v.nonEmpty('В реестре нет записей')), elements('Запись'));
  const entries = lines.map((each): Entry => {
    toKopecks(each.Сумма);
    return {
      number: each.Номер,
      amount: each.Сумма,
      payeeWalletAccountNumber: each.Счет,
      payeeInn: each.ИНН,
      payeeLastName: each.Фамилия,
      payeeFirstName: each.Имя,
      payeeMiddleName: each.Отчество,
      purpose,
    };
  });
  return { purpose, incomeCode, priority, entries };
}

const sum = (entries: readonly Entry[]) => entries.reduce((total, { amount }) => total + toKopecks(amount), 0) / 100;
const isPaid = ({ status }: Entry) => status === 'PROCESSED';

function describe({ customer, created, settled, entries, ...registry }: TransferRegistry, payerAccount: string) {
  return {
    ...registry,
    type: 'B2C',
    totalAmount: sum(entries),
    executedAmount: settled ? sum(entries.filter(isPaid)) : null,
    payerWalletId: customer.walletId,
    payerWalletAccountNumber: payerAccount,
    dateCreated: created.toISOString(),
    settlementDate: settled?.toISOString() ?? null,
    transferInformation: entries,
  };
}

/** Makes all payments whose payee can be paid, and rejects the others. */
function execute(bank: BankState, registry: TransferRegistry): void {
  const { customer, entries, paymentId: registerId, incomeCode: incomeKind, priority } = registry;
  const payer = walletOf(bank, customer);
  for (const entry of entries) {
    const payee = bank.wallets.find(({ number }) => number === entry.payeeWalletAccountNumber);
    if (payee?.status !== 'ACTV' || payee === payer) {
      const reason = { statusReasonCode: 'D033', reasonAnnotation: 'Счет получателя не найден' };
      Object.assign(entry, { status: 'REJECTED', ...reason });
      continue;
    }
    const { amount, purpose } = entry;
    transfer(payer, payee, amount)();
    const payment = { amount, purpose, walletId: customer.walletId, payeeWalletId: payee.customer.walletId };
    entry.operationId = addSigned(bank, customer, type, { ...payment, registerId, incomeKind, priority });
    entry.status = 'PROCESSED';
  }
  Object.assign(registry, { state: 'PROCESSED', settled: new Date() });
}

export const transferRegistries = (bank: BankState): Routes => {
  const find = (customer: Customer, { paymentId }: { paymentId: string }) =>
    bank.registries.find((each) => each.customer === customer && each.paymentId === paymentId) ??
    reject('not_found', 'Реестр не найден', { status: 404 });
  const findUnsent = (customer: Customer, sent: { paymentId: string }) => {
    const found = find(customer, sent);
    if (found.state !== 'UPLOADED') reject('L005', 'Реестр уже отправлен');
    return found;
  };
  const toReply = (each: TransferRegistry) => describe(each, walletOf(bank, each.customer).number);
  const path = 'POST /cbr_pm/transfer_registry';

  return {
    // The newest registry comes first.
    [`${path}/list`]: withBody(
      v.strictObject({ limit: count, offset: count, search: v.nullable(v.string()), startDate: day, endDate: day }),
      ({ limit, offset, search, startDate = '', endDate = '9999' }, { customer }) =>
        bank.registries
          .filter(({ customer: owner, purpose, created }) => {
            const uploaded = localDateFormat.format(created);
            const isFound = purpose.toLowerCase().includes(search?.toLowerCase() ?? '');
            return owner === customer && isFound && uploaded >= startDate && uploaded <= endDate;
          })
          .reverse()
          .slice(offset, offset + limit)
          .map(toReply),
    ),
    [`${path}/details`]: withBody(paymentKey, (sent, { customer }) => toReply(find(customer, sent))),
    [`${path}/upload`]: withBody(
      v.strictObject({ file: v.pipe(v.string(), v.base64()), name: filled, fingerprint: v.string() }),
      ({ file, fingerprint }, { customer }) => {
        ownWallet(bank, customer, { fingerprint, participantId: customer.participantId });
        if (!customer.requisites) reject('L031', 'Реестры доступны только юридическим лицам');
        const paymentId = `R${++bank.lastId}`;
        const registry: TransferRegistry = {
          paymentId,
          customer,
          state: 'UPLOADED',
          created: new Date(),
          ...readFile(file),
        };
        bank.registries.push(registry);
        return toReply(registry);
      },
    ),
    [`${path}/delete`]: withBody(paymentKey, (sent, { customer }) => {
      const registry = findUnsent(customer, sent);
      bank.registries = bank.registries.filter((each) => each !== registry);
      return { success: true };
    }),
    [`${path}/download`]: withBody(paymentKey, (sent, { customer }) => {
      const { state, entries, paymentId } = find(customer, sent);
      if (state !== 'PROCESSED') reject('L005', 'Реестр еще не исполнен');
      const lines = entries.map(({ number, amount, status }) => `${number};${amount};${status}`);
      const fileBytes = toBase64(new TextEncoder().encode(lines.join('\n')));
      return { fileName: `${paymentId}.csv`, fileBytes };
    }),

    [`${path}/pre_send`]: withBody(
      v.strictObject({ paymentId: filled, agreement: v.literal(true), fingerprint: v.string() }),
      ({ fingerprint, ...sent }, { customer }) => {
        const wallet = ownWallet(bank, customer, { fingerprint, participantId: customer.participantId });
        const unsent = findUnsent(customer, sent);
        checkActive(wallet);
        return issueDocument(bank, customer, 'registry', unsent, { details: { Amt: sum(unsent.entries) } });
      },
    ),
    [`${path}/send_signed`]: withBody(
      v.strictObject({ paymentId: filled, ...signedDocument }),
      async ({ paymentId, ...sent }, { customer }) => {
        const signed = await acceptDocument(bank, customer, 'registry', sent);
        if (signed !== findUnsent(customer, { paymentId }))
          reject('PETITION_NOT_FOUND', 'Документ платформы относится к другому реестру');
        const wallet = walletOf(bank, customer);
        checkActive(wallet);
        if (wallet.kopecks < toKopecks(sum(signed.entries))) return { success: false };
        execute(bank, signed);
        return { success: true };
      },
    ),
  };
};
