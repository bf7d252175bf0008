// Reserves the clipboard for one test at a time, because all tests share the browser's clipboard, even those in other
// files.
import { setTimeout } from 'node:timers/promises';

/** Milliseconds after which the next test gets the clipboard, even if a failed test hasn't released it. */
const timeout = 60_000;

/** @type {Promise<unknown>} */
let released = Promise.resolve();
let release = () => {};

/** Waits until the clipboard is free, and reserves it. */
export async function takeClipboard() {
  const previous = released;
  /** @type {() => void} */
  let releaseThis = () => {};
  released = new Promise((/** @type {(value?: unknown) => void} */ resolve) => {
    releaseThis = resolve;
  });
  await Promise.race([previous, setTimeout(timeout, undefined, { ref: false })]);
  release = releaseThis;
}

export const giveClipboard = () => release();
