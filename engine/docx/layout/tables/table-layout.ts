// Gives the columns and rows of a table their sizes.
import { resolveSharedCellBorder, resolveTableCellBorder } from '#docx/layout/borders/border-conflicts.ts';
import { borderExtent } from '#docx/layout/borders/border-strokes.ts';
import type { Stack, StoryStack } from '#docx/layout/stories/story-pieces.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { LineGrid } from '#docx/model/section.ts';
import type { WordTable, WordTableRow } from '#docx/model/table.ts';
import { breakingWords, refittedColumns } from './autofit-grid.ts';
import { cellBlocks } from './cell-blocks.ts';
import { columnOf, columnWidths, followsGrid, inkWidth, UNBOUNDED, wantedWidth } from './column-widths.ts';
import type { KeptRows } from './kept-rows.ts';
import { mirroredTable } from './mirrored-table.ts';
import { cellSpacingOf, spacedTableColumns, withSpacedMargins } from './spaced-table.ts';
import type { CellBox, RowBox, TableBox } from './table-box.ts';

/**
 * What sizing takes from outside. Both passes over the rows in sizedTable use the same tools.
 */
export interface TableTools {
  readonly stack: Stack;
  /** The width below which blocks that were laid out before would have to break a word. */
  readonly leastWidth: (blocks: readonly WordBlock[]) => number;
  /**
   * Rows sized earlier. They are looked up with the row above them too, since a cell's inset
   * depends on the border it shares with that row.
   */
  readonly rows: KeptRows;
  readonly grid: LineGrid | undefined;
  /** The border stands at the text's edge, as in newer documents and in cells; in older ones the text does. */
  readonly alignsBorders: boolean;
}

/**
 * Works from left to right only: a table that runs from right to left is mirrored first, and the
 * box returned holds that mirrored table. Columns come first, then rows, because text can only be
 * stacked once its width is known. The position comes last, as it depends on the final width.
 */
export function layoutTable(given: WordTable, available: number, tools: TableTools): TableBox {
  const { stack, alignsBorders } = tools;
  const plain = given.bidi ? mirroredTable(given) : given;
  const table = withSpacedMargins(plain);
  const room = availableTo(table, available, alignsBorders);
  // The widths are found with the changed margins, but the room between cells is worked out from
  // the table as it was before them.
  const widths = spacedTableColumns(plain, columnWidths(table, room, stack));
  const { edges, rows } = sizedTable(table, widths, available, tools);
  // There is an edge even without columns, as edgesOf begins with 0.
  const width = edges.at(-1)!;
  const last = rows.at(-1);
  const closing = last ? closingExtent(table, last) : 0;
  const firstMargin = plain.rows[0]?.cells[0]?.margins.left ?? 0;
  return {
    table,
    x: tableX(table, available - width, alignsBorders ? 0 : firstMargin),
    width,
    height: last ? last.top + last.height + closing : 0,
    closing,
    edges,
    rows,
    headerRows: leadingHeaders(rows),
  };
}

/**
 * Sizes the rows once with the wanted columns, which tells how narrow each cell may get without
 * breaking a word. If refittedColumns then gives other widths, all rows are sized again, since
 * their text wraps differently. A table with a fixed layout keeps its first widths.
 */
function sizedTable(table: WordTable, widths: readonly number[], available: number, tools: TableTools) {
  const edges = edgesOf(widths);
  const rows = sizedRows(table, edges, tools);
  const most = mostWidth(table, edges.at(-1)!, available, tools);
  const refitted = table.fixedLayout ? undefined : refittedColumns(widths, rows, most);
  if (!refitted) return { edges, rows };
  // Only a width given as a share of the page is held to by cutting the widest columns, even
  // through words; otherwise the refitted columns stand.
  const fitting = edgesOf(table.width?.type === 'pct' ? breakingWords(refitted, most) : refitted);
  return { edges: fitting, rows: sizedRows(table, fitting, tools) };
}

/** Sums of fractions differ by less than this. */
const ROUNDING = 0.05;

/**
 * How wide the columns may be together. A table is only wider than its text column by its cells' margins, unless
 * somebody gave it a width.
 */
function mostWidth(
  table: WordTable,
  width: number,
  available: number,
  { alignsBorders }: TableTools,
): number {
  const asked = wantedWidth(table, availableTo(table, available, alignsBorders));
  // Without a grid to follow, the width asked for counts, or else the room there is.
  if (!followsGrid(table)) return asked ?? availableTo(table, available, alignsBorders);
  // With a text column of 468 and outer margins of 5.4 each, a grid of 478.8 stays as it is. One
  // of 800 is brought down to 468 unless the table asks for a width.
  if (asked !== undefined || width <= available + outerMargins(table) + ROUNDING)
    return Math.max(width, available);
  return available;
}

/**
 * Looks at the first row alone; a table without rows or cells has no outer margins.
 */
