// Icons that the shell and the modules provide.

/**
 * Addresses of the icons' symbols in SVG files, by the icons' names: `{ wallet: `${sprite}#wallet` }`. A file is loaded
 * when one of its icons is first shown. A symbol is 24 units wide. It must use `currentColor`, and must not set a line
 * width, because `Icon` sets a line width that suits the icon's size.
 */
export type Icons = Readonly<Record<string, string>>;

const registered = new Map<string, string>();

/**
 * If several icons have the same name, the last one is used. Registered icons take precedence over those of the
 * framework.
 */
export function registerIcons(...tables: readonly Icons[]): void {
  for (const [name, address] of tables.flatMap((table) => Object.entries(table))) registered.set(name, address);
}

export const registeredAddress = (name: string) => registered.get(name);

/** Whether the shell or a module provides an icon with this name. */
export const isIconRegistered = (name: string) => registered.has(name);
