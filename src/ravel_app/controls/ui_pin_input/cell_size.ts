// How large the cells of the code input are.

/** Between two cells, in pixels. */
export const leastGap = 9;

/** The side of each of `count` cells in a row of this width: in steps of 10, from 15 to 60. */
export function cellSize(width: number, count: number): number {
  const room = (width - leastGap * (count - 1) - 35) / count;
  return Math.max(15, Math.ceil(Math.min(room, 60) / 10) * 10);
}
