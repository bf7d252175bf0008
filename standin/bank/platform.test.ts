// The digital-ruble platform behind the bank stand-in, as a wallet meets it: every document signed and encrypted by hand.
import 'reflect-metadata';
import { Pkcs10CertificateRequest } from '@peculiar/x509';
import { expect, test } from 'vitest';
import { fromBase64, toBase64 } from '~/host/bytes';
import { type Bytes, encrypt, fingerprint } from '~standin/sdk/keys';
import { createSdk } from '~standin/sdk/sdk';
import { company, installKey, type KeyOwner, person } from '~standin/sdk/seed';
import { SdkStatus } from '~standin/sdk/status';
import { codeOf, openClient } from './client.fixture';
import { companyId, personId } from './seed';
import { seedWallet } from './seed_wallet';
import { tlsGateway } from './tls_gateway';

const byPhone = 'wallet_by_phone_transfer';
const b2b = 'wallet_b2b_transfer';
const elementOf = (xml: string, name: string) => xml.split(`<${name}>`)[1]?.split('</')[0] ?? '';

async function deflate(bytes: Bytes): Promise<Bytes> {
  const packed = new Blob([bytes]).stream().pipeThrough(new CompressionStream('deflate'));
  return new Uint8Array(await new Response(packed).arrayBuffer());
}

async function openWallet(owner: KeyOwner = person) {
  const customerId = owner === person ? personId : companyId;
  const client = openClient({}, customerId);
  const { bank, cookies, sms } = client;
  const sdk = createSdk({ send: tlsGateway(bank) });
  const stored = new Map(await seedWallet(bank, sdk, owner, { withTls: true }));
  const identity = {
    fingerprint: String(stored.get(`_cbrPmFingerprint_cr_${customerId}`)),
    walletId: String(stored.get(`_cbrPmWalledId_cr_${customerId}`)),
    participantId: String(stored.get(`_cbrPmParticipantId_cr_${customerId}`)),
  };
  const key = { UUID: String(stored.get(`cr_${customerId}`)), KEY_TYPE: 1 };
  const signWith = async (method: string, bytes: Bytes) =>
    toBase64((await sdk.call({ method, args: { ...key, TO_SIGN_BYTES: bytes } })).payload as Bytes);
  await sdk.call({ method: 'cbrpm_user_set_pin', args: { ...key, PIN: owner.password } });

  const ask = (path: string, body?: unknown) => client.ask(`/fl-dc-core${path}`, body);
  const askOverTls = async (path: string, body: unknown) => {
    const args = {
      UUID: stored.get('tls_user_id'),
      KEY_TYPE: 2,
      request_url: `https://gateway.example/wallet_fl${path}`,
      request_http_method: 'post',
      request_headers: ['Content-Type:application/json', `Cookie: JSESSIONID=${cookies.get('JSESSIONID')}`],
      request_body: JSON.stringify(body),
    };
    const { status, payload } = await sdk.call({ method: 'request', args });
    const { statusCode, response } = (payload ?? {}) as { statusCode?: number; response?: string };
    return { status: statusCode ?? status, body: JSON.parse(response ?? 'null') };
  };
  const { uuid } = (await ask('/cert/active_list')).body.find(({ name }: { name: string }) => name === 'ko.cer');
  const { body: encryptionCertificate } = await ask(`/cert/download?uuid=${uuid}`);
  /** What a body says that brings the document back, its record signed too where it has one. */
  const signed = async (document: string) => {
    let xml = Buffer.from(document, 'base64').toString('latin1');
    const record = elementOf(xml, 'Rcrd');
    if (record) {
      const digest = await signWith('cbrpm_sign_data', fromBase64(record));
      const fingerprint = Buffer.from(identity.fingerprint, 'hex').toString('base64');
      xml = xml
        .replace('</Rcrd>', `</Rcrd><Sgn>${digest}</Sgn>`)
        .replace('</DLDgst>', `</DLDgst><FngrPrt>${fingerprint}</FngrPrt>`);
    }
    const bytes = new Uint8Array(Buffer.from(xml, 'latin1'));
    const length = new Uint8Array(new Uint32Array([bytes.length]).buffer);
    const packed = new Uint8Array([...length, ...(await deflate(bytes))]);
    return {
      signature: await signWith('cbrpm_sign_message_detached', bytes),
      xml: toBase64(await encrypt(packed, encryptionCertificate)),
      requestId: elementOf(xml, 'OprId'),
      messageId: elementOf(xml, 'MsgId'),
      certUcId: stored.get('_cbrPmCertificateUcId'),
    };
  };

  const fields = {
    ...identity,
    amount: 250.5,
    feeAmount: 0,
    payerAccountNumber: bank.wallet(owner.walletId).number,
    ...(owner === person
      ? { payeePhone: '+79004004004' }
      : { payeeAccountNumber: '40901810000000003003', purpose: 'Счет' }),
  };
  const itemCode = owner === person ? byPhone : b2b;
  const save = (changes = {}, petitionId = 'null') =>
    ask('/petition/save', { itemCode, petitionId, fields: { ...fields, ...changes }, linkedId: null, attachments: [] });
  /** A saved payment with its steps up to the signature. */
  const pay = async (changes?: object) => {
    const payment = { petitionId: String((await save(changes)).body.petitionId), itemCode };
    const bulkList = [{ id: payment.petitionId, operationType: itemCode }];
    const steps = {
      possibility: () => ask('/petition/getPossibility', payment),
      check: () => ask('/petition/fraudCheck', payment),
      send: async (document: string) => ask('/petition/sendPossibility', { ...payment, ...(await signed(document)) }),
      model: async (document: string) => ask('/petition/walletSignModel', { ...payment, ...(await signed(document)) }),
      preSign: () => ask('/petition/pre_sign', { bulkList }),
      sign: async (contextId: string, code = sms.at(-1)?.code) => ask('/petition/sign', { contextId, signData: code }),
    };
    const approve = async () => {
      const { body: document } = await steps.possibility();
      await steps.check();
      await steps.model((await steps.send(document)).body);
      return steps.check();
    };
    return { payment, ...steps, approve };
  };
  return { ...client, askBank: client.ask, stored, identity, ask, askOverTls, signed, save, pay };
}

