// Puts elements on a test's page and takes them away after it.
import { type ComponentChild, options, render } from 'preact';
import { onTestFinished } from 'vitest';

/** Numbers get no unit, and the browser ignores without a word what it can't read. */
options.vnode = ({ props }) => {
  const { style } = props as { style?: unknown };
  if (typeof style !== 'object') return;
  for (const [name, value] of Object.entries(style ?? {})) {
    const property = name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
    if (typeof value === 'number' && !CSS.supports(property, String(value))) {
      throw new Error(`The style "${name}: ${value}" needs a unit`);
    }
  }
};

/** Draws the element over the whole phone and gives the node it is in. */
export function mount(element: ComponentChild): HTMLElement {
  const root = document.createElement('div');
  Object.assign(root.style, { position: 'fixed', inset: '0' });
  document.body.append(root);
  render(element, root);
  onTestFinished(() => {
    render(null, root);
    root.remove();
  });
  return root;
}

/** Lets promises and redraws that are due happen. */
export function settled(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve));
}
