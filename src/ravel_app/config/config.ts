// The configuration of the running application. It is complete once the event "finishConfigLoad" was sent.
import { Injector } from '~/ravel_app/injector/injector';
import { CacheMap } from './cache_map';
import { defaults, type Settings } from './settings';

type Defaults = typeof defaults;
type Value<K extends keyof Settings> = K extends keyof Defaults ? Settings[K] : Settings[K] | undefined;

export class Config extends CacheMap<string, unknown> {
  /** Flags that are set at build time. There are none at present. */
  static readonly environment = new Map<string, unknown>();

  /**
   * Returns the configured value, or the default if there is none. Throws if the value has another type than the
   * default.
   */
  override get<K extends keyof Settings>(key: K): Value<K> {
    const otherwise: unknown = defaults[key as keyof Defaults];
    const value = super.get(key) ?? otherwise;
    if (otherwise !== undefined && typeof value !== typeof otherwise) {
      throw new TypeError(`The setting "${key}" should be a ${typeof otherwise}`);
    }
    return value as Value<K>;
  }
}

export type Flag = { [K in keyof Settings]: Settings[K] extends boolean ? K : never }[keyof Settings];

/** Whether the flag is set to true. Also works before there is a configuration: all flags are off then. */
export const isOn = (flag: Flag): boolean => Injector.find(Config)?.get(flag) === true;
