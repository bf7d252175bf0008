// Runs code once the latest changes are drawn, so that elements can be measured.

/**
 * Runs `step` in the next animation frame. If there is no frame within 100 ms, for example because the web view is
 * hidden, a timer runs `step`. Returns a function that cancels `step`.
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
