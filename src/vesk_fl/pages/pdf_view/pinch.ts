// Two fingers that make what is below them larger or smaller.

export type Point = { readonly clientX: number; readonly clientY: number };

/**
 * Calls `zoom` at each move, with the factor since the last one and the point between the fingers, until the returned
 * function is called. The area needs `touch-action: pan-x pan-y`, or the browser zooms as well.
 */
export function onPinch(area: HTMLElement, zoom: (factor: number, middle: Point) => void): () => void {
  let last = 0;
  const onMove = (event: TouchEvent) => {
    const [one, other] = event.touches;
    if (!one || !other) return;
    event.preventDefault();
    const distance = Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY);
    const middle = { clientX: (one.clientX + other.clientX) / 2, clientY: (one.clientY + other.clientY) / 2 };
    if (last > 0) zoom(distance / last, middle);
    last = distance;
  };
  const restart = () => {
    last = 0;
  };
  area.addEventListener('touchstart', restart, { passive: true });
  area.addEventListener('touchmove', onMove, { passive: false });
  return () => {
    area.removeEventListener('touchstart', restart);
    area.removeEventListener('touchmove', onMove);
  };
}
