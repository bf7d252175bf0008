// The customer's registration data on the platform. To change a phone number or e-mail address, the customer first
// confirms the new one, and then signs a document.
import * as v from 'valibot';
import { check, reject } from './http';
import type { PetitionType } from './petition_types';
import { type Routes, withBody, withoutBody } from './route';
import type { BankState, Customer } from './state';
import { agreementDate, ownWallet } from './wallets';

interface Confirmation {
  contact: string;
  /** For phone numbers: the code that was sent to the number. */
  code?: string;
  isConfirmed?: boolean;
  /** For e-mail addresses: how many more times the bank replies that the customer hasn't opened the link yet. */
  polls: number;
}

interface Contacts {
  phones: string[];
  emails: string[];
  confirmations: Map<string, Confirmation>;
}

const contactsByCustomer = new WeakMap<Customer, Contacts>();

function contactsOf(customer: Customer): Contacts {
  const known = contactsByCustomer.get(customer) ?? { phones: [customer.phone], emails: [], confirmations: new Map() };
  contactsByCustomer.set(customer, known);
  return known;
}

const phone = v.pipe(v.string(), v.regex(/^\+7\d{10}$/));
const email = v.pipe(v.string(), v.regex(/^\S+@\S+\.\S+$/));
const guidOnly = v.strictObject({ guid: v.string() });

export const registrationData = (bank: BankState): Routes => {
  const startConfirmation = (customer: Customer, contact: string) => {
    const guid = crypto.randomUUID();
    contactsOf(customer).confirmations.set(guid, { contact, polls: 1 });
    return { guid };
  };
  const findConfirmation = (customer: Customer, guid: string) =>
    contactsOf(customer).confirmations.get(guid) ?? reject('not_found', 'Подтверждение не найдено');

  return {
    'POST /cbr_pm/getRegistrationData': withoutBody(({ customer }) => {
      const { name, requisites } = customer;
      const { phones, emails } = contactsOf(customer);
      const [lastName, firstName, middleName] = name.split(' ');
      const own = requisites
        ? { ...requisites, name, shortName: name, address: '101000, Москва, Садовая ул., 2' }
        : {
            ...{ firstName, middleName, lastName, factAddr: '101000, Москва, Садовая ул., 1, кв. 1' },
            ...{ docTypeName: 'Паспорт гражданина РФ', docSeries: '4500', docNumber: '123456', deptCd: '770-001' },
            ...{ issuingAuthrty: 'Отделом внутренних дел г. Москвы', docDate: '2010-05-20' },
          };
      return { ...own, phones, emails, agreementNumber: 'ЦР-1', agreementDate };
    }),

    'POST /otp-phone/init-cache': withBody(v.strictObject({ phone }), (sent, { customer }) =>
      startConfirmation(customer, sent.phone),
    ),
    'POST /otp-phone/confirm': withBody(guidOnly, ({ guid }, { customer }) => {
      const confirmation = findConfirmation(customer, guid);
      const [random = 0] = crypto.getRandomValues(new Uint32Array(1));
      const code = String(random % 1_000_000).padStart(6, '0');
      const otpNumber = (bank.codesSent++ % 999) + 1;
      confirmation.code = code;
      bank.sendSms({
        phone: confirmation.contact,
        code,
        text: `Код №${otpNumber}: ${code}. Он подтвердит номер телефона.`,
      });
      return { otpNumber };
    }),
    'POST /otp-phone/verify': withBody(
      v.strictObject({ guid: v.string(), otpCode: v.string() }),
      ({ guid, otpCode }, { customer }) => {
        const confirmation = findConfirmation(customer, guid);
        confirmation.isConfirmed ||= confirmation.code === otpCode;
        return confirmation.isConfirmed ? { success: true } : { success: false, errors: ['Неверный код'] };
      },
    ),

    'POST /otp-email/init-cache': withBody(v.strictObject({ email }), (sent, { customer }) =>
      startConfirmation(customer, sent.email),
    ),
    // Sends the e-mail and returns a new `guid`, with which the module then asks whether the link was opened.
    'POST /otp-email/confirm': withBody(guidOnly, ({ guid }, { customer }) =>
      startConfirmation(customer, findConfirmation(customer, guid).contact),
    ),
    // E-mails to an address that ends with ".invalid" can't be delivered.
    'POST /otp-email/state': withBody(guidOnly, ({ guid }, { customer }) => {
      const confirmation = findConfirmation(customer, guid);
      if (confirmation.polls-- > 0) return { retry: true };
      if (confirmation.contact.endsWith('.invalid')) return { success: false, errors: ['Письмо не доставлено'] };
      confirmation.isConfirmed = true;
      return { success: true };
    }),
  };
};

export const registrationPetition: PetitionType = {
  name: 'Изменение реквизитов',
  platform: 'signedOnce',
  prepare({ customer, fields }, bank) {
    const sent = check(
      v.object({
        newPhones: v.array(phone),
        newEmails: v.array(email),
        fingerprint: v.string(),
        confirmGuid: v.nullable(v.string()),
      }),
      Object.fromEntries(fields),
    );
    ownWallet(bank, customer, { ...sent, participantId: customer.participantId });
    const own = contactsOf(customer);
    const confirmation = own.confirmations.get(sent.confirmGuid ?? '');
    const known = [...own.phones, ...own.emails, confirmation?.isConfirmed && confirmation.contact];
    if (![...sent.newPhones, ...sent.newEmails].every((contact) => known.includes(contact)))
      reject('not_confirmed', 'Новый контакт не подтвержден');
    return () => Object.assign(own, { phones: sent.newPhones, emails: sent.newEmails });
  },
};
