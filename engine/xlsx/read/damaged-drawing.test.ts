/*
 * Checks that a drawing which can't be read doesn't keep its workbook from being used. Each
 * damaged file is parsed, calculated, edited in a cell and saved, and the drawing must come out
 * with the same bytes. An edit that would have to change the drawing itself must throw instead.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { DamagedPartError } from '#core/part/errors.ts';
import { readZipDirectory } from '#core/zip/directory.ts';
import { relationships, sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { insertLines } from '#xlsx/edit/lines/shift-lines.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { parseXlsx } from './workbook.ts';

const part = 'xl/drawings/drawing1.xml';
/**
 * The entry's bytes as they lie in the archive, so that drawings can be compared that no parser
 * would accept.
 */
const dataOf = (file: Uint8Array) => readZipDirectory(file).find(({ name }) => name === part)!.data;
const fileWith = (drawing: string) =>
  sheetFile(
    { Sales: '<sheetData><row r="1"><c r="A1"><v>7</v></c></row></sheetData><drawing r:id="rId1"/>' },
    {
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({ rId1: ['drawing', '../drawings/drawing1.xml'] }),
      [part]: drawing,
    },
  );

/** Data that can't be inflated. */
function scrambled(file: Uint8Array): Uint8Array {
  // Works on a copy, so the given file keeps its bytes.
  const bytes = file.slice();
  const { at, data } = readZipDirectory(bytes).find(({ name }) => name === part)!;
  bytes.fill(0xff, at + 4, at + data.length);
  return bytes;
}

/**
 * Tied to the cells twice, by its anchor and by the cell it names, so moving rows concerns it.
 */
const shapes =
  '<xdr:twoCellAnchor><xdr:from><xdr:row>3</xdr:row></xdr:from><xdr:sp textlink="Sales!A1"/></xdr:twoCellAnchor>';
const head = '<xdr:wsDr xmlns:xdr="http://schemas.openxmlformats.org/drawingml/2006/spreadsheetDrawing">';
for (const [damage, file] of [
  ['cut short', fileWith(`${head}${shapes}<xdr:twoCell`)],
  ['whose data is scrambled', scrambled(fileWith(`${head}${shapes.repeat(9)}</xdr:wsDr>`))],
  ['that is empty', fileWith('')],
] as const) {
  test(`a workbook with a drawing ${damage} is calculated, edited and saved, and the drawing stays`, () => {
    const editor = new WorkbookEditor(parseXlsx(file));
    editor.calculate();
    // Row 2, column 1 is A2; with 7 in A1 the result is 14, which is then read from the saved
    // file.
    setInput(editor, editor.book.sheets[0]!, 2, 1, '=A1*2');
    const saved = saveWorkbook(editor.book, editor.saved);
    assert.equal(parseXlsx(saved).sheets[0]!.cells.get('A2')?.value, 14);
    assert.deepEqual(dataOf(saved), dataOf(file));
  });
}

test('what would write over a damaged drawing is refused', () => {
  const editor = new WorkbookEditor(parseXlsx(fileWith(`${head}${shapes}<xdr:twoCell`)));
  // A new first row would move the anchor and Sales!A1, which calls for rewriting markup that
  // breaks off in a tag.
  assert.throws(() => insertLines(editor, editor.book.sheets[0]!, 'row', 1, 1), DamagedPartError);
});
