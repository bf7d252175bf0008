// All tests share the browser's one clipboard, also those of other files: one at a time has it.

/** @type {Promise<void>} */
let free = Promise.resolve();
let give = () => {};

/** Waits until nobody has it any more. */
export async function takeClipboard() {
  const before = free;
  /** @type {() => void} */
  let end = () => {};
  free = new Promise((resolve) => {
    end = resolve;
  });
  await before;
  give = end;
}

export const giveClipboard = () => give();
