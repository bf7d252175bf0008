// The date or range that the customer is picking in the calendar sheet.

export type Selection = {
  /** Start of the range, or the single date. */
  readonly start?: Date;
  readonly end?: Date;
  /**
   * The day that was tapped last. Another tap on this day clears the selection, or starts a new range if the range is
   * already complete. When the calendar opens, the start date counts as tapped, except if a range can be a single day.
   * A start date with a time of day isn't cleared by a tap: the tap picks its day instead. Undefined after the customer
   * has opened another view.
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
