/*
 * Asks for a drawing on three sheets that lack a usable one, puts a shape into each, and checks
 * the result after saving and reading the file again. The sheets differ in why they have none: no
 * link at all, a link to a part that isn't there, and a sheet inserted a moment ago. At the end, a
 * single undo has to bring back the package from before.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { insertInOrder } from '#core/lossless/child-order.ts';
import { elements, first } from '#core/lossless/find.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { relationships, sheetFile } from '#test-support/office-file.ts';
import { objectList } from '#xlsx/drawings/object-list.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import { insertSheet } from '#xlsx/edit/sheets/sheet-commands.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { ensureDrawing } from './ensure-drawing.ts';

const marker = (name: string, at: number) =>
  `<xdr:${name}><xdr:col>${at}</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>${at}</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:${name}>`;
/**
 * All three sheets get this same id 2, which works because each has a drawing of its own.
 */
const shape = `<xdr:twoCellAnchor>${marker('from', 1)}${marker('to', 3)}<xdr:sp><xdr:nvSpPr><xdr:cNvPr id="2" name="S"/><xdr:cNvSpPr/></xdr:nvSpPr><xdr:spPr><a:prstGeom prst="rect"/></xdr:spPr></xdr:sp><xdr:clientData/></xdr:twoCellAnchor>`;

test('a sheet without objects gets a drawing, also where its own is lost or it was just added', () => {
  // The link names a drawing that the file doesn't contain.
  const lost = relationships({ rId1: ['drawing', '../drawings/drawing1.xml'] });
  const file = sheetFile(
    { One: '<sheetData/><pageMargins/><tableParts/>', Two: '<sheetData/><drawing r:id="rId1"/>' },
    { 'xl/worksheets/_rels/sheet2.xml.rels': lost },
  );
  const editor = new WorkbookEditor(parseXlsx(file));
  insertSheet(editor);
  // Taken after the sheet is inserted, so that the undo below is measured against the shapes
  // alone.
  const { package: before, sheets } = editor.book;
  editor.transact('Shapes', () => {
    for (const sheet of sheets) {
      const part = ensureDrawing(editor, sheet.id);
      // A second call must find the drawing made by the first and not add another.
      assert.equal(ensureDrawing(editor, sheet.id), part);
      // The shape is parsed anew for each sheet, so no node ends up in two trees.
      changeParts(editor, parts =>
        insertInOrder(first(parts.write(part))!, elements(parseLossless(shape))[0]!),
      );
    }
  });
  const saved = parseXlsx(saveWorkbook(editor.book, editor.saved));
  const objects = saved.sheets.map(sheet =>
    objectList(saved, sheet, { geometry: sheetGeometry(sheet, 7), pointsPerUnit: 1 }).map(each => each.id),
  );
  assert.deepEqual(objects, [['2'], ['2'], ['2']]);
  const parts = saved.sheets.map(sheet => saved.package.related(sheet.part, 'drawing'));
  // Three different names show that no two sheets share a drawing.
  assert.equal(new Set(parts).size, 3);
  const text = new TextDecoder().decode(saved.package.bytes(saved.sheets[0].part));
  // The order of a worksheet's children is fixed by its schema, so the new element has to go
  // between the margins and the table parts, not at the end.
  assert.match(text, /<pageMargins\/><drawing r:id="rId1"\/><tableParts/);
  editor.undo();
  // Compares identity, not contents: the very same package object has to return.
  assert.equal(editor.book.package, before);
});
