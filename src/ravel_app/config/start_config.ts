// Settings that are known before the configuration is loaded.
import type { JsonObject } from '~/host/json';

export abstract class StartConfig {
  /** Address of the bank's server until the host provides another one. Nothing in this application reads it. */
  abstract readonly baseUrl: string;

  readonly environment: JsonObject = {};
}
