// Documents with which customers give and withdraw consents on the platform. To let a merchant debit the wallet, the
// customer signs two documents: first the merchant's request, and then the consent.
import * as v from 'valibot';
import { check, reject } from './http';
import type { PetitionType } from './petition_types';
import { checkActive, ownWallet } from './wallets';

/**
 * Can be missing, because the module sends a consent back as the bank has sent it, and the bank can omit an empty id.
 */
const authId = v.nullish(v.string(), '');
const change = v.strictObject({ authType: v.string(), authId, participantId: v.string() });
const consent = v.object({
  addAuth: v.optional(change),
  deleteAuth: v.optional(change),
  participantId: v.string(),
  fingerPrint: v.optional(v.string()),
  fingerprint: v.optional(v.string()),
});

const optionalText = v.nullish(v.string());
const merchantRequest = v.object({
  participantId: v.string(),
  fingerPrint: v.string(),
  requestWalletId: v.string(),
  requestMerchantWallet: v.string(),
  requestPaymentLink: v.string(),
  requestMerchantName: optionalText,
  requestShortName: optionalText,
  requestMerchantId: optionalText,
  requestSubscriptionPurpose: optionalText,
});
const requestType = 'wallet_change_client_auth_c2bl';

/** The consent that the merchant asks for. Undefined until the customer has signed the merchant's request. */
const merchantOf = (fields: Map<string, unknown>) => fields.get('addAuth') as v.InferOutput<typeof change> | undefined;

export const consentPetitions: Record<string, PetitionType> = {
  wallet_change_client_auth: {
    name: 'Изменение согласия',
    platform: 'signedOnce',
    prepare({ customer, fields }, bank) {
      const { addAuth, deleteAuth, participantId, ...sent } = check(consent, Object.fromEntries(fields));
      const fingerprint = sent.fingerPrint ?? sent.fingerprint ?? '';
      const wallet = ownWallet(bank, customer, { participantId, fingerprint });
      if (deleteAuth && !addAuth) {
        const given = wallet.consents.find(({ authId }) => authId === deleteAuth.authId);
        if (!given) reject('L030', 'Согласие уже отозвано');
        return () => void wallet.consents.splice(wallet.consents.indexOf(given), 1);
      }
      if (!addAuth || addAuth.authId) reject('invalid', 'Неизвестно, что делать с согласием');
      const { authType } = addAuth;
      const givenTo = addAuth.participantId || participantId;
      if (wallet.consents.some((given) => given.authType === authType && given.participantId === givenTo))
        reject('L030', 'Согласие уже дано');
      const requests = bank.petitions.filter((each) => each.customer === customer && each.type === requestType);
      const isRequested = requests.some((request) => merchantOf(request.fields)?.participantId === givenTo);
      if (isRequested !== (authType === 'C2BL')) reject('L006', 'Участник платформы не найден');
      const name = bank.customers.find((each) => isRequested && each.participantId === givenTo)?.name ?? 'Банк';
      const date = new Date().toLocaleDateString('sv-SE');
      const given = { authType, participantId: givenTo, name, date, currentParticipantId: !isRequested };
      return () => void wallet.consents.push({ authId: crypto.randomUUID(), ...given });
    },
  },

  [requestType]: {
    name: 'Привязка счета к магазину',
    platform: 'signedOnce',
    prepare({ customer, fields }, bank) {
      const { fingerPrint, ...sent } = check(merchantRequest, Object.fromEntries(fields));
      checkActive(ownWallet(bank, customer, { ...sent, fingerprint: fingerPrint, walletId: sent.requestWalletId }));
      const merchant = bank.wallets.find(({ number }) => number === sent.requestMerchantWallet)?.customer;
      if (!merchant?.requisites) reject('L006', 'Получатель не найден');
      const { participantId } = merchant;
      return () => void fields.set('addAuth', { authType: 'C2BL', authId: '', participantId });
    },
  },
};
