// Tests the digital-ruble platform behind the bank stand-in: what it approves, what it rejects, and where the money
// goes.
import 'reflect-metadata';
import { Pkcs10CertificateRequest } from '@peculiar/x509';
import { expect, test } from 'vitest';
import { fromBase64, toBase64 } from '~/host/bytes';
import { type Bytes, fingerprint } from '~standin/sdk/keys';
import { createSdk } from '~standin/sdk/sdk';
import { company, installKey, person } from '~standin/sdk/seed';
import { SdkStatus } from '~standin/sdk/status';
import { codeOf } from './client.fixture';
import { openWallet } from './wallet.fixture';

test("a signed request reads the wallet's balance, also over the wallet's own TLS connection", async () => {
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

test('a suspicious payment is carried out once the customer has accepted it, and can’t be signed twice', async () => {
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
  expect(bank.signed('wallet_by_phone_transfer')).toHaveLength(1);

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

test('a company pays another company by the payee’s account number', async () => {
  const { bank, pay } = await openWallet(company);
  const { approve, preSign, sign } = await pay();
  await approve();
  await sign((await preSign()).body.contextId);
  expect([bank.balance('40901810000000002002'), bank.balance('40901810000000003003')]).toEqual([49_749_50, 250_50]);
  expect(bank.signed('wallet_b2b_transfer')[0]?.fields.get('payeeName')).toBe('ООО "Василек"');
});

type Wallet = Awaited<ReturnType<typeof openWallet>>;
type Answer = Awaited<ReturnType<Wallet['ask']>>;

test.each<[what: string, answer: string, run: (wallet: Wallet) => Promise<Answer>]>([
  ['an unknown phone number', '400 L011', ({ save }) => save({ payeePhone: '+79000000000' })],
  ["a company's phone number", '400 L011', ({ save }) => save({ payeePhone: '+79003003003' })],
  ["the payer's own wallet as payee", '400 D009', ({ save }) => save({ payeePhone: '+79001234567' })],
  ['an amount above the balance', '400 D008', ({ save }) => save({ amount: 1000.01 })],
  ["another key's fingerprint", '400 L018', ({ save }) => save({ fingerprint: 'ab' })],
  [
    'a payment from a wallet that was blocked meanwhile',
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
    'a payment to a wallet that was closed meanwhile',
    '400 D033',
    async ({ bank, pay }) => {
      const { possibility } = await pay();
      bank.blockWallet('1.04.00400.400.400.4f0c1c5e-6f0b-4d0a-9a51-0d6f5a3c7e44', 'CLSD');
      return possibility();
    },
  ],
  [
    'a payment from a wallet under arrest',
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
  ['a request for a code before the signature', '400 not_approved', async ({ pay }) => (await pay()).preSign()],
  [
    'the document for an earlier version of the payment',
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
    'a document whose amount was changed',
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
    'a request id that differs from the document',
    '400 I002',
    async ({ ask, identity, signed }) => {
      const { body: document } = await ask('/cbr_pm/getXmlWalletInfo', identity);
      return ask('/cbr_pm/getWalletInfo', { ...(await signed(document)), requestId: crypto.randomUUID() });
    },
  ],
  [
    'an unencrypted document',
    '400 I001',
    async ({ ask, identity, signed }) => {
      const { body: xml } = await ask('/cbr_pm/getXmlWalletInfo', identity);
      return ask('/cbr_pm/getWalletInfo', { ...(await signed(xml)), xml });
    },
  ],
  [
    'a request for the balance of a closed wallet',
    '400 WALLET_CLOSED',
    ({ bank, ask, identity }) => {
      bank.blockWallet(person.walletId, 'CLSD');
      return ask('/cbr_pm/getXmlWalletInfo', identity);
    },
  ],
  [
    'a request to the address of the TLS channel over another connection',
    '404 ',
    ({ askBank, identity }) => askBank('/wallet_fl/cbr_pm/getXmlWalletInfo', identity),
  ],
])('rejects %s', async (_, answer, run) => {
  const wallet = await openWallet();
  expect(codeOf(await run(wallet))).toBe(answer);
  expect(wallet.bank.balance('40901810000000001001')).toBe(1_000_00);
});

test('a wallet can be blocked and unblocked, but only a blocked and empty one can be closed', async () => {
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

test('a certificate can be ordered, activated and revoked', async () => {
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
