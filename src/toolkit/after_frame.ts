// Runs code once the latest changes are drawn, so that elements can be measured.

/**
 * Runs `step` in the next animation frame, or after 100 ms if there is none, as in a hidden view. Returns a function
 * that cancels it.
 */
export function afterFrame(step: () => void): () => void {
  const cancel = () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
  const run = () => {
    cancel();
    step();
  };
  const frame = requestAnimationFrame(run);
  const timer = setTimeout(run, 100);
  return cancel;
}
