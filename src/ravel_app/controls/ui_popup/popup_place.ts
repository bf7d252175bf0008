// Where a list stands at its control, within what the system's bars and the keyboard leave free of the screen.
import { ScrollArea } from '~/toolkit/scroll_area';
import { type Context, nearest } from '~/toolkit/state';

const inset = (name: string) => Number.parseFloat(document.documentElement.style.getPropertyValue(name)) || 0;

/** Above the element and beneath it. */
export function freeRoom(element: HTMLElement): { above: number; beneath: number; keyboard: number } {
  const { top, bottom } = element.getBoundingClientRect();
  const keyboard = inset('--keyboard');
  return {
    above: top - inset('--safe-top'),
    beneath: innerHeight - bottom - Math.max(inset('--safe-bottom'), keyboard),
    keyboard,
  };
}

/** Between the list and the edge of what is free. */
const gap = 8;

/**
 * Tells whether the list has to stand above its control. What the page can still scroll counts as room beneath; it is
 * then scrolled until the whole list is seen.
 */
export function makeRoom(context: Context, anchor: HTMLElement, list: HTMLElement): boolean {
  list.style.removeProperty('--room');
  const wanted = list.offsetHeight + gap;
  const { above, beneath } = freeRoom(anchor);
  let scrollable = 0;
  for (let area = nearest(context, ScrollArea); area; area = nearest(area, ScrollArea)) {
    scrollable += area.largestOffset - area.offset;
  }
  if (beneath + scrollable < Math.min(wanted, above)) return true;
  anchor.style.scrollMarginBottom = `${wanted}px`;
  anchor.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
  return false;
}

/** Puts the list at its control, also when that has moved. */
export function place(list: HTMLElement, anchor: HTMLElement, above: boolean): void {
  const { top, bottom, left, width } = anchor.getBoundingClientRect();
  const room = freeRoom(anchor);
  const side = above ? { top: 'auto', bottom: `${innerHeight - top + 5}px` } : { top: `${bottom}px`, bottom: 'auto' };
  Object.assign(list.style, { left: `${left}px`, width: `${width}px`, ...side });
  list.style.setProperty('--room', `${(above ? room.above : room.beneath) - gap}px`);
}

export function showSelected(list: HTMLElement): void {
  const row = list.querySelector<HTMLElement>('[aria-selected=true]');
  if (row) list.scrollTop = row.offsetTop - (list.clientHeight - row.offsetHeight) / 2;
}
