// How far back the customer can ask for what has happened.
import { subtractMonths } from '~/morvel_core/utils/date_text';

/** On this day the first wallets were opened. */
const platformStart = new Date(2023, 7, 15);

/** The day on which the wallet was opened, as far as that is known, but no more than ten years back. */
export function firstDay(opened = platformStart): Date {
  return new Date(Math.max(+opened, +subtractMonths(new Date())));
}
