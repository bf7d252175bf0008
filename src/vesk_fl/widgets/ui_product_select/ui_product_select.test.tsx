// The bank's own product selector, and the wallet's form field, which uses it.
import type { ComponentChildren } from 'preact';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { CbrpmProductSelect } from '~/morvel_controls/ui_product_select/cbrpm_product_select';
import { UiProductSelect } from '~/morvel_controls/ui_product_select/ui_product_select';
import { CbrPm } from '~/morvel_core/product/cbr_pm';
import { NONE_PRODUCT, type Product } from '~/morvel_core/product/product';
import { replaceElement } from '~/ravel_app/app/replaceable';
import { Config } from '~/ravel_app/config/config';
import { EventService } from '~/ravel_app/event/event_service';
import { FormControl } from '~/ravel_app/forms/form_control';
import { registerIcons } from '~/ravel_app/icons/registered_icons';
import { Injector } from '~/ravel_app/injector/injector';
import { provide } from '~/ravel_app/injector/provider';
import { AppLocale } from '~/ravel_app/localization/app_locale';
import { LocalizationProvider } from '~/ravel_app/localization/localization_provider';
import { Navigator } from '~/toolkit/navigator';
import { Route } from '~/toolkit/route';
import { State } from '~/toolkit/state';
import { deferredLocalization } from '~/vesk_fl/deferred_localization';
import { mount, settled } from '~standin/driver/mount';
import { RowItem } from './row_item';
import { VeskFlUiProductSelect } from './ui_product_select';
import { VeskFlUiProductSelectTheme } from './ui_product_select_theme';

class App extends AppLocale(State<{ children: ComponentChildren }>) {
  readonly localization = new LocalizationProvider({ preferences: new Map(), locale: 'ru' });
  readonly localized = {
    ...deferredLocalization,
    actual_balance_template: 'Баланс актуален на {date}',
    productSelect: { update: 'Обновить', updating: 'Обновление' },
    finance: { cbr_pm_balance: 'Баланс средств', cbr_pm_balance_blocked: 'Заблокировано' },
    wallet_name: 'Счет цифрового рубля',
    walletActivePeriod: 'Закрыт {to}',
  };
  build() {
    return this.props.children;
  }
}

async function show(element: ComponentChildren): Promise<HTMLElement> {
  await Injector.createProvider([
    replaceElement<typeof UiProductSelect>('UiProductSelect', VeskFlUiProductSelect),
    provide(EventService, () => new EventService()),
  ]);
  onTestFinished(() => Injector.rootProviders.clear());
  const root = mount(
    <App>
      <Navigator initial="/" routeFor={() => new Route(() => element)} />
    </App>,
  );
  await settled();
  return root;
}

const base = { currency: 'RUB', balance: 1500.5, availableBalance: 1500.5, attributes: new Map() };
const account = { ...base, category: 'account', name: 'Текущий счёт', number: '40817810000001234567' } as Product;
const deposit = { ...base, category: 'deposit', name: 'Вклад', number: '12', availableBalance: 10 } as Product;
const card = { ...account, category: 'card', name: 'Карта' };
const wallet = new CbrPm({ account: '40102810000000007788', currency: 'RUB', balance: 900, availableBalance: 900 });

test('a tap opens the list of products, and a tap on a product selects it', async () => {
  const control = new FormControl<Product>(account);
  const items = new FormControl<readonly Product[]>([account, wallet]);
  await show(<UiProductSelect control={control} items={items} />);
  const select = page.getByRole('combobox');
  await userEvent.click(select);
  const sheet = page.getByRole('dialog', { name: 'Выберите' });
  await expect.element(sheet.getByRole('button', { name: 'Текущий счёт' })).toHaveAttribute('aria-current', 'true');
  await userEvent.click(sheet.getByRole('button', { name: 'Счет цифрового рубля' }));
  expect(control.value).toBe(wallet);
  await expect.element(sheet).not.toBeInTheDocument();
  await expect.element(select).toHaveTextContent('Счет цифрового рубля • 7788900.00 ₽');

  items.setValue([]);
  await userEvent.click(select);
  await expect.element(sheet).toHaveTextContent('Нет доступных продуктов');
  // The products are loaded while the list is open.
  items.setValue([account]);
  await userEvent.click(sheet.getByRole('button', { name: 'Текущий счёт' }));
  expect(control.value).toBe(account);
});

