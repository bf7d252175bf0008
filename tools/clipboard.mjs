// All tests share the browser's one clipboard, also those of other files: one at a time has it.
import { setTimeout } from 'node:timers/promises';

/** Whoever hasn't given it back by then has failed, in milliseconds. */
const patience = 60_000;

/** @type {Promise<unknown>} */
let free = Promise.resolve();
let give = () => {};

/** Waits until nobody has it any more. */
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
