// The customers as whom a developer can sign in.
import { companyId, newcomerId, personId, revokedId, servedByHandId } from '~standin/bank/seed';
import { company, type KeyOwner, person, revoked } from '~standin/sdk/seed';

interface OwnerInfo {
  name: string;
  hint: string;
  customerId: number;
  isCompany?: boolean;
  /** Only customers with a wallet have a key. */
  key?: KeyOwner;
}

export type Owner = 'person' | 'company' | 'newcomer' | 'servedByHand' | 'revoked';

export const owners: Record<Owner, OwnerInfo> = {
  person: { name: 'Иван Иванов', hint: 'Счёт открыт', customerId: personId, key: person },
  company: { name: 'ООО «Ромашка»', hint: 'Счёт открыт', customerId: companyId, isCompany: true, key: company },
  newcomer: { name: 'Мария Сидорова', hint: 'Счёта ещё нет', customerId: newcomerId },
  servedByHand: {
    name: 'ООО «Заря»',
    hint: 'Счёта ещё нет, сертификаты банк выпускает вручную',
    customerId: servedByHandId,
    isCompany: true,
  },
  revoked: { name: 'Ольга Белова', hint: 'Сертификат отозван', customerId: revokedId, key: revoked },
};