test('a row shows the name of a product, and its balance or the date on which it was closed', async () => {
  const closed = { startDate: new Date(2024, 0, 9), endDate: new Date(2025, 1, 1) };
  const rows: [Product | undefined, string][] = [
    [undefined, 'Не указан'],
    [NONE_PRODUCT, 'Не выбрано'],
    [account, '*4567Текущий счёт1 500.50 ₽'],
    // No money can be withdrawn from this deposit, so the row shows its whole balance.
    [deposit, 'Вклад1 500.50 ₽'],
    [{ ...card, brand: 'mir' } as Product, 'MIRКарта1 500.50 ₽'],
    // The application provides an icon for this brand, so there is no text.
    [{ ...card, brand: 'visa' } as Product, 'Карта1 500.50 ₽'],
    [new CbrPm({ ...wallet, ...closed }), 'Счет цифрового рубля • 7788Закрыт 01.02.2025'],
  ];
  registerIcons({ VISA: '#visa' });
  Injector.rootProviders.set(
    Config,
    new Config([['ovant.product.select.use.balance.on.null.available_balance', true]]),
  );
  const root = await show(
    rows.map(([product], index) => (
      <p key={index}>
        <RowItem product={product} placeholder="Не указан" theme={VeskFlUiProductSelectTheme.getDefault()} />
      </p>
    )),
  );
  expect([...root.querySelectorAll('p')].map((row) => row.textContent)).toEqual(rows.map(([, text]) => text));
});

test('a selector that contains only the wallet can’t be opened, but has a button to refresh the balance', async () => {
  const partlyBlocked = new CbrPm({
    ...wallet,
    balance: 1000,
    blockedBalance: 100,
    actualDateTime: '05.07.2025 14:03',
  });
  const root = await show(<CbrpmProductSelect cbrPm={partlyBlocked} />);
  const events = Injector.get(EventService);
  const asked: unknown[] = [];
  events.getEvent('updateWallet').subscribe((data) => asked.push(data));
  await expect.element(page.getByRole('combobox')).toBeDisabled();
  expect(root.textContent).toContain('Баланс актуален на 05.07.2025 14:03');
  expect(root.textContent).toContain('Баланс средств 1 000.00 ₽Заблокировано 100.00 ₽');

  await userEvent.dblClick(page.getByRole('button', { name: 'Обновить' }));
  await expect.element(page.getByRole('button', { name: 'Обновление' })).toBeVisible();
  expect(asked).toHaveLength(1);
  events.next('afterUpdateWallet');
  await expect.element(page.getByRole('button', { name: 'Обновить' })).toBeInTheDocument();
});

test('among several products, the balance can be refreshed only while an open wallet is selected', async () => {
  const control = new FormControl<Product>();
  const closed = new CbrPm({ ...wallet, id: 'closed', state: 'notActive' });
  const other = new CbrPm({ ...wallet, id: 'other', balance: 700, availableBalance: 600 });
  const items = new FormControl<readonly Product[]>([account, wallet, closed, other]);
  const root = await show(<CbrpmProductSelect cbrPm={wallet} items={items} control={control} />);
  const update = page.getByRole('button', { name: 'Обновить' });
  for (const [product, balance] of [[undefined], [account], [wallet, ''], [closed], [other, '700.00']]) {
    control.setValue(product as Product | undefined);
    await settled();
    expect(update.elements()).toHaveLength(balance === undefined ? 0 : 1);
    expect(root.textContent).toContain(balance ?? '');
  }
});
