// The dates that the customer picks in the calendar sheet, one or a range.

export type Selection = {
  /** In place of a range: the date. */
  readonly start?: Date;
  readonly end?: Date;
  /**
   * The day tapped last, until another view was opened. A second tap takes it back. A given date with a time of day is
   * none of the calendar's days: a tap on its day picks that.
   */
  readonly tapped?: Date;
};

export function tapDay({ start, end, tapped }: Selection, day: Date, range: boolean): Selection {
  const waiting = range && start && !end ? start : undefined;
  if (tapped?.getTime() === day.getTime() && (waiting || !range)) return {};
  if (!waiting) return { start: day, tapped: day };
  return day < waiting ? { start: day, end: waiting, tapped: day } : { start: waiting, end: day, tapped: day };
}

/** What can be handed over: the date, or both ends of the range. */
export function picked({ start, end }: Selection, range: boolean, allowSingleDay: boolean): Date[] | undefined {
  if (!start || !range) return start && [start];
  const last = end ?? (allowSingleDay ? start : undefined);
  return last && [start, last];
}
