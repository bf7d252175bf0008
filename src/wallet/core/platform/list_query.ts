// Parameters for loading one part of a long list.
import { localDateFormat } from '~/ravel_app/date_utils/date_format';

export type ListQuery = {
  readonly limit: number;
  /** The number of entries to skip. */
  readonly offset: number;
  readonly search?: string | null | undefined;
  /** The first day of the period. The period also includes its last day, `endDate`. */
  readonly startDate?: Date | undefined;
  readonly endDate?: Date | undefined;
};

/** Returns the body of the request. */
export const listRequest = ({ limit, offset, search = null, startDate, endDate }: ListQuery) => ({
  limit,
  offset,
  search,
  ...(startDate && { startDate: localDateFormat.format(startDate) }),
  ...(endDate && { endDate: localDateFormat.format(endDate) }),
});
