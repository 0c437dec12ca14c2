// Cuts a table where a column ends: whole rows where they fit, and parts of rows that may break.
import type { PlacedFrame, PlacedItem } from '#docx/layout/page.ts';
import {
  cutCell,
  cutsCellBefore,
  MergedCells,
  type MergedFrame,
  partHeight,
  pieceBeyond,
  TOLERANCE,
} from './merged-cells.ts';
import { cellFrame } from './placed-rows.ts';
import type { RowBox, TableBox, TablePlace } from './table-box.ts';
import type { TableReach } from './table-reach.ts';

export interface TableFragment {
  /** From the fragment's top and the text column's left edge. */
  readonly items: readonly PlacedItem[];
  readonly height: number;
  /** Where the table goes on; nothing behind its last row. Without items nothing of it fits here. */
  readonly next?: TablePlace;
  readonly reach: TableReach;
}

interface Part {
  readonly index: number;
  readonly y: number;
  readonly height: number;
  /** The first and last piece of each cell that stand here. */
  readonly from: readonly number[];
  readonly to: readonly number[];
  readonly repeated?: boolean;
}

export interface TableRoom {
  /** The height of a whole column. */
  readonly column: number;
  /** An empty column takes at least something, so that every table comes to an end. */
  readonly isForced: boolean;
  /** The height that is left to the table once the notes of these items stand on its page, too. */
  readonly heightWith: (items: () => readonly PlacedItem[]) => number;
  /** These items do stand on the page, and the table is so high with them. */
  readonly take: (items: () => readonly PlacedItem[], height: number) => void;
  /** The height that must follow a last row which is kept with what comes behind the table. */
  readonly behind?: () => number;
}

/** As much of a table as stands in the room. */
export function fitTable(box: TableBox, start: TablePlace, given: TableRoom): TableFragment {
  const { column: pageRoom, isForced } = given;
  const parts: Part[] = [];
  let y = 0;
  const put = (
    index: number,
    height: number,
    from: readonly number[],
    to: readonly number[],
    repeated = false,
  ) => {
    parts.push({ index, y, height, from, to, ...(repeated && { repeated }) });
    y += height;
  };
  const isContinued = start.row > 0 || start.taken !== undefined;
  const headers = box.rows.slice(0, isContinued && start.row >= box.headerRows ? box.headerRows : 0);
  const headerHeight = headers.reduce((sum, row) => sum + row.height, 0);
  if (headerHeight < pageRoom / 2) {
    for (const [index, row] of headers.entries()) put(index, row.height, none(row), ends(row), true);
  }
  const repeated = parts.length;
  const merged = new MergedCells(box.rows, start, y);
  const behind = given.behind ?? (() => 0);
  let next: TablePlace | undefined;
  let reach: TableReach | undefined;
  for (let index = start.row; index < box.rows.length; index++) {
    const row = box.rows[index]!;
    const from = index === start.row && start.taken ? start.taken : none(row);
    const isFirst = parts.length === repeated;
    const height = Math.max(remainingHeight(row, from), merged.endingIn(index) - y);
    // Text over many pages is too high for this one, whatever notes it has.
    const room = height > pageRoom + TOLERANCE ? 0 : given.heightWith(() => textOf(row, from));
    const kept = from === start.taken ? height : height + keptBelow(box, index, pageRoom, behind);
    const fits = y + height + closingOf(box, index) <= room + TOLERANCE;
    const isPlaced = isFirst && !isHeading(box, index);
    const isWhole = fits && (y + kept <= room + TOLERANCE || kept > pageRoom || isPlaced);
    const cut = fits ? undefined : cutAboveNotes(row, from, y, given, isForced && isFirst);
    if (!isWhole && !cut && !(isForced && isFirst)) {
      next = from === start.taken ? start : { row: index };
      break;
    }
    if (from !== start.taken) merged.add(row, index, y);
    else if (cut) reach = { row: index, pieces: reachedPieces(row, from, given.heightWith(() => []) - y) };
    const beside = cut
      ? Math.min(
          merged.beside(index),
          given.heightWith(() => []),
        ) - y
      : 0;
    put(index, cut ? Math.max(cut.height, beside) : height, from, cut?.to ?? ends(row));
    given.take(() => textOf(row, from, cut?.to), y);
    if (isWhole) continue;
    if (cut) next = { row: index, taken: cut.to };
    else if (index + 1 < box.rows.length) next = { row: index + 1 };
    break;
  }
  reach ??= { row: next ? reachOf(box, next.row, pageRoom) : box.rows.length - 1 };
  if (parts.length === repeated) return { items: [], height: 0, reach, ...(next && { next: start }) };
  const isAlone = isForced && parts.length === repeated + 1 && next?.row === start.row;
  const rests = next ? merged.rests(next.row, y, isAlone) : [];
  if (next && rests.length > 0) next = { ...next, merged: rests };
  const items = partItems(box, parts, merged.frames(parts, next));
  return { items, height: y + (next ? 0 : box.closing), reach, ...(next && { next }) };
}

