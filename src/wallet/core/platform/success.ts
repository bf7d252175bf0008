// Reads from a reply whether the request was carried out.
import { toJsonObject } from '~/host/json';
import { hasAnyField } from '~/morvel_core/utils/json_record';

/**
 * Returns whether the request was carried out. Throws if the reply says neither yes nor no, because the outcome is then
 * unknown.
 */
export function readSuccess(reply: unknown): boolean {
  const { success } = toJsonObject(reply);
  if (typeof success !== 'boolean') throw new TypeError('The reply has no boolean field "success"');
  return success;
}

/** For requests that can safely be repeated: a reply without `success` counts as a failure. */
export const isSuccess = (reply: unknown) => toJsonObject(reply).success === true;

/** Returns a function that throws if a reply has none of these fields. */
export function requireAnyOf(...names: string[]): (reply: unknown) => void {
  const hasAny = hasAnyField(...names);
  return (reply) => {
    if (!hasAny(reply)) throw new TypeError(`The reply has none of the fields ${names.join(', ')}`);
  };
}
