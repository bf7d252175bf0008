// Certificates from the bank's authority: ordering, activating and revoking the certificates of a wallet's keys, and
// downloading the files with which the crypto SDK verifies certificates.
import 'reflect-metadata';
import * as x509 from '@peculiar/x509';
import * as v from 'valibot';
import { fromBase64, toBase64 } from '~/host/bytes';
import { type Bytes, fingerprint } from '~standin/sdk/keys';
import { file, reject } from './http';
import { type Routes, withBody } from './route';
import type { BankState, Customer, Script } from './state';
import { walletIdentity, walletOf } from './wallets';

/** An order for a certificate of one of the customer's keys, or for the revocation of the wallet's certificate. */
export interface CertificateOrder {
  id: string;
  kind: 'wallet' | 'tls' | 'revocation';
  customer: Customer;
  certificate: Bytes;
  fingerprint: string;
  script: Script;
  /**
   * The id of the order for the TLS certificate. Only set in the order for the wallet's certificate, and only if the
   * bank issues both certificates by hand.
   */
  tlsOrder?: string | null;
}

const base64 = v.pipe(v.string(), v.base64(), v.nonEmpty(), v.transform(fromBase64));
const isEqual = (one: Bytes, other: Bytes) => toBase64(one) === toBase64(other);

export const certificates = (bank: BankState): Routes => {
  const addOrder = (asked: Omit<CertificateOrder, 'id' | 'script'>): CertificateOrder => {
    const defaultScript = asked.customer.isServedByHand ? { polls: Number.POSITIVE_INFINITY } : {};
    const order = { ...asked, id: crypto.randomUUID(), script: bank.certificateScripts.shift() ?? defaultScript };
    bank.certificateOrders.push(order);
    return order;
  };
  const orderOf = (customer: Customer, id: string, isRevocation: boolean): CertificateOrder =>
    bank.certificateOrders.find(
      (order) => order.customer === customer && order.id === id && (order.kind === 'revocation') === isRevocation,
    ) ?? reject('not_found', 'Запрос не найден');
  /** Whether the order is complete. Each call counts as a query, and uses up one of the order's `polls`. */
  const isReady = ({ script }: CertificateOrder) => {
    if (!script.polls) return true;
    script.polls -= 1;
    return false;
  };
  const trustedFiles = async () => {
    const { root, revocationList, encryption } = await bank.authority();
    return [
      { uuid: 'root', type: 'CER', name: 'root.cer', bytes: root },
      { uuid: 'revoked', type: 'CRL', name: 'revoked.crl', bytes: revocationList },
      { uuid: 'encryption', type: 'CER', name: 'ko.cer', bytes: encryption },
    ];
  };

  return {
    'POST /issue/getSubject': withBody(v.strictObject({ isTls: v.boolean() }), ({ isTls }, { customer }) => ({
      subject: isTls
        ? `C=RU, O=${customer.id}, L=CBDCTLS, OU=OU`
        : `C=RU, L=CBDC, GN=Пользователь ПлЦР, O=${customer.participantId}, CN=Банк, OU=${customer.walletId}`,
    })),

    'POST /issue/createCertificate': withBody(
      v.union([
        v.strictObject({ certRequestB64: base64, ...walletIdentity, requestGuid: v.nullable(v.string()) }),
        v.strictObject({ certRequestB64: base64, fingerprint: v.string(), isTls: v.literal(true) }),
      ]),
      async (sent, { customer }) => {
        const kind = 'isTls' in sent ? 'tls' : 'wallet';
        if (
          'walletId' in sent &&
          (sent.walletId !== customer.walletId || sent.participantId !== customer.participantId)
        )
          reject('L018', 'Счет цифрового рубля не принадлежит клиенту');
        const { issue, root, revocationList } = await bank.authority();
        const certificate = await issue(sent.certRequestB64).catch(() => reject('I004', 'Неверный запрос'));
        if ((await fingerprint(new x509.X509Certificate(certificate).publicKey)) !== sent.fingerprint)
          reject('I004', 'Запрос относится к другому ключу');
        const { fingerprint: key } = sent;
        const tlsOrder = 'requestGuid' in sent ? sent.requestGuid : null;
        const order = addOrder({ kind, customer, certificate, fingerprint: key, tlsOrder });
        if (order.script.rejection) reject('I004', order.script.rejection);
        if (order.script.polls) return { guid: order.id };
        const result = toBase64(certificate);
        if (kind === 'wallet') return { id: order.id, result };
        return { result, rootCerts: [toBase64(root)], crls: [toBase64(revocationList)] };
      },
    ),
    'POST /issue/getCreatedCertificate': withBody(
      v.strictObject({ guid: v.string(), isTls: v.optional(v.boolean()) }),
      async ({ guid, isTls: isTlsAsked }, { customer }) => {
        const { tlsOrder } = orderOf(customer, guid, false);
        const order = orderOf(customer, (isTlsAsked && tlsOrder) || guid, false);
        const isTls = order.kind === 'tls';
        if (!isReady(order)) return isTls ? {} : null;
        const result = toBase64(order.certificate);
        if (isTls) return { result };
        const files = (await trustedFiles()).filter(({ uuid }) => uuid !== 'encryption');
        const listOf = (kind: string) =>
          files
            .filter(({ type }) => type === kind)
            .map(({ type, name, bytes }) => ({ type, name, contentBase64: toBase64(bytes) }));
        return { result, id: order.id, certList: listOf('CER'), crlList: listOf('CRL') };
      },
    ),
    // Activates a certificate: from now on the bank verifies the wallet's signatures with it.
    'POST /issue/sendCertificate': withBody(
      v.strictObject({
        certRequestB64: base64,
        ...walletIdentity,
        oldCertificateUcId: v.nullable(v.string()),
        certificateUcId: v.nullable(v.string()),
      }),
      ({ certRequestB64: bytes, certificateUcId: id, fingerprint, participantId, walletId }, { customer }) => {
        const order = bank.certificateOrders.find(
          (each) => each.customer === customer && each.kind === 'wallet' && isEqual(each.certificate, bytes),
        );
        if (order?.fingerprint !== fingerprint || (id !== null && id !== order.id))
          reject('I012', 'Сертификат выдан не этому клиенту');
        if (walletId !== customer.walletId || participantId !== customer.participantId)
          reject('L018', 'Счет цифрового рубля не принадлежит клиенту');
        const wallet = walletOf(bank, customer);
        wallet.certificate = { id, fingerprint, bytes };
        return { certificateB64: toBase64(bytes), participantId, walletId, walletStatus: wallet.status };
      },
    ),

    'POST /cbr_pm/revokeCertWallet': withBody(
      v.strictObject({ certificateUcId: v.nullable(v.string()), data: base64 }),
      ({ data }, { customer }) => {
        const { certificate } = walletOf(bank, customer);
        if (!certificate || !isEqual(data, certificate.bytes)) return reject('I012', 'Сертификат не действует');
        const { bytes, fingerprint } = certificate;
        return addOrder({ kind: 'revocation', customer, certificate: bytes, fingerprint }).id;
      },
    ),
    'POST /cbr_pm/certRevocationStatus': withBody(v.strictObject({ requestId: v.string() }), (sent, { customer }) => {
      const order = orderOf(customer, sent.requestId, true);
      const { polls, rejection } = order.script;
      if (!isReady(order)) return { status: polls === 1 ? 'Approved' : 'New' };
      if (rejection) return { status: 'Rejected' };
      const wallet = walletOf(bank, customer);
      if (wallet.certificate?.bytes === order.certificate) wallet.certificate = null;
      return { status: 'Completed' };
    }),

    'GET /cert/active_list': async () => (await trustedFiles()).map(({ bytes: _, ...listed }) => listed),
    'GET /cert/download': async ({ query }) => {
      const found = (await trustedFiles()).find(({ uuid }) => uuid === query.get('uuid'));
      if (!found) return reject('not_found', 'Файл не найден', { status: 404 });
      return file(found.name, 'application/octet-stream', found.bytes);
    },
  };
};
