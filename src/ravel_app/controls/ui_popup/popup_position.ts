// Positions a dropdown list at its control, in the part of the screen that system bars and the keyboard leave free.
import { ScrollArea } from '~/toolkit/scroll_area';
import { type Context, nearest } from '~/toolkit/state';

const inset = (name: string) => Number.parseFloat(document.documentElement.style.getPropertyValue(name)) || 0;

/** Returns the free space above and below the element, and the height of the on-screen keyboard, in pixels. */
export function freeSpace(element: HTMLElement): { above: number; below: number; keyboard: number } {
  const { top, bottom } = element.getBoundingClientRect();
  const keyboard = inset('--keyboard');
  return {
    above: top - inset('--safe-top'),
    below: innerHeight - bottom - Math.max(inset('--safe-bottom'), keyboard),
    keyboard,
  };
}

/** Minimum distance between the list and the edge of the free space, in pixels. */
const gap = 8;

/**
 * Makes space for the list. Returns true if the list should open above its control, because it doesn't fit below and
 * there is more space above. The space below includes what the page can gain by scrolling. If the list should open
 * below, scrolls the page to make the list visible.
 */
export function makeSpace(context: Context, anchor: HTMLElement, list: HTMLElement): boolean {
  list.style.removeProperty('--room');
  const wanted = list.offsetHeight + gap;
  const { above, below } = freeSpace(anchor);
  let scrollable = 0;
  for (let area = nearest(context, ScrollArea); area; area = nearest(area, ScrollArea)) {
    scrollable += area.largestOffset - area.offset;
  }
  if (below + scrollable < Math.min(wanted, above)) return true;
  anchor.style.scrollMarginBottom = `${wanted}px`;
  anchor.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
  return false;
}

/** Positions the list at its control. Call it again whenever the control moves. */
export function positionList(list: HTMLElement, anchor: HTMLElement, above: boolean): void {
  const { top, bottom, left, width } = anchor.getBoundingClientRect();
  const room = freeSpace(anchor);
  const side = above ? { top: 'auto', bottom: `${innerHeight - top + 5}px` } : { top: `${bottom}px`, bottom: 'auto' };
  Object.assign(list.style, { left: `${left}px`, width: `${width}px`, ...side });
  list.style.setProperty('--room', `${(above ? room.above : room.below) - gap}px`);
}

export function showSelected(list: HTMLElement): void {
  const row = list.querySelector<HTMLElement>('[aria-selected=true]');
  if (row) list.scrollTop = row.offsetTop - (list.clientHeight - row.offsetHeight) / 2;
}
