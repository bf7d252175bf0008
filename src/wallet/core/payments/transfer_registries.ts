// Transfer registries: files with payments to many people, which a company uploads, and sends to the platform in one go.
import { concatMap, finalize, from, map, type Observable } from 'rxjs';
import * as v from 'valibot';
import { fromBase64, toBase64 } from '~/host/bytes';
import { saveFile } from '~/morvel_core/http/save_file';
import { fields, jsonRecord, number, text } from '~/morvel_core/utils/json_record';
import { askAgain, sendOnce } from '~/morvel_core/waiting/ask_again';
import { EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';
import { isTable, type Table } from '~/ravel_app/localization/merge_deep';
import { CbrPmService } from '~/wallet/core/platform/cbr_pm_service';
import { type ListQuery, listRequest } from '~/wallet/core/platform/list_query';

/** In capitals: "UPLOADED", "SENT", "PROCESSED", "REJECTED" or "FRAUD_PODFT", which the platform still checks. */
const state = v.pipe(v.string(), v.toUpperCase());

/** To the minute, in UTC; whatever follows the minutes is left out. */
const utcMinute = v.optional(
  v.pipe(
    v.string(),
    v.transform((written) => written.slice(0, 16)),
    v.isoDateTime(),
    v.transform((minute) => new Date(`${minute}Z`)),
    v.date(),
  ),
);

const TransferInformation = jsonRecord(
  v.object({
    /** Its place in the file. */
    number: v.optional(v.pipe(v.number(), v.transform(Math.trunc))),
    amount: number,
    collectedAmount: number,
    status: v.optional(state),
    ...fields(text, 'operationId payeeWalletAccountNumber payeeInn payeeFirstName payeeLastName payeeMiddleName'),
    ...fields(text, 'purpose statusReasonCode reasonAnnotation detailedAnnotation'),
  }),
);
export type TransferInformation = v.InferOutput<typeof TransferInformation>;

const TransferRegistryDto = jsonRecord(
  v.object({
    state: v.optional(state, 'UPLOADED'),
    totalAmount: number,
    /** The sum of the payments that were carried out. */
    executedAmount: number,
    dateCreated: utcMinute,
    settlementDate: utcMinute,
    transferInformation: v.optional(v.array(TransferInformation), []),
    /** All requests name the registry by its `paymentId`. */
    ...fields(text, 'paymentId type payerWalletId payerWalletAccountNumber purpose incomeCode priority intermediaryId'),
  }),
);
export type TransferRegistryDto = v.InferOutput<typeof TransferRegistryDto>;

const post = (path: string, body: Table, service = Injector.get(CbrPmService)) =>
  service.post(`/cbr_pm/transfer_registry/${path}`, body);
const fingerprint = () => Injector.get(CbrPmService).identity.getFingerprint() ?? null;
const isSuccess = (reply: unknown) => isTable(reply) && reply.success === true;

/** Fails for a damaged reply, which says nothing. */
function readSuccess(reply: unknown): boolean {
  if (!isTable(reply)) throw new TypeError('This is no reply');
  return reply.success === true;
}

/** Has lists of registries read anew, also when it is unknown what has become of the request. */
const tellOfChange = <T>(request: Observable<T>): Observable<T> =>
  request.pipe(finalize(() => Injector.get(EventService).next('afterUpdateRegistries')));

export function getTransferRegistries(query: ListQuery): Observable<TransferRegistryDto[]> {
  return post('list', listRequest(query)).pipe(map((reply) => v.parse(v.array(TransferRegistryDto), reply)));
}

export function getDetails(paymentId: string, service?: CbrPmService): Observable<TransferRegistryDto> {
  return post('details', { paymentId }, service).pipe(map((reply) => v.parse(TransferRegistryDto, reply)));
}

/** Gives the registry that the bank has made of the file. */
export function uploadRegistry(file: File): Observable<TransferRegistryDto> {
  return from(file.arrayBuffer()).pipe(
    concatMap((content) => {
      const sent = { file: toBase64(new Uint8Array(content)), name: file.name, fingerprint: fingerprint() };
      return post('upload', sent);
    }),
    map((reply) => v.parse(TransferRegistryDto, reply)),
    tellOfChange,
  );
}

const Results = jsonRecord(v.object({ fileName: v.optional(v.string(), 'empty'), fileBytes: text }));

/** Saves the results of a registry and opens them. False when the bank has none. */
export function downloadRegistry(paymentId: string): Observable<boolean> {
  return post('download', { paymentId }).pipe(
    concatMap(async (reply) => {
      const { fileName, fileBytes } = v.parse(Results, reply);
      if (fileBytes === undefined) return false;
      await saveFile(fileName, fromBase64(fileBytes), { needOpen: true });
      return true;
    }),
  );
}

export function deleteRegistry(paymentId: string): Observable<boolean> {
  return post('delete', { paymentId }).pipe(map(isSuccess), tellOfChange);
}

/** Gives whether the platform has taken the registry. */
export function signAndSendRegister(agreement: boolean, paymentId: string): Observable<boolean> {
  const wish = { paymentId, agreement, fingerprint: fingerprint() };
  const service = Injector.get(CbrPmService);
  const sending = service.postForDocument('/cbr_pm/transfer_registry/pre_send', wish).pipe(
    concatMap((signed) => service.prepare('/cbr_pm/transfer_registry/send_signed', { ...signed, paymentId })),
    concatMap((sent) => sendOnce(sent.pipe(map(readSuccess)), () => wasRegistrySent(paymentId, service))),
    tellOfChange,
  );
  return service.change(sending);
}

/** Waits until the registry is on its way; gives false when it still lies at the bank in the end. */
export function wasRegistrySent(paymentId: string, service?: CbrPmService): Observable<boolean> {
  const isAtBank = ({ state }: TransferRegistryDto) => state === 'UPLOADED';
  return askAgain(getDetails(paymentId, service), (details, isLast) => !isAtBank(details) || isLast, {
    insists: true,
  }).pipe(map(({ state }) => state !== 'UPLOADED' && state !== 'REJECTED'));
}
