// A table inside a cell or a note, cut wherever a page may end in it.
import type { PlacedFrame, PlacedItem } from '#docx/layout/page.ts';
import { cutsCellBefore } from './merged-cells.ts';
import { placedRows, rowPaint, textTop } from './placed-rows.ts';
import type { CellBox, TableBox } from './table-box.ts';

/** What stands between two such places. */
export interface TableBand {
  readonly items: readonly PlacedItem[];
  /** Text beside the line that ends a band may begin a little above its end: then it goes on with the next one. */
  readonly top: number;
  readonly bottom: number;
  /** A page may end above it; elsewhere it only does where nothing else helps. */
  readonly cutsBefore: boolean;
}

export const tableBands = (box: TableBox): readonly TableBand[] =>
  rowGroups(box).flatMap(group => groupBands(box, group));

interface RowGroup {
  readonly from: number;
  readonly to: number;
}

/** Rows belong together as far as merged cells reach. */
function rowGroups({ rows }: TableBox): readonly RowGroup[] {
  const groups: RowGroup[] = [];
  let from = 0;
  let to = 0;
  for (const [index, { cells }] of rows.entries()) {
    to = Math.max(to, index + 1, ...cells.map(cell => index + cell.rows));
    if (index + 1 < to) continue;
    groups.push({ from, to });
    from = to;
  }
  return groups;
}

interface GroupCell {
  readonly cell: CellBox;
  /** Of the cell and of its text, from the table's top. */
  readonly top: number;
  readonly textTop: number;
}

function groupBands(box: TableBox, { from, to }: RowGroup): readonly TableBand[] {
  const rows = box.rows.slice(from, to);
  const last = rows.at(-1)!;
  const [top, bottom] = [rows[0]!.top, last.top + last.height];
  const end = to === box.rows.length ? box.height : bottom;
  const cells = rows.flatMap((row, index) =>
    row.cells.flatMap((cell): GroupCell[] => {
      if (!cell.stack) return [];
      const below = rows[Math.min(index + cell.rows, rows.length) - 1]!;
      const height = below.top + below.height - row.top;
      return [{ cell, top: row.top, textTop: row.top + textTop(cell, height) }];
    }),
  );
  const isSolid = rows.some(({ row }) => row.exactHeight) || cells.some(({ cell }) => cell.turn);
  if (isSolid || cells.every(({ cell }) => cell.stack!.pieces.length < 2)) {
    return [{ items: placedRows(box, from, to), top, bottom: end, cutsBefore: true }];
  }
  const mayCut = rows.every(({ row }) => !row.cantSplit);
  return cuts(cells, top, bottom).map((cut, index, all): TableBand => {
    const isLast = index === all.length - 1;
    const paints = rows.flatMap((row, at) => {
      const [y1, y2] = [Math.max(cut.top, row.top), Math.min(cut.bottom, row.top + row.height)];
      return y2 > y1 ? [rowPaint(box, from + at, y1, y2)] : [];
    });
    const frames = cells.flatMap((cell, at) => bandFrame(cell, cut, at));
    return {
      items: [...paints, ...frames],
      top: cut.top,
      bottom: isLast ? end : cut.bottom,
      cutsBefore: index === 0 || (mayCut && cut.isFree),
    };
  });
}

interface Cut {
  readonly top: number;
  readonly bottom: number;
  readonly isFree: boolean;
  /** The first piece of each cell that stands in it, and the one behind its last. */
  readonly from: readonly number[];
  readonly to: readonly number[];
}

/** One cut below each line of any cell. */
function cuts(cells: readonly GroupCell[], top: number, bottom: number): readonly Cut[] {
  const pieces = cells.map(({ cell }) => cell.stack!.pieces);
  const next = cells.map(() => 0);
  const found: Cut[] = [];
  let begun = { top, isFree: true, from: [...next] };
  for (;;) {
    const waiting = cells.flatMap((cell, at) => {
      const piece = pieces[at]![next[at]!];
      const above = cell.textTop;
      return piece
        ? [
            {
              top: above + piece.top,
              end: above + piece.bottom,
              isFree: cutsCellBefore(pieces[at]!, next[at]!),
            },
          ]
        : [];
    });
    if (found.length > 0 || next.some(taken => taken > 0)) {
      const isOver = waiting.length === 0;
      const end = isOver ? bottom : lowestEnd(cells, next, begun.top);
      found.push({ ...begun, bottom: end, to: [...next] });
      if (isOver) return found;
      const start = Math.min(end, ...waiting.map(piece => piece.top));
      begun = { top: start, isFree: waiting.every(piece => piece.isFree), from: [...next] };
    }
    const end = Math.min(...waiting.map(piece => piece.end));
    for (const [at, { textTop }] of cells.entries())
      while (pieces[at]![next[at]!] && textTop + pieces[at]![next[at]!]!.bottom <= end + 0.01) next[at]!++;
  }
}

/** Where the text ends that has been taken so far. */
const lowestEnd = (cells: readonly GroupCell[], taken: readonly number[], least: number): number =>
  Math.max(
    least,
    ...cells.map(({ cell, textTop }, at) =>
      taken[at]! > 0 ? textTop + cell.stack!.pieces[taken[at]! - 1]!.bottom : least,
    ),
  );

/** As much of a cell as stands in a band; nothing of those without text there. */
function bandFrame(
  { cell: box, top, textTop }: GroupCell,
  { top: above, bottom, from, to }: Cut,
  at: number,
): PlacedFrame[] {
  const { x, width, stack, cell } = box;
  if (from[at] === to[at]) return [];
  const y = Math.max(top, above);
  const { margins, source } = cell;
  const text: PlacedFrame = {
    kind: 'frame',
    x: margins.left,
    y: textTop - y,
    width: width - margins.left - margins.right,
    height: stack!.height,
    items: stack!.pieces.slice(from[at], to[at]).flatMap(piece => piece.items),
  };
  const place = { x, y, width, height: bottom - y };
  return [{ kind: 'frame', story: 'cell', address: source.address, ...place, items: [text] }];
}
