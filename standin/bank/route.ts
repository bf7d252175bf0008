// Helpers for the request handlers of the bank stand-in.
import type * as v from 'valibot';
import { check, reject } from './http';
import type { Session } from './sessions';
import type { Customer } from './state';

export interface Call {
  session: Session;
  customer: Customer;
  query: URLSearchParams;
  headers: Headers;
  body: Uint8Array<ArrayBuffer>;
}

/** Handles a request. Returns the value to send as JSON, or a `Reply` for other formats. */
export type Handler = (call: Call) => unknown;

/** Handlers by method and path, such as "POST /wallet/petition/save". */
export type Routes = Record<string, Handler>;

/** Returns the same routes with `base` in front of their paths. */
export const under = (base: string, routes: Routes): Routes =>
  Object.fromEntries(Object.entries(routes).map(([name, handler]) => [name.replace(' ', ` ${base}`), handler]));

/** A handler that accepts only a JSON body that matches the schema. */
export const withBody =
  <T>(schema: v.GenericSchema<unknown, T>, run: (body: T, call: Call) => unknown): Handler =>
  (call) => {
    if (!call.headers.get('content-type')?.startsWith('application/json'))
      reject('media_type', 'Ожидается JSON', { status: 415 });
    return run(check(schema, parseJson(call.body)), call);
  };

/** A handler that accepts only requests without a body. */
export const withoutBody =
  (run: Handler): Handler =>
  (call) =>
    call.body.length ? reject('invalid', 'Запрос не должен ничего содержать') : run(call);

/** Returns undefined if the body isn't JSON. */
export function parseJson(body?: Uint8Array): unknown {
  try {
    return JSON.parse(new TextDecoder().decode(body));
  } catch {
    return undefined;
  }
}
