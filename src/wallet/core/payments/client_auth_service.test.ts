// Reads the customer's consents and the wallet's restrictions from the platform.
import { firstValueFrom } from 'rxjs';
import { expect, test } from 'vitest';
import { Injector } from '~/ravel_app/injector/injector';
import { getRestrictions } from '~/wallet/core/wallet/customer_restrictions';
import { ownWallet, phone } from '~standin/driver/wallet_phone';
import { person } from '~standin/sdk/seed';
import { ClientAuthService } from './client_auth_service';

test('reads the customer’s consents, grouped by kind, and the wallet’s restrictions', async () => {
  const { bank, start } = await phone();
  await start();
  const consent = { authId: '1', authType: 'C2BL', name: 'Банк', date: '2026-01-15', currentParticipantId: 'true' };
  const { consents, restrictions } = bank.wallet(person.walletId);
  consents.push(
    { ...consent, participantId: 'other', name: '', date: '' },
    { ...consent, participantId: person.participantId },
  );
  consents.push({ ...consent, participantId: 'other', authType: 'unknown' });
  restrictions.push({ name: 'Арест', code: 'ARREST', amount: 10 });
  const given = await firstValueFrom(Injector.get(ClientAuthService).getClientAuthList(ownWallet()));
  expect([...given.keys()]).toEqual(['C2BS', 'B2CR', 'C2BL', 'BAHR', 'C2BT']);
  expect(given.get('C2BL')).toMatchObject([
    { participantId: person.participantId, date: new Date(2026, 0, 15), currentParticipantId: false },
    { participantId: 'other', name: 'other', date: undefined },
  ]);
  expect(await firstValueFrom(getRestrictions(ownWallet()))).toEqual([{ name: 'Арест', code: 'ARREST', amount: 10 }]);
});