const outerMargins = ({ rows }: WordTable): number => {
  const cells = rows[0]?.cells ?? [];
  return (cells[0]?.margins.left ?? 0) + (cells.at(-1)?.margins.right ?? 0);
};

/** In older documents the text of a table's outer cells stands at the column's edges, and their margins outside. */
const availableTo = (table: WordTable, available: number, alignsBorders: boolean): number =>
  available + (alignsBorders ? 0 : outerMargins(table));

/**
 * Running sums from 0, one longer than the widths: 50, 60, 70 give 0, 50, 110, 180.
 */
function edgesOf(widths: readonly number[]): readonly number[] {
  const edges = [0];
  for (const width of widths) edges.push(edges.at(-1)! + width);
  return edges;
}

/**
 * The indent counts from the side where the table begins, and centred tables ignore it. For a
 * table from right to left with 268 to spare, an indent of 10 and a margin of 5, the left edge is
 * at 268 - 5 = 263.
 */
function tableX({ alignment, indent = 0, bidi }: WordTable, spare: number, margin: number): number {
  if (alignment === 'center') return spare / 2;
  const isAtEnd = (alignment === 'end') !== Boolean(bidi);
  if (isAtEnd) return spare - (bidi ? indent - margin : 0);
  return alignment === 'end' ? 0 : indent - margin;
}

/** Heading rows repeat only when the table begins with them and goes on behind them, without any cell of theirs. */
function leadingHeaders(rows: readonly RowBox[]): number {
  // When all rows are headings findIndex gives -1, which becomes 0, so none repeats.
  const count = Math.max(
    0,
    rows.findIndex(({ row }) => !row.header),
  );
  // With two heading rows, a cell in the second that spans two rows reaches 1 + 2 = 3, beyond 2,
  // and nothing repeats.
  const reachesOn = rows.slice(0, count).some(({ cells }, at) => cells.some(cell => at + cell.rows > count));
  return reachesOn ? 0 : count;
}

/**
 * Goes from top to bottom, as each row needs its top and the finished rows above it. Rows that are
 * found among the kept ones are taken over without stacking their text again.
 */
function sizedRows(table: WordTable, edges: readonly number[], tools: TableTools): RowBox[] {
  const { stack, rows: kept, grid } = tools;
  const rows: RowBox[] = [];
  const around = kept.surroundings(table, edges, grid);
  let hasTurned = false;
  let top = 0;
  for (const [index, row] of table.rows.entries()) {
    const above = table.rows[index - 1];
    let box = kept.find(row, above, around, top);
    if (!box) {
      const cells = row.cells.map((_, at) => cellBox(table, index, at, edges, tools));
      // At this point rows holds just the rows above, so its length is this row's index;
      // mergedRest relies on that.
      box = { row, top, height: Math.max(rowHeight(row, cells), mergedRest(rows, cells, top)), cells };
      kept.keep(box, above, around);
      hasTurned ||= cells.some(cell => cell.turn);
    }
    rows.push(box);
    top += box.height;
  }
  // Turned text waits until all rows have their heights, because its lines run along the rows
  // below as well.
  return hasTurned ? rows.map((row, index) => withTurnedText(row, rows.slice(index), stack)) : rows;
}

function cellBox(
  table: WordTable,
  index: number,
  at: number,
  edges: readonly number[],
  { stack, leastWidth }: TableTools,
): CellBox {
  const row = table.rows[index]!;
  const cell = row.cells[at]!;
  const column = columnOf(row, at);
  // A cell that claims more columns than the grid has ends at the last edge: with three columns,
  // one at column 2 that spans two ends at edge 3.
  const end = Math.min(column + cell.span, edges.length - 1);
  const x = edges[Math.min(column, edges.length - 1)]!;
  const width = edges[end]! - x;
  const { margins } = cell;
  // At least 1, so that margins wider than the cell never ask for text of no or negative width.
  const inner = Math.max(1, width - margins.left - margins.right);
  const isTurned = /^(btLr|tbRl)/.test(cell.textDirection ?? '');
  const isContinued = cell.verticalMerge === 'continue';
  const blocks = cellBlocks(cell);
  // Turned text gets its stack later, in withTurnedText; until then only its length on one line is
  // known.
  const text = isContinued || isTurned ? undefined : aroundObjects(stack(blocks, inner));
  return {
    cell,
    x,
    width,
    column,
    span: cell.span,
    inset: topBorderExtent(table, index, at) + margins.top,
    rows: cell.verticalMerge === 'restart' ? spannedRows(table, index, column) : 1,
    least: text ? leastWidth(blocks) + margins.left + margins.right : 0,
    ...(text && { stack: text }),
    ...(row.exactHeight && { clips: true }),
    ...(isTurned &&
      !isContinued && {
        turn: cell.textDirection!.startsWith('btLr') ? -90 : 90,
        length: inkWidth(stack(blocks, UNBOUNDED)),
      }),
  };
}