test('the balance is read with a signed request, also over the TLS channel of the wallet', async () => {
  const { bank, stored, identity, ask, askOverTls, signed } = await openWallet();
  for (const send of [ask, askOverTls]) {
    const { body: document } = await send('/cbr_pm/getXmlWalletInfo', identity);
    const { body } = await send('/cbr_pm/getWalletInfo', await signed(document));
    expect(body).toMatchObject({ id: person.walletId, balance: 1000, state: 'open', certificate: true });
    const kept = JSON.parse(String(stored.get(`_cbrPmWalletState_${person.walletId}`)));
    expect({ ...kept, actualDateTime: null }).toEqual({ ...body, actualDateTime: null });
  }
  bank.failNext('/wallet_fl/cbr_pm/getXmlWalletInfo', { lost: 'half' });
  bank.failHandshakes();
  for (const status of [SdkStatus.handshakeFailed, SdkStatus.connectionBroken, 200])
    expect(await askOverTls('/cbr_pm/getXmlWalletInfo', identity)).toMatchObject({ status });
});

test('a suspicious payment passes once the customer stands by it, and moves the money once', async () => {
  const { bank, ask, identity, signed, pay } = await openWallet();
  const { payment, possibility, check, send, model, preSign, sign } = await pay();
  bank.scriptFraud('SUSPECT');
  const first = (await possibility()).body;
  expect([(await check()).body, (await check()).body]).toEqual(['SUSPECT', 'SUSPECT']);
  await ask('/petition/fraudAcknowledge', { ...payment, acceptOperation: true });
  const { body: second } = await possibility();
  expect((await check()).body).toBe('GOOD');
  expect(codeOf(await send(first))).toBe('400 L030');
  const { body: document } = await send(second);
  expect((await model(document)).body).toEqual(expect.any(Number));
  expect((await check()).body).toBe('GOOD');

  const { contextId } = (await preSign()).body;
  expect((await sign(contextId, 'wrong')).body).toEqual({ success: false });
  expect(bank.balance('40901810000000001001')).toBe(1_000_00);
  expect((await sign(contextId)).body).toEqual({ success: true });
  expect(codeOf(await sign(contextId))).toBe('400 already_signed');
  expect([bank.balance('40901810000000001001'), bank.balance('40901810000000004004')]).toEqual([749_50, 250_50]);
  expect(bank.signed(byPhone)).toHaveLength(1);

  const period = { startDate: '2020-01-01', endDate: '2999-01-02' };
  const asked = async () =>
    signed((await ask('/cbr_pm/getXmlWalletInfo', { ...identity, ...period, closedWalletIds: null })).body);
  const operation = { amount: -250.5, operationType: 'C2C', counterpartyName: 'Петрова Анна Сергеевна' };
  const history = (await ask('/cbr_pm/getWalletHistory', await asked())).body;
  expect(history).toMatchObject({ amount: 749.5, operation: [operation] });
  await ask('/operations-archive/send', { ...(await asked()), ...period, endDate: '2999-01-01' });
  const unfiltered = { limit: 1, offset: 0, search: null };
  const [{ message }] = (await ask('/cbr_pm/notification/list', unfiltered)).body;
  const archiveId = Number(/archive_operations\/(\d+)/.exec(message)?.[1]);
  const archive = (await ask('/operations-archive/list', { archiveId })).body;
  expect(archive).toMatchObject({ openingBalance: 1000, outgoingBalance: 749.5, list: [operation] });
});

