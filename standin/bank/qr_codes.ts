// Merchants' QR codes that the bank stand-in can read.
import * as v from 'valibot';
import { refuse } from './http';
import { type Routes, withBody } from './route';

const merchant = {
  qrcType: '02',
  currency: 'RUB',
  payeeName: 'Василек',
  legalName: 'ООО "Василек"',
  merchantId: 'MB0000000001',
  memberId: '100000000001',
  memberBic: '044525000',
  crc: 'AB12',
  mcc: '5992',
  hasOperation: false,
  message: false,
  redirectUrl: 'https://shop.example/paid',
  paymentMethodData: [
    { paymentServiceId: 'PS0000000002', version: '01', additionalData: { receiverAccount: '40901810000000003003' } },
  ],
};

const codes = new Map(
  [
    { ...merchant, qrcId: 'AD10000000000001', amount: 350.5, paymentPurpose: 'Букет' },
    // The customer enters how much.
    { ...merchant, qrcId: 'AS10000000000002' },
    // Can't be paid from a wallet.
    { ...merchant, qrcId: 'AD10000000000003', amount: 100, paymentMethodData: [] },
  ].map((code) => [`https://qr.example/${code.qrcId}`, code]),
);

export const qrCodes = (): Routes => ({
  'POST /sbp/get_qr_data': withBody(
    v.strictObject({ qrcText: v.string() }),
    ({ qrcText }) => codes.get(qrcText) ?? refuse('qr_not_found', 'QR-код не найден'),
  ),
});
