import { expect, test } from 'vitest';
import { Config } from '~/ravel_app/config/config';
import { Injector } from '~/ravel_app/injector/injector';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import { startModule } from '~standin/driver/module';
import { company, type KeyOwner, person } from '~standin/sdk/seed';

async function start(owner: KeyOwner = person) {
  const module = await startModule({ owner: { ...owner, password: undefined } });
  const details = `cbr_pm/details/${owner.walletId}`;
  const settings = Injector.get(Config);
  const choose = async () => {
    await module.open(details);
    await module.tap('Перевод в бюджет');
    await module.sees('Новый перевод');
  };
  return { ...module, details, settings, choose };
}

test('the payment’s form replaces the page on which the customer has chosen the payment', async () => {
  const { choose, tap, sees, back, routes, details } = await start();
  await choose();
  await tap('По реквизитам');
  await sees('Сведения о плательщике');
  await back();
  expect(routes()).toEqual(['summary', details]);
});

test('opens the host’s page for paying a charge, unless a setting names another page', async () => {
  const { choose, tap, hostCalls, routes, settings, details } = await start(company);
  await choose();
  await tap('В бюджет по УИН');
  await expect.poll(() => hostCalls('closeScreen').length).toBe(1);
  expect([hostCalls('openBudget').length, routes()]).toEqual([1, ['summary']]);

  await choose();
  settings.set('ovant.cbr_pm.budget_by_uin.link', 'cbr_pm/restrictions');
  settings.set('ovant.cbr_pm.budget_by_uin.onlyCbrPm', true);
  await tap('В бюджет по УИН');
  await expect.poll(routes).toEqual(['summary', details, 'cbr_pm/restrictions']);
  expect(Injector.get(NavigatorKey).currentRoute?.settings.arguments).toMatchObject({ cbrPmOnly: true });
});
