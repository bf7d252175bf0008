// Finds icons by name: those that the shell and the modules bring, else the framework's own.
import sprite from './icons.svg?raw';

let own: HTMLElement | undefined;

/**
 * The framework's own icons stand in the page: the browser would read a file of them again for nearly every page. They
 * come with the first icon, since tests in Node import this too.
 */
function ownIcons(): HTMLElement {
  if (own) return own;
  own = document.createElement('div');
  own.innerHTML = sprite;
  document.head.append(own);
  return own;
}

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

/** Whether the shell or a module brings an icon of this name. */
export const isBrought = (name: string) => brought.has(name);

/** Also for a name that no icon has: it draws nothing. */
export function addressOf(name: string): string {
  const address = brought.get(name);
  if (address === undefined) ownIcons();
  return address ?? `#${name}`;
}

export class IconsResolver {
  /** The icon's address; nothing when no icon has the name. */
  static getIcon(name: string): string | undefined {
    return isBrought(name) || ownIcons().querySelector(`#${CSS.escape(name)}`) ? addressOf(name) : undefined;
  }
}
