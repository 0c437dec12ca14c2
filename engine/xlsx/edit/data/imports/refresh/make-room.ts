// An imported range grows and shrinks with its text, and what stands around it makes room.
import { clearContents } from '#xlsx/edit/cells/enter.ts';
import type { ImportedText } from '#xlsx/edit/data/imports/imported-texts.ts';
import { deleteCells, insertCells, insertLines } from '#xlsx/edit/lines/shift-lines.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import { holdsSomething, ownCells, withColumnsBeside } from './columns-beside.ts';

interface RoomMade {
  /** The last line comes after the new ones. */
  readonly movesLast: boolean;
  /** Columns beside that calculate something for every line. */
  readonly calculated: readonly number[];
}

/**
 * Nothing that stands below or beside the range is written over, unless its settings ask for that. Answers how many columns
 * came behind the range.
 */
export function makeRoom(
  editor: WorkbookEditor,
  imported: ImportedText,
  next: Range,
  made: RoomMade,
): number {
  const { sheet, range, growth } = imported;
  const { right, bottom } = range;
  const { cells } = editor.sheet(sheet);
  const added = next.bottom - bottom;
  const moving = movingWith(cells, imported, next, made);
  if (added > 0 && growth === 'insertDelete') {
    if (made.movesLast)
      insertCells(editor, sheet, { ...moving, top: bottom, bottom: bottom + added - 1 }, 'down');
    else insertRows(editor, imported, moving, added);
  }
  if (added > 0 && growth === 'insertClear') insertLines(editor, sheet, 'row', placeOfNewRows(range), added);
  if (added < 0) {
    const top = next.bottom + 1;
    if (growth === 'insertDelete') deleteCells(editor, sheet, { ...moving, top }, 'up');
    else clearContents(editor, sheet, { ...range, top });
  }
  const rows = { top: next.top, bottom: next.bottom };
  if (next.right < right) clearContents(editor, sheet, { ...rows, left: next.right + 1, right });
  if (next.right > right && growth !== 'overwriteClear') {
    const beside = { ...rows, left: right + 1, right: next.right };
    if (holdsSomething(editor.sheet(sheet).cells, beside)) {
      insertLines(editor, sheet, 'column', right + 1, next.right - right);
      return next.right - right;
    }
  }
  return 0;
}

/**
 * Lines that follow below, and totals, move with all their columns; sums by what somebody wrote beside the lines take in as
 * many rows there. Another list beside this one stays, and so do single formulas beside lines that are gone.
 */
function movingWith(
  cells: CellGrid,
  { range, columns }: ImportedText,
  next: Range,
  { movesLast, calculated }: RoomMade,
): Range {
  const around = withColumnsBeside(cells, range);
  const below = { top: range.bottom + 1, bottom: range.bottom + 1 };
  if (movesLast || calculated.length > 0 || holdsSomething(cells, { ...range, ...below })) return around;
  const gone = { ...around, top: next.bottom + 1 };
  const isOther = next.bottom < range.bottom && ownCells(cells, gone, range, columns).length > 0;
  return isOther || holdsSomething(cells, { ...around, ...below }) ? range : around;
}

/** New lines come before the last one: so formulas over the whole range follow. */
const placeOfNewRows = ({ top, bottom }: Range): number => (bottom > top ? bottom : bottom + 1);

/** What somebody wrote beside the last line stays there, and formulas there go on reading their own row. */
function insertRows(
  editor: WorkbookEditor,
  { sheet, range, columns }: ImportedText,
  moving: Range,
  count: number,
): void {
  const { cells } = editor.sheet(sheet);
  const top = placeOfNewRows(range);
  const lastLine = { ...withColumnsBeside(cells, range), top, bottom: range.bottom };
  const own = top === range.bottom ? ownCells(cells, lastLine, range, columns) : [];
  insertCells(editor, sheet, { ...moving, top, bottom: top + count - 1 }, 'down');
  for (const cell of own) {
    if (cell.column >= moving.left && cell.column <= moving.right) {
      editor.removeCell(sheet, top + count, cell.column);
    }
    editor.putCell(sheet, cell.formula === undefined ? cell : { ...cell, uncached: true });
  }
}