/** The room of the border below a row where it is the last one on its page. */
function closingOf({ rows, closing }: TableBox, index: number): number {
  const below = rows[index + 1];
  return below ? Math.max(0, ...below.cells.map(({ inset, cell }) => inset - cell.margins.top)) : closing;
}

/** The items of a row's text between two places of its cells; that of merged ones goes its own way down the rows. */
const textOf = (
  { cells }: RowBox,
  from: readonly number[],
  to: readonly number[] = [],
): readonly PlacedItem[] =>
  cells.flatMap(({ stack, rows }, at) => {
    if (!stack || rows > 1) return [];
    if (!from[at] && to[at] === undefined) return stack.items;
    return stack.pieces.slice(from[at], to[at]).flatMap(piece => piece.items);
  });

/** Cuts the row so far up that the notes of what stays have room below it. */
function cutAboveNotes(
  row: RowBox,
  from: readonly number[],
  y: number,
  { heightWith }: TableRoom,
  isForced: boolean,
): ReturnType<typeof cutRow> {
  let room = heightWith(() => []) - y;
  for (;;) {
    const cut = cutRow(row, from, room, isForced);
    if (!cut || cut.height > room) return cut;
    const left = heightWith(() => textOf(row, from, cut.to)) - y;
    if (cut.height <= left + TOLERANCE) return cut;
    room = cut.height - 2 * TOLERANCE;
  }
}

const reachedPieces = ({ cells }: RowBox, from: readonly number[], room: number): readonly number[] =>
  cells.map((cell, at) => pieceBeyond(cell, from[at]!, room));

const none = ({ cells }: RowBox): number[] => cells.map(() => 0);
const ends = ({ cells }: RowBox): number[] => cells.map(({ stack }) => stack?.pieces.length ?? 0);

/** Where the text of a row that goes on begins, and how high what is left of it stands. */
function remainingHeight(row: RowBox, from: readonly number[]): number {
  if (from.every(taken => taken === 0)) return row.height;
  return Math.max(
    0,
    ...row.cells.map((cell, at) =>
      cell.rows > 1 ? 0 : partHeight(cell, from[at]!, cell.stack?.pieces.length ?? 0),
    ),
  );
}

/** Heading rows go on with the first ordinary one. */
const isHeading = ({ rows, headerRows }: TableBox, index: number): boolean =>
  index < headerRows && headerRows < rows.length;

/**
 * The height of the rows that must stay with this one: each keeps with the next as long as its first paragraph says so.
 * Of the row below its headings a table needs only the first lines.
 */
function keptBelow(box: TableBox, index: number, most: number, behind: () => number): number {
  const { rows, headerRows } = box;
  let height = 0;
  for (let at = index; height <= most && (isHeading(box, at) || keepsNext(rows[at]!)); at++) {
    const below = rows[at + 1];
    if (!below) return height + behind();
    const isStart = at + 1 === headerRows && !keepsNext(rows[at]!) && !keepsNext(below);
    height += isStart ? leastHeight(below) : below.height;
  }
  return height;
}

