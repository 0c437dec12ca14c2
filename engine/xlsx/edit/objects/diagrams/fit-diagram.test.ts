/*
 * Builds a sheet with one diagram between two cell markers and changes its frame twice, reading
 * the places of the drawn shapes after each change. First the object itself is made narrower, then
 * the rows it covers are made higher, which reaches the diagram only through its anchor. The
 * second check builds on the result of the first.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  diagramDrawing,
  diagramGraphic,
  diagramLinks,
  diagramParts,
  drawnPlaces,
} from '#test-support/documents/diagram-file.ts';
import { relationships, sheetFile } from '#test-support/office-file.ts';
import { objectList } from '#xlsx/drawings/object-list.ts';
import { setRowHeight } from '#xlsx/edit/lines/sizes.ts';
import { moveObjects } from '#xlsx/edit/objects/object-commands.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

/**
 * Column and row get the same number and no offset, so markers 0 and 8 span exactly eight columns
 * and eight rows.
 */
const marker = (name: string, row: number) =>
  `<xdr:${name}><xdr:col>${row}</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>${row}</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:${name}>`;

test('a diagram follows its frame when that is pulled, and when the rows below it become higher', () => {
  const anchor = `<xdr:twoCellAnchor>${marker('from', 0)}${marker('to', 8)}<xdr:graphicFrame><xdr:nvGraphicFramePr><xdr:cNvPr id="2" name="D"/></xdr:nvGraphicFramePr>${diagramGraphic}</xdr:graphicFrame><xdr:clientData/></xdr:twoCellAnchor>`;
  const file = sheetFile(
    { One: '<sheetData/><drawing r:id="rId1"/>' },
    {
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({ rId1: ['drawing', '../drawings/drawing1.xml'] }),
      'xl/drawings/drawing1.xml': `<xdr:wsDr xmlns:xdr="x" xmlns:r="r">${anchor}</xdr:wsDr>`,
      'xl/drawings/_rels/drawing1.xml.rels': relationships(diagramLinks()),
      ...diagramParts('xl'),
    },
  );
  const editor = new WorkbookEditor(parseXlsx(file));
  // Asks the editor for its book at each call, to see the state after the latest edit.
  const places = () =>
    drawnPlaces(new TextDecoder().decode(editor.book.package.partPeek(`xl/${diagramDrawing}`)));
  const geometry = printedGeometry(sheetGeometry(editor.book.sheets[0], 7));
  const [{ id, box: before }] = objectList(editor.book, editor.book.sheets[0], {
    geometry,
    pointsPerUnit: 1,
  });
  // Only the width is halved, so heights and tops must stay as they were.
  const half = { ...before, width: before.width / 2 };
  moveObjects(editor, 1, [{ id, before, box: half }], geometry);
  assert.deepEqual(places(), ['0 0 50 200', '5 10 40 180', '50 0 50 200', '55 10 40 180']);
  // Markers count rows from 0, so rows 1 to 8 are just those under the frame. Its height doubles:
  // 200 becomes 400, 180 becomes 360 and the top at 10 moves to 20, while the horizontal values
  // stay.
  setRowHeight(editor, 1, [{ from: 1, to: 8 }], 30);
  assert.deepEqual(places(), ['0 0 50 400', '5 20 40 360', '50 0 50 400', '55 20 40 360']);
});
