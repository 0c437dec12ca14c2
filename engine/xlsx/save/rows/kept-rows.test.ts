/*
 * Puts a series of edits through one editor and saves after each, so that a later save can go on
 * from the rows an earlier one wrote. The edits build on each other, and those that undo need the
 * ones before them, so their order matters. Each saved file is read back and compared with the
 * editor's workbook. The bytes compressed by the first two saves are compared at the end.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { countCompressed } from '#test-support/compressed-bytes.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { differences } from '#tools/sheets/workbook-differences.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { formatRange } from '#xlsx/edit/cells/looks/format.ts';
import { deleteLines, insertLines } from '#xlsx/edit/lines/shift-lines.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';

/**
 * A result in B is 800 letters and a number, so 2000 rows give over 1.6 million characters, more
 * than the 1024 * 1024 new bytes from which written rows are kept.
 */
const count = 2000;
/**
 * The formulas have no stored result, so the first calculation changes B in each row. A begins
 * with 919, 838, 757, which leaves the sort something to move.
 */
const row = (at: number) =>
  `<row r="${at}"><c r="A${at}"><v>${(at * 7919) % 1000}</v></c><c r="B${at}"><f>REPT("ab",400)&amp;A${at}</f></c></row>`;
const file = sheetFile({
  Data: `<sheetData>${Array.from({ length: count }, (_, at) => row(at + 1)).join('')}</sheetData>`,
  Other: '<sheetData/>',
});

const yellow = { fill: '#FFFF00' } as const;

/** Each is saved by itself. Results, texts and formats of the first one are in rows that later saves take over. */
const edits: Readonly<Record<string, (editor: WorkbookEditor) => void>> = {
  'many results': editor => {
    // This text is replaced by a later edit, which shows whether a text that is gone stays behind
    // in the shared strings.
    setInput(editor, 1, 1, 3, 'secret');
    setInput(editor, 1, 2, 3, 'kept');
    formatRange(editor, 1, { top: 2, left: 3, bottom: 2, right: 3 }, yellow);
    editor.calculate();
  },
  'a number': editor => setInput(editor, 1, 900, 1, '5'),
  'a text on another sheet': editor => setInput(editor, 2, 1, 1, 'elsewhere'),
  'another text over one of them': editor => setInput(editor, 1, 1, 3, 'new'),
  'a format': editor =>
    formatRange(editor, 1, { top: 7, left: 1, bottom: 9, right: 2 }, { font: { bold: true } }),
  'inserted rows': editor => insertLines(editor, 1, 'row', 5, 2),
  'a deleted column': editor => deleteLines(editor, 1, 'column', [{ from: 1, to: 1 }]),
  'that taken back': editor => editor.undo(),
  'the inserted rows taken back': editor => editor.undo(),
  'a formula filled down': editor =>
    runRecord(editor, { op: 'set_cells', at: 'D1', values: [1, 2, 3].map(at => [`=A${at}*2`]) }),
  'its first cell changed': editor => setInput(editor, 1, 1, 4, '3'),
  'sorted rows': editor => {
    runRecord(editor, { op: 'sort_rows', at: `A1:D${count}`, by: [{ line: 'A', descending: true }] });
    editor.calculate();
  },
  'that taken back, too': editor => editor.undo(),
};

test('each save holds the workbook, whatever it takes over from the one before', () => {
  const opened = parseXlsx(file);
  const editor = new WorkbookEditor(opened);
  const compressed = new Map<string, number>();
  // String keys like these are visited in the order they were written, which the undo steps rely
  // on.
  for (const [name, edit] of Object.entries(edits)) {
    edit(editor);
    const counted = countCompressed();
    // It must be the same `opened` object each time, as kept rows are looked up by it.
    const saved = saveWorkbook(editor.book, opened);
    counted.stop();
    compressed.set(name, counted.bytes);
    assert.deepEqual(differences(editor.book, parseXlsx(saved)), [], name);
    // The cells alone wouldn't show a leftover entry that none of them names, so the part itself
    // is searched.
    const texts = new TextDecoder().decode(new OfficePackage(saved).partPeek('xl/sharedStrings.xml'));
    assert.equal(texts.includes('secret'), editor.book.sheets[0].cells.at(1, 3)?.value === 'secret', name);
  }
  const [whole, one] = [compressed.get('many results')!, compressed.get('a number')!];
  assert.ok(one < whole / 2, `${one} of ${whole} bytes for one number`);
});
