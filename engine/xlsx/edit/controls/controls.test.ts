/*
 * Runs the edits of form controls and embedded objects on small workbooks made in memory. Most
 * tests insert controls through `sheetWith`, change them by shape number, and compare what the
 * editor then reads back. Some also look into the markup of the parts, or save and parse the
 * workbook again, because a control is told of in several parts that have to agree.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { removeAttribute } from '#core/lossless/attributes.ts';
import { walk } from '#core/lossless/find.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { currentControls } from '#xlsx/drawings/controls/control-cells.ts';
import { objectOfEmbedded } from '#xlsx/drawings/controls/control-objects.ts';
import { embeddedObjects, embeddedPart } from '#xlsx/drawings/controls/embedded-objects.ts';
import type { ControlProperties, ControlType } from '#xlsx/drawings/controls/form-control.ts';
import { insertLines } from '#xlsx/edit/lines/shift-lines.ts';
import { setDefaultWidth, setLinesHidden } from '#xlsx/edit/lines/sizes.ts';
import { changeParts, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { geometryOf } from '#xlsx/edit/objects/object-named.ts';
import { ShapeNumbers } from '#xlsx/edit/older-shapes/shape-numbers.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { deleteControls, hideControls, placeControls, renameControl } from './change-controls.ts';
import { changeEntries } from './control-markup.ts';
import { copiedEmbedded, pasteEmbedded } from './copy-embedded.ts';
import { insertControls } from './insert-control.ts';
import { orderControls } from './order-controls.ts';
import { controlsOf, setControlProperties, setControlValue } from './set-control.ts';

const box = (x: number, y: number, width = 90, height = 15) => ({ x, y, width, height });

/**
 * Puts the controls on the first sheet and gives their shape numbers in the order of the list.
 * `shown` and `cell` read the editor's present state at each call, so they can be asked again
 * after every edit. `opened` is the workbook before the insertion, which `saveWorkbook` takes
 * beside the edited one.
 */
