// Tests the client of the crypto SDK against the SDK stand-in, over a real port.
import { beforeEach, expect, test, vi } from 'vitest';
import { HostPort } from '~/host/host_port';
import { memoryHost } from '~standin/host/memory_host';
import { serveSdk } from '~standin/host/sdk_channel';
import { createAuthority } from '~standin/sdk/authority';
import { verifyData, verifyDetached } from '~standin/sdk/keys';
import { createSdk, type SdkOptions } from '~standin/sdk/sdk';
import { Cbrpm } from './cbrpm';
import { CbrpmInjector, KeyType } from './cbrpm_injector';

function start(options?: SdkOptions) {
  const { host, tolmoHost } = memoryHost();
  const sdk = createSdk(options);
  serveSdk(host, sdk);
  const sent = () => host.sent.map(({ method }) => method);
  return { host, sdk, sent, cbrpm: new Cbrpm(new HostPort(tolmoHost)) };
}

const requestPassword = vi.fn<() => Promise<boolean>>();
const walletAuthorizer = { requestPassword };
const tlsAuthorizer = { requestPassword: async () => false };
beforeEach(() => {
  requestPassword.mockReset();
  CbrpmInjector.register(walletAuthorizer, KeyType.wallet);
  CbrpmInjector.register(tlsAuthorizer, KeyType.tls);
});

const document = new TextEncoder().encode('<Doc>Оплата</Doc>');
const request = {
  subject: 'C=RU, O=1001, CN=Банк',
  alternativeName: 'Иванов Иван',
  alternativeOrganization: '',
  usageOid: '',
  templateOid: '',
};

test('creates a key once the SDK has started, and signs with it after asking for the password', async () => {
  const authority = await createAuthority();
  const { cbrpm, sent } = start();
  const started = cbrpm.initCrypto();
  const registered = cbrpm.userRegister('me', KeyType.wallet, 'Wallet-1');
  await cbrpm.certToStore(authority.root, 1);
  expect(sent()).toEqual(['init_crypto', 'cbrpm_cert_to_store']);
  await started;
  cbrpm.makeInitialized();
  await registered;

  const certificate = await authority.issue(await cbrpm.userReqCert('me', KeyType.wallet, request));
  await cbrpm.userSetCert('me', KeyType.wallet, certificate);
  await cbrpm.userClose('me');
  requestPassword.mockImplementation(async () => (await cbrpm.userSetPin('me', 'Wallet-1')) === 0);
  const signature = await cbrpm.userSignMessageDetached('me', document);
  expect(sent().slice(-3)).toEqual([
    'cbrpm_sign_message_detached',
    'cbrpm_user_set_pin',
    'cbrpm_sign_message_detached',
  ]);
  expect(await verifyDetached(document, signature, certificate)).toBe(true);

  expect(await verifyData(document, await cbrpm.userSignHash('me', document), certificate)).toBe(true);
  expect(await cbrpm.userCert('me')).toEqual(certificate);
  expect(await cbrpm.userDecrypt('me', await cbrpm.userEncrypt('me', document))).toEqual(document);
  expect(await cbrpm.userFingerprint('me', KeyType.wallet)).toMatch(/^[0-9a-f]{40}$/);
  expect(await cbrpm.userDestroy('me')).toBe(true);
  expect(requestPassword).toHaveBeenCalledOnce();
});

test('sends the body of a TLS request as text', async () => {
  const bodies: unknown[] = [];
  const authority = await createAuthority();
  const { cbrpm } = start({
    async send({ body }) {
      bodies.push(body);
      return { statusCode: 200, headers: 'Content-Type: text/plain', response: 'ok' };
    },
  });
  await cbrpm.userRegister('tls', KeyType.tls, null);
  await cbrpm.userSetCert(
    'tls',
    KeyType.tls,
    await authority.issue(await cbrpm.userReqCert('tls', KeyType.tls, request)),
  );
  const send = (body: object | string | null) => cbrpm.makeRequest('tls', 'https://gate.example/', 'post', body, []);
  expect(await send({ id: 7 })).toEqual({ statusCode: 200, headers: 'Content-Type: text/plain', response: 'ok' });
  await send('{"id": 7}');
  await send(null);
  expect(bodies).toEqual(['{"id":7}', '{"id": 7}', null]);
});

const sign = (cbrpm: Cbrpm) => cbrpm.userSignHash('me', document);
const encrypt = (cbrpm: Cbrpm) => cbrpm.userEncrypt('me', document);
const send = (cbrpm: Cbrpm) => cbrpm.makeRequest('me', 'https://gate.example/', 'get', null, []);
test.each([
  ['the customer does not enter the password', sign, 'cbrpm_sign_data', [-198], false, '-198(0xFFFFFF3A)'],
  ['the SDK asks for the password again', sign, 'cbrpm_sign_data', [-198, -198], true, '-198(0xFFFFFF3A)'],
  ['the repeated call fails for another reason', sign, 'cbrpm_sign_data', [-198, 1909], true, '1909(0x00000775)'],
  ['encryption never asks for the password', encrypt, 'cbrpm_user_encrypt', [-198], true, '-198(0xFFFFFF3A)'],
  ['the authorizer of the TLS key has no password', send, 'request', [-198], true, '-198(0xFFFFFF3A)'],
  ['the TLS handshake fails', send, 'request', [35], true, '35(0x00000023)'],
])("a call fails with the SDK's status: %s", async (_case, call, method, statuses, hasPassword, reason) => {
  const { cbrpm, sdk, sent } = start();
  for (const status of statuses) sdk.failNext(method, { status });
  requestPassword.mockResolvedValue(hasPassword);
  const error = { code: reason.slice(-11, -1), message: `Ошибка криптографического модуля ${reason}` };
  await expect(call(cbrpm)).rejects.toMatchObject(error);
  expect(sent()).toEqual(statuses.map(() => method));
});

test('a call fails if the SDK does not answer or sends a malformed reply, and the error does not quote the reply', async () => {
  const { cbrpm, sdk, host } = start();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  sdk.failNext('request', 'never');
  const silent = expect(send(cbrpm)).rejects.toHaveProperty('code', '0x00000034');
  await vi.advanceTimersByTimeAsync(120_000);
  await silent;
  vi.useRealTimers();

  host.on('cbrpm', () => ({ status: 0, payload: 'secret!' }));
  const failure = await encrypt(cbrpm).catch(String);
  expect(failure).toMatch(/^TypeError: .*"cbrpm_user_encrypt"/);
  expect(failure).not.toContain('secret');
});
