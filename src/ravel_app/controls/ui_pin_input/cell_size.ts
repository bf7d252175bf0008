// Size of the cells in the input for one-time codes. Each cell shows one character.

/** Distance between two cells, in pixels. If the cells are spread over the whole row, the distance can differ. */
export const cellGap = 9;

/**
 * Returns the width of each of `count` cells in a row that is `width` pixels wide. Cells are 20, 30, 40, 50 or 60
 * pixels wide. In a very narrow row they are 15 pixels wide.
 */
export function cellSize(width: number, count: number): number {
  const room = (width - cellGap * (count - 1) - 35) / count;
  return Math.max(15, Math.ceil(Math.min(room, 60) / 10) * 10);
}
