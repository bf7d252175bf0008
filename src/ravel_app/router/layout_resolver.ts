// The layouts that route tables and dialogs name.
import type { LayoutFunction } from '~/ravel_app/app/app_module';

const layouts = new Map<string, LayoutFunction>();

/** Of two layouts with one name the later counts. */
export function registerLayouts(...tables: Readonly<Record<string, LayoutFunction>>[]): void {
  for (const [name, layout] of tables.flatMap((table) => Object.entries(table))) layouts.set(name, layout);
}

/** An unknown name leaves the page as it is. */
export function layoutOf(name: string): LayoutFunction {
  return layouts.get(name) ?? ((content) => content);
}
