// Steps that run once what was drawn is on the page and can be measured.

/**
 * Runs the step after the next frame, and soon also while the view is hidden, when there are no frames.
 * Gives a function that calls it off.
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
