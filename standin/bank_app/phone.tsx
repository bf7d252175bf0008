// Settings of the simulated phone: its size and orientation, its on-screen keyboard and the size of its texts.
import type { ComponentChildren } from 'preact';

/** In pixels. */
export const sizes = {
  usual: { width: 390, height: 844 },
  turned: { width: 740, height: 360 },
  small: { width: 320, height: 568 },
};

export interface Looks {
  size: keyof typeof sizes;
  /** Whether an on-screen keyboard appears for each text input. */
  hasKeyboard: boolean;
  hasLargeText: boolean;
}

export const usualLooks: Looks = { size: 'usual', hasKeyboard: false, hasLargeText: false };

export function Switches({ looks, change }: { looks: Looks; change(looks: Looks): void }): ComponentChildren {
  const toggle = (label: string, isOn: boolean, changed: Partial<Looks>, title?: string) => (
    <button type="button" title={title} aria-pressed={isOn} onClick={() => change({ ...looks, ...changed })}>
      {label}
    </button>
  );
  const sized = (label: string, size: Looks['size']) =>
    toggle(label, looks.size === size, { size: looks.size === size ? 'usual' : size });
  const { hasKeyboard, hasLargeText } = looks;
  const largeTextHint = 'Действует только в режиме устройства браузера: F12, затем Ctrl+Shift+M';
  return (
    <>
      {sized('Повёрнут', 'turned')}
      {sized('Маленький', 'small')}
      {toggle('Клавиатура', hasKeyboard, { hasKeyboard: !hasKeyboard }, 'Появляется с каждым полем для текста')}
      {toggle('Крупный текст', hasLargeText, { hasLargeText: !hasLargeText }, largeTextHint)}
    </>
  );
}

/** Returns the text input that has the focus. */
export function fieldIn(frame: HTMLIFrameElement): HTMLElement | undefined {
  const focused = frame.contentDocument?.activeElement as HTMLElement | null | undefined;
  return focused?.matches(':read-write') ? focused : undefined;
}

/**
 * Calls `moved` when the focus has moved to another input or left one. Applies only to the page that the frame has
 * loaded.
 */
export function followFields({ contentDocument }: HTMLIFrameElement, moved: () => void): void {
  // When the focus moves between two inputs, neither has it for a moment.
  const settled = () => requestAnimationFrame(moved);
  for (const event of ['focusin', 'focusout']) contentDocument?.addEventListener(event, settled);
}
