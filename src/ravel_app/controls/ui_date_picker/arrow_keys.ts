// Moves the focus among the buttons of a calendar, which the tab key passes by.

/** For the element around the buttons, which takes the focus itself. */
export function onArrowKey(event: KeyboardEvent): void {
  const around = event.currentTarget as HTMLElement;
  const buttons = [...around.querySelectorAll<HTMLElement>('button:enabled')];
  const target = next(event.key, event.target as HTMLElement, buttons, around);
  if (!target) return;
  event.preventDefault();
  target.focus();
}

function next(key: string, from: HTMLElement, buttons: HTMLElement[], around: HTMLElement): HTMLElement | undefined {
  const index = buttons.indexOf(from);
  const before = buttons.slice(0, Math.max(index, 0));
  const after = buttons.slice(index + 1);
  if (!/^Arrow/.test(key)) return undefined;
  if (index < 0) {
    const { top } = around.getBoundingClientRect();
    const current = around.querySelector<HTMLElement>('[aria-pressed]:enabled, [aria-current]:enabled');
    return current ?? buttons.find((button) => button.getBoundingClientRect().top >= top);
  }
  if (key === 'ArrowLeft') return before.at(-1);
  if (key === 'ArrowRight') return after[0];
  const { left, right, top } = from.getBoundingClientRect();
  const inColumn = (button: HTMLElement) => {
    const box = button.getBoundingClientRect();
    return box.top !== top && box.left < (left + right) / 2 && (left + right) / 2 < box.right;
  };
  return key === 'ArrowUp' ? before.findLast(inColumn) : after.find(inColumn);
}
