// What a merchant's QR code of the Faster Payments System says, as the bank's server reads it.
import * as v from 'valibot';
import { fields, flag, jsonRecord, number, text } from '~/morvel_core/utils/json_record';

const SbpPaymentMethod = jsonRecord(
  v.object({
    paymentServiceId: text,
    version: text,
    additionalData: v.optional(jsonRecord(v.object({ receiverAccount: text }))),
  }),
);
export type SbpPaymentMethod = v.InferOutput<typeof SbpPaymentMethod>;

export const SbpQrData = jsonRecord(
  v.object({
    amount: number,
    ...fields(text, 'qrcId qrcType currency paymentPurpose payeeName legalName merchantId memberId memberBic crc mcc'),
    ...fields(text, 'subscriptionPurpose subscriptionServiceName paramsId responseId'),
    ...fields(flag, 'hasOperation message'),
    /** Where the customer returns to the merchant; a link that isn't safe to open is missing. */
    redirectUrl: v.optional(v.pipe(v.string(), v.transform(safeReturnLink))),
    sbpPaymentMethods: v.optional(v.array(SbpPaymentMethod)),
  }),
  ({ payeeName, brandName, paymentMethodData }) => ({
    payeeName: payeeName ?? brandName,
    sbpPaymentMethods: paymentMethodData,
  }),
);
export type SbpQrData = v.InferOutput<typeof SbpQrData>;

/** The link if it leads to a site over https or to an application, else nothing. */
export function safeReturnLink(link: string): string | undefined {
  const refused = ['http:', 'javascript:', 'data:', 'file:', 'content:', 'intent:'];
  try {
    const { protocol, href } = new URL(link);
    return refused.includes(protocol) ? undefined : href;
  } catch {
    return undefined;
  }
}