test('a company pays another by account number', async () => {
  const { bank, pay } = await openWallet(company);
  const { approve, preSign, sign } = await pay();
  await approve();
  await sign((await preSign()).body.contextId);
  expect([bank.balance('40901810000000002002'), bank.balance('40901810000000003003')]).toEqual([49_749_50, 250_50]);
  expect(bank.signed(b2b)[0]?.fields.get('payeeName')).toBe('ООО "Василек"');
});

type Wallet = Awaited<ReturnType<typeof openWallet>>;
type Answer = Awaited<ReturnType<Wallet['ask']>>;

test.each<[what: string, answer: string, run: (wallet: Wallet) => Promise<Answer>]>([
  ['an unknown phone', '400 L011', ({ save }) => save({ payeePhone: '+79000000000' })],
  ["a company's phone", '400 L011', ({ save }) => save({ payeePhone: '+79003003003' })],
  ['the own wallet as payee', '400 D009', ({ save }) => save({ payeePhone: '+79001234567' })],
  ['more than the balance', '400 D008', ({ save }) => save({ amount: 1000.01 })],
  ["another key's fingerprint", '400 L018', ({ save }) => save({ fingerprint: 'ab' })],
  [
    'a wallet that was blocked meanwhile',
    '400 D010',
    async ({ bank, pay }) => {
      const { approve, preSign, sign } = await pay();
      await approve();
      const { contextId } = (await preSign()).body;
      bank.blockWallet(person.walletId);
      return sign(contextId);
    },
  ],
  [
    'a payee whose wallet was closed meanwhile',
    '400 D033',
    async ({ bank, pay }) => {
      const { possibility } = await pay();
      bank.blockWallet('4070100000000004004', 'CLSD');
      return possibility();
    },
  ],
  [
    'a wallet under arrest',
    '400 D063',
    ({ bank, save }) => {
      bank.wallet(person.walletId).restrictions.push({ name: 'Арест', code: 'ARREST', amount: 10 });
      return save();
    },
  ],
  [
    'a document before the fraud check',
    '400 FRAUD_REJECTED_IGNORE',
    async ({ pay }) => {
      const { possibility, send } = await pay();
      return send((await possibility()).body);
    },
  ],
  ['a code before the signature', '400 not_approved', async ({ pay }) => (await pay()).preSign()],
  [
    'a document as it was before a change',
    '400 L030',
    async ({ pay, save }) => {
      const { payment, possibility, check, send } = await pay();
      const { body: document } = await possibility();
      await check();
      await save({ amount: 1 }, payment.petitionId);
      return send(document);
    },
  ],
  [
    'a document with another amount',
    '400 I003',
    async ({ pay }) => {
      const { possibility, check, send } = await pay();
      const xml = Buffer.from((await possibility()).body, 'base64').toString();
      await check();
      return send(Buffer.from(xml.replace('250.5', '1')).toString('base64'));
    },
  ],
  [
    'a signature of another document',
    '400 I012',
    async ({ ask, identity, signed }) => {
      const [one, other] = [
        await ask('/cbr_pm/getXmlWalletInfo', identity),
        await ask('/cbr_pm/getXmlWalletInfo', identity),
      ];
      const { signature } = await signed(one.body);
      return ask('/cbr_pm/getWalletInfo', { ...(await signed(other.body)), signature });
    },
  ],
  [
    'foreign ids',
    '400 I002',
    async ({ ask, identity, signed }) => {
      const { body: document } = await ask('/cbr_pm/getXmlWalletInfo', identity);
      return ask('/cbr_pm/getWalletInfo', { ...(await signed(document)), requestId: crypto.randomUUID() });
    },
  ],
  [
    'a document in the clear',
    '400 I001',
    async ({ ask, identity, signed }) => {
      const { body: xml } = await ask('/cbr_pm/getXmlWalletInfo', identity);
      return ask('/cbr_pm/getWalletInfo', { ...(await signed(xml)), xml });
    },
  ],
  [
    'the balance of a closed wallet',
    '400 WALLET_CLOSED',
    ({ bank, ask, identity }) => {
      bank.blockWallet(person.walletId, 'CLSD');
      return ask('/cbr_pm/getXmlWalletInfo', identity);
    },
  ],
  [
    'the address of the TLS channel to others',
    '404 ',
    ({ askBank, identity }) => askBank('/wallet_fl/cbr_pm/getXmlWalletInfo', identity),
  ],
])('it refuses %s', async (_, answer, run) => {
  const wallet = await openWallet();
  expect(codeOf(await run(wallet))).toBe(answer);
  expect(wallet.bank.balance('40901810000000001001')).toBe(1_000_00);
});

