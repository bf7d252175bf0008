// How dates and times are written on screen and in exchanges, always in local time.
import { localDate } from './date_utils';

export type DateFormat = {
  format(date: Date): string;
  /**
   * Nothing when the text doesn't fit. Values out of range run on into the next month or day, and whatever follows is
   * left out, a time zone too.
   */
  parse(text: string): Date | undefined;
};

const letters = 'yMdHms';
const fields = /y+|M+|d+|H+|m+|s+/g;

/** A format of the fields yyyy, MM, dd, HH, mm and ss in any order, with other signs between them. */
// @__NO_SIDE_EFFECTS__
export function dateFormat(pattern: string): DateFormat {
  const order = (pattern.match(fields) ?? []).map((field) => letters.indexOf(field.charAt(0)));
  const reader = new RegExp(
    `^${pattern.replaceAll('.', '\\.').replace(fields, (field) => (field === 'yyyy' ? '(\\d{4})' : '(\\d{1,2})'))}`,
  );
  return {
    format(date) {
      const values = [
        date.getFullYear(),
        date.getMonth() + 1,
        date.getDate(),
        date.getHours(),
        date.getMinutes(),
        date.getSeconds(),
      ];
      return pattern.replace(fields, (field) =>
        String(values[letters.indexOf(field.charAt(0))]).padStart(field.length, '0'),
      );
    },
    parse(text) {
      const found = reader.exec(text);
      if (!found) return undefined;
      const values: [number, number, number, number, number, number] = [1970, 1, 1, 0, 0, 0];
      for (const [index, place] of order.entries()) values[place] = Number(found[index + 1]);
      return localDate(...values);
    },
  };
}

export const dateToText = dateFormat('dd.MM.yyyy');
export const dateTimeToShortText = dateFormat('dd.MM.yyyy HH:mm');
export const dateTimeToText = dateFormat('dd.MM.yyyy HH:mm:ss');

export const localDateFormat = dateFormat('yyyy-MM-dd');
export const dateTimeToTimeZone = dateFormat('yyyy-MM-ddTHH:mm');
export const dateTimeSecondsToTimeZone = dateFormat('yyyy-MM-ddTHH:mm:ss');
/** The time of a scheduled transfer. The server takes it without a zone. */
export const dateTimeSecondsToTimeZoneUtc = dateTimeSecondsToTimeZone;

/** The day of "2023-05-17", "2023-05-17T10:30:00" or "17.05.2023"; nothing for any other text. */
export const parseDate = (text: string) => localDateFormat.parse(text) ?? dateToText.parse(text);

export const dateToString = (date?: Date) => (date ? dateToText.format(date) : '');
