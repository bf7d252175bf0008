// Requests and replies of the bank stand-in, and the errors with which its handlers reject a request.
import * as v from 'valibot';
import type { HttpReply } from '~/morvel_core/http/host_http';
import type { HttpHeader } from '~/ravel_app/http/api_client';

/** `url` can be just the path, because this is all that a server receives. */
export interface BankRequest {
  method: string;
  url: string;
  headers: readonly HttpHeader[];
  body?: string | Uint8Array | undefined;
}

/** An error in the bank's format. The page shows the message at the input whose name is in `field`. */
export interface ServerError {
  code: string;
  field?: string | null;
  message?: string | null;
  args?: unknown[] | null;
}

/** Thrown by a handler to reply with a list of errors. */
export class Rejection extends Error {
  constructor(
    readonly errors: ServerError[],
    readonly status = 400,
  ) {
    super(errors[0]?.message ?? 'Отказ');
  }
}

export function reject(code: string, message: string, at: { field?: string; status?: number } = {}): never {
  throw new Rejection([{ code, message, field: at.field }], at.status);
}

/** Returned by a handler to reply with something other than JSON. */
export class Reply implements HttpReply {
  readonly headers: HttpHeader[];

  constructor(
    readonly status: number,
    headers: Record<string, string>,
    readonly body: Uint8Array,
  ) {
    const all = { ...headers, 'Content-Length': String(body.length) };
    this.headers = Object.entries(all).map(([name, value]) => ({ name, value }));
  }
}

const encoder = new TextEncoder();

export const json = (value: unknown, status = 200): Reply =>
  new Reply(status, { 'Content-Type': 'application/json;charset=UTF-8' }, encoder.encode(JSON.stringify(value)));

export const errorList = (errors: ServerError[], status = 400): Reply =>
  json(
    errors.map(({ code, field = null, message = null, args = null }) => ({ code, field, message, args })),
    status,
  );

/** An HTML page, as from a proxy in front of the bank. */
export const page = (status: number): Reply =>
  new Reply(status, { 'Content-Type': 'text/html' }, encoder.encode(`<html><body><h1>${status}</h1></body></html>`));

export const file = (name: string, type: string, bytes: Uint8Array): Reply =>
  new Reply(
    200,
    {
      'Content-Type': type,
      'Content-Disposition': `attachment; filename*=UTF-8''${encodeURIComponent(name)}`,
    },
    bytes,
  );

/** Returns the parsed value. Rejects a value that doesn't match the schema, with one error for each wrong key. */
export function check<T>(schema: v.GenericSchema<unknown, T>, value: unknown): T {
  const { success, output, issues } = v.safeParse(schema, value);
  if (success) return output;
  throw new Rejection(issues.map((issue) => ({ code: 'invalid', field: v.getDotPath(issue), message: issue.message })));
}
