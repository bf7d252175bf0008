// How the phone is held and set up: its size, its keyboard and the size of its texts.
import type { ComponentChildren } from 'preact';

/** In pixels. */
export const sizes = {
  usual: { width: 390, height: 844 },
  turned: { width: 740, height: 360 },
  small: { width: 320, height: 568 },
};

export interface Looks {
  size: keyof typeof sizes;
  /** There is one, and it comes with each text field. */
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

/** The field in which the customer types. */
export function fieldIn(frame: HTMLIFrameElement): HTMLElement | undefined {
  const focused = frame.contentDocument?.activeElement as HTMLElement | null | undefined;
  return focused?.matches(':read-write') ? focused : undefined;
}

/** Calls back when the customer has come to another field, or left one. For the page that the frame has loaded. */
export function followFields({ contentDocument }: HTMLIFrameElement, moved: () => void): void {
  // Between two fields there is a moment without any.
  const settled = () => requestAnimationFrame(moved);
  for (const event of ['focusin', 'focusout']) contentDocument?.addEventListener(event, settled);
}
