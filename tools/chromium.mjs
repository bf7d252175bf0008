// Finds the Chromium for the tests and the bench: first the one in the variable CHROMIUM, then one with a usual name on
// the PATH, then the one that Playwright has downloaded.
import { accessSync, constants } from 'node:fs';
import { createRequire } from 'node:module';
import { delimiter, join } from 'node:path';

const names = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome', 'chrome'];

/** @returns {string | undefined} the full path of the browser's program */
export function findChromium() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
  const onPath = names.flatMap((name) => folders.map((folder) => join(folder, name))).find(canRun);
  if (onPath) return onPath;
  const downloaded = createRequire(import.meta.url)('playwright-core').chromium.executablePath();
  return canRun(downloaded) ? downloaded : undefined;
}

/** @param {string} path */
export function canRun(path) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
