// Tables of old presentations are groups of boxes and lines: the rows and columns that they show.
import type { ArtRect } from '#legacy/art/shape.ts';
import type { PptShape } from './shapes.ts';

export interface PptTableCell {
  readonly box: PptShape;
  readonly row: number;
  readonly column: number;
  readonly rowSpan: number;
  readonly columnSpan: number;
  /** The line along each side that has one. */
  readonly lines: Readonly<Partial<Record<keyof ArtRect, PptShape>>>;
}

export interface PptTable {
  /** Widths and heights in the units of the group. */
  readonly columns: readonly number[];
  readonly rows: readonly number[];
  readonly cells: readonly PptTableCell[];
}

const tableProperties = [0x39f, 0x3a0];
const straightLine = 20;
const mostPlaces = 10_000;
/** How far apart two edges may lie and still be one, in the units of slides. */
const tolerance = 3;

/** The grid lines through these edges, in order. */
function gridOf(edges: readonly number[]): readonly number[] {
  const lines: number[] = [];
  for (const edge of edges.toSorted((one, other) => one - other)) {
    if (lines.length === 0 || edge - lines.at(-1)! > tolerance) lines.push(edge);
  }
  return lines;
}

/** The index of the nearest line; of two as near the later one. */
function nearestLine(lines: readonly number[], value: number): number {
  const found = lines.findIndex(line => line >= value);
  const index = found < 0 ? lines.length - 1 : found;
  return index > 0 && value - lines[index - 1]! < Math.abs(lines[index]! - value) ? index - 1 : index;
}

/** Nothing for a group that is no table, or whose boxes make none. */
export function tableOf({ art, members = [] }: PptShape): PptTable | undefined {
  if (!tableProperties.some(number => art.properties.has(number))) return undefined;
  const lines = members.filter(({ art: { type } }) => type === straightLine);
  const boxes = members.filter(member => !lines.includes(member));
  const isTable =
    boxes.length > 0 &&
    boxes.every(box => !box.members) &&
    lines.every(({ rect }) => rect.left === rect.right || rect.top === rect.bottom);
  if (!isTable) return undefined;
  const xs = gridOf(boxes.flatMap(({ rect }) => [rect.left, rect.right]));
  const ys = gridOf(boxes.flatMap(({ rect }) => [rect.top, rect.bottom]));
  const [width, height] = [xs.length - 1, ys.length - 1];
  if (width < 1 || height < 1 || width * height > mostPlaces) return undefined;
  const taken = new Set<number>();
  const cells: PptTableCell[] = [];
  for (const box of boxes) {
    const [column, right] = [nearestLine(xs, box.rect.left), nearestLine(xs, box.rect.right)];
    const [row, bottom] = [nearestLine(ys, box.rect.top), nearestLine(ys, box.rect.bottom)];
    if (right <= column || bottom <= row) return undefined;
    for (let y = row; y < bottom; y++) {
      for (let x = column; x < right; x++) {
        if (taken.has(y * width + x)) return undefined;
        taken.add(y * width + x);
      }
    }
    const cell = { box, row, column, rowSpan: bottom - row, columnSpan: right - column };
    cells.push({ ...cell, lines: sidesOf(box.rect, lines) });
  }
  const lengths = (grid: readonly number[]) => grid.slice(1).map((line, index) => line - grid[index]!);
  return { columns: lengths(xs), rows: lengths(ys), cells };
}

function sidesOf(cell: ArtRect, lines: readonly PptShape[]): PptTableCell['lines'] {
  const [x, y] = [(cell.left + cell.right) / 2, (cell.top + cell.bottom) / 2];
  const near = (one: number, other: number) => Math.abs(one - other) <= tolerance;
  const across = (place: number) =>
    lines.find(
      ({ rect }) => near(rect.top, place) && near(rect.bottom, place) && rect.left < x && x < rect.right,
    );
  const down = (place: number) =>
    lines.find(
      ({ rect }) => near(rect.left, place) && near(rect.right, place) && rect.top < y && y < rect.bottom,
    );
  const sides = {
    left: down(cell.left),
    right: down(cell.right),
    top: across(cell.top),
    bottom: across(cell.bottom),
  };
  return Object.fromEntries(Object.entries(sides).filter(([, line]) => line));
}
