// What pages turn out to lack while developing: a text, a layout, an input for an error.

/** All that was reported so far. Tests of pages fail when there is anything. */
export const missingParts = new Set<string>();

/** Says once on the console what a page lacks. A release says nothing. */
export function reportMissing(report: string): void {
  if (!import.meta.env.DEV || missingParts.has(report)) return;
  missingParts.add(report);
  console.error(report);
}