function sheetWith(controls: readonly (readonly [ControlType, ReturnType<typeof box>])[]) {
  const opened = parseXlsx(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' }));
  const editor = new WorkbookEditor(opened);
  const ids = insertControls(
    editor,
    1,
    'Insert',
    controls.map(([type, place]) => ({ type, box: place })),
  );
  const shown = () => currentControls(editor.book, editor.sheet(1), controlsOf(editor, 1));
  const cell = (at: string) => editor.sheet(1).cells.get(at)?.value;
  return { editor, ids, shown, cell, opened };
}

test('an option button excludes those in its group box alone, and tells its place among them', () => {
  // The group box reaches from 10 to 90 down the sheet. The options at 20 and 40 lie inside it,
  // the one at 120 below it.
  const { editor, ids, shown, cell } = sheetWith([
    ['GBox', box(10, 10, 120, 80)],
    ['Radio', box(20, 20)],
    ['Radio', box(20, 40)],
    ['Radio', box(20, 120)],
  ]);
  const [, first, second, outside] = ids;
  const checked = () => shown().map(({ properties }) => properties.checked === 'Checked');
  // The link is given to the first option alone, yet checking the second one writes to D1: the
  // options of a group share their link.
  setControlProperties(editor, 1, first!, { fmlaLink: 'D1' });
  assert.equal(setControlValue(editor, 1, second!, { checked: 'Checked' }), true);
  assert.equal(setControlValue(editor, 1, outside!, { checked: 'Checked' }), true);
  // The group box is the first of the four flags. D1 holds 2, the place of `second` within its
  // group, and checking `outside` changes neither that nor the state of `second`.
  assert.deepEqual([checked(), cell('D1')], [[false, false, true, true], 2]);
  // The option is checked already, so nothing changes and the answer is false.
  assert.equal(setControlValue(editor, 1, second!, { checked: 'Checked' }), false);
});

test('Format Control refuses numbers that don’t fit each other, and cells that aren’t there', () => {
  const { editor, ids, shown } = sheetWith([['Scroll', box(0, 0)]]);
  // Gives a function instead of making the change at once, since `assert.throws` has to make the
  // call itself.
  const set = (change: Partial<ControlProperties>) => () => setControlProperties(editor, 1, ids[0]!, change);
  for (const [change, words] of [
    [{ min: 10, max: 5 }, /minimum value must not be greater/],
    [{ inc: 0 }, /Incremental change must be a whole number between 1/],
    [{ max: 30_001 }, /Maximum value/],
    [{ fmlaLink: 'Gone!A1' }, /Reference isn’t valid/],
  ] as const)
    assert.throws(set(change), words);
  // Unlike the changes above, a value beyond the maximum is no error: 50 is brought down to 20.
  set({ max: 20, val: 50, fmlaLink: 'A1' })();
  assert.equal(shown()[0]!.properties.val, 20);
});

test('what happens to a control is in all of its parts, and nothing is left of a deleted one', () => {
  const { editor, ids, opened, shown } = sheetWith([
    ['List', box(10, 10, 90, 60)],
    ['CheckBox', box(10, 90)],
  ]);
  const [list, tick] = ids as [string, string];
  // This box lies on cell borders, so every offset in the anchor below is 0. With columns of 48
  // points and rows of 15, the left edge is column 48 / 48 = 1, the top row 30 / 15 = 2, the right
  // edge column 144 / 48 = 3 and the bottom row 90 / 15 = 6, counted from 0.
  placeControls(editor, 1, new Map([[list, box(48, 30, 96, 60)]]));
  renameControl(editor, 1, list, 'Fruit');
  hideControls(editor, 1, [list], true);
  // Saved and parsed again, so that the patterns below are held against the markup of the file.
  const saved = parseXlsx(saveWorkbook(editor.book, opened));
  const text = (part: string) => new TextDecoder().decode(saved.package.partPeek(part));
  assert.match(text('xl/drawings/vmlDrawing1.vml'), /visibility:hidden.*<x:Anchor>1,0,2,0,3,0,6,0</s);
  assert.match(text('xl/drawings/drawing1.xml'), /<xdr:col>1<.*name="Fruit" hidden="1"/s);
  assert.deepEqual(
    shown().map(({ name, hidden }) => [name, hidden]),
    [
      ['Fruit', true],
      ['Check Box 2', false],
    ],
  );
  deleteControls(editor, 1, [list]);
  const sheet = new TextDecoder().decode(editor.book.package.partPeek(editor.sheet(1).part));
  assert.deepEqual(
    Array.from(sheet.matchAll(/<control shapeId="(\d+)"/g), ([, id]) => id),
    [tick],
  );
  deleteControls(editor, 1, [tick]);
  // With the last control gone, the parts with its properties and the older drawing have to go as
  // well.
  const names = editor.book.package.partNames().filter(name => /ctrlProp|vml/i.test(name));
  assert.deepEqual(names, []);
});

test('what another program made leads to its file, and is copied, moved, hidden and deleted like a control', () => {
  const source = parseXlsx(sheetFile({ One: '<sheetData/>' }));
  const editor = new WorkbookEditor(source);
  // The button lends its shapes to the embedded object: further down its entry in the sheet is
  // replaced by an `oleObject` with the same shape number.
  const [id] = insertControls(editor, 1, 'Insert', [{ type: 'Button', box: box(10, 10) }]);
  const part = editor.sheet(1).part;
  editor.transact('Embed', () => {
    // `relate` gives the id of the new relationship, which the entry must name as its `r:id` to
    // lead to the file.
    const link = changeParts(editor, parts => {
      const file = parts.add('xl/embeddings/oleObject1.bin', Uint8Array.of(1), 'application/octet-stream');
      return parts.relate(part, 'oleObject', file);
    });
    editSheetMarkup(editor, 1, root => {
      const object = `<oleObjects><oleObject progId="Equation.3" shapeId="${id}" r:id="${link}"/></oleObjects>`;
      // Takes out the elements that hold the button's entry, so that the shape number belongs to
      // the object alone.
      root.children = root.children.filter(each => typeof each === 'string' || !walk(each, 'control').length);
      root.children.push(parseElement(object));
      return true;
    });
  });
  const found = () =>
    embeddedObjects(editor.book, editor.sheet(1), {
      geometry: geometryOf(editor, editor.sheet(1)),
      pointsPerUnit: 1,
    });
  const [object] = found();
  assert.match(embeddedPart(editor.book, editor.sheet(1), object!.id)!, /xl\/embeddings\/oleObject1\.bin$/);
  const copied = copiedEmbedded(editor, 1, new Map([[id!, object!.box]]));
  const [copy] = pasteEmbedded(editor, 1, 'Paste', copied, { x: 96, y: 0 });
  const [, second] = found();
  // The original stands at 10 and the copy is put 96 aside, which makes 106.
  assert.deepEqual([second!.id, Math.round(second!.box.x)], [objectOfEmbedded(copy!), 106]);
  // The name of the first file is taken, so the copy's file gets the next number.
  assert.match(embeddedPart(editor.book, editor.sheet(1), second!.id)!, /oleObject2\.bin$/);
  // Only the copy goes. The single entry found below shows that the original outlives it, at its
  // new place and hidden.
  deleteControls(editor, 1, [copy!]);
  placeControls(editor, 1, new Map([[id!, box(48, 30)]]));
  hideControls(editor, 1, [id!], true);
  assert.deepEqual(
    found().map(({ box, format }) => [Math.round(box.x), Math.round(box.y), format.hidden]),
    [[48, 30, true]],
  );
  deleteControls(editor, 1, [id!]);
  assert.deepEqual(found(), []);
  const names = editor.book.package.partNames().filter(name => /embeddings|vml/i.test(name));
  assert.deepEqual(names, []);
});

test('new shapes are numbered behind all others of their drawing', () => {
  // The shape's `id` holds no number, so 2050 has to come from its `spid`. The callback names the
  // block to go on in once the present one is full.
  const numbers = (idmap: string) => {
    const root = parseElement(
      `<xml><o:shapelayout><o:idmap data="${idmap}"/></o:shapelayout><v:shape id="Named" o:spid="_x0000_s2050"/></xml>`,
    );
    return new ShapeNumbers(root, () => 7);
  };
  const inBlock = numbers('2');
  // Block 2 begins at 2 * 1024 = 2048, and 2050 is the highest number in use there.
  assert.equal(inBlock.next(), 2051);
  // 9,000,000 lies outside the block and doesn't count, so 3000 is the one to go on from.
  inBlock.pass([3000, 9_000_000]);
  assert.equal(inBlock.next(), 3001);
  // 3071 is the last number of block 2, as 3 * 1024 = 3072 begins the next, so numbering moves on
  // to block 7.
  inBlock.pass([3071]);
  assert.equal(inBlock.next(), 7 * 1024 + 1);
});

test('controls are put over and under each other, in all parts that list them', () => {
  const { editor, ids, shown } = sheetWith([
    ['Button', box(10, 10)],
    ['Spin', box(12, 12)],
    ['CheckBox', box(14, 14)],
  ]);
  const [first, second, third] = ids as [string, string, string];
  const order = () => shown().map(({ shapeId }) => shapeId);
  // The cases build on each other: each starts from the order that the one before it left. The
  // lists run from the back to the front.
  const cases = [
    [[first], 'forward', [second, first, third]],
    [[first], 'front', [second, third, first]],
    [[third, first], 'back', [third, first, second]],
    [[second], 'backward', [third, second, first]],
  ] as const;
  for (const [moved, to, expected] of cases) {
    orderControls(editor, 1, moved, to);
    assert.deepEqual(order(), expected, to);
    const part = editor.book.package.partNames().find(name => name.endsWith('.vml'))!;
    // An id can occur more than once in the markup, so repeats are dropped and the first places
    // count. The prefix `_x0000_s` has 8 characters; what follows is the shape number.
    const shapes = new TextDecoder().decode(editor.book.package.partPeek(part)).match(/_x0000_s\d+/g)!;
    assert.deepEqual(
      [...new Set(shapes)].filter(id => !id.includes('_t')).map(id => id.slice(8)),
      expected,
    );
  }
});

test('controls keep their size, and those that don’t move their place, whatever becomes of the cells under them', () => {
  const { editor, ids, shown, opened } = sheetWith([
    ['CheckBox', box(60, 60, 90, 30)],
    ['Button', box(60, 60, 90, 30)],
  ]);
  // Without `moveWithCells` the button stays where it is on the sheet, while the check box goes
  // along with its cells. Both start at the same place, so any later difference comes from this.
  editor.transact('Pin', () =>
    changeEntries(editor, 1, new Set([ids[1]!]), entry => {
      for (const each of walk(entry, 'anchor')) removeAttribute(each, 'moveWithCells');
    }),
  );
  const places = (controls = shown()) =>
    controls.map(({ box }) => [box.x, box.y, box.width, box.height].map(Math.round).join(' '));
  assert.deepEqual(places(), ['60 60 90 30', '60 60 90 30']);
  // The hidden row lies under both boxes, yet neither loses height.
  setLinesHidden(editor, 1, 'row', [{ from: 5, to: 5 }], true);
  assert.deepEqual(places(), ['60 60 90 30', '60 60 90 30']);
  // Two rows of 15 points above the controls move the check box from 60 to 90.
  insertLines(editor, 1, 'row', 1, 2);
  setDefaultWidth(editor, 1, 20);
  const [free, pinned] = places();
  // The new column width also shifts the check box sideways; its x is cut off here and left
  // untested, apart from being the same after saving.
  assert.deepEqual([free!.replace(/^\d+/, ''), pinned], [' 90 90 30', '60 60 90 30']);
  const saved = parseXlsx(saveWorkbook(editor.book, opened));
  assert.deepEqual(places(controlsOf(new WorkbookEditor(saved), 1)), [free, pinned]);
});
