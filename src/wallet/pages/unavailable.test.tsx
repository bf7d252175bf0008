// Documents that the bank doesn't offer at the moment. The customer is told so before filling anything in.
import { expect, test } from 'vitest';
import { dictionary } from '~/toolkit/dictionary';
import { startModule } from '~standin/driver/module';
import { person } from '~standin/sdk/seed';

const authDto = { authType: 'BAHR', authId: '', participantId: '', name: '', currentParticipantId: true };

test('if the bank doesn’t offer a document, closes the document’s page and lets the host show the reason', async () => {
  const { bank, open, routes, sees, hostCalls } = await startModule({ owner: { ...person, password: undefined } });
  for (const [route, args] of [
    [`petition/wallet_change_registration_data/${person.walletId}`],
    [`petition/wallet_close/${person.walletId}`],
    ['petition/wallet_sell'],
    ['petition/wallet_change_client_auth', dictionary<unknown>({ authDto, add: true })],
  ] as const) {
    await open('cbr_pm/restrictions');
    await sees('Ограничения');
    bank.failNext('/fl-dc-core/petition/info', {
      errors: [{ code: 'PETITION_UNAVAILABLE', message: `Нет: ${route}` }],
    });
    await open(route, args);
    await expect.poll(routes, { message: route }).not.toContain('cbr_pm/restrictions');
    expect(routes()).not.toContain(route);
    await expect.poll(() => hostCalls('errorToast').at(-1)?.args.text).toBe(`Нет: ${route}`);
  }
  const asked = ['getRegistrationData', 'getWalletInfo'].flatMap((name) => bank.requests(`/fl-dc-core/cbr_pm/${name}`));
  expect(asked).toEqual([]);
});
