// Requests that save, list, show, print or delete a customer's documents. The bank has two APIs for documents. Each has
// a `Dialect`, which describes where the two differ.
import * as v from 'valibot';
import { withdrawDocuments } from './documents';
import { file, reject } from './http';
import { openWallet } from './openings';
import { pdf } from './pdf';
import { type Routes, withBody, withoutBody } from './route';
import type { BankState, Customer, Petition, PetitionState } from './state';

export interface Dialect {
  paths: Record<'history' | 'info' | 'save' | 'preSign' | 'sign' | 'signingState', string>;
  /** Additional keys in the request to the path `info`. */
  infoKeys: v.ObjectEntries;
  /** Additional keys in the request to the path `preSign`. */
  preSignKeys: v.ObjectEntries;
  categories: v.GenericSchema<unknown, string[] | null>;
  writeDate(date: Date): string;
  writeFields(fields: [name: string, value: unknown][]): unknown;
  writeSaved(petitionId: number): unknown;
}

export const jsonDialect: Dialect = {
  paths: {
    history: '/json/petitions/history',
    info: '/json/petitions/petition_info',
    save: '/json/petitions/save',
    preSign: '/json/group_documents/bulk_pre_sign',
    sign: '/json/group_documents/bulk_sign',
    signingState: '/json/group_documents/signing_state',
  },
  infoKeys: {},
  preSignKeys: { contextId: v.nullable(v.string()) },
  categories: v.nullable(v.pipe(v.array(v.string()), v.nonEmpty())),
  writeDate: (date) => localTime(date).slice(0, 10),
  writeFields: (fields) =>
    fields.map(([name, value], order) => ({ name, value, type: 'text', label: name, isShow: true, order })),
  writeSaved: (petitionId) => petitionId,
};

export const restDialect = (base: string): Dialect => ({
  paths: {
    history: `${base}/petition/history`,
    info: `${base}/petition/info`,
    save: `${base}/petition/save`,
    preSign: `${base}/petition/pre_sign`,
    sign: `${base}/petition/sign`,
    signingState: `${base}/petition/signing_state`,
  },
  infoKeys: { withSignatures: v.nullable(v.boolean()) },
  preSignKeys: {},
  categories: v.array(v.string()),
  writeDate: (date) => localTime(date),
  writeFields: (fields) => Object.fromEntries(fields),
  writeSaved: (petitionId) => ({ petitionId }),
});

const id = v.pipe(v.union([v.string(), v.number()]), v.transform(Number), v.integer());
const optionalText = v.nullable(v.string());
/** Converts 31.01.2027 to 2027-01-31. */
const day = v.pipe(
  v.string(),
  v.regex(/^\d\d\.\d\d\.\d{4}$/),
  v.transform((text) => text.split('.').reverse().join('-')),
);

