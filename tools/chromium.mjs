// Finds the Chromium that tests and the bench run in: the CHROMIUM setting first, then the usual names on PATH,
// then the one that Playwright downloads.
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
