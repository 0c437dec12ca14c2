/*
 * Checks where drawn objects stand after rows and columns were inserted, resized or hidden. The
 * first and last tests store anchors as XML, apply an edit and read the row markers from the
 * drawing in the edited book, without saving. The test with the photo inserts an object instead
 * and measures the box that is shown. Between them they cover the three ways an object can follow
 * its cells.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { relationships, sheetFile } from '#test-support/office-file.ts';
import { objectList } from '#xlsx/drawings/object-list.ts';
import { insertLines } from '#xlsx/edit/lines/shift-lines.ts';
import { setColumnWidth, setDefaultWidth, setLinesHidden, setRowHeight } from '#xlsx/edit/lines/sizes.ts';
import { insertObject } from '#xlsx/edit/objects/new-object.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

/**
 * `row` counts from 0 as in the file, so the 4 and 8 used below are rows 5 and 9.
 */
const marker = (name: string, row: number) =>
  `<${name}><col>1</col><colOff>0</colOff><row>${row}</row><rowOff>0</rowOff></${name}>`;
const anchor = (mode: string) =>
  `<twoCellAnchor editAs="${mode}">${marker('from', 4)}${marker('to', 8)}</twoCellAnchor>`;

/** The rows, counted from 1, in which the objects of each kind begin and end after an edit. */
function rowsAfter(edit: (editor: WorkbookEditor) => void): string[] {
  const bytes = sheetFile(
    { One: '<sheetData/><drawing r:id="rId1"/>' },
    {
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({ rId1: ['drawing', '../drawings/drawing1.xml'] }),
      'xl/drawings/drawing1.xml': `<wsDr>${['twoCell', 'oneCell', 'absolute'].map(anchor).join('')}</wsDr>`,
    },
  );
  const editor = new WorkbookEditor(parseXlsx(bytes));
  edit(editor);
  const text = new TextDecoder().decode(editor.book.package.partPeek('xl/drawings/drawing1.xml'));
  // Each anchor gives two matches, its beginning and its end, so three anchors fill places 0 to 5
  // and begin at 0, 2 and 4.
  const rows = [...text.matchAll(/<row>(\d+)</g)].map(found => Number(found[1]) + 1);
  return [0, 2, 4].map(at => `${rows[at]}-${rows[at + 1]}`);
}

test('objects move and are sized with cells only as far as they shall', () => {
  assert.deepEqual(
    rowsAfter(editor => insertLines(editor, 1, 'row', 2, 2)),
    ['7-11', '7-11', '5-9'],
  );
  // The rows come in between beginning and end: only the object sized with its cells reaches
  // further, the others keep 5-9.
  assert.deepEqual(
    rowsAfter(editor => insertLines(editor, 1, 'row', 6, 2)),
    ['5-11', '5-9', '5-9'],
  );
  // The first row becomes as high as three.
  assert.deepEqual(
    rowsAfter(editor => setRowHeight(editor, 1, [{ from: 1, to: 1 }], 45)),
    ['5-9', '5-9', '3-7'],
  );
  // Without rows 5 and 6, four visible rows from row 5 on are 7 to 10, so the second object ends
  // where 11 begins. The third stays four rows from the top, which is now the start of row 7.
  assert.deepEqual(
    rowsAfter(editor => setLinesHidden(editor, 1, 'row', [{ from: 5, to: 6 }], true)),
    ['5-9', '5-11', '7-11'],
  );
});

test('a photo keeps its proportions whatever becomes of the cells under it', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  // A function, since the geometry has to be worked out anew after the columns and rows have
  // changed.
  const geometry = () => printedGeometry(sheetGeometry(editor.sheet(1), 7));
  const box = { x: 60, y: 20, width: 150, height: 100 };
  const photo = {
    kind: 'picture',
    label: 'Photo',
    bytes: new Uint8Array(1),
    type: 'image/png',
    box,
  } as const;
  insertObject(editor, 1, 'Insert', photo, geometry());
  setColumnWidth(editor, 1, [{ from: 3, to: 3 }], 20);
  setLinesHidden(editor, 1, 'row', [{ from: 5, to: 5 }], true);
  setDefaultWidth(editor, 1, 12);
  const [shown] = objectList(editor.book, editor.sheet(1), { geometry: geometry(), pointsPerUnit: 1 });
  assert.deepEqual([shown!.box.width, shown!.box.height].map(Math.round), [150, 100]);
});

test('in a row that becomes lower, nothing stands further down than it reaches', () => {
  const bytes = sheetFile(
    { One: '<sheetData/><drawing r:id="rId1"/>' },
    {
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({ rId1: ['drawing', '../drawings/drawing1.xml'] }),
      'xl/drawings/drawing1.xml': `<wsDr>${anchor('twoCell').replaceAll('<rowOff>0', '<rowOff>150000')}</wsDr>`,
    },
  );
  const editor = new WorkbookEditor(parseXlsx(bytes));
  setRowHeight(editor, 1, [{ from: 5, to: 5 }], 3);
  const text = new TextDecoder().decode(editor.book.package.partPeek('xl/drawings/drawing1.xml'));
  // Row 5 is now 3 points high, at 12700 EMU each: the offset of 150000 is cut to 38100. The end
  // lies in row 9, whose height is the same, and keeps its offset.
  assert.deepEqual(text.match(/(?<=<rowOff>)\d+/g), ['38100', '150000']);
});
