/*
 * Builds a small workbook in memory, edits it through the editor, saves it and reads the result
 * again, to see which part each tab got. The edits pile up on one editor, so every expected list
 * depends on the steps before it. A second workbook, with a part name of its own, shows when
 * nothing is renamed.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { contentTypes, relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';

const names = ['A', 'B', 'C'];
/**
 * The sheet's index is its cell's value, so that content can be told apart from names: C holds 2
 * wherever its part goes.
 */
const value = (sheet: number) => `<sheetData><row r="1"><c r="A1"><v>${sheet}</v></c></row></sheetData>`;
/** C has a relationship. */
const file = (third = 'sheet3') => {
  const parts = ['sheet1', 'sheet2', third].map(name => `xl/worksheets/${name}.xml`);
  // Targets are relative to the workbook's folder, so `xl/` is cut off.
  const links = parts.map((part, at) => [`rId${at + 1}`, ['worksheet', part.slice(3)] as const] as const);
  return sheetFile(Object.fromEntries(names.map((name, at) => [name, value(at)])), {
    '[Content_Types].xml': contentTypes({
      'xl/workbook.xml': 'spreadsheetml.sheet.main',
      ...Object.fromEntries(parts.map(part => [part, 'spreadsheetml.worksheet'])),
    }),
    'xl/_rels/workbook.xml.rels': relationships(Object.fromEntries(links)),
    ...(third !== 'sheet3' && {
      [parts[2]!]: `<worksheet ${sheetNamespaces}>${value(2)}</worksheet>`,
    }),
    [`xl/worksheets/_rels/${third}.xml.rels`]: relationships({
      rId1: ['hyperlink', 'https://example.org/', true],
    }),
  });
};

test('worksheets have their parts in the order of the tabs, with all that belongs to them', () => {
  const editor = new WorkbookEditor(parseXlsx(file()));
  const state = () => {
    const { sheets, package: saved } = parseXlsx(saveWorkbook(editor.book, editor.saved));
    return sheets.map(({ name, part, cells }) => {
      const [link] = saved.relationships(part);
      // 14 is the length of `xl/worksheets/`.
      return `${name} ${part.slice(14)} ${cells.valueAt(1, 1)} ${link ? 'linked' : ''}`.trim();
    });
  };
  const first = state();
  assert.deepEqual(first, ['A sheet1.xml 0', 'B sheet2.xml 1', 'C sheet3.xml 2 linked']);
  runRecord(editor, { op: 'move_sheet', sheet: 'C', position: 0 });
  assert.deepEqual(state(), ['C sheet1.xml 2 linked', 'A sheet2.xml 0', 'B sheet3.xml 1']);
  runRecord(editor, { op: 'delete_sheet', sheet: 'A' });
  runRecord(editor, { op: 'add_sheet', name: 'New' });
  // B moves up to the second name, and the new sheet gets the third; its null shows that no old
  // cell came along.
  assert.deepEqual(state(), ['C sheet1.xml 2 linked', 'B sheet2.xml 1', 'New sheet3.xml null']);
  while (editor.history.done.length > 0) editor.undo();
  assert.deepEqual(state(), first);

  // One unusual name among the sheets is enough to leave all three parts as they are, though C now
  // stands in front.
  const named = new WorkbookEditor(parseXlsx(file('data')));
  runRecord(named, { op: 'move_sheet', sheet: 'C', position: 0 });
  const parts = parseXlsx(saveWorkbook(named.book, named.saved)).sheets.map(({ part }) => part.slice(14));
  assert.deepEqual(parts, ['data.xml', 'sheet1.xml', 'sheet2.xml'], 'somebody gave the parts their names');
});
