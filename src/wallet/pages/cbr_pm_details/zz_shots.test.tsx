import { test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { appModules } from '~/ravel_app/app/app_module';
import { shellThemes } from '~/vesk_fl/themes/shell_themes';
import { walletModule } from '~/wallet/wallet_module';
import { Bank } from '~standin/bank/bank';
import { companyId, personId } from '~standin/bank/seed';
import { seedWallet } from '~standin/bank/seed_wallet';
import { startModule } from '~standin/driver/module';
import { serveSdk } from '~standin/host/sdk_channel';
import { createSdk } from '~standin/sdk/sdk';
import { person } from '~standin/sdk/seed';
import { CbrPmDetailsTheme } from './cbr_pm_details_theme';
import '~/tolmo/main.css';

vi.mock('~/wallet/pages/petition_routes', () => ({
  petitionRoutes: ['wallet_b2b_transfer', 'wallet_by_phone_transfer'].map((path) => ({
    path,
    children: [{ path: '', builder: () => path }],
  })),
}));
appModules.push(walletModule);
((..._: unknown[]) => shellThemes)(
  CbrPmDetailsTheme.with({
    actionIconDecoration: { background: '#fdecf3', borderRadius: '100px' },
    actionIconSize: 22,
    actionIconHeight: 40,
    actionIconWidth: 40,
    linkRowPadding: '12px 0',
    linkRowTextStyle: { fontSize: '15px', fontWeight: 400 },
    titleTextStyle: { fontSize: '18px', fontWeight: 500 },
    dividerColor: 'transparent',
    infoSpacing: 24,
    substrateMargin: '0',
    substratePadding: '16px 16px 0',
    detailBlockShadow: '0 -4px 4px rgb(0 0 0 / 5%)',
    substrateShowBottom: false,
    notificationIconSize: 24,
    notificationIconColor: 'var(--app-text-color)',
  }),
);
const out = '__screenshots__/details/';
const wait = (ms = 700) => new Promise((r) => setTimeout(r, ms));

const all = true;
if (all)
  appModules.push({
    moduleProviders: [],
    moduleEnvironment: Promise.resolve({}),
    moduleLocalized: {},
    moduleRouters: [
      {
        path: 'cbr_pm',
        children: [
          'budget',
          'cert_info',
          'notifications',
          'block',
          'unblock',
          'terminateAccess',
          'issue/reissue',
          'revokeCert',
        ].map((path) => ({ path, builder: () => path })),
      },
      {
        path: 'petition',
        children: [
          'wallet_replenishment',
          'wallet_sell',
          'wallet_c2b_transfer',
          'wallet_close/:id',
          'wallet_change_registration_data/:id',
        ].map((path) => ({ path, builder: () => path })),
      },
    ],
  });
for (const mode of ['light', 'dark'])
  test(`${mode}`, async () => {
    const bank = new Bank();
    const sdk = createSdk();
    const wallet = bank.wallet(person.walletId);
    wallet.restrictions = [
      { code: 'ARREST', name: 'Арест', amount: 1500.5, governmentType: 'FBFS', docNumber: '12-34' },
      {
        code: 'SUSPENSION',
        name: 'Приостановление операций по счету',
        docNumber: '77-001/2026',
        governmentDocType: 'UPOO',
      },
    ];
    bank.state.notifications.push({ id: 1, customer: wallet.customer, unread: true } as never);
    const preferences: [string, unknown][] = [...(await seedWallet(bank, sdk, person)), ['currentTheme', mode]];
    const m = await startModule({ bank, preferences });
    serveSdk(m.host, sdk);
    const shoot = async (name: string) => {
      for (const [w, h] of [
        [390, 844],
        [320, 640],
      ] as const) {
        await page.viewport(w, h);
        await wait(100);
        await page.screenshot({ path: `${out}${mode}_${name}_${w}.png` });
      }
      await page.viewport(390, 844);
    };
    await m.open(`cbr_pm/details/${person.walletId}`);
    await wait();
    await shoot('actions');
    await page.getByRole('tab', { name: 'Управление' }).click();
    await wait(300);
    await shoot('manage');
    await m.open('cbr_pm/restrictions');
    await wait();
    await shoot('restrictions2');
    await m.open('cbr_pm/internal_user/setup_password');
    await wait();
    await m.tap('Продолжить');
    await wait(200);
    await shoot('password_errors');
    await m.open('cbr_pm/internal_user/auth', { lockTime: 'через 30 сек.' });
    await wait();
    await shoot('locked');
  }, 60000);
