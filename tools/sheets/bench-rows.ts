// How long it takes to insert and delete rows, and to change the looks of all cells, beside reading each value of the sheet once.
import { finished } from '#core/bytes/paced.ts';
import { largeSheetFile, seededRandom } from '#test-support/documents/large-files.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { deleteLines, insertLines } from '#xlsx/edit/lines/shift-lines.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { runningRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { cellAddress } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { report, time } from './measure.ts';

/**
 * Measures edits of rows and looks on three workbooks, each beside one plain read of its values.
 * `movedRows` parses and calculates a workbook through this function, takes the read as the floor,
 * and then runs all steps on that same editor. Nothing is undone in between, so each step finds
 * the sheet as the steps before left it, and their order is part of what is measured.
 */
function editorOf(file: Uint8Array): WorkbookEditor {
  const editor = new WorkbookEditor(parseXlsx(file));
  editor.calculate();
  return editor;
}

function readingAll({ book }: WorkbookEditor): number {
  const [{ cells }] = book.sheets;
  const all = cells.bounds()!;
  let sum = 0;
  const floor = time(() =>
    cells.forEachValue(all, (_row, _column, value) => {
      if (typeof value === 'number') sum += value;
    }),
  );
  // This keeps `sum` in use after the loop, so that the additions can't be dropped as work without
  // a result.
  if (sum < 0) throw new Error('unreachable');
  return floor;
}

/** `lists` rows look a value up in a list of 500 on another sheet. */
function lookUpFile(lists: number): Uint8Array {
  const random = seededRandom(23);
  const rows = Array.from({ length: lists }, (_, at) => {
    const row = at + 1;
    const lookUp = `VLOOKUP(A${row},Prices!$A$1:$B$500,2,FALSE)`;
    // The keys run from 1 to 500, just those that `Prices` lists, so the exact match finds each of
    // them. Key 7 stands there in row 7, beside the value 6 * 3 = 18.
    return `<row r="${row}"><c r="A${row}"><v>${1 + Math.floor(random() * 500)}</v></c><c r="B${row}"><f>${lookUp}</f></c></row>`;
  });
  const prices = Array.from({ length: 500 }, (_, at) => {
    return `<row r="${at + 1}"><c r="A${at + 1}"><v>${at + 1}</v></c><c r="B${at + 1}"><v>${at * 3}</v></c></row>`;
  });
  const sheet = (lines: readonly string[]) => `<sheetData>${lines.join('')}</sheetData>`;
  return sheetFile({ Data: sheet(rows), Prices: sheet(prices) });
}

const filledDown = (): Uint8Array => {
  const rows = Array.from({ length: 100_000 }, (_, at) => {
    const row = at + 1;
    // The inputs repeat after 997 rows, while each formula refers to its own row. Row 3 holds 2,
    // so its formula gives 2 * 2 + 1 = 5.
    return `<row r="${row}"><c r="A${row}"><v>${at % 997}</v></c><c r="B${row}"><f>A${row}*2+1</f></c></row>`;
  });
  return sheetFile({ Data: `<sheetData>${rows.join('')}</sheetData>` });
};

/** Pairs of edits by turns, so that each changes all cells. */
const looks: Readonly<Record<string, readonly [SheetEditRecord, SheetEditRecord]>> = {
  'all made bold': [
    { op: 'format_cells', font: { bold: true } },
    { op: 'format_cells', font: { bold: false } },
  ],
  'all filled': [
    { op: 'format_cells', fill: '#FFEE00' },
    { op: 'format_cells', fill: null },
  ],
  'all with lines around': [
    { op: 'draw_borders', preset: 'all' },
    { op: 'draw_borders', preset: 'none' },
  ],
  'all with another number format': [
    { op: 'format_cells', numberFormat: '0.00' },
    { op: 'format_cells', numberFormat: '#,##0' },
  ],
  'all without formats': [
    { op: 'clear_cells', what: 'formats' },
    { op: 'format_cells', font: { bold: true } },
  ],
};

export function movedRows(): void {
  const sheets = [
    ['a million cells', largeSheetFile()],
    ['100,000 formulas', filledDown()],
    ['12,000 look-ups', lookUpFile(12_000)],
  ] as const;
  for (const [what, file] of sheets) {
    const editor = editorOf(file);
    const floor = readingAll(editor);
    // Each step is set against the floor of its own workbook, which was read before the first
    // edit.
    const show = (step: string, work: () => void) =>
      report(`${what}: ${step}`, time(work), floor, 'reading each');
    show('a row inserted above', () => insertLines(editor, 1, 'row', 3, 1));
    show('a row deleted', () => deleteLines(editor, 1, 'row', [{ from: 5, to: 5 }]));
    // Rows that moved are put together when somebody reads them.
    show('a row inserted, and all looked at', () => {
      insertLines(editor, 1, 'row', 3, 1);
      editor.book.sheets[0].cells.usedBounds();
    });
    for (const [step, [first, second]] of Object.entries(looks)) {
      // Lives outside the timed function, so the turn carries over from one run to the next.
      let isSecond = false;
      // The bounds are read again for each look, outside the timed work, because the rows inserted
      // and deleted before have moved the end of the sheet.
      const { top, left, bottom, right } = editor.book.sheets[0].cells.bounds()!;
      const at = `${cellAddress(top, left)}:${cellAddress(bottom, right)}`;
      show(step, () => {
        // The flag flips before it chooses: the first run makes it true and takes `first`, the
        // second makes it false and takes `second`. Without the turns, a second run would set a
        // look that the cells already have.
        const record = (isSecond = !isSecond) ? first : second;
        // The range is added only here, so the pairs above fit a sheet of any size.
        editor.transact(step, () => finished(runningRecord(editor, { ...record, at })));
      });
    }
  }
}
