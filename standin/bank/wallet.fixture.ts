// A wallet for the bank's tests. Signs and encrypts the platform's documents without using the module.
import { createHash } from 'node:crypto';
import { fromBase64, toBase64 } from '~/host/bytes';
import { type Bytes, encrypt } from '~standin/sdk/keys';
import { createSdk } from '~standin/sdk/sdk';
import { type KeyOwner, person } from '~standin/sdk/seed';
import { openClient } from './client.fixture';
import { companyId, personId } from './seed';
import { seedWallet } from './seed_wallet';
import { tlsGateway } from './tls_gateway';

const elementOf = (xml: string, name: string) => xml.split(`<${name}>`)[1]?.split('</')[0] ?? '';

async function deflate(bytes: Bytes): Promise<Bytes> {
  const packed = new Blob([bytes]).stream().pipeThrough(new CompressionStream('deflate'));
  return new Uint8Array(await new Response(packed).arrayBuffer());
}

/** Prepares an open wallet whose key already has its password. */
export async function openWallet(owner: KeyOwner = person) {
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
      request_headers: [
        'Content-Type: application/json',
        `Cookie: JSESSIONID=${cookies.get('JSESSIONID')}`,
        `CustomerHash:${createHash('sha1').update(String(customerId)).digest('hex')}`,
      ],
      request_body: JSON.stringify(body),
    };
    const { status, payload } = await sdk.call({ method: 'request', args });
    const { statusCode, response } = (payload ?? {}) as { statusCode?: number; response?: string };
    return { status: statusCode ?? status, body: JSON.parse(response ?? 'null') };
  };
  const { uuid } = (await ask('/cert/active_list')).body.find(({ name }: { name: string }) => name === 'ko.cer');
  const { body: encryptionCertificate } = await ask(`/cert/download?uuid=${uuid}`);
  /** Signs a document, and its digest if it has one. Returns the body of the request that sends the document back. */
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
      certUcId: stored.get(`_cbrPmCertificateUcId_cr_${bank.wallet(owner.walletId).customer.id}`),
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
  const itemCode = owner === person ? 'wallet_by_phone_transfer' : 'wallet_b2b_transfer';
  const save = (changes = {}, petitionId = 'null') =>
    ask('/petition/save', { itemCode, petitionId, fields: { ...fields, ...changes }, linkedId: null, attachments: [] });
  /** Saves a payment. Returns functions for each step up to its signature. */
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
