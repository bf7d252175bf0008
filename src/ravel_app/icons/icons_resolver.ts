// Finds icons by name, first among those of the shell and the modules, then among the framework's own. Code that runs
// at the start imports only registered_icons.ts, because the blank first page needs no icons.
import { logFailure } from '~/toolkit/log_failure';
import firstIcons from './first_icons.svg?raw';
import { isIconRegistered, registeredAddress } from './registered_icons';

let container: HTMLElement | undefined;
let loadingDeferred: Promise<void> | undefined;

/**
 * Returns the element that holds the framework's own icons. They are part of the document, because the browser would
 * read a separate file again for nearly every page. The element is created when the first icon is needed, and not on
 * import, because tests in Node import this file too.
 */
function builtInIcons(): HTMLElement {
  if (container) return container;
  container = document.createElement('div');
  container.innerHTML = firstIcons;
  document.head.append(container);
  return container;
}

const isBuiltIn = (name: string) => builtInIcons().querySelector(`#${CSS.escape(name)}`) !== null;

/** Loads the framework's icons that the wallet's own page doesn't need. Can be called again after a failure. */
export function loadDeferredIcons(): Promise<void> {
  loadingDeferred ??= import('./deferred_icons.svg?raw').then(
    ({ default: icons }) => builtInIcons().insertAdjacentHTML('beforeend', icons),
    (error) => {
      loadingDeferred = undefined;
      throw error;
    },
  );
  return loadingDeferred;
}

/**
 * Returns the icon's address, even if the icon isn't loaded yet or doesn't exist. The browser shows the icon once it is
 * loaded.
 */
export function iconAddress(name: string): string {
  const address = registeredAddress(name);
  if (address === undefined && !isBuiltIn(name)) loadIcon(name);
  return address ?? `#${name}`;
}

async function loadIcon(name: string): Promise<void> {
  try {
    await loadDeferredIcons();
    if (import.meta.env.DEV && !isBuiltIn(name)) console.error(`No icon is called "${name}"`);
  } catch (error) {
    logFailure('The icons could not be loaded', error);
  }
}

export class IconsResolver {
  /** Returns the icon's address, or undefined if there is no such icon or it isn't loaded yet. */
  static getIcon(name: string): string | undefined {
    return isIconRegistered(name) || isBuiltIn(name) ? iconAddress(name) : undefined;
  }
}