export const petitions = (bank: BankState, dialect: Dialect): Routes => ({
  [`POST ${dialect.paths.history}`]: withBody(
    v.strictObject({
      max: v.pipe(v.number(), v.integer(), v.minValue(1)),
      offset: v.pipe(v.number(), v.integer(), v.minValue(0)),
      category: dialect.categories,
      type: v.string(),
      search: v.strictObject({
        searchQuery: v.optional(v.string(), ''),
        startDate: v.optional(day),
        endDate: v.optional(day),
      }),
      excludeStates: v.null(),
      states: v.null(),
      filterType: v.null(),
      sortParams: v.null(),
    }),
    ({ max, offset, category, type, search }, { customer }) => {
      const { searchQuery, startDate = '', endDate = '9999' } = search;
      return bank.petitions
        .filter((petition) => {
          const created = localTime(petition.created).slice(0, 10);
          const codes = [petition.type, bank.petitionTypes.get(petition.type)?.category ?? ''];
          const words = [petition.id, ...petition.fields.values()].join(' ').toLowerCase();
          return (
            petition.customer === customer &&
            (!category?.length || codes.some((code) => category.includes(code))) &&
            (!type || codes.includes(type)) &&
            created >= startDate &&
            created <= endDate &&
            words.includes(searchQuery.toLowerCase())
          );
        })
        .reverse()
        .slice(offset, offset + max)
        .map((petition) => ({
          ...details(bank, petition),
          id: petition.id,
          number: String(petition.id),
          date: dialect.writeDate(petition.created),
          dateCreated: localTime(petition.created),
          type: petition.type,
          name: bank.petitionTypes.get(petition.type)?.name,
          categoryCode: petition.type,
          viewed: true,
          fieldValues: { ...Object.fromEntries(petition.fields), dateCreated: localTime(petition.created) },
        }));
    },
  ),

  [`POST ${dialect.paths.info}`]: withBody(
    v.strictObject({ itemCode: v.string(), petitionId: optionalText, linkedId: optionalText, ...dialect.infoKeys }),
    (sent, { customer }) => infoOf(bank, customer, dialect, sent),
  ),

  [`POST ${dialect.paths.save}`]: withBody(
    v.strictObject({
      itemCode: v.string(),
      // A new document has the text "null" as its id.
      petitionId: v.pipe(v.string(), v.regex(/^(\d+|null)$/)),
      fields: v.record(v.string(), v.unknown()),
      linkedId: optionalText,
      attachments: v.array(
        v.strictObject({
          id: v.nullable(v.number()),
          uuid: optionalText,
          uid: optionalText,
          name: v.string(),
          kind: optionalText,
        }),
      ),
    }),
    (body, { customer }) => {
      const type = typeOf(bank, body.itemCode);
      const saved =
        body.petitionId === 'null' ? undefined : findPetition(bank, customer, body.petitionId, body.itemCode);
      if (saved) checkUnsigned(saved);
      const fields = new Map(Object.entries(body.fields));
      const attachments = body.attachments.map(({ id, uuid, name }) => {
        const known = bank.files.find((each) => each.customer === customer && (each.uuid === uuid || each.id === id));
        return known ?? reject('attachment_not_found', `Файл не загружен: ${name}`);
      });
      type.prepare({ customer, fields }, bank);
      if (!saved) return dialect.writeSaved(addPetition(bank, customer, body.itemCode, fields, attachments).id);
      withdrawDocuments(bank, saved);
      return dialect.writeSaved(Object.assign(saved, draftOf(fields, attachments)).id);
    },
  ),
});

/** The agreement that opens a wallet is saved and read with requests of its own. */
export const agreements = (bank: BankState): Routes => ({
  'POST /issue/submit': withoutBody(({ customer }) => {
    openWallet(bank, customer);
    return addPetition(bank, customer, 'wallet_agreement', new Map(), []).id;
  }),
  'POST /issue/info': withBody(v.strictObject({ petitionId: optionalText }), ({ petitionId }, { customer }) =>
    infoOf(bank, customer, restDialect(''), {
      itemCode: 'wallet_agreement',
      // The id is the text "null" until the customer has agreed.
      petitionId: petitionId === 'null' ? null : petitionId,
      linkedId: null,
    }),
  ),
});

function infoOf(
  bank: BankState,
  customer: Customer,
  { writeFields }: Dialect,
  { itemCode, petitionId, linkedId }: { itemCode: string; petitionId: string | null; linkedId: string | null },
) {
  const typeName = typeOf(bank, itemCode).name;
  // `linkedId` names the document from which a new document takes its fields. It is the document's id, or its type and
  // id, such as "wallet_set_periodic_17".
  const [, linkedType = itemCode, linked = linkedId] = /^(\w+)_(\d+)$/.exec(linkedId ?? '') ?? [];
  const known = petitionId ?? linked;
  if (known === null) return { typeName };
  const petition = findPetition(bank, customer, known, petitionId === null ? linkedType : itemCode);
  const fields = writeFields([...petition.fields, ['type', itemCode]]);
  return petitionId === null ? { typeName, fields } : { typeName, fields, ...details(bank, petition) };
}

type Content = [fields: Petition['fields'], attachments: Petition['attachments']];

function addPetition(bank: BankState, customer: Customer, type: string, ...content: Content): Petition {
  const id = ++bank.lastId;
  const petition = { id, type, customer, created: new Date(), signedAt: null, ...draftOf(...content) };
  bank.petitions.push(petition);
  return petition;
}

/**
 * Adds a payment that is already carried out, such as one from the past or from a registry. Moves no money. Returns the
 * operation's id.
 */
export function addSigned(
  bank: BankState,
  customer: Customer,
  type: string,
  fields: Record<string, unknown>,
  at = new Date(),
): string {
  const petition = addPetition(bank, customer, type, new Map(Object.entries(fields)), []);
  const operationId = `OP${petition.id}`;
  petition.fields.set('operationId', operationId);
  const approval = { fraud: 'GOOD', isSigned: true };
  Object.assign(petition, { state: 'SIGNED', created: at, signedAt: at, approval });
  return operationId;
}

