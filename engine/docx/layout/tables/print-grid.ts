// The raster on which the straight rules of spaced tables stand on paper, so that they and the shading between them
// meet without a seam. On the screen, rules are sharpened to its pixels instead.
import type { LinePrimitive } from '#types/scene.ts';

/** Points: a dot of 1/300 inch. */
export const PRINT_GRID = 0.24;

/** The nearest whole number of units; without a grid the value itself. */
export const onPrintGrid = (value: number, grid: number | undefined): number =>
  grid ? Math.round(value / grid) * grid : value;

/** The lines of a page, each straight one as a band of whole units. Slanted ones stay. */
export function rulesOnPrintGrid(
  lines: readonly LinePrimitive[],
  grid: number | undefined,
): readonly LinePrimitive[] {
  if (!grid) return lines;
  return lines.map(line => {
    const { x1, x2, y1, y2 } = line;
    if (x1 !== x2 && y1 !== y2) return line;
    const width = Math.max(grid, onPrintGrid(line.width, grid));
    const middle = (value: number) => onPrintGrid(value - line.width / 2, grid) + width / 2;
    const end = (value: number) => onPrintGrid(value, grid);
    return y1 === y2
      ? { ...line, width, x1: end(x1), x2: end(x2), y1: middle(y1), y2: middle(y2) }
      : { ...line, width, x1: middle(x1), x2: middle(x2), y1: end(y1), y2: end(y2) };
  });
}
