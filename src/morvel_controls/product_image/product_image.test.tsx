// What the pictures of products show, and which themes they take.
import { expect, onTestFinished, test } from 'vitest';
import { CbrPm } from '~/morvel_core/product/cbr_pm';
import type { Product } from '~/morvel_core/product/product';
import { NONE_PRODUCT } from '~/morvel_core/product/product';
import { Config } from '~/ravel_app/config/config';
import { Injector } from '~/ravel_app/injector/injector';
import { mount } from '~standin/driver/mount';
import { ProductImage } from './product_image';
import { imageKey } from './product_image_key';

const product = (category: string, values: object = {}) =>
  ({ id: '1', currency: 'RUB', attributes: new Map(), category, ...values }) as unknown as Product;

test.for<[string, Product, string, string]>([
  ['no choice', NONE_PRODUCT, 'default_image', ''],
  ['a wallet', new CbrPm(), 'cbrpm', ''],
  ['an account', product('account', { accountType: 'current' }), 'account_image.current', ''],
  ['a metal account', product('account', { type: 'metal', currency: 'A98' }), 'metal', 'A98'],
  ['a deposit', product('deposit'), 'deposit', 'RUB'],
  ['a loan', product('loan', { attributes: new Map([['loan-type', 'IPOTEKA']]) }), 'loan_ipoteka', ''],
  ['a card', product('card', { pan: '220000******1234', brand: 'MIR' }), 'debit', '1234MIR'],
  ['a card with a short number', product('card', { number: '1234', brand: 'MIR' }), 'debit', ''],
])('the picture of %s', ([, shown, key, text]) => {
  expect(imageKey(shown)).toBe(key);
  expect(mount(<ProductImage product={shown} />).textContent).toBe(text);
});

test('a locked card has a lock where the configuration wants it', () => {
  const card = product('card', { pan: '220000******1234', state: 'blocked' });
  const locks = () => mount(<ProductImage product={card} />).querySelectorAll('svg').length;
  expect(locks()).toBe(0);
  Injector.rootProviders.set(Config, new Config([['ovant.card.lock.icon.enabled', true]]));
  onTestFinished(() => Injector.rootProviders.clear());
  expect(locks()).toBe(1);
});
