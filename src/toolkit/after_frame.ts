// Runs code once the latest changes are drawn, so that elements can be measured.

/**
 * Runs `step` in the next animation frame. A hidden web view has no frames, so `step` runs after 100 ms at the latest.
 * Returns a function that cancels `step`.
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