/**
 * Returns the data of a new or changed document. A changed document loses its approval and its codes, because they were
 * for the earlier content.
 */
const draftOf = (...[fields, attachments]: Content) => ({
  fields,
  attachments,
  state: 'NEW' as const,
  stateInfo: null,
  signing: null,
  approval: { fraud: null, isSigned: false },
});

const action = v.strictObject({ id, operationType: v.string() });

/** Requests for the other actions in a document's menu, such as printing. */
export const petitionActions = (bank: BankState): Routes => ({
  'POST /api/petition/revoke': withBody(action, (body, { customer }) => {
    stopSigning(findPetition(bank, customer, body.id), 'REVOKED');
    return { success: true };
  }),
  'POST /json/petitions/remove_signature': withBody(
    v.strictObject({ petitionId: id, itemCode: v.nullable(v.string()) }),
    (body, { customer }) => {
      stopSigning(findPetition(bank, customer, body.petitionId), 'NEW');
      return { success: true };
    },
  ),
  'POST /api/petition/delete': withBody(action, (body, { customer }) => {
    const petition = findPetition(bank, customer, body.id);
    checkUnsigned(petition);
    bank.petitions.splice(bank.petitions.indexOf(petition), 1);
    return { success: true };
  }),
  'POST /api/petition/printPdf': withBody(
    v.strictObject({ petitionId: id, petitionCode: v.string() }),
    (body, { customer }) => {
      const petition = findPetition(bank, customer, body.petitionId, body.petitionCode);
      const lines = [`${petition.type} ${petition.id}`, petition.state, `${petition.fields.get('amount') ?? ''} RUB`];
      return file(`Документ ${petition.id}.pdf`, 'application/pdf', pdf(lines));
    },
  ),
  'POST /download/petitions/xls': ({ customer, query }) => {
    const petition = findPetition(bank, customer, query.get('petitionId') ?? '', query.get('id') ?? '');
    const rows = [...petition.fields].map(([name, value]) => `${name}\t${value ?? ''}`);
    return file(`${petition.id}.xls`, 'application/vnd.ms-excel', new TextEncoder().encode(rows.join('\n')));
  },
});

/** Finds a document of this customer. Rejects the id of another customer's document. */
export function findPetition(bank: BankState, customer: Customer, id: string | number, type?: string): Petition {
  const found = bank.petitions.find((each) => each.customer === customer && String(each.id) === String(id));
  if (found && (type === undefined || found.type === type)) return found;
  return reject('PETITION_NOT_FOUND', 'Документ не найден', { status: 404 });
}

export function checkUnsigned({ state }: Petition): void {
  if (state !== 'NEW' && state !== 'REJECTED') reject('already_signed', 'Документ уже подписан');
}

export const typeOf = (bank: BankState, code: string) =>
  bank.petitionTypes.get(code) ?? reject('PETITION_UNAVAILABLE', 'Операция недоступна');

function stopSigning(petition: Petition, state: PetitionState): void {
  if (petition.state !== 'SIGNING') reject('not_signing', 'Документ нельзя отозвать');
  Object.assign(petition, { state, signing: null });
}

function details(bank: BankState, petition: Petition) {
  const { customer, state, stateInfo, signedAt } = petition;
  const { category, operationType } = typeOf(bank, petition.type);
  // A signed document that orders a file or moves money is already carried out. Other documents stay "SIGNED".
  const isDone = state === 'SIGNED' && (category ?? operationType) !== undefined;
  const unsigned = state === 'NEW' || state === 'REJECTED';
  return {
    state: isDone ? 'PROCESSED' : state,
    stateInfo,
    signatures: signedAt
      ? [
          {
            signTime: localTime(signedAt),
            signerName: customer.name,
            signerId: customer.id,
            type: typeOf(bank, petition.type).withoutCode ? 'none' : 'sms_otp',
            signerType: null,
            securityUserId: null,
          },
        ]
      : [],
    attachments: petition.attachments.map(({ id, uuid, name, bytes }) => ({ id, uuid, name, size: bytes.length })),
    availableActions: {
      canEdit: unsigned,
      canSign: unsigned,
      canDelete: unsigned,
      canRevoke: state === 'SIGNING',
      canCancel: state === 'SIGNING',
      canClone: true,
      hasPrint: true,
    },
  };
}

/** Formats a date as 2027-01-31T10:15:00, in the machine's time zone. The Swedish locale has almost this format. */
const localTime = (date: Date): string => date.toLocaleString('sv-SE').replace(' ', 'T');
