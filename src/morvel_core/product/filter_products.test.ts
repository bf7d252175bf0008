// Which of the customer's products a page offers, and in which order.
import { afterEach, expect, test } from 'vitest';
import { CustomerCache } from '~/morvel_core/caches/customer_cache';
import { RightsService } from '~/morvel_core/rights/rights_service';
import { Config } from '~/ravel_app/config/config';
import { EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';
import { filterProducts, sortProducts } from './filter_products';
import { productList, readProducts } from './product_list.fixture';
import { ProductService } from './product_service';

afterEach(() => Injector.rootProviders.clear());

test('offers the products that the configured rules allow, or by default those that can pay or receive money', async () => {
  const account = (id: string, more: object) => ({ ...productList[0], id, number: id, ...more });
  const products = await readProducts([
    ...productList,
    account('dollars', { currency: 'USD' }),
    account('incoming', { allowOutPayments: false, type: 'bonus-free' }),
    account('outgoing', { allowInPayments: false }),
    account('empty', { availableBalance: 0 }),
    account('blocked', { state: 'BLOCKED' }),
  ]);
  const exclude = ['depositAccount', 'type: broker, metal', 'accountType: loan', 'state: !open', 'currency: !RUB'];
  const config = new Config([['ovant.rigths.data', { 'wallet_sell/accountTo': { include: ['account'], exclude } }]]);
  Injector.rootProviders.set(RightsService, new RightsService(config, new CustomerCache(), new EventService()));
  Injector.rootProviders.set(ProductService, { getProducts: () => products });

  const offered = (name: string) => filterProducts(name).map(({ id }) => id);
  expect(offered('wallet_sell/accountTo')).toEqual(['1', 'outgoing', 'empty', 'incoming']);
  expect(offered('transfer/from')).toEqual(['1', 'outgoing', 'dollars']);
  expect(offered('transfer/payee')).toEqual(['1', 'incoming', 'dollars']);
  const some = products.filter(({ id }) => id === 'dollars' || id === 'incoming');
  expect(filterProducts('transfer/from', some).map(({ id }) => id)).toEqual(['dollars']);
  expect(sortProducts('transfer/from', some).map(({ id }) => id)).toEqual(['incoming', 'dollars']);
});
