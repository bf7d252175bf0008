// A file as the body of an upload, and what the server answers to it.
import * as v from 'valibot';
import type { FileUploadState, HttpHeader } from '~/ravel_app/http/api_client';
import type { HttpReply } from '../http/host_http';
import { jsonOr } from './read_reply';

export async function multipart(file: File): Promise<{ contentType: HttpHeader; body: Uint8Array }> {
  const form = new FormData();
  form.append('file', new Blob([file], { type: 'application/octet-stream' }), file.name);
  const encoded = new Response(form);
  try {
    const body = new Uint8Array(await encoded.arrayBuffer());
    return { contentType: { name: 'content-type', value: encoded.headers.get('content-type') ?? '' }, body };
  } catch {
    // The customer, or another application, has changed the file since it was picked.
    throw new Error('cuncurent read file');
  }
}

const uploaded = v.looseObject({ uuid: v.nullish(v.string()), uid: v.nullish(v.string()) });

/** Without an identifier the server has not kept the file; its text is empty then. */
export function readUpload({ status, body }: HttpReply): FileUploadState {
  const data = jsonOr(new TextDecoder().decode(body), {});
  if (status !== 200) throw data;
  const { uuid, uid } = v.parse(uploaded, data);
  return { percentUpload: 100, uuid: uuid ?? uid ?? '', data: data as { [key: string]: unknown } };
}
