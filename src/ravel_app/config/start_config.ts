// What is known before any configuration is loaded.
import type { Table } from '~/ravel_app/localization/merge_deep';

export abstract class StartConfig {
  /** The server's address until the host names another. */
  abstract readonly baseUrl: string;

  readonly environment: Table = {};
}
