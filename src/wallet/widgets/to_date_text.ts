// Days in words, as the headers of lists name them.
const months = 'january february march april may june july august september october november december'.split(' ');
const weekDays = 'sunday monday tuesday wednesday thursday friday saturday'.split(' ');

/** "05 марта, пн", with the year unless it is this one: "05 марта 2024, вт". */
export function toDateText(l10n: (key: string) => string, date: Date): string {
  const year = date.getFullYear();
  const day = String(date.getDate()).padStart(2, '0');
  const month = l10n(`months.${months[date.getMonth()]}`);
  const ofYear = year === new Date().getFullYear() ? '' : ` ${year}`;
  return `${day} ${month}${ofYear}, ${l10n(`weekDays.${weekDays[date.getDay()]}`)}`;
}
