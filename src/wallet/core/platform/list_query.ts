// How a page of the platform's long lists is asked for.
import { localDateFormat } from '~/ravel_app/date_utils/date_format';

export type ListQuery = {
  readonly limit: number;
  /** How many come before. */
  readonly offset: number;
  readonly search?: string | null | undefined;
  /** Whole days, both included. */
  readonly startDate?: Date | undefined;
  readonly endDate?: Date | undefined;
};

/** What the request says. */
export const listRequest = ({ limit, offset, search = null, startDate, endDate }: ListQuery) => ({
  limit,
  offset,
  search,
  ...(startDate && { startDate: localDateFormat.format(startDate) }),
  ...(endDate && { endDate: localDateFormat.format(endDate) }),
});
