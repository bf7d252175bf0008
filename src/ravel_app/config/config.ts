// The configuration of the running application. It is complete once the event "finishConfigLoad" has been sent.
import { Injector } from '~/ravel_app/injector/injector';
import { CacheMap } from './cache_map';
import { defaults, type Settings } from './settings';

type Defaults = typeof defaults;
type Value<K extends keyof Settings> = K extends keyof Defaults ? Settings[K] : Settings[K] | undefined;

export class Config extends CacheMap<string, unknown> {
  /** Flags that are set at build time. There are none at present. */
  static readonly environment = new Map<string, unknown>();

  /**
   * Returns the configured value, or the default if there is none. Throws if the value doesn't have the same type as
   * the default.
   */
  override get<K extends keyof Settings>(key: K): Value<K> {
    const defaultValue: unknown = defaults[key as keyof Defaults];
    const value = super.get(key) ?? defaultValue;
    if (defaultValue !== undefined && typeof value !== typeof defaultValue) {
      throw new TypeError(`The setting "${key}" should be a ${typeof defaultValue}`);
    }
    return value as Value<K>;
  }
}

export type Flag = { [K in keyof Settings]: Settings[K] extends boolean ? K : never }[keyof Settings];

/** Whether the flag is on, by its value or by its default. Before the configuration exists, all flags are off. */
export const isOn = (flag: Flag): boolean => Injector.find(Config)?.get(flag) === true;
