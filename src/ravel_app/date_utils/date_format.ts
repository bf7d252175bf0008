// Formats and parses dates and times, for the screen and for servers, always in local time.
import { localDate } from './date_utils';

export type DateFormat = {
  format(date: Date): string;
  /**
   * Returns undefined if the text doesn't match. A value that is out of range runs over, so 31 April becomes 1 May.
   * Anything after the matching part is ignored, including a time zone.
   */
  parse(text: string): Date | undefined;
};

const letters = 'yMdHms';
const fields = /y+|M+|d+|H+|m+|s+/g;

/** Makes a format from the fields yyyy, MM, dd, HH, mm and ss, in any order, with other characters between them. */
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
/**
 * For other modules: the format for the time of a scheduled transfer. In spite of its name, it uses local time. The
 * server expects a time without a time zone.
 */
export const dateTimeSecondsToTimeZoneUtc = dateTimeSecondsToTimeZone;

/**
 * Returns the date of a text such as "2023-05-17", "2023-05-17T10:30:00" or "17.05.2023", without the time. Returns
 * undefined for any other text.
 */
export const parseDate = (text: string) => localDateFormat.parse(text) ?? dateToText.parse(text);

export const dateToString = (date?: Date) => (date ? dateToText.format(date) : '');
