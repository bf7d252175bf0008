// How the server's registries are read.
import { firstValueFrom, of } from 'rxjs';
import { afterEach, expect, test, vi } from 'vitest';
import { CustomerCache } from '~/morvel_core/caches/customer_cache';
import { Injector } from '~/ravel_app/injector/injector';
import { CbrPmService } from '~/wallet/core/platform/cbr_pm_service';
import { getDetails } from './transfer_registries';

const read = (reply: object) => {
  Injector.rootProviders.set(CustomerCache, new CustomerCache());
  Injector.rootProviders.set(CbrPmService, { post: () => of(reply) });
  return firstValueFrom(getDetails('1'));
};

afterEach(() => {
  Injector.rootProviders.clear();
  vi.unstubAllEnvs();
});

test('times are in UTC, states in any case, and one that is missing means that nothing was sent', async () => {
  vi.stubEnv('TZ', 'Asia/Yekaterinburg');
  const transferInformation = [{ number: 3.9, status: 'rejected', payeeInn: null }];
  const { dateCreated, ...registry } = await read({ dateCreated: '2024-03-05T21:30:15Z', transferInformation });
  expect(dateCreated).toEqual(new Date(2024, 2, 6, 2, 30));
  expect(registry).toEqual({ state: 'UPLOADED', transferInformation: [{ number: 3, status: 'REJECTED' }] });
  expect(await read({ state: 'processed' })).toEqual({ state: 'PROCESSED', transferInformation: [] });
});

test.each([{ priority: 5 }, { totalAmount: '5' }, { dateCreated: '05.03.2024' }])(
  '%j is no registry',
  async (reply) => {
    await expect(read(reply)).rejects.toThrow();
  },
);
