// Lets the customer zoom the content of a scrollable element with two fingers or a double tap.

const maxZoom = 4;
const doubleTapZoom = 2.5;

type Point = { readonly clientX: number; readonly clientY: number };

/**
 * Sets the CSS property `--zoom` of the area, which is 1 or larger, and keeps the content below the fingers in place.
 * Returns a function that removes the event listeners. The area needs `touch-action: pan-x pan-y`, otherwise the
 * browser zooms as well.
 */
export function zoomable(area: HTMLElement): () => void {
  let zoom = 1;
  let distance = 0;

  const zoomTo = (wanted: number, { clientX, clientY }: Point) => {
    const factor = Math.min(Math.max(wanted, 1), maxZoom) / zoom;
    zoom *= factor;
    const { left, top } = area.getBoundingClientRect();
    const [x, y] = [clientX - left, clientY - top];
    const { scrollLeft, scrollTop } = area;
    area.style.setProperty('--zoom', String(zoom));
    area.scrollTo((scrollLeft + x) * factor - x, (scrollTop + y) * factor - y);
  };

  const onStart = () => {
    distance = 0;
  };
  const onMove = (event: TouchEvent) => {
    const [one, other] = event.touches;
    if (!one || !other) return;
    event.preventDefault();
    const last = distance;
    distance = Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY);
    const middle = { clientX: (one.clientX + other.clientX) / 2, clientY: (one.clientY + other.clientY) / 2 };
    if (last > 0) zoomTo((zoom * distance) / last, middle);
  };
  const onDoubleTap = (event: MouseEvent) => zoomTo(zoom > 1 ? 1 : doubleTapZoom, event);

  area.addEventListener('touchstart', onStart, { passive: true });
  area.addEventListener('touchmove', onMove, { passive: false });
  area.addEventListener('dblclick', onDoubleTap);
  return () => {
    area.removeEventListener('touchstart', onStart);
    area.removeEventListener('touchmove', onMove);
    area.removeEventListener('dblclick', onDoubleTap);
  };
}
