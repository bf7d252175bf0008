// All tests share the browser's clipboard, even tests in different files. So only one test at a time may use it.
import { setTimeout } from 'node:timers/promises';

/** Milliseconds after which the next test gets the clipboard, even if a failed test hasn't released it. */
const patience = 60_000;

/** @type {Promise<unknown>} */
let free = Promise.resolve();
let give = () => {};

/** Waits until the clipboard is free, and reserves it. */
export async function takeClipboard() {
  const before = free;
  /** @type {() => void} */
  let end = () => {};
  free = new Promise((/** @type {(value?: unknown) => void} */ resolve) => {
    end = resolve;
  });
  await Promise.race([before, setTimeout(patience, undefined, { ref: false })]);
  give = end;
}

export const giveClipboard = () => give();
