import { afterEach, expect, test, vi } from 'vitest';
import { toDateText } from './to_date_text';

const words: Record<string, string> = {
  'months.march': 'марта',
  'months.december': 'декабря',
  'weekDays.sunday': 'вс',
};

afterEach(() => void vi.useRealTimers());

test.each([
  [new Date(2026, 2, 1, 23, 59), '01 марта, вс'],
  [new Date(2025, 11, 31), '31 декабря 2025, weekDays.wednesday'],
])('on 1 January 2026 the day of %s is "%s"', (date, text) => {
  vi.useFakeTimers({ now: new Date(2026, 0, 1) });
  expect(toDateText((key) => words[key] ?? key, date)).toBe(text);
});