/** A cell is high enough for the objects in it that text keeps clear of. */
const aroundObjects = (text: StoryStack): StoryStack =>
  text.reach > text.height ? { ...text, height: text.reach } : text;

/**
 * Counts downwards from a cell that begins a merge. The first row without a continuing cell that
 * starts in the same column ends it; how many columns that cell spans doesn't matter.
 */
function spannedRows({ rows }: WordTable, from: number, column: number): number {
  let count = 1;
  for (let at = from + 1; at < rows.length; at++) {
    const row = rows[at]!;
    const cell = row.cells.find((_, index) => columnOf(row, index) === column);
    if (cell?.verticalMerge !== 'continue') break;
    count++;
  }
  return count;
}

/** The room of the border above a cell: the widest where several cells meet it. */
function topBorderExtent(table: WordTable, index: number, at: number): number {
  const row = table.rows[index]!;
  const cell = row.cells[at]!;
  // Continued cells have no border above them, and cells with room between them don't share one.
  if (cell.verticalMerge === 'continue' || cellSpacingOf(table, row) > 0) return 0;
  const above = table.rows[index - 1];
  if (!above) return borderExtent(resolveTableCellBorder(table, cell, 'top', true));
  const column = columnOf(row, at);
  let extent = 0;
  for (const [index, other] of above.cells.entries()) {
    const start = columnOf(above, index);
    // Skips cells that merely touch: one that covers columns 1 and 2 doesn't meet a cell above
    // that begins at 3 or ends before 1.
    if (start >= column + cell.span || start + other.span <= column) continue;
    extent = Math.max(extent, borderExtent(resolveSharedCellBorder(table, other, cell, 'horizontal')));
  }
  return extent;
}

function closingExtent(table: WordTable, { row, cells }: RowBox): number {
  if (cellSpacingOf(table, row) > 0) return 0;
  return Math.max(
    0,
    ...cells.map(({ cell }) => borderExtent(resolveTableCellBorder(table, cell, 'bottom', true))),
  );
}

/**
 * An exact height wins over any content. Otherwise the tallest cell decides, and the minimum
 * height counts from below the top border, with the bottom margin added. With a minimum of 20, a
 * border of 1, margins of 2 and 3 and text of 10, the text needs 16 but the row gets 24.
 */
function rowHeight(row: WordTableRow, cells: readonly CellBox[]): number {
  if (row.exactHeight) return row.exactHeight;
  let height = row.minHeight;
  for (const box of cells) {
    const { margins } = box.cell;
    const least = row.minHeight > 0 ? row.minHeight + margins.bottom : 0;
    // Turned text makes a row higher only when the row has no minimum height.
    const text = row.minHeight > 0 ? (box.stack?.height ?? 0) : (box.stack?.height ?? box.length ?? 0);
    // Text that spans several rows is left to mergedRest, which adds what is missing in the last
    // of them.
    const content = box.rows === 1 && !isBare(box) ? text + margins.bottom : 0;
    height = Math.max(height, box.inset + content, box.inset - margins.top + least);
  }
  return height;
}

/** A cell without anything in it whose mark takes no room. */
const isBare = ({ cell, stack }: CellBox): boolean =>
  cell.hideMark === true &&
  (stack?.items ?? []).every(
    (item, at) => at === 0 && item.kind === 'line' && item.line.last && item.line.runs.length === 0,
  );

/** What the cells that end in this row and began further up still need. */
function mergedRest(above: readonly RowBox[], cells: readonly CellBox[], top: number): number {
  let height = 0;
  for (const { cell, column } of cells) {
    if (cell.verticalMerge !== 'continue') continue;
    // Climbs to the nearest cell in this column that has text; the continuing cells between have
    // no stack and are passed over.
    for (let at = above.length - 1; at >= 0; at--) {
      const begun = above[at]!.cells.find(box => box.column === column);
      if (!begun?.stack) continue;
      // Only the last row of the merge grows. A cell that needs 50 and began 20 above this row's
      // top asks for 30 here.
      const isLast = at + begun.rows - 1 === above.length;
      const needed = begun.inset + begun.stack.height + begun.cell.margins.bottom;
      if (isLast) height = Math.max(height, needed - (top - above[at]!.top));
      break;
    }
  }
  return height;
}

/** Turned text is as long as the rows that its cell spans are high together. */
function withTurnedText(row: RowBox, below: readonly RowBox[], stack: Stack): RowBox {
  if (!row.cells.some(box => box.turn)) return row;
  const cells = row.cells.map(box => {
    if (!box.turn) return box;
    const { margins } = box.cell;
    // The rows given begin with the cell's own. Rows of 30 and 40 with margins of 2 at top and
    // bottom leave lines of 66.
    const height = below.slice(0, box.rows).reduce((sum, each) => sum + each.height, 0);
    return { ...box, stack: stack(cellBlocks(box.cell), Math.max(1, height - margins.top - margins.bottom)) };
  });
  return { ...row, cells };
}
