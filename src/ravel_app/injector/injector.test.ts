// Services are created in the order of the provider list, started once, and found by key.
import { beforeEach, expect, test, vi } from 'vitest';
import { Injector } from './injector';
import { provide, serviceKey } from './provider';

abstract class Client {
  abstract send(): string;
}
class Bank extends Client {
  started = 0;
  send = () => 'sent';
  postConstruct() {
    this.started++;
  }
}
class Loader {
  constructor(readonly name: string) {}
}

const key = (name: string) => serviceKey(name);

beforeEach(() => {
  Injector.rootProviders.clear();
  Injector.childInjectors.clear();
  Injector.activeModulePath = undefined;
});

test('a service that is registered under several keys is started only once', async () => {
  await Injector.createProvider([
    provide(Bank, async () => new Bank()),
    provide(Client, (bank) => bank, { dependsOn: [Bank] }),
    provide(key('client'), (bank) => bank, { dependsOn: [Bank] }),
  ]);
  const bank = Injector.get(Bank);
  expect([Injector.get(Client), Injector.get(key('client')), bank.started]).toEqual([bank, bank, 1]);
});

test('calls postConstruct only when all services exist, for one service at a time, and not for a replaced service', async () => {
  const log: string[] = [];
  const service = (name: string, found = name) => ({
    async postConstruct() {
      log.push(`${name} finds ${Injector.find(key(found)) ? 'it' : 'nothing'}`);
      await Promise.resolve();
      log.push(`${name} ready`);
    },
  });
  await Injector.createProvider([
    provide(key('a'), () => service('old')),
    provide(key('b'), () => service('b', 'a')),
    provide(key('a'), () => service('a')),
    provide(key('absent'), () => undefined),
  ]);
  expect(log).toEqual(['b finds it', 'b ready', 'a finds it', 'a ready']);
  expect(Injector.find(key('absent'))).toBeUndefined();
  expect(() => Injector.get(key('absent'))).toThrow('No service is registered under "absent"');
});

test('creates no further services if a dependency is missing, and names it in an error without data of the services', async () => {
  const bank = new Bank();
  const list = [
    provide(key('secret'), () => 'qwerty'),
    provide(Bank, () => bank),
    provide(Client, (later) => later as Client, { dependsOn: [key('later')] }),
    provide(key('later'), () => bank),
  ];
  await expect(Injector.createProvider(list)).rejects.toThrow(
    'Not found provider "later"  Client, ["later"] {"secret", Bank}',
  );
  expect([...Injector.rootProviders.keys()]).toEqual([key('secret'), Bank]);
  expect(bank.started).toBe(0);
});

test('providers with "multi" collect their services in a list', async () => {
  const loaders = [new Loader('one'), new Loader('two')];
  await Injector.createProvider(loaders.map((loader) => provide(Loader, () => loader, { multi: true })));
  expect(Injector.getAll(Loader)).toEqual(loaders);
  expect(Injector.getAll(Client)).toEqual([]);
  const mixed = [provide(Loader, () => new Loader('one')), provide(Loader, () => new Loader('two'), { multi: true })];
  await expect(Injector.createProvider(mixed)).rejects.toThrow(TypeError);
});

test('when a BetterLoader replaces a Loader, a list of services ("multi") contains only the BetterLoader', async () => {
  class BetterLoader extends Loader {}
  const loaders = serviceKey<Loader[]>('loaders');
  const entry = provide(loaders, (loader) => loader as unknown as Loader[], { dependsOn: [Loader], multi: true });
  const [one, two, better] = [new Loader('one'), new Loader('two'), new BetterLoader('better')];
  const log = vi.spyOn(console, 'info').mockReturnValue();
  await Injector.createProvider([one, two].flatMap((loader) => [provide(Loader, () => loader), entry]));
  expect(Injector.getAll(loaders)).toEqual([one, two]);
  await Injector.createProvider([one, better].flatMap((loader) => [provide(Loader, () => loader), entry]));
  expect(Injector.getAll(loaders)).toEqual([better]);
  expect(log.mock.calls).toEqual([['Удален multi провайдер: Loader']]);
});

test("while a route group is active, its services are found before the application's", async () => {
  await Injector.createProvider([provide(key('both'), () => 'root'), provide(key('root only'), () => 'root')]);
  const group = await Injector.createProvider([provide(key('both'), () => 'group')], { needAddToRoot: false });
  Injector.childInjectors.set('transfer', group);
  const found = () => [Injector.get(key('both')), Injector.get(key('root only'))];
  expect(found()).toEqual(['root', 'root']);
  Injector.activeModulePath = 'transfer';
  expect(found()).toEqual(['group', 'root']);
  Injector.activeModulePath = 'another';
  expect(found()).toEqual(['root', 'root']);
});
