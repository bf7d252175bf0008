// The layouts that route tables and dialogs name.
import type { LayoutFunction } from '~/ravel_app/app/app_module';
import { reportMissing } from '~/ravel_app/app/missing_parts';

const layouts = new Map<string, LayoutFunction>();

/** Of two layouts with one name the later counts. */
export function registerLayouts(...tables: Readonly<Record<string, LayoutFunction>>[]): void {
  for (const [name, layout] of tables.flatMap((table) => Object.entries(table))) layouts.set(name, layout);
}

/** The first of the names that the application has a layout for counts. Without one the page stays as it is. */
export function layoutOf(...names: readonly string[]): LayoutFunction {
  const layout = layouts.get(names.find((name) => layouts.has(name)) ?? '');
  // Elements that are shown without an application have no layouts at all.
  if (!layout && layouts.size > 0) reportMissing(`No layout "${names.join('" or "')}"`);
  return layout ?? ((content) => content);
}
