// Dates are formatted and parsed in local time. Calculations with dates use whole days.
import { expect, test } from 'vitest';
import {
  dateTimeSecondsToTimeZone,
  dateTimeSecondsToTimeZoneUtc,
  dateTimeToShortText,
  dateTimeToText,
  dateTimeToTimeZone,
  dateToText,
  localDateFormat,
  parseDate,
} from './date_format';
import { addDecadeToDecadeYear, calculateDateInMoth, decadeDelta, findDecade } from './date_utils';

const moment = new Date(2024, 2, 5, 14, 7, 9);

test.each([
  [dateToText, '05.03.2024', new Date(2024, 2, 5)],
  [dateTimeToShortText, '05.03.2024 14:07', new Date(2024, 2, 5, 14, 7)],
  [dateTimeToText, '05.03.2024 14:07:09', moment],
  [localDateFormat, '2024-03-05', new Date(2024, 2, 5)],
  [dateTimeToTimeZone, '2024-03-05T14:07', new Date(2024, 2, 5, 14, 7)],
  [dateTimeSecondsToTimeZone, '2024-03-05T14:07:09', moment],
  [dateTimeSecondsToTimeZoneUtc, '2024-03-05T14:07:09', moment],
])('formats and parses dates such as $1', (format, text, read) => {
  expect(format.format(moment)).toBe(text);
  expect(format.parse(text)).toEqual(read);
});

test('parsing ignores text after the date, but rejects a text in another format', () => {
  expect(dateTimeSecondsToTimeZoneUtc.parse('2024-03-05T14:07:09.120+0300')).toEqual(moment);
  expect(dateToText.parse('31.4.2024')).toEqual(new Date(2024, 4, 1));
  expect(['2024-03-05', '05.03.24', '05x03x2024', ''].map(dateToText.parse)).toEqual(Array(4).fill(undefined));
});

test('parseDate reads dates such as 17.05.2023 and 2023-05-17, and rejects all other texts', () => {
  const day = new Date(2023, 4, 17);
  expect(['17.05.2023', '2023-05-17', '2023-05-17T10:30:00'].map(parseDate)).toEqual([day, day, day]);
  expect(['20230517', '2023-05', '17.05.', 'ab.05.2023'].map(parseDate)).toEqual(Array(4).fill(undefined));
});

test('calculates the days in a month, the years of a decade and the decades between two dates', () => {
  const leapDay = new Date(2024, 1, 29);
  expect(calculateDateInMoth(leapDay)).toBe(29);
  expect(calculateDateInMoth(new Date(2023, 11, 31))).toBe(31);
  expect(findDecade(new Date(2024, 6, 3)).map((date) => date.getFullYear())).toEqual(
    Array.from({ length: 11 }, (_, year) => 2020 + year),
  );
  expect(addDecadeToDecadeYear(leapDay, 2)).toEqual(new Date(2044, 1, 29));
  const start = new Date(2015, 0, 1);
  const after = (days: number) => new Date(2015, 0, 1 + days);
  expect([decadeDelta(start, after(3649)), decadeDelta(start, after(3650)), decadeDelta(after(3650), start)]).toEqual([
    0, 1, 1,
  ]);
});
