// Size of the cells of the code input.

/** Minimum distance between two cells, in pixels. */
export const minGap = 9;

/**
 * Returns the side length of each of `count` square cells in a row of this width, in pixels. It is a multiple of 10 up
 * to 60, or 15 in narrow rows.
 */
export function cellSize(width: number, count: number): number {
  const room = (width - minGap * (count - 1) - 35) / count;
  return Math.max(15, Math.ceil(Math.min(room, 60) / 10) * 10);
}
