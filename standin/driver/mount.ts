// Puts elements on a test's page, and removes them after the test.
import { type ComponentChild, options, render } from 'preact';
import { onTestFinished } from 'vitest';

/** Throws if a number in a style needs a unit. Preact adds none, and the browser silently ignores such a style. */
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

/** Draws the element over the whole screen. Returns the node that contains it. */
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

/** Lets pending redraws and promise callbacks run. */
export function settled(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve));
}
