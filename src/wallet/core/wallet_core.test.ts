// The wallet's services against the bank and the crypto SDK stand-ins, which check every document and signature.
import { firstValueFrom, lastValueFrom, type Observable, toArray } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Cbrpm } from '~/cbrpm/cbrpm';
import { HostPort } from '~/host/host_port';
import { Platform } from '~/host/platform';
import { KeyStore } from '~/keystore/keystore';
import { CookiesHttpClient } from '~/morvel_core/api_client/cookies_http_client';
import { HttpBankService } from '~/morvel_core/api_client/interceptor_bank_client';
import { CustomerCache } from '~/morvel_core/caches/customer_cache';
import { UserCache } from '~/morvel_core/caches/user_cache';
import { CustomerService } from '~/morvel_core/customers/customer_service';
import { HostHttp } from '~/morvel_core/http/host_http';
import type { PetitionService } from '~/morvel_core/petitions/petition_service';
import { ProductLoader } from '~/morvel_core/product/product_service';
import { Config } from '~/ravel_app/config/config';
import { EventService } from '~/ravel_app/event/event_service';
import { ApiClient } from '~/ravel_app/http/api_client';
import { Injector } from '~/ravel_app/injector/injector';
import { provide } from '~/ravel_app/injector/provider';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import { walletModule } from '~/wallet/wallet_module';
import { Bank, type Fault } from '~standin/bank/bank';
import { personId } from '~standin/bank/seed';
import { seedWallet } from '~standin/bank/seed_wallet';
import { tlsGateway } from '~standin/bank/tls_gateway';
import { serveHttp } from '~standin/host/http_channel';
import { memoryHost } from '~standin/host/memory_host';
import { serveSdk } from '~standin/host/sdk_channel';
import { serveSecureStorage } from '~standin/host/storage_channel';
import { createSdk } from '~standin/sdk/sdk';
import { person } from '~standin/sdk/seed';
import { CbrPmService } from './cbr_pm_service';
import {
  getPossibility,
  sendFraudAcknowledge,
  sendFraudCheck,
  sendPossibility,
  walletSignModel,
} from './petition_signing';
import { changeWalletStatus, terminateAccess } from './wallet_management';
import { WalletState } from './wallet_state';

const settings = {
  cbr_pm_uri: '/fl-dc-core',
  tls_api_prefix: '/wallet_fl',
  tls_host: 'https://gateway.example',
  tls_enabled: true,
  'http.debug': false,
  'ovant.cbr_pm_encrypt_enabled': true,
};

type Seed = { withTls?: boolean; withEncryption?: boolean };

/** A phone with a wallet on it, and the bank that it talks to. */
async function phone({ withTls = false }: Seed = {}) {
  const bank = new Bank();
  const sdk = createSdk({ send: tlsGateway(bank) });
  const preferences = new Map(await seedWallet(bank, sdk, person, { withTls }));
  const secrets = new Map<string, string | null>();

  /** Starts the wallet's services, as each time the module is loaded. */
  async function start() {
    const { host, tolmoHost } = memoryHost({ preferences });
    serveHttp(host, bank.send);
    serveSdk(host, sdk);
    serveSecureStorage(host, secrets);
    const port = new HostPort(tolmoHost);
    port.call('system', 'hello');
    const platform = new Platform(port);
    for (const [key, value] of preferences) platform.setPreference(key, value as string);
    const client = new HttpBankService();
    client.setBaseUrl(() => 'https://bank.example');
    client.setCookiesFromString(bank.login(personId));
    const cbrPm = new Cbrpm(port);
    const openPasswordPage = vi.fn(async () => (await cbrPm.userSetPin(person.userId, person.password ?? '')) === 0);
    const rootState = { pushNamedAndRemoveUntil: openPasswordPage };
    const config = new Config(Object.entries({ ...(await walletModule.moduleEnvironment), ...settings }));
    const [cache, events] = [new UserCache(), new EventService()];
    Injector.rootProviders.clear();
    await Injector.createProvider([
      provide(HostPort, () => port),
      provide(Platform, () => platform),
      provide<object>('NavigatorKey', () => ({ rootState })),
      provide(NavigatorKey, (key) => key as NavigatorKey, { dependsOn: ['NavigatorKey'] }),
      provide(KeyStore, () => KeyStore.getInstance(port)),
      provide(Config, () => config),
      provide(EventService, () => events),
      provide(HostHttp, () => new HostHttp(port)),
      provide(Cbrpm, () => cbrPm),
      provide(ApiClient, () => client),
      provide(CookiesHttpClient, () => client),
      provide(CustomerCache, () => new CustomerCache()),
      provide(UserCache, () => cache),
      provide(CustomerService, () => new CustomerService(cache, events, config)),
      ...walletModule.moduleProviders,
    ]);
    const [loader] = Injector.getAll(ProductLoader);
    const [wallet] = await firstValueFrom((loader as ProductLoader).load());
    return { host, events, config, openPasswordPage, wallet, state: Injector.get(WalletState) };
  }
  return { bank, sdk, preferences, secrets, start };
}

/** All values of a stream that ends, or its error. */
const outcome = (stream: Observable<unknown>) => lastValueFrom(stream.pipe(toArray())).catch((error) => error);

const warn = vi.spyOn(console, 'warn');
beforeEach(() => void warn.mockReset().mockReturnValue());
afterEach(() => Injector.rootProviders.clear());

