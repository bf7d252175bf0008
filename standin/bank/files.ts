// Upload and download of the files that belong to documents.
import { toBase64 } from '~/host/bytes';
import { file, reject } from './http';
import type { Call, Handler, Routes } from './route';
import type { BankState, StoredFile } from './state';

export const files = (bank: BankState): Routes => ({
  'POST /attachment/upload': upload(bank, 'uuid'),
  // The wallet's client expects a file as base64 text in a JSON reply.
  'GET /cbr_pm/order_report/download': (call) => ({ fileBytes: toBase64(findFile(bank, call).bytes) }),
});

export const jsonFiles = (bank: BankState): Routes => ({
  'POST /json/files/upload': upload(bank, 'uid'),
  'GET /cbr_pm/order_report/download': download(bank),
});

const upload =
  (bank: BankState, idKey: string): Handler =>
  async ({ customer, headers, body }) => {
    if (headers.get('x-api-version') !== '1') reject('api_version', 'Неизвестная версия запроса');
    const form = await new Response(body, { headers }).formData().catch(() => undefined);
    const sent = form?.get('file');
    if (!(sent instanceof File)) return reject('file', 'Файл не получен');
    const bytes = new Uint8Array(await sent.arrayBuffer());
    const uuid = crypto.randomUUID();
    bank.files.push({ id: ++bank.lastId, uuid, customer, name: sent.name, bytes });
    return { [idKey]: uuid };
  };

const download =
  (bank: BankState): Handler =>
  (call) => {
    const { name, bytes } = findFile(bank, call);
    return file(name, name.endsWith('.pdf') ? 'application/pdf' : 'application/octet-stream', bytes);
  };

function findFile(bank: BankState, { customer, query }: Call): StoredFile {
  const id = query.get('fileId');
  const found = bank.files.find((each) => each.customer === customer && (each.uuid === id || String(each.id) === id));
  return found ?? reject('not_found', 'Файл не найден', { status: 404 });
}
