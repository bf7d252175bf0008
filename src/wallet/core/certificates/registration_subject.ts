// What the certificate of the wallet's key contains: who owns the key and what it may be used for.
import { map, type Observable, of } from 'rxjs';
import type { CertificateRequest } from '~/cbrpm/cbrpm';
import type { Customer } from '~/morvel_core/customers/customer';
import { isCorporateParticipant } from '~/wallet/core/wallet/wallet_identity';
import type { WalletState } from '~/wallet/core/wallet/wallet_state';
import { escapeName, getSubjectFromCA } from './certificate_order';
import type { CustomerRegistrationResponse } from './registration';

export function describeWalletKey(
  wallet: WalletState,
  registration: CustomerRegistrationResponse,
  customer: Partial<Customer>,
): Observable<CertificateRequest> {
  const { config } = wallet.service;
  const { name = '', type } = customer;
  const kind = isCorporateParticipant(registration.participantId) ? 'corporate' : 'physical';
  const forTrader = type === 'solotrader' && kind === 'corporate' && config.get('cbr_pm_oid_solotrader');
  const isFromAuthority = config.get('ovant.cbr_pm.cert.request_subject_from_ca_enabled') === true;
  return (isFromAuthority ? getSubjectFromCA(wallet) : of(subjectOf(registration, customer))).pipe(
    map((subject) => ({
      subject,
      alternativeName: name,
      alternativeOrganization: `Пользователь, обслуживающийся у ФП «${registration.messageHeader.to ?? null}»`,
      usageOid: config.get(`cbr_pm_usage_oid_${kind}`) ?? '',
      templateOid: forTrader || (config.get(`cbr_pm_oid_${kind}`) ?? ''),
    })),
  );
}

/**
 * Builds the subject when the certificate authority doesn't provide it. Ids that the bank hasn't sent appear in the
 * subject as "null". Other missing values are left out.
 */
function subjectOf(
  { participantId, messageHeader, walletId, snils, ...person }: CustomerRegistrationResponse,
  { isCorporate, name, customAddress }: Partial<Customer>,
): string {
  const value = (text = 'null') => escapeName(text);
  const ids = `O=${value(participantId)}, CN=${value(messageHeader.to)}, OU=${value(walletId)}`;
  const subject = `C=RU, L=CBDC, GN=Пользователь ПлЦР, ${ids}`;
  if (isCorporate) {
    const owner = [name, customAddress].filter(Boolean).join(', ').replaceAll(',', '\\,');
    return owner ? `${subject}, STREET=${owner}` : subject;
  }
  const { lastName = '', firstName = '', middleName = '' } = person;
  const owner = `${lastName} ${firstName} ${middleName}`.trim();
  const insurance = snils ? `, SNILS=${snils.replace(/\D/g, '')}` : '';
  return subject + insurance + (owner && `, STREET=${escapeName(owner)}`);
}
