// The configuration of the running application. It is complete once the event "finishConfigLoad" has come.
import { CacheMap } from './cache_map';

type Kinds = { boolean: boolean; number: number; string: string };

export class Config extends CacheMap<string, unknown> {
  /** Switches given at build time; none are. */
  static readonly environment = new Map<string, unknown>();

  /** With a kind, a value of another kind is an error; a missing key gives `undefined` either way. */
  override get(key: string): unknown;
  override get<K extends keyof Kinds>(key: string, kind: K): Kinds[K] | undefined;
  override get(key: string, kind?: keyof Kinds): unknown {
    const value = super.get(key) ?? undefined;
    if (kind && value !== undefined && typeof value !== kind) {
      throw new TypeError(`The configuration key "${key}" holds no ${kind}`);
    }
    return value;
  }
}
