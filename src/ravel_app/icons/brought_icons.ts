// The icons that the shell and the modules bring.

/**
 * The address of each icon's symbol in an SVG file: `{ wallet: `${sprite}#wallet` }`. The file is loaded when one of
 * its icons is first shown. A symbol is 24 wide and takes the colour and the width of lines that are set around it.
 */
export type Icons = Readonly<Record<string, string>>;

const brought = new Map<string, string>();

/** Of two icons with one name the later counts; either takes the place of the framework's. */
export function registerIcons(...tables: readonly Icons[]): void {
  for (const [name, address] of tables.flatMap((table) => Object.entries(table))) brought.set(name, address);
}

export const broughtAddress = (name: string) => brought.get(name);

/** Whether the shell or a module brings an icon of this name. */
export const isBrought = (name: string) => brought.has(name);
