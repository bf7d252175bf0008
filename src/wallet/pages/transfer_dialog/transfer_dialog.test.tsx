import { expect, test } from 'vitest';
import { Injector } from '~/ravel_app/injector/injector';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import { startModule } from '~standin/driver/module';
import { company } from '~standin/sdk/seed';

test('opens the chosen payment in place of the sheet', async () => {
  const { open, tap, routes } = await startModule({ owner: company });
  for (const [choice, payment] of [
    ['Контрагенту', 'petition/wallet_b2b_transfer'],
    ['В бюджет', 'petition/wallet_x2g_transfer'],
  ] as const) {
    await open('cbr_pm/cbrpm_transfer_dialog');
    await tap(choice);
    await expect.poll(() => routes().slice(-2)).toEqual(['summary', payment]);
    expect(Injector.get(NavigatorKey).currentRoute?.settings.arguments).toMatchObject({ walletId: company.walletId });
    await tap('Назад');
  }
});
