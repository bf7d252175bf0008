// What the configuration switches on or off, and which products it lets a page offer.
import type { Config } from '~/ravel_app/config/config';
import { isTable } from '~/ravel_app/localization/merge_deep';
import { isSwitched, type Right, type RightSource, readRight } from './right';

export class RightsService {
  constructor(private readonly config: Config) {}

  /** Complete once the configuration is loaded. */
  find(name: string): Right | undefined {
    const rights = this.config.get('ovant.rigths.data');
    const source = isTable(rights) ? rights[name] : undefined;
    return source ? readRight(source as RightSource) : undefined;
  }

  /** A right that nobody configured is available, unless told otherwise. */
  available(name: string, { byDefault = true } = {}): boolean {
    const right = this.find(name);
    return right ? (isSwitched(right) ?? right.include.has('android')) : byDefault;
  }
}
