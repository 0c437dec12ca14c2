/*
 * Checks copying and pasting of worksheet objects against small workbooks built in memory. One
 * holds a picture and a chart, each linked from the drawing by a relationship; the other has no
 * drawing at all. Objects are copied, pasted on the same sheet or packed to bytes and pasted
 * elsewhere, and then both the object list and the targets of the drawing's relationships are
 * compared, since a copy can look right while its links are wrong.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { relationships, sheetFile } from '#test-support/office-file.ts';
import { objectList } from '#xlsx/drawings/object-list.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { copiedObjects, packObjects, pasteObjects, unpackObjects } from './copy-objects.ts';
import { deleteObjects } from './object-commands.ts';

/**
 * Column and row get the same zero-based index, without offsets into the cell.
 */
const marker = (name: string, at: number) =>
  `<xdr:${name}><xdr:col>${at}</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>${at}</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:${name}>`;
const anchored = (content: string) =>
  `<xdr:twoCellAnchor>${marker('from', 1)}${marker('to', 3)}${content}<xdr:clientData/></xdr:twoCellAnchor>`;
/**
 * The ids rId7 here and rId8 in the chart must match the drawing's relationships in `withObjects`.
 */
const picture = anchored(
  '<xdr:pic><xdr:nvPicPr><xdr:cNvPr id="2" name="Picture 2"/></xdr:nvPicPr><xdr:blipFill><a:blip r:embed="rId7"/></xdr:blipFill><xdr:spPr/></xdr:pic>',
);
const chart = anchored(
  '<xdr:graphicFrame><xdr:nvGraphicFramePr><xdr:cNvPr id="3" name="Chart 3"/></xdr:nvGraphicFramePr><xdr:xfrm/><a:graphic><a:graphicData uri="c"><c:chart xmlns:c="c" r:id="rId8"/></a:graphicData></a:graphic></xdr:graphicFrame>',
);

function edited(bytes: Uint8Array) {
  const editor = new WorkbookEditor(parseXlsx(bytes));
  const geometry = printedGeometry(sheetGeometry(editor.book.sheets[0]!, 7));
  // Functions, not values: `editor.book` is read afresh on each call, so they show the state after
  // an edit.
  const objects = () => objectList(editor.book, editor.book.sheets[0]!, { geometry, pointsPerUnit: 1 });
  const linked = () => {
    const part = editor.book.package.related(editor.book.sheets[0]!.part, 'drawing')!;
    return editor.book.package.relationships(part).map(link => link.target);
  };
  return { editor, geometry, objects, linked };
}

const withObjects = () =>
  edited(
    sheetFile(
      { One: '<sheetData/><drawing r:id="rId1"/>' },
      {
        'xl/worksheets/_rels/sheet1.xml.rels': relationships({
          rId1: ['drawing', '../drawings/drawing1.xml'],
        }),
        'xl/drawings/drawing1.xml': `<xdr:wsDr xmlns:xdr="x" xmlns:a="a" xmlns:r="r">${picture}${chart}</xdr:wsDr>`,
        'xl/drawings/_rels/drawing1.xml.rels': relationships({
          rId7: ['image', '../media/image1.png'],
          rId8: ['chart', '../charts/chart1.xml'],
        }),
        'xl/media/image1.png': new Uint8Array([7, 7]),
        'xl/charts/chart1.xml': '<c:chartSpace xmlns:c="c"/>',
      },
    ),
  );

test('a copy shares its picture and has a chart of its own, which outlives the original', () => {
  const { editor, geometry, objects, linked } = withObjects();
  const copied = copiedObjects(editor, 1, objects());
  const ids = pasteObjects(editor, 1, 'Paste', copied, { x: 12, y: 12 }, geometry);
  // The highest id in the drawing is 3, so copies are numbered from 4, and the number at the end
  // of each name follows.
  assert.deepEqual(
    objects().map(({ id, name }) => [id, name]),
    [
      ['2', 'Picture 2'],
      ['3', 'Chart 3'],
      ['4', 'Picture 4'],
      ['5', 'Chart 5'],
    ],
  );
  assert.deepEqual(ids, ['4', '5']);
  const [first, , copy] = objects();
  assert.deepEqual([copy!.box.x - first!.box.x, copy!.box.width], [12, first!.box.width]);
  // Four objects but three targets: both pictures use one image, while the copied chart got a part
  // of its own.
  assert.deepEqual(linked(), ['xl/media/image1.png', 'xl/charts/chart1.xml', 'xl/charts/chart2.xml']);
  deleteObjects(editor, 1, ['2', '3']);
  // Deleting the originals drops the first chart's link; the image's stays, because the copied
  // picture still needs it.
  assert.deepEqual(linked(), ['xl/media/image1.png', 'xl/charts/chart2.xml']);
});

test('objects go through the clipboard into a workbook without any', () => {
  const { editor, objects } = withObjects();
  const bytes = packObjects(copiedObjects(editor, 1, objects()));
  // This sheet has no drawing yet, so pasting has to make one first.
  const other = edited(sheetFile({ Other: '<sheetData/>' }));
  pasteObjects(other.editor, 1, 'Paste', unpackObjects(bytes), { x: 0, y: 0 }, other.geometry);
  assert.equal(other.objects().length, 2);
  const [image] = other.linked();
  assert.deepEqual(other.editor.book.package.bytes(image!), new Uint8Array([7, 7]));
  // Unpacked anew, so the image comes from another package object and can only be matched by what
  // it holds.
  pasteObjects(other.editor, 1, 'Paste', unpackObjects(bytes), { x: 9, y: 9 }, other.geometry);
  const pictures = other.linked().filter(part => part.includes('/media/'));
  assert.deepEqual(pictures, [image], 'pasted again, the picture is stored once');
  // Each paste is one step, so two undos take back both, including the drawing's objects from the
  // first.
  other.editor.undo();
  other.editor.undo();
  assert.equal(other.objects().length, 0);
});
