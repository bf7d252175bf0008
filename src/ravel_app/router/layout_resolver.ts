// The layouts that route tables and dialogs refer to by name.
import type { LayoutFunction } from '~/ravel_app/app/app_module';
import { reportMissing } from '~/ravel_app/app/missing_parts';

const layouts = new Map<string, LayoutFunction>();

/** If several layouts have the same name, the last one is used. */
export function registerLayouts(...tables: Readonly<Record<string, LayoutFunction>>[]): void {
  for (const [name, layout] of tables.flatMap((table) => Object.entries(table))) layouts.set(name, layout);
}

/** Returns the first of these layouts that exists. If there is none, returns a layout that leaves the page as it is. */
export function layoutOf(...names: readonly string[]): LayoutFunction {
  const layout = layouts.get(names.find((name) => layouts.has(name)) ?? '');
  // Report nothing if no layouts are registered at all, because the element is then shown outside of the application.
  if (!layout && layouts.size > 0) reportMissing(`No layout "${names.join('" or "')}"`);
  return layout ?? ((content) => content);
}
