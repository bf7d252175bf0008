// The earliest day for which the customer can request data.
import { subtractMonths } from '~/morvel_core/utils/date_text';

/** The day on which the first wallets were opened. */
const platformStart = new Date(2023, 7, 15);

/**
 * Returns the day on which the wallet was opened, or the day ten years ago if that is later. `platformStart` is used if
 * the opening day is unknown.
 */
export function firstDay(opened = platformStart): Date {
  return new Date(Math.max(+opened, +subtractMonths(new Date())));
}
