// Names a day of the month in words.
import type { TextArgs } from '~/ravel_app/localization/l10n';

/** The day "0" stands for the last day of the month. Returns undefined if `day` is missing. */
export function dayText(day: unknown, l10n: (key: string, args?: TextArgs) => string): string | undefined {
  if (String(day) === '0') return l10n('lastMonthDay');
  return day ? l10n('monthDay', { day: String(day) }) : undefined;
}
