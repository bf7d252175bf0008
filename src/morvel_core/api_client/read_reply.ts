// Decodes the body of an HTTP reply.
import { toBase64 } from '~/host/bytes';
import type { HttpReply } from '~/morvel_core/http/host_http';
import { parseJson } from '~/morvel_core/utils/server_order';
import type { HttpResponse } from '~/ravel_app/http/api_client';

/**
 * Returns images as bytes, fonts as base64 text, JSON as its parsed value, and everything else as text. A reply with
 * the status 302 becomes `{ location }`.
 */
export function readReply(reply: HttpReply): HttpResponse {
  const { status: statusCode, body } = reply;
  if (statusCode === 302) return { statusCode, response: { location: headerOf(reply, 'location') } };
  const type = headerOf(reply, 'content-type') ?? '';
  if (type.includes('image')) return { statusCode, response: body };
  if (type.includes('font')) return { statusCode, response: toBase64(body) };
  // Only a successful reply must be valid UTF-8. A proxy's error page can have another encoding, and the customer must
  // still see the right error for it.
  const text = new TextDecoder('utf-8', { fatal: statusCode === 200 }).decode(body);
  return { statusCode, response: /json/i.test(type) ? jsonOr(text, text) : text };
}

/**
 * Returns the value of the first header with this name, whatever its case in the reply. `wanted` itself must be in
 * lower case.
 */
export function headerOf({ headers }: HttpReply, wanted: string): string | undefined {
  return headers.find(({ name }) => name.toLowerCase() === wanted)?.value;
}

export function jsonOr(text: string, otherwise: unknown): unknown {
  try {
    return parseJson(text);
  } catch {
    return otherwise;
  }
}
