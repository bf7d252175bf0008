// The date or range that the customer is picking in the calendar sheet.

export type Selection = {
  /** Start of the range, or the single date. */
  readonly start?: Date;
  readonly end?: Date;
  /**
   * The day that was tapped last, until the customer opens another view. A second tap on it clears the selection,
   * unless a range is complete. The date with which the calendar opens can have a time of day. Then it equals none of
   * the calendar's days, so a tap on its day picks the day instead.
   */
  readonly tapped?: Date;
};

export function tapDay({ start, end, tapped }: Selection, day: Date, range: boolean): Selection {
  const waiting = range && start && !end ? start : undefined;
  if (tapped?.getTime() === day.getTime() && (waiting || !range)) return {};
  if (!waiting) return { start: day, tapped: day };
  return day < waiting ? { start: day, end: waiting, tapped: day } : { start: waiting, end: day, tapped: day };
}

/** Returns the date or both ends of the range, or undefined while the selection isn't complete. */
export function picked({ start, end }: Selection, range: boolean, allowSingleDay: boolean): Date[] | undefined {
  if (!start || !range) return start && [start];
  const last = end ?? (allowSingleDay ? start : undefined);
  return last && [start, last];
}
