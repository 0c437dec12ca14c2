/*
 * Runs long series of random edits on a small two-sheet workbook and checks that recalculating
 * step by step gives the same cells as calculating everything anew. After each edit, undo and redo
 * included, a second editor is made on the same book and calculates it in full, and both are
 * compared as text. On some rounds the book is also saved and parsed again. All choices come from
 * one seeded generator, so a failing seed replays exactly; an additional draw anywhere changes all
 * edits after it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { seededRandom } from '#test-support/documents/large-files.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { UserFacingError } from '#types/errors.ts';
import { cellAddress, lastColumn, type Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { clearContents, setInput } from './cells/enter.ts';
import { formatRange } from './cells/looks/format.ts';
import { deleteCells, deleteLines, insertCells, insertLines } from './lines/shift-lines.ts';
import { copySheet } from './sheets/copy-sheet.ts';
import { deleteSheet, moveSheet, renameSheet } from './sheets/sheet-commands.ts';
import { WorkbookEditor } from './workbook-editor.ts';

/**
 * Edits start in rows and columns 1 to 8, close enough together that formulas, spilled arrays and
 * shifted lines often meet.
 */
const size = 8;

/**
 * Writes a book as one line per cell, with formula, type and value, so that the number 1 and the
 * text "1" differ. Cells that have nothing but a look are left out.
 */
function shown(book: Workbook): string {
  const lines: string[] = [];
  for (const { name, cells } of book.sheets) {
    cells.forEach(cell => {
      if (cell.value === null && cell.formula === undefined) return;
      lines.push(`${name}!${cell.address} ${cell.formula ?? ''} ${cell.valueType} ${cell.value}`);
    });
  }
  return lines.join('\n');
}

/**
 * Keeps the rows and moves the area to the last two columns, where later inserts have no room left
 * to push cells to the right.
 */
const atRightEdge = (area: Range): Range => ({ ...area, left: lastColumn - 1, right: lastColumn });

/** Inserts or deletes lines or cells; arrays may refuse to be parted. */
function restructure(editor: WorkbookEditor, sheet: Sheet, area: Range, random: () => number): void {
  // One draw chooses the axis and another the edit, and both draws happen even if the edit is then
  // refused.
  const axis = random() < 0.5 ? 'row' : 'column';
  const at = axis === 'row' ? area.top : area.left;
  const edits = [
    () => insertLines(editor, sheet, axis, at, 2),
    () => deleteLines(editor, sheet, axis, [{ from: at, to: at }]),
    () => insertCells(editor, sheet, area, axis === 'row' ? 'down' : 'right'),
    () => deleteCells(editor, sheet, area, axis === 'row' ? 'up' : 'left'),
  ];
  try {
    edits[Math.floor(random() * edits.length)]();
  } catch (error) {
    // A refusal meant for users is a valid outcome, and the comparison after it still runs. Any
    // other error fails the test.
    if (!(error instanceof UserFacingError)) throw error;
  }
}

/** Never more than four sheets, and never none. */
function changeTabs(editor: WorkbookEditor, sheet: Sheet, random: () => number): void {
  // Below four sheets the last choice copies, and at four it deletes, which leaves three.
  const { length } = editor.book.sheets;
  const edits = [
    () => moveSheet(editor, sheet, Math.floor(random() * length)),
    () => renameSheet(editor, sheet, `Page ${Math.floor(random() * 1e6)}`),
    () => (length < 4 ? copySheet(editor, sheet, 0) : deleteSheet(editor, sheet)),
  ];
  edits[Math.floor(random() * edits.length)]();
}

function editAtRandom(seed: number, rounds: number): void {
  const random = seededRandom(seed);
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)];
  // Uses `editor`, which is declared further down; that works because nothing calls this before
  // the rounds begin. One reference in five goes to whichever sheet is last at that moment.
  const cell = () => {
    const address = cellAddress(1 + Math.floor(random() * size), 1 + Math.floor(random() * size));
    const { name } = editor.book.sheets.at(-1)!;
    return random() < 0.2 ? `${sheetPrefixText(name)}!${address}` : address;
  };
  // Functions, so that references and sheet names are made when a formula is chosen. A formula may
  // refer to its own cell, so circular references occur too.
  const formulas = [
    () => `=${cell()}+${cell()}`,
    () => `=SUM(${cellAddress(1, 1 + Math.floor(random() * size))}:${cellAddress(size, size)})`,
    () => `=IF(${cell()}>5,${cell()},"no")`,
    () => `=IF(${cell()}>5,${cell()},"")`,
    () => `=SUM(A1:B3,${cell()})*2`,
    () => `=${cell()}&"x"`,
    () => '=A1:B2*2',
    () => `=SEQUENCE(1+MOD(IFERROR(N(${cell()}),1),4))`,
    () => `=SUM(${cellAddress(1 + Math.floor(random() * size), 1 + Math.floor(random() * size))}#)`,
    () => `=OFFSET(${cell()},1,0)`,
    () => `=ROUND(${cell()}/3,2)`,
    () => '=LET(a,A1,b,a+1,a*b)',
    () => `=INDEX(A1:D4,2,${1 + Math.floor(random() * 4)})`,
    () => `=ROW()+ROWS(${cell()}:H8)`,
    () => `=COUNTBLANK(A:B)+IFERROR(MATCH(${cell()},C1:C8,0),0)`,
    () => `=@${sheetPrefixText(editor.book.sheets.at(-1)!.name)}!A1:A8`,
  ];
  // 16 of the 19 choices are formulas; the others are a number from 0 to 19, an empty input and
  // plain text.
  const inputs = [() => String(Math.floor(random() * 20)), () => '', () => 'text', ...formulas];
  const opened = parseXlsx(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' }));
  const editor = new WorkbookEditor(opened);
  for (let round = 0; round < rounds; round++) {
    const sheet = pick(editor.book.sheets);
    const row = 1 + Math.floor(random() * size);
    const column = 1 + Math.floor(random() * size);
    const area = { top: row, left: column, bottom: row + 1, right: column + 1 };
    // The bounds add up: 15% undo, 10% redo, 5% clear, 5% format, 10% change lines or cells, 2%
    // change tabs, and the remaining 53% type something.
    const kind = random();
    if (kind < 0.15) editor.undo();
    else if (kind < 0.25) editor.redo();
    else if (kind < 0.3) clearContents(editor, sheet, area);
    else if (kind < 0.33) formatRange(editor, sheet, area, { font: { bold: true } });
    else if (kind < 0.35) formatRange(editor, sheet, atRightEdge(area), { font: { bold: true } });
    else if (kind < 0.45) restructure(editor, sheet, area, random);
    else if (kind < 0.47) changeTabs(editor, sheet, random);
    else setInput(editor, sheet, row, column, pick(inputs)());
    const fresh = new WorkbookEditor(editor.book);
    fresh.calculate();
    assert.equal(shown(editor.book), shown(fresh.book), `seed ${seed}, after edit ${round}`);
    // Saving is checked on rounds 0, 20, 40 and so on, which makes ten times in 200 rounds.
    if (round % 20 > 0) continue;
    const read = parseXlsx(saveWorkbook(editor.book, opened));
    assert.equal(shown(read), shown(editor.book), `seed ${seed}, saved after edit ${round}`);
  }
}

test('any edits, undone and redone in between, leave what a fresh calculation of everything gives', () => {
  for (const seed of [2, 21, 24, 29, 37, 53]) editAtRandom(seed, 200);
});
