// The host controls the module over the real port: it opens pages and sends back requests, and the customer returns to
// the host when no page is left.
import { expect, test, vi } from 'vitest';
import { Injector } from '~/ravel_app/injector/injector';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import { startModule } from '~standin/driver/module';
import { addSampleModule } from '~standin/sample/sample_module';

addSampleModule();

test('a sheet returns its answer to the page; going back closes first the sheet, then page and module', async () => {
  const { open, back, tap, sees, routes, hostCalls, root } = await startModule();
  await open('sample/page/Анна');
  await sees('Проверка модуля');
  await sees('Здравствуйте, Анна!');
  await tap('Спросить');
  await tap('Согласиться');
  await sees('Ответ: да');
  await tap('Спросить');
  await expect.poll(routes).toHaveLength(3);
  expect(await back()).toEqual({ handled: true });
  await expect.poll(() => root.textContent).not.toContain('Ответ');
  expect(await back()).toEqual({ handled: true });
  expect(routes()).toEqual(['summary']);
  await expect.poll(() => hostCalls('closeScreen').length).toBe(1);
  await open('sample/page/Анна');
  expect(routes()).toEqual(['summary', 'sample/page/Анна']);
});

test('answers invalid calls from the host with an error, and opens no page for them', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { open, host, sees, routes, call } = await startModule();
  const failures = [
    host.call('wallet_channel', 'navigateTo', {}),
    call('fly'),
    call('navigateTo', { navigateUrl: 7 }),
    call('changeEndpoint', { baseUrl: 'ftp://bank.example' }),
    open('nowhere'),
    open('../sample/page/x'),
    open('sample/unloadable'),
    open('payment/qr'),
  ].map((failing) => failing.then(String, String));
  expect(await Promise.all(failures)).toEqual([
    'Error: The argument "methodName" is missing or of the wrong kind',
    'Error: The module has no method of this name',
    'Error: The argument "navigateUrl" is missing or of the wrong kind',
    'Error: The server must have an https address',
    'Error: Not found page router for nowhere',
    'Error: Not found page router for ../sample/page/x',
    'Error: Deferred library sample/unloadable was not loaded',
    'Error: There is no page behind payment/qr',
  ]);
  expect(routes()).toEqual(['summary']);

  const long = 'x'.repeat(100_000);
  await open('sample/page/__proto__', JSON.parse(`{"__proto__": {"name": "hostile"}, "constructor": "${long}"}`));
  await sees('Здравствуйте, __proto__!');
});

test('a page that is still loading when the customer leaves does not open', async () => {
  const { open, back, routes, hostCalls } = await startModule();
  await open('sample/page/Анна');
  const late = [Injector.get(NavigatorKey).rootState.pushNamed('sample/slow'), open('sample/slow').catch(String)];
  await back();
  await expect.poll(() => hostCalls('closeScreen').length).toBe(1);
  expect(await Promise.all(late)).toEqual([undefined, 'Error: The customer has left before the page was there']);
  expect(routes()).toEqual(['summary']);
});

test('a page that throws while it is drawn can be closed, even if no other page is open', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { open, tap, sees, routes, hostCalls } = await startModule();
  await open('sample/page/Анна');
  await open('sample/broken');
  await sees('Произошла ошибка');
  await tap('Закрыть');
  expect(routes()).toEqual(['summary', 'sample/page/Анна']);

  Injector.get(NavigatorKey).currentState.pushNamedAndRemoveUntil('sample/broken', () => false);
  await expect.poll(routes).toEqual(['sample/broken']);
  await tap('Закрыть');
  await expect.poll(() => hostCalls('closeScreen').length).toBe(1);
});
