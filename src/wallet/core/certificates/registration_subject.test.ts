// Builds the subject of a certificate request if the certificate authority doesn't provide it.
import { firstValueFrom } from 'rxjs';
import { expect, test } from 'vitest';
import { Config } from '~/ravel_app/config/config';
import type { WalletState } from '~/wallet/core/wallet/wallet_state';
import { describeWalletKey } from './registration_subject';

const person = { name: 'Иванов И. И.', isCorporate: false };
const company = { name: 'ООО "Ромашка", Москва', customAddress: 'ул. Ленина, 1', isCorporate: true, type: 'UL' };
const names = { lastName: 'Иванов', firstName: 'Иван', middleName: 'О=Коннор, мл.' };
const [individual, organization] = ['g.ru.cbrdc.prt.ind.1', 'g.ru.cbrdc.prt.org.2'];
const [cbr_pm_oid_physical, cbr_pm_oid_corporate] = ['1.2.1', '1.2.2'];
const oids = { cbr_pm_oid_physical, cbr_pm_oid_corporate, cbr_pm_oid_solotrader: '1.2.3' };

test.each<[string, object, object, ending: string, templateOid: string]>([
  [
    'a person',
    person,
    { participantId: individual, snils: '123-456-789 01', ...names },
    ', SNILS=12345678901, STREET=Иванов Иван О\\=Коннор\\, мл.',
    cbr_pm_oid_physical,
  ],
  ['a person without names', person, { participantId: individual }, '', cbr_pm_oid_physical],
  [
    'a company',
    company,
    { participantId: organization, snils: '1' },
    ', STREET=ООО "Ромашка"\\, Москва\\, ул. Ленина\\, 1',
    cbr_pm_oid_corporate,
  ],
  ['a sole trader', { isCorporate: true, type: 'solotrader' }, { participantId: organization }, '', '1.2.3'],
])('describes %s in the certificate request', async (_, customer, registration, ending, templateOid) => {
  const wallet = { service: { config: new Config(Object.entries(oids)) } } as unknown as WalletState;
  const reply = { participantId: '', ...registration, walletId: '7', messageHeader: { to: 'Банк' } };
  const request = await firstValueFrom(describeWalletKey(wallet, reply, customer));
  const start = `C=RU, L=CBDC, GN=Пользователь ПлЦР, O=${reply.participantId}, CN=Банк, OU=7`;
  expect(request).toMatchObject({ subject: start + ending, templateOid });
});
