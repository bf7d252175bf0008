// Reports things that a page needs but doesn't have, such as a text, a layout, or the input field to which an error
// belongs.

/** All reports so far. Tests of pages fail if there are any. */
export const missingParts = new Set<string>();

/** Logs each report once to the console, in development builds only. */
export function reportMissing(report: string): void {
  if (!import.meta.env.DEV || missingParts.has(report)) return;
  missingParts.add(report);
  console.error(report);
}
