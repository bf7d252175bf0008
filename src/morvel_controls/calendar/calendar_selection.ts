// The date or range that the customer is picking in the calendar sheet.

export type Selection = {
  /** Start of the range, or the single date. */
  readonly start?: Date;
  readonly end?: Date;
  /**
   * The day that was tapped last, or the start date with which the calendar opened. Undefined after the customer has
   * opened another view, and at first if a range may be a single day. A second tap on the same day clears the
   * selection, unless a range is complete. If the initial date has a time of day, a tap on its day picks the day
   * instead.
   */
  readonly tapped?: Date;
};

export function tapDay({ start, end, tapped }: Selection, day: Date, range: boolean): Selection {
  const pendingStart = range && start && !end ? start : undefined;
  if (tapped?.getTime() === day.getTime() && (pendingStart || !range)) return {};
  if (!pendingStart) return { start: day, tapped: day };
  return day < pendingStart
    ? { start: day, end: pendingStart, tapped: day }
    : { start: pendingStart, end: day, tapped: day };
}

/** Returns the date or both ends of the range, or undefined while the selection isn't complete. */
export function completeSelection(
  { start, end }: Selection,
  range: boolean,
  allowSingleDay: boolean,
): Date[] | undefined {
  if (!start || !range) return start && [start];
  const last = end ?? (allowSingleDay ? start : undefined);
  return last && [start, last];
}