test.each([
  ['the bank', false, '/fl-dc-core'],
  ["the wallet's own TLS connection", true, '/wallet_fl'],
])('the balance is read with a signed request over %s', async (_way, withTls, prefix) => {
  const { bank, start } = await phone({ withTls });
  const { wallet, state, openPasswordPage } = await start();
  bank.wallet(person.walletId).kopecks = 5;
  expect(wallet).toMatchObject({ id: person.walletId, balance: 1000 });
  expect(await outcome(state.getWalletInfo())).toMatchObject([[{ balance: 0.05 }]]);
  expect(state.getLastWalletState()).toBe(wallet);
  expect(wallet).toMatchObject({ balance: 0.05, certificate: true, loaded: true });
  expect(bank.requests(`${prefix}/cbr_pm/getWalletInfo`)).toHaveLength(1);
  expect(openPasswordPage).toHaveBeenCalledOnce();
});

const xmlPath = '/fl-dc-core/cbr_pm/getXmlWalletInfo';
const infoPath = '/fl-dc-core/cbr_pm/getWalletInfo';
test.each<[string, string, Fault, unknown]>([
  ['refused', xmlPath, { errors: [{ code: 'L035' }] }, [[]]],
  ['lost in the middle', infoPath, { lost: 'half' }, [[]]],
  ['ended by a 401 in the middle', infoPath, { status: 401 }, []],
])('a refresh that is %s leaves the wallet as it was, and nobody waiting', async (_how, path, fault, values) => {
  const { bank, start } = await phone();
  const { wallet, state, events } = await start();
  const refreshed = firstValueFrom(events.getEvent('afterUpdateWallet'));
  bank.failNext(path, fault);
  Object.assign(wallet ?? {}, { loaded: false });
  expect(await outcome(state.getWalletInfo())).toEqual(values);
  expect(wallet).toMatchObject({ balance: 1000, state: 'open', loaded: true });
  bank.endSessions();
  events.next('updateWallet');
  await refreshed;
});

test('a wallet that the platform has closed is stored so once', async () => {
  const { bank, start } = await phone();
  const { state, events, wallet } = await start();
  const reloads = vi.fn();
  events.getEvent('updateProducts').subscribe(reloads);
  bank.blockWallet(person.walletId, 'CLSD');
  for (let times = 0; times < 2; times++) expect(await firstValueFrom(state.load())).toEqual([wallet]);
  expect(await outcome(state.getWalletInfo())).toEqual([[]]);
  expect(wallet).toMatchObject({ state: 'close', balance: 0, availableBalance: 0 });
  expect(reloads).toHaveBeenCalledOnce();
});

test("what comes for one customer never becomes another's", async () => {
  const { bank, start, preferences } = await phone();
  const { state, events } = await start();
  preferences.set('_cbrPmWalledId_cr_2', 'other');
  bank.failNext(infoPath, { late: 50 });
  const refresh = outcome(state.getWalletInfo());
  await vi.waitFor(() => expect(bank.requests(infoPath)).toHaveLength(1));
  events.next('updateCustomer', { currentCustomerId: '2' });
  expect(await refresh).toEqual([]);
  expect(state.getLastWalletState()).toBeUndefined();
});

test("a payment's documents are signed, confirmed and checked for fraud", async () => {
  const { bank, start } = await phone();
  await start();
  const { identity } = Injector.get(CbrPmService);
  const itemCode = 'wallet_by_phone_transfer';
  const fields = { ...identity.ids, amount: 1, feeAmount: 0, payeePhone: '+79004004004' };
  const payerAccountNumber = bank.wallet(person.walletId).number;
  const petitions = Injector.get<PetitionService>('WalletPetition');
  const petitionId = await firstValueFrom(petitions.savePetition({ ...fields, payerAccountNumber }, itemCode));
  bank.scriptFraud('SUSPECT');
  await firstValueFrom(getPossibility(itemCode, petitionId));
  expect(await firstValueFrom(sendFraudCheck(itemCode, petitionId))).toBe('SUSPECT');
  expect(await firstValueFrom(sendFraudAcknowledge(true, itemCode, petitionId))).toBe(true);
  const document = await firstValueFrom(getPossibility(itemCode, petitionId));
  expect(await firstValueFrom(sendFraudCheck(itemCode, petitionId))).toBe('GOOD');
  const answer = await firstValueFrom(sendPossibility(document, itemCode, { petitionId }));
  expect(await firstValueFrom(walletSignModel(answer, itemCode, petitionId))).toEqual(expect.any(Number));
  expect(await firstValueFrom(sendFraudCheck(itemCode, petitionId))).toBe('GOOD');

  bank.failNext('/fl-dc-core/petition/getPossibility', { status: 401 });
  expect(await outcome(getPossibility(itemCode, petitionId))).toEqual([]);
});

test('a wallet is blocked, unblocked, and given up', async () => {
  const { bank, start } = await phone();
  const { wallet, state } = await start();
  const { identity } = Injector.get(CbrPmService);
  await firstValueFrom(changeWalletStatus('BLOCK'));
  expect([bank.wallet(person.walletId).status, wallet?.state]).toEqual(['BLCK', 'blocked']);
  expect(await outcome(changeWalletStatus('CLOSE'))).toMatchObject([{ code: 'D021' }]);
  expect(wallet).toMatchObject({ state: 'blocked', balance: 1000 });
  await firstValueFrom(changeWalletStatus('ACTIVE'));
  expect(wallet?.state).toBe('open');
  await firstValueFrom(terminateAccess());
  expect([state.getLastWalletState(), identity.ids, identity.getUserId()]).toEqual([
    undefined,
    undefined,
    person.userId,
  ]);
  expect(await outcome(changeWalletStatus('BLOCK'))).toMatchObject([{ message: 'Некорректные данные по ПлЦР' }]);
});
