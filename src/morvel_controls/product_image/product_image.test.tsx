// What the pictures of products show, and which themes they use.
import { expect, onTestFinished, test } from 'vitest';
import { CbrPm } from '~/morvel_core/product/cbr_pm';
import { NONE_PRODUCT, type Product } from '~/morvel_core/product/product';
import { Config } from '~/ravel_app/config/config';
import { registerIcons } from '~/ravel_app/icons/registered_icons';
import { Injector } from '~/ravel_app/injector/injector';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import type { ThemeEntry } from '~/ravel_app/themes/define_theme';
import { mount } from '~standin/driver/mount';
import { ProductImage } from './product_image';
import { imageKey } from './product_image_key';
import { ProductImageTheme } from './product_image_theme';

const product = (category: string, values: object = {}) =>
  ({ id: '1', currency: 'RUB', attributes: new Map(), category, ...values }) as unknown as Product;

const keepra = new Map([['keepraAccount', '1']]);

test.for<[string, Product, string, string]>([
  ['no selected product', NONE_PRODUCT, 'default_image', ''],
  ['a wallet', new CbrPm(), 'cbrpm', ''],
  ['an account', product('account', { accountType: 'current' }), 'account_image.current', ''],
  ['a metal account', product('account', { type: 'metal', currency: 'A98' }), 'metal', 'A98'],
  ['a savings account', product('account', { attributes: keepra }), 'keepra_account_image', 'RUB'],
  [
    'the default account',
    product('account', { attributes: keepra, defaultAccount: true }),
    'default_account_image',
    '',
  ],
  ['a deposit', product('deposit'), 'deposit', 'RUB'],
  ['a loan', product('loan', { attributes: new Map([['loan-type', 'IPOTEKA']]) }), 'loan_ipoteka', ''],
  ['a card', product('card', { pan: '220000******1234', brand: 'MIR' }), 'debit', '1234MIR'],
  ['a card with a short number', product('card', { number: '1234', brand: 'MIR' }), 'debit', ''],
])('uses the right theme and text for the picture of %s', ([, shown, key, text]) => {
  expect(imageKey(shown)).toBe(key);
  expect(mount(<ProductImage product={shown} />).textContent).toBe(text);
});

test('settings and themes change what the picture of a product shows', () => {
  const card = product('card', { pan: '220000******1234', imgClass: 'gold', brand: 'mir' });
  const images = { gold: { path: 'gold', hideRequisites: true } };
  registerIcons({ rub_thin: '#rub_thin', VISA: '#visa' });
  const show = (shown: Product, themes: ThemeEntry[] = []) =>
    mount(
      <CascadeTheme themes={themes}>
        <ProductImage product={shown} />
      </CascadeTheme>,
    );
  const iconOf = (root: HTMLElement) => root.querySelector('use')?.getAttribute('href');
  expect(show(card).textContent).toBe('1234MIR');
  expect(iconOf(show(product('card', { pan: '400000******1234', brand: 'visa' })))).toBe('#visa');
  expect(show(card, [ProductImageTheme.with({ showNumber: false, icon: 'coin' })]).textContent).toBe('MIR');
  expect(show(card, [ProductImageTheme.with({ showNumber: false })]).textContent).toBe('MIR');
  expect(show(product('deposit')).textContent).toBe('RUB');
  Injector.rootProviders.set(Config, new Config([['ovant.card.images', images]]));
  onTestFinished(() => Injector.rootProviders.clear());
  const pictured = show(card);
  expect([pictured.textContent, pictured.querySelector('img')?.src]).toEqual(['', expect.stringMatching(/gold\.png$/)]);
  expect(iconOf(show(product('deposit')))).toBe('#rub_thin');
});

test('a blocked card shows a lock if the settings enable it', () => {
  const card = product('card', { pan: '220000******1234', state: 'blocked' });
  const show = () => mount(<ProductImage product={card} />);
  expect(show().querySelector('svg')).toBeNull();
  Injector.rootProviders.set(Config, new Config([['ovant.card.lock.icon.enabled', true]]));
  onTestFinished(() => Injector.rootProviders.clear());
  const locked = show();
  expect(locked.querySelectorAll('svg')).toHaveLength(1);
  // The lock has no background that would hide the card's number.
  const cover = locked.querySelector('svg')?.parentElement as Element;
  expect([locked.textContent, getComputedStyle(cover).backgroundColor]).toEqual(['1234', 'rgba(0, 0, 0, 0)']);
});
