// Reduces the bank's replies to the fields that the module needs, to test that it works without the optional ones. The
// optional fields are then missing, null or empty. If the module needs no field of a reply, the same happens to the
// whole reply.
import { isJsonObject } from '~/host/json';

export const omissionStyles = ['missing', 'null', 'empty'] as const;
export type OmissionStyle = (typeof omissionStyles)[number];

/**
 * The keys that the module needs in each reply, at any depth. The replies are named by the last two segments of the
 * request's path. Replies to other paths stay unchanged. Only a reply that is an empty text is omitted like an optional
 * field.
 */
const requiredKeys: Record<string, string> = {
  'customer/getCustomer': 'id isCorporate',
  'product/list': 'category number state currency availableBalance allowInPayments',

  'petition/info': 'fields',
  'petition/save': 'petitionId',
  'petition/pre_sign': 'providerType contextId countDocs',
  'petition/sign': 'success needRetry',

  'cbr_pm/getWalletInfo': 'state balance availableBalance',
  // The bank can leave out the status of an open wallet.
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
    // Inside a document's `fields`, keep all values except empty ones, because the module has saved these fields
    // itself.
    if (isRequired(key, value)) return [[key, omitKeys(value, style, key === 'fields' ? hasContent : isRequired)]];
    if (style === 'missing') return [];
    // Only texts and arrays have an empty value. Everything else, even an object, becomes null.
    const emptied = Array.isArray(value) ? [] : typeof value === 'string' ? '' : null;
    return [[key, style === 'null' ? null : emptied]];
  });
  return Object.fromEntries(entries);
}

const hasContent = (_key: string, value: unknown) => String(value ?? '') !== '';
