// The date or range that the customer is picking in the calendar sheet.

export type Selection = {
  /** Start of the range, or the single date. */
  readonly start?: Date;
  readonly end?: Date;
  /**
   * The day that was tapped last. Another tap on this day clears the selection, or starts a new range if the range is
   * already complete. Undefined after the customer has opened another view, such as the list of months.
   */
  readonly tapped?: Date;
};

export function tapDay({ start, end, tapped }: Selection, day: Date, range: boolean): Selection {
  const pendingStart = range && start && !end ? start : undefined;
  // An initial date with a time of day never equals `day`, so the first tap on its day picks this day.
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
