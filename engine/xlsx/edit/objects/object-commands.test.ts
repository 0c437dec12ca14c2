/*
 * Runs the object commands on a small workbook built in memory and checks the outcome twice over,
 * through the objects read back and, where exact markers matter, through the drawing's markup.
 * Each test opens a workbook of its own, so none depends on another. Covered are moving, turning
 * and ordering, deletion together with undo, ids that occur twice, and protected sheets.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { relationships, sheetFile } from '#test-support/office-file.ts';
import { objectList } from '#xlsx/drawings/object-list.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { deleteObjects, moveObjects, orderObjects, turnObjects } from './object-commands.ts';

/**
 * Used both to build the file and to search the result, so its text must match the written markup
 * exactly.
 */
const marker = (name: string, column: number, row: number, offset = 0) =>
  `<xdr:${name}><xdr:col>${column}</xdr:col><xdr:colOff>${offset}</xdr:colOff><xdr:row>${row}</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:${name}>`;

/**
 * The offset of 99 is an odd trace: it survives only if the marker is left alone. The id also
 * selects the image, since picture 1 links to rId1 and picture 2 to rId2.
 */
const picture = (id: number, lock = '') =>
  `<xdr:twoCellAnchor>${marker('from', 1, 1, 99)}${marker('to', 3, 5)}<xdr:pic><xdr:nvPicPr><xdr:cNvPr id="${id}" name="P"/></xdr:nvPicPr><xdr:blipFill><a:blip r:embed="rId${id}"/></xdr:blipFill><xdr:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="1" cy="1"/></a:xfrm></xdr:spPr></xdr:pic><xdr:clientData${lock}/></xdr:twoCellAnchor>`;

const drawing = 'xl/drawings/drawing1.xml';

/**
 * Two sheets, of which the second has an empty drawing that still links to shared.png. The text in
 * `around` goes into the first sheet ahead of its drawing element.
 */
function opened(around = '', pictures = picture(1) + picture(2, ' fLocksWithSheet="0"')) {
  const bytes = sheetFile(
    { One: `<sheetData/>${around}<drawing r:id="rId1"/>`, Two: '<sheetData/><drawing r:id="rId1"/>' },
    {
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({ rId1: ['drawing', '../drawings/drawing1.xml'] }),
      'xl/worksheets/_rels/sheet2.xml.rels': relationships({ rId1: ['drawing', '../drawings/drawing2.xml'] }),
      [drawing]: `<xdr:wsDr xmlns:xdr="x" xmlns:a="a" xmlns:r="r">${pictures}</xdr:wsDr>`,
      'xl/drawings/_rels/drawing1.xml.rels': relationships({
        rId1: ['image', '../media/shared.png'],
        rId2: ['image', '../media/own.png'],
      }),
      'xl/drawings/drawing2.xml': '<xdr:wsDr xmlns:xdr="x"/>',
      'xl/drawings/_rels/drawing2.xml.rels': relationships({ rId1: ['image', '../media/shared.png'] }),
      'xl/media/shared.png': new Uint8Array(4),
      'xl/media/own.png': new Uint8Array(4),
    },
  );
  const editor = new WorkbookEditor(parseXlsx(bytes));
  // Turned into points, which the commands expect; 7 is the width of a digit in pixels.
  const geometry = printedGeometry(sheetGeometry(editor.book.sheets[0], 7));
  // A function, as is `text`, because each edit changes the book and a list taken earlier would
  // show the old state.
  const objects = () => objectList(editor.book, editor.book.sheets[0], { geometry, pointsPerUnit: 1 });
  const text = () => new TextDecoder().decode(editor.book.package.partPeek(drawing));
  return { editor, geometry, objects, text };
}

test('objects stand where they were put, and sides that stayed keep their markers', () => {
  const { editor, geometry, objects, text } = opened();
  const [{ id, box: before }] = objects();
  // Only the right side moves, so the left marker must come through untouched.
  moveObjects(editor, 1, [{ id, before, box: { ...before, width: before.width + 30 } }], geometry);
  assert.equal(Math.round(objects()[0].box.width), Math.round(before.width + 30));
  assert(text().includes(marker('from', 1, 1, 99)));
  turnObjects(editor, 1, [{ id, box: objects()[0].box }], 90, geometry);
  const { box, rotation } = objects()[0];
  // After a quarter turn the former width, 30 points larger by now, is the height.
  assert.deepEqual([rotation, Math.round(box.height)], [90, Math.round(before.width + 30)]);
  // The front is the end of the list, so object 1 comes after object 2.
  orderObjects(editor, 1, [id], 'front');
  assert.deepEqual(
    objects().map(each => each.id),
    ['2', '1'],
  );
});

test('a deleted picture takes its data along, unless another sheet shows it', () => {
  const { editor, objects } = opened();
  const has = (name: string) => editor.book.package.has(`xl/media/${name}.png`);
  deleteObjects(editor, 1, ['1', '2']);
  // The second sheet still links to shared.png, whereas own.png was linked from this drawing
  // alone.
  assert.deepEqual([objects().length, has('shared'), has('own')], [0, true, false]);
  assert(!editor.book.package.has(drawing), 'a sheet without objects has no drawing');
  // A single undo must bring back the objects, the drawing and the image, though several parts
  // were changed.
  editor.undo();
  assert.deepEqual([objects().length, has('own')], [2, true]);
});

test('one of several pictures to which a program gave the same id is deleted alone', () => {
  // Both have id 1 in the markup and differ in name only, so the id to delete by is taken from the
  // object list.
  const { editor, objects } = opened('', picture(1) + picture(1).replace('"P"', '"Q"'));
  deleteObjects(editor, 1, [objects()[0].id]);
  assert.deepEqual(
    objects().map(each => each.name),
    ['Q'],
  );
});

test('on a protected sheet only unlocked objects change', () => {
  const { editor, geometry, objects } = opened('<sheetProtection sheet="1" objects="1"/>');
  // Reads the box anew at every call, so that `before` is where the object stands now.
  const move = (at: number) => {
    const { id, box } = objects()[at];
    moveObjects(editor, 1, [{ id, before: box, box: { ...box, x: box.x + 9 } }], geometry);
  };
  // The first picture says nothing about locking and counts as locked; the second is unlocked by
  // fLocksWithSheet="0".
  assert.throws(() => move(0), { name: 'ProtectionError' });
  move(1);
  // Ordering is refused even for the unlocked picture, which could be moved just before.
  assert.throws(() => orderObjects(editor, 1, ['2'], 'back'), { name: 'ProtectionError' });
});
