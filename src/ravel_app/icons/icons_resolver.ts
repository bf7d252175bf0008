// Finds icons by name: those that the shell and the modules bring, else the framework's own. The blank first page has
// none, so what runs at the start imports only brought_icons.ts.
import { logFailure } from '~/toolkit/log_failure';
import { broughtAddress, isBrought } from './brought_icons';
import firstIcons from './first_icons.svg?raw';

let own: HTMLElement | undefined;
let late: Promise<void> | undefined;

/**
 * The framework's own icons stand in the page: the browser would read a file of them again for nearly every page. They
 * come with the first icon, since tests in Node import this too.
 */
function ownIcons(): HTMLElement {
  if (own) return own;
  own = document.createElement('div');
  own.innerHTML = firstIcons;
  document.head.append(own);
  return own;
}

const isOwn = (name: string) => ownIcons().querySelector(`#${CSS.escape(name)}`) !== null;

/** Brings those of the framework's icons that the wallet's own page does without. After a failure it tries again. */
export function bringLateIcons(): Promise<void> {
  late ??= import('./late_icons.svg?raw').then(
    ({ default: icons }) => ownIcons().insertAdjacentHTML('beforeend', icons),
    (error) => {
      late = undefined;
      throw error;
    },
  );
  return late;
}

/** Also for a name that no icon has: it draws nothing. An icon that isn't there yet is drawn as soon as it is. */
export function addressOf(name: string): string {
  const address = broughtAddress(name);
  if (address === undefined && !isOwn(name)) drawLater(name);
  return address ?? `#${name}`;
}

async function drawLater(name: string): Promise<void> {
  try {
    await bringLateIcons();
    if (import.meta.env.DEV && !isOwn(name)) console.error(`No icon is called "${name}"`);
  } catch (error) {
    logFailure('No icons', error);
  }
}

export class IconsResolver {
  /** The icon's address; nothing when no icon has the name. */
  static getIcon(name: string): string | undefined {
    return isBrought(name) || isOwn(name) ? addressOf(name) : undefined;
  }
}
