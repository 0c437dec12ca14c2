/*
 * Runs formatting, grouping and ungrouping on a small workbook built in memory, and checks the
 * result as a reader of the sheet would see it. Each test opens its own editor over a drawing with
 * one loose shape, id 1, and a group, id 2, that holds shapes 3 and 4. Edits go through the
 * editor, after which the object list or the raw drawing markup is read afresh. Boxes are compared
 * in rounded points, markup as exact text.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { FormatChange } from '#shapes/format/object-format.ts';
import { relationships, sheetFile } from '#test-support/office-file.ts';
import { objectList } from '#xlsx/drawings/object-list.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { formatObjects } from './format-objects.ts';
import { groupObjects, ungroupObjects } from './group-objects.ts';

const pixel =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

/**
 * One number serves as column and row, without offsets, so corners lie exactly where cells meet:
 * `from` 1 and `to` 3 span two columns and two rows.
 */
const marker = (name: string, at: number) =>
  `<xdr:${name}><xdr:col>${at}</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>${at}</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:${name}>`;
/**
 * The stored size of 9 EMU is far smaller than the cells of the anchor, so a test that took a
 * loose shape's box from here instead of from the anchor would show it.
 */
const shape = (id: number) =>
  `<xdr:sp><xdr:nvSpPr><xdr:cNvPr id="${id}" name="S"/><xdr:cNvSpPr/></xdr:nvSpPr><xdr:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="9" cy="9"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></xdr:spPr><xdr:txBody><a:bodyPr/><a:p/></xdr:txBody></xdr:sp>`;
/**
 * The group has no transform and no fill of its own, and its members lie on the same spot.
 */
const group = `<xdr:grpSp><xdr:nvGrpSpPr><xdr:cNvPr id="2" name="G"/><xdr:cNvGrpSpPr/></xdr:nvGrpSpPr><xdr:grpSpPr/>${shape(3)}${shape(4)}</xdr:grpSp>`;
const anchored = (content: string) =>
  `<xdr:twoCellAnchor>${marker('from', 1)}${marker('to', 3)}${content}<xdr:clientData/></xdr:twoCellAnchor>`;

/**
 * The drawing's root binds no `r` prefix, so the one that a picture fill needs has to be declared
 * by `formatObjects`.
 */
function opened() {
  const drawing = 'xl/drawings/drawing1.xml';
  const bytes = sheetFile(
    { One: '<sheetData/><drawing r:id="rId1"/>' },
    {
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({ rId1: ['drawing', '../drawings/drawing1.xml'] }),
      [drawing]: `<xdr:wsDr xmlns:xdr="x" xmlns:a="a">${anchored(shape(1))}${anchored(group)}</xdr:wsDr>`,
    },
  );
  const editor = new WorkbookEditor(parseXlsx(bytes));
  const geometry = printedGeometry(sheetGeometry(editor.book.sheets[0]!, 7));
  // Functions rather than values, since each edit changes the book and earlier results would be
  // stale.
  const objects = () => objectList(editor.book, editor.book.sheets[0]!, { geometry, pointsPerUnit: 1 });
  const text = () => new TextDecoder().decode(editor.book.package.partPeek(drawing));
  const format = (ids: string[], change: FormatChange) => formatObjects(editor, 1, ids, change, geometry);
  return { editor, objects, text, format, drawing, geometry };
}

test('objects of a sheet take all of a format in one step', () => {
  const { editor, objects, text, format, drawing } = opened();
  const stored = text();
  const change: FormatChange = {
    name: 'Box',
    altText: 'A box',
    widthPt: 90,
    rotation: 90,
    autoShapeType: 'roundRect',
    shapeAdjustments: { adj: 30000 },
    fill: {
      type: 'pattern',
      patternPreset: 'dkHorz',
      patternForeground: '#ff0000',
      patternBackground: '#ffffff',
    },
    outline: { color: 'theme:dk1', widthPt: 3, dashStyle: 'dash' },
    glow: { color: '#ff0000', radiusPt: 4, opacity: 0.5 },
    marginLeftPt: 20,
  };
  format(['1'], change);
  const [first] = objects();
  assert.partialDeepStrictEqual(first!.format, change);
  // The width of 90 was given for the unturned shape; after the quarter turn it is the height of
  // the covered box.
  assert.equal(Math.round(first!.box.height), 90);
  format(['1'], { fill: { type: 'picture', imageData: pixel } });
  const { fill } = objects()[0]!.format;
  // The picture must be linked from the drawing's own relationships, or the id in the fill would
  // lead nowhere.
  assert(editor.book.package.relationships(drawing).some(({ id }) => id === fill?.imageRelationshipId));
  // Two calls of `format` take two undos, however many properties each changed, and the markup is
  // then the same to the letter.
  editor.undo();
  editor.undo();
  assert.equal(text(), stored);
});

test('all that a group holds is filled with it, and its name is its own', () => {
  const { text, format } = opened();
  format(['2'], { name: 'Both', fill: { type: 'solid', color: '#00ff00' } });
  // One match for each of shapes 3 and 4; a third would mean that the group had been given the
  // fill as well.
  assert.equal(text().match(/00FF00/g)?.length, 2);
  assert.equal(text().match(/name="Both"/g)?.length, 1);
});

test('objects are grouped where they stand, turned ones too, and come apart there', () => {
  const { editor, objects, format, geometry } = opened();
  ungroupObjects(editor, 1, ['2'], geometry);
  // Shape 3 now covers 20 by 100, so grouping has to cope with a box whose sides are swapped
  // against the stored size.
  format(['3'], { rotation: 90, widthPt: 100, heightPt: 20 });
  const shown = () =>
    objects().map(({ id, box, rotation }) => [id, rotation, ...Object.values(box).map(Math.round)].join(' '));
  const before = shown();
  assert.equal(before.length, 3);
  const id = groupObjects(editor, 1, ['1', '3', '4'], geometry);
  assert.deepEqual(
    objects().map(each => [each.id, each.kind]),
    [[id, 'group']],
  );
  // The members come back under their old ids and in their old order, which the comparison of
  // boxes below relies on.
  assert.deepEqual(ungroupObjects(editor, 1, [id], geometry), ['1', '3', '4']);
  assert.deepEqual(shown(), before);
});
