/*
 * Runs one workbook through a chain of edits and saves, so that formulas written once for many
 * cells are put to the test after each kind of change. Each save is read back and becomes the book
 * that the next edit works on, which makes the order of the steps matter: the expected areas
 * follow from all edits before them.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';

const formulas = ({ sheets: [sheet] }: Workbook) => {
  const found: Record<string, string> = {};
  sheet!.cells.forEachFormula(({ address, formula, value }) => {
    found[address] = `${formula} = ${value}`;
  });
  return found;
};

test('a formula that was filled down is stored once, and stays what it is whatever becomes of its cells', () => {
  let editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' })));
  const values = Array.from({ length: 9 }, (_, at) => [at + 1]);
  runRecord(editor, { op: 'set_cells', at: 'A1', values });
  const first = [['=A1*$A$1+B$1', '=Two!A1', '=TODAY()-TODAY()+A1', '="a"&A1']];
  runRecord(editor, { op: 'set_cells', at: 'C1', values: first });
  runRecord(editor, { op: 'fill_cells', at: 'C1:F9', to: 'down' });
  // Compares formulas and values after a round trip, then gives the areas of the groups in the
  // order of the markup. Cells that only name a group's number have no `ref` and aren't listed.
  const saved = () => {
    const file = saveWorkbook(editor.book, editor.saved);
    const again = parseXlsx(file);
    assert.deepEqual(formulas(again), formulas(editor.book));
    editor = new WorkbookEditor(again);
    const markup = new TextDecoder().decode(again.package.bytes(again.sheets[0]!.part));
    return [...markup.matchAll(/<f t="shared"[^>]*ref="([^"]*)"/g)].map(([, ref]) => ref);
  };
  // Formulas that name other sheets, or change by themselves, stand in each cell.
  assert.deepEqual(saved(), ['C1:C9', 'F1:F9']);
  runRecord(editor, { op: 'set_cells', at: 'C5', values: [['=A5']] });
  runRecord(editor, { op: 'set_cells', at: 'F1', values: [['first']] });
  saved();
  runRecord(editor, { op: 'insert_lines', at: 'A3', axis: 'row' });
  // The new row 3 parts C1:C4, and C5, now C6, has a formula of its own. F2 is left alone between
  // the text in F1 and the gap, so it forms no group.
  assert.deepEqual(saved(), ['C1:C2', 'C4:C5', 'F4:F10', 'C7:C10']);
  runRecord(editor, { op: 'sort_rows', at: 'A1:F10', by: [{ line: 'A', descending: true }] });
  saved();
  runRecord(editor, { op: 'delete_lines', at: 'A1', axis: 'row' });
  saved();
});
