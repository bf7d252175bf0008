// How the bank stand-in's handlers are written: one for each method and path, with a schema for the body.
import type * as v from 'valibot';
import { check, refuse } from './http';
import type { Session } from './sessions';
import type { Customer } from './state';

export interface Call {
  session: Session;
  customer: Customer;
  query: URLSearchParams;
  headers: Headers;
  body: Uint8Array<ArrayBuffer>;
}

/** Returns what becomes the JSON of the reply, or a `Reply`. */
export type Handler = (call: Call) => unknown;

/** By method and path: "POST /wallet/petition/save". */
export type Routes = Record<string, Handler>;

/** The same routes under a further address. */
export const under = (base: string, routes: Routes): Routes =>
  Object.fromEntries(Object.entries(routes).map(([name, handler]) => [name.replace(' ', ` ${base}`), handler]));

/** A handler that gets a JSON body of this form and no other. */
export const withBody =
  <T>(schema: v.GenericSchema<unknown, T>, run: (body: T, call: Call) => unknown): Handler =>
  (call) => {
    if (!call.headers.get('content-type')?.startsWith('application/json'))
      refuse('media_type', 'Ожидается JSON', { status: 415 });
    return run(check(schema, parseJson(call.body)), call);
  };

/** A handler for requests that say all by their path. */
export const withoutBody =
  (run: Handler): Handler =>
  (call) =>
    call.body.length ? refuse('invalid', 'Запрос не должен ничего содержать') : run(call);

/** Nothing when it is no JSON. */
export function parseJson(body?: Uint8Array): unknown {
  try {
    return JSON.parse(new TextDecoder().decode(body));
  } catch {
    return undefined;
  }
}
