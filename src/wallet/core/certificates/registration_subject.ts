// What the certificate of the wallet's key says: whose it is, and what it may be used for.
import { map, type Observable, of } from 'rxjs';
import type { CertificateRequest } from '~/cbrpm/cbrpm';
import { CustomerService } from '~/morvel_core/customers/customer_service';
import { Config } from '~/ravel_app/config/config';
import { Injector } from '~/ravel_app/injector/injector';
import { isCorporateParticipant } from '~/wallet/core/wallet/wallet_identity';
import { escapeName, getSubjectFromCA } from './certificates';
import type { CustomerRegistrationResponse } from './registration';

export function describeWalletKey(registration: CustomerRegistrationResponse): Observable<CertificateRequest> {
  const config = Injector.get(Config);
  const { name = '', type } = Injector.get(CustomerService).currentCustomer ?? {};
  const kind = isCorporateParticipant(registration.participantId) ? 'corporate' : 'physical';
  const forTrader = type === 'solotrader' && kind === 'corporate' && config.get('cbr_pm_oid_solotrader');
  const isFromAuthority = config.get('ovant.cbr_pm.cert.request_subject_from_ca_enabled') === true;
  return (isFromAuthority ? getSubjectFromCA() : of(subjectOf(registration))).pipe(
    map((subject) => ({
      subject,
      alternativeName: name,
      alternativeOrganization: `Пользователь, обслуживающийся у ФП «${registration.messageHeader.to ?? null}»`,
      usageOid: config.get(`cbr_pm_usage_oid_${kind}`) ?? '',
      templateOid: forTrader || (config.get(`cbr_pm_oid_${kind}`) ?? ''),
    })),
  );
}

/** For an authority that doesn't name the subject itself. What the bank hasn't told stands there as "null". */
function subjectOf({ participantId, messageHeader, walletId, snils, ...person }: CustomerRegistrationResponse): string {
  const value = (text = 'null') => escapeName(text);
  const ids = `O=${value(participantId)}, CN=${value(messageHeader.to)}, OU=${value(walletId)}`;
  const subject = `C=RU, L=CBDC, GN=Пользователь ПлЦР, ${ids}`;
  const { isCorporate, name, customAddress } = Injector.get(CustomerService).currentCustomer ?? {};
  if (isCorporate) {
    const owner = [name, customAddress].filter(Boolean).join(', ').replaceAll(',', '\\,');
    return owner ? `${subject}, STREET=${owner}` : subject;
  }
  const { lastName = '', firstName = '', middleName = '' } = person;
  const owner = `${lastName} ${firstName} ${middleName}`.trim();
  const insurance = snils ? `, SNILS=${snils.replace(/\D/g, '')}` : '';
  return subject + insurance + (owner && `, STREET=${escapeName(owner)}`);
}
