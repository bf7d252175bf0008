// Puts elements on a test's page and takes them away after it.
import { type ComponentChild, render } from 'preact';
import { onTestFinished } from 'vitest';

/**
 * Draws the element over the whole phone and gives the node it is in. An error that nothing in the page catches fails the
 * test: a text that is missing, for example.
 */
export function mount(element: ComponentChild): HTMLElement {
  const uncaught: Error[] = [];
  const note = ({ error }: ErrorEvent) => error && uncaught.push(error);
  window.addEventListener('error', note);
  const root = document.createElement('div');
  Object.assign(root.style, { position: 'fixed', inset: '0' });
  document.body.append(root);
  render(element, root);
  onTestFinished(() => {
    render(null, root);
    root.remove();
    window.removeEventListener('error', note);
    if (uncaught[0]) throw uncaught[0];
  });
  return root;
}

/** Lets promises and redraws that are due happen. */
export function settled(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve));
}