/** The height of a table's beginning that can't be cut: its headings, and the first lines of the row below them. */
export function leadingHeight({ rows, headerRows }: TableBox): number {
  let height = 0;
  for (const [at, row] of rows.entries()) {
    if (at >= headerRows && !keepsNext(row)) return height + leastHeight(row);
    height += row.height;
  }
  return height;
}

function leastHeight({ row, height, cells }: RowBox): number {
  if (row.cantSplit || row.exactHeight) return height;
  const firsts = cells.map(cell => {
    const pieces = cell.stack?.pieces ?? [];
    const cut = pieces.findIndex((_, at) => at > 0 && cutsCellBefore(pieces, at));
    return partHeight(cell, 0, cut < 0 ? pieces.length : cut);
  });
  return Math.min(height, Math.max(0, ...firsts));
}

/** Rows are asked as far as they are kept with the first one that goes on elsewhere, and the one behind those. */
function reachOf(box: TableBox, row: number, most: number): number {
  const { rows } = box;
  let at = row;
  for (
    let height = 0;
    at < rows.length && height <= most && (isHeading(box, at) || keepsNext(rows[at]!));
    at++
  )
    height += rows[at]!.height;
  return at + 1;
}

function keepsNext({ cells }: RowBox): boolean {
  const first = cells[0]?.cell.paragraphs[0];
  return Boolean(first?.style.keepNext);
}

/** The pieces of each cell that stand above the column's end; nothing when the row moves on whole. */
function cutRow(
  { row, cells }: RowBox,
  from: readonly number[],
  room: number,
  isForced: boolean,
): { readonly to: readonly number[]; readonly height: number } | undefined {
  if ((row.cantSplit && !isForced) || row.exactHeight || (row.header && !isForced)) return undefined;
  // The text of merged cells goes its own way down the rows.
  const to = cells.map((cell, at) => (cell.rows > 1 ? from[at]! : cutCell(cell, from[at]!, room, isForced)));
  const isStuck = cells.some(
    (cell, at) => cell.rows === 1 && to[at] === from[at] && from[at]! < (cell.stack?.pieces.length ?? 0),
  );
  if (isStuck && !isForced) return undefined;
  if (to.every((end, at) => end === from[at])) {
    // Only the text of cells from further up may still need the row.
    const isMerged = cells.some(({ cell }) => cell.verticalMerge);
    return isForced && isMerged && !isStuck ? { to, height: 0 } : undefined;
  }
  // Blank room isn't divided: a row whose text would all stay goes on with it.
  const isWhole = cells.every(
    ({ cell, stack }, at) => !cell.verticalMerge && to[at] === (stack?.pieces.length ?? 0),
  );
  if (isWhole && !isForced) return undefined;
  const height = Math.max(...cells.map((cell, at) => partHeight(cell, from[at]!, to[at]!)));
  return { to, height: Math.min(Math.max(height, 0), Math.max(room, height)) };
}

function partItems(box: TableBox, parts: readonly Part[], merged: readonly MergedFrame[]): PlacedItem[] {
  const paints: PlacedItem[] = [];
  const frames: PlacedItem[] = [];
  const put = (frame: PlacedFrame, isRepeated = false) =>
    frames.push({ ...frame, x: frame.x + box.x, ...(isRepeated && { repeated: true }) });
  const begins = new Set(parts.filter(part => !part.repeated).map(part => part.index));
  for (const { row, frame } of merged) if (!begins.has(row)) put(frame);
  for (const [at, part] of parts.entries()) {
    const { index, y, height, from, to, repeated } = part;
    const closes = at === parts.length - 1;
    paints.push({ kind: 'row', x: box.x, y, height, table: box, row: index, opens: true, closes });
    for (const [column, cell] of box.rows[index]!.cells.entries()) {
      if (!cell.stack) continue;
      const whole = merged.find(each => each.row === index && each.cell === column);
      if (cell.rows > 1 && !repeated) {
        if (whole) put(whole.frame);
        continue;
      }
      const end = parts.find(other => other.index === index + cell.rows - 1) ?? part;
      put(cellFrame(cell, y, end.y + end.height - y, from[column], to[column]), repeated);
    }
  }
  return [...paints, ...frames];
}