test('a wallet is blocked, opened again and closed, but not with money in it', async () => {
  const { bank, ask, identity, signed } = await openWallet();
  const change = async (newWalletStatus: string) => {
    const asked = await ask('/cbr_pm/getXmlWalletManagmentPossibility', { ...identity, newWalletStatus });
    if (asked.status !== 200) return codeOf(asked);
    const model = await ask('/cbr_pm/walletManagmentToModelTranslation', await signed(asked.body));
    await ask('/cbr_pm/blockWallet', await signed(model.body));
    return (await ask('/cbr_pm/getDbWalletState')).body.status;
  };
  expect([await change('BLOCK'), await change('ACTIVE'), await change('CLOSE')]).toEqual(['BLCK', 'ACTV', '400 L005']);
  expect([await change('BLOCK'), await change('CLOSE')]).toEqual(['BLCK', '400 D021']);
  bank.wallet(person.walletId).kopecks = 0;
  expect(await change('CLOSE')).toBe('CLSD');
});

test('a new certificate is waited for, taken into use and revoked', async () => {
  const { bank, ask, identity } = await openWallet();
  const authority = await bank.state.authority();
  const { participantId, walletId } = identity;
  const polls: unknown[] = [];
  const issue = async (request: Bytes): Promise<Bytes> => {
    const owner = {
      participantId,
      walletId,
      fingerprint: await fingerprint(new Pkcs10CertificateRequest(request).publicKey),
    };
    bank.scriptCertificate({ polls: 1 });
    const order = { ...owner, certRequestB64: toBase64(request), requestGuid: null };
    const { guid } = (await ask('/issue/createCertificate', order)).body;
    for (let poll = 0; poll < 2; poll++)
      polls.push((await ask('/issue/getCreatedCertificate', { guid, isTls: false })).body);
    const { result, id } = polls[1] as { result: string; id: string };
    const issued = { ...owner, certRequestB64: result, certificateUcId: id, oldCertificateUcId: null };
    return fromBase64((await ask('/issue/sendCertificate', issued)).body.certificateB64);
  };
  const created = await installKey(createSdk(), { ...authority, issue }, person, 1);
  expect(polls).toEqual([null, expect.objectContaining({ certList: [expect.objectContaining({ name: 'root.cer' })] })]);
  expect(codeOf(await ask('/cbr_pm/getXmlWalletInfo', identity))).toBe('400 L018');
  expect(codeOf(await ask('/cbr_pm/getXmlWalletInfo', { ...identity, fingerprint: created.fingerprint }))).toBe('200 ');

  bank.scriptCertificate({ polls: 2 });
  const sent = { certificateUcId: null, data: toBase64(created.certificate) };
  const { body: requestId } = await ask('/cbr_pm/revokeCertWallet', sent);
  const statuses = [];
  for (let poll = 0; poll < 3; poll++)
    statuses.push((await ask('/cbr_pm/certRevocationStatus', { requestId })).body.status);
  expect(statuses).toEqual(['New', 'Approved', 'Completed']);
  expect(bank.wallet(walletId).certificate).toBeNull();
});
