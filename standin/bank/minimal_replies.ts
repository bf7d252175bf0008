// Reduces the bank's replies to their necessary fields, to test that the module works without the optional ones. The
// optional fields are missing, null or empty. So is the whole reply if it has no necessary field.
import { isJsonObject } from '~/host/json';

export const omissionStyles = ['missing', 'null', 'empty'] as const;
export type OmissionStyle = (typeof omissionStyles)[number];

/**
 * The necessary keys of each reply, by the last two segments of the request's path. The keys count at any depth of the
 * reply. Replies to other paths stay unchanged, except for empty texts.
 */
const requiredKeys: Record<string, string> = {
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

export function omitOptionalFields(path: string, reply: unknown, style: OmissionStyle): unknown {
  const emptyReply = { missing: undefined, null: null, empty: isJsonObject(reply) ? {} : '' }[style];
  const names = requiredKeys[path.split('/').slice(-2).join('/')]?.split(' ');
  if (!names) return reply === '' ? emptyReply : reply;
  const hasRequiredKey = isJsonObject(reply) ? names.some((name) => reply[name] !== undefined) : names[0] !== '';
  return hasRequiredKey ? omitKeys(reply, style, (key) => names.includes(key)) : emptyReply;
}

function omitKeys(data: unknown, style: OmissionStyle, isRequired: (key: string, value: unknown) => boolean): unknown {
  if (Array.isArray(data)) return data.map((each) => omitKeys(each, style, isRequired));
  if (!isJsonObject(data)) return data;
  const entries = Object.entries(data).flatMap(([key, value]) => {
    // A document's fields come back as they were saved, but without the empty ones.
    if (isRequired(key, value)) return [[key, omitKeys(value, style, key === 'fields' ? hasContent : isRequired)]];
    if (style === 'missing') return [];
    // Only texts and arrays have an empty value. Everything else, even an object, becomes null.
    const emptied = Array.isArray(value) ? [] : typeof value === 'string' ? '' : null;
    return [[key, style === 'null' ? null : emptied]];
  });
  return Object.fromEntries(entries);
}

const hasContent = (_key: string, value: unknown) => String(value ?? '') !== '';
