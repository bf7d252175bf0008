// Finds icons by name: those that the shell and the modules bring, else the framework's own. The blank first page has
// none, so what runs at the start imports only brought_icons.ts.
import { broughtAddress, isBrought } from './brought_icons';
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

/** Also for a name that no icon has: it draws nothing. */
export function addressOf(name: string): string {
  const address = broughtAddress(name);
  if (address === undefined) ownIcons();
  return address ?? `#${name}`;
}

export class IconsResolver {
  /** The icon's address; nothing when no icon has the name. */
  static getIcon(name: string): string | undefined {
    return isBrought(name) || ownIcons().querySelector(`#${CSS.escape(name)}`) ? addressOf(name) : undefined;
  }
}
