// Reduces the bank's replies to what is necessary, to test the module without all other fields. These are missing, null
// or empty. Some replies are empty as a whole.
import { isTable } from '~/host/json';

export const silences = ['missing', 'null', 'empty'] as const;
export type OmissionStyle = (typeof silences)[number];

/**
 * The necessary keys of each reply, at any depth, by the last two segments of the request's path. Without any such
 * keys, the whole reply can be empty. Replies to other paths stay unchanged, except for empty texts.
 */
const needed: Record<string, string> = {
  'customer/getCustomer': 'id isCorporate',
  'product/list': 'category number state currency availableBalance allowInPayments',

  'petition/info': 'fields',
  'petition/save': 'petitionId',
  'petition/pre_sign': 'providerType contextId countDocs',
  'petition/sign': 'success needRetry',

  'cbr_pm/getWalletInfo': 'state balance availableBalance',
  // For an open wallet, the status can be missing.
  'cbr_pm/getDbWalletState': '',
  'cbr_pm/getBankWalletState': '',
  'cbr_pm/getWalletHistory':
    'operation operationId operationType dateTime amount totalAmount counterpartyId counterpartyAccount counterpartyName',
  'notification/unread_count': 'count',
  'sbp/get_qr_data': 'qrcId amount paymentMethodData paymentServiceId additionalData receiverAccount',

  'esia/result': 'location',
  'esia/init': '',
  'issue/info': '',
  'issue/register': 'messageHeader participantId walletId walletStatus productState',
  'issue/submit': '',
  'issue/getSubject': 'subject',
  'issue/createCertificate': 'result guid',
  'issue/sendCertificate': 'certificateB64 participantId walletId walletStatus',
  'cert/active_list': 'type uuid name',

  'transfer_registry/list': 'paymentId state',
  'transfer_registry/details': 'state',
  'transfer_registry/upload': 'paymentId',
  'transfer_registry/send_signed': 'success',
};

/** Returns what is left of a reply. */
export function omitOptionalFields(path: string, reply: unknown, silence: OmissionStyle): unknown {
  const nothing = { missing: undefined, null: null, empty: isTable(reply) ? {} : '' }[silence];
  const names = needed[path.split('/').slice(-2).join('/')]?.split(' ');
  if (!names) return reply === '' ? nothing : reply;
  const saysAny = isTable(reply) ? names.some((name) => reply[name] !== undefined) : names[0] !== '';
  return saysAny ? leaveOut(reply, silence, (key) => names.includes(key)) : nothing;
}

function leaveOut(told: unknown, silence: OmissionStyle, isKept: (key: string, value: unknown) => boolean): unknown {
  if (Array.isArray(told)) return told.map((each) => leaveOut(each, silence, isKept));
  if (!isTable(told)) return told;
  const entries = Object.entries(told).flatMap(([key, value]) => {
    // A document's fields come back as they were saved, but without the empty ones.
    if (isKept(key, value)) return [[key, leaveOut(value, silence, key === 'fields' ? hasContent : isKept)]];
    if (silence === 'missing') return [];
    // Numbers and booleans have no empty value, so they become null.
    const emptied = Array.isArray(value) ? [] : typeof value === 'string' ? '' : null;
    return [[key, silence === 'null' ? null : emptied]];
  });
  return Object.fromEntries(entries);
}

const hasContent = (_key: string, value: unknown) => String(value ?? '') !== '';
