// Which border shows where two cells meet, and what a cell shows at its own edges.
import type { DrawnBorder, TableBorders, WordBorder } from '#docx/model/borders.ts';
import type { WordTable, WordTableCell } from '#docx/model/table.ts';
import { type BorderEdge, isPaintedBorder } from './border-strokes.ts';

/** How much a style counts beside another; later ones win among equals. */
const styleNumbers: Readonly<Record<string, number>> = {
  single: 1,
  thick: 2,
  double: 3,
  dotted: 4,
  dashed: 5,
  dotDash: 6,
  dotDotDash: 7,
  triple: 8,
  thinThickSmallGap: 9,
  thickThinSmallGap: 10,
  thinThickThinSmallGap: 11,
  thinThickMediumGap: 12,
  thickThinMediumGap: 13,
  thinThickThinMediumGap: 14,
  thinThickLargeGap: 15,
  thickThinLargeGap: 16,
  thinThickThinLargeGap: 17,
  wave: 18,
  doubleWave: 19,
  dashSmallGap: 20,
  dashDotStroked: 21,
  threeDEmboss: 22,
  threeDEngrave: 23,
  outset: 24,
  inset: 25,
};

const numberOf = ({ style }: DrawnBorder): number => styleNumbers[style] ?? 1;

/** The borders that hold for a cell's row: its exceptions', or the table's. */
const bordersOf = (table: WordTable, cell: WordTableCell): TableBorders =>
  cell.rowExceptions?.borders ?? table.borders;

/** What one cell shows at an edge: its own rule, else the table's outer or inner one. */
export function resolveTableCellBorder(
  table: WordTable,
  cell: WordTableCell,
  edge: BorderEdge,
  isOuter: boolean,
): WordBorder | undefined {
  const own = cell.borders[edge];
  if (own === null || isPaintedBorder(own)) return own;
  const inside = edge === 'top' || edge === 'bottom' ? 'insideH' : 'insideV';
  return bordersOf(table, cell)[isOuter ? edge : inside];
}

/** The heavier of two rules that meet, then the later style, then the darker color, then the first. */
export function resolveSharedBorder(
  first: WordBorder | undefined,
  second: WordBorder | undefined,
): WordBorder | undefined {
  if (!isPaintedBorder(first))
    return isPaintedBorder(second) ? second : first === null || second === null ? null : undefined;
  if (!isPaintedBorder(second)) return first;
  const order =
    first.width * numberOf(first) - second.width * numberOf(second) ||
    numberOf(first) - numberOf(second) ||
    brightness(second) - brightness(first);
  return order >= 0 ? first : second;
}

function brightness({ color }: DrawnBorder): number {
  const value = Number.parseInt(color.slice(1), 16) || 0;
  return (value >> 16) + 2 * ((value >> 8) & 255) + (value & 255);
}

/** The edge between a cell and the one right of it, or below it. A cell's own rule beats the table's. */
export function resolveSharedCellBorder(
  table: WordTable,
  first: WordTableCell,
  second: WordTableCell,
  orientation: 'horizontal' | 'vertical',
): WordBorder | undefined {
  const [end, start] =
    orientation === 'horizontal' ? (['bottom', 'top'] as const) : (['right', 'left'] as const);
  const own = [first.borders[end], second.borders[start]] as const;
  if (own.some(border => border === null || isPaintedBorder(border))) return resolveSharedBorder(...own);
  return resolveSharedBorder(
    resolveTableCellBorder(table, first, end, false),
    resolveTableCellBorder(table, second, start, false),
  );
}
