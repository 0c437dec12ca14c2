/*
 * Runs the actions on objects against real sessions, opened from small workbooks that are built in
 * memory. Objects are put in, changed through the actions, and then read back from the session's
 * list, from the stored drawing part or from what a press of the pointer answers. Many steps work
 * on the selection, which inserting sets to the new object, so the order of selecting and acting
 * matters throughout. Sizes of objects count in points, while places in the window count in
 * pixels.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import {
  copySelection,
  cutSelection,
  insertCopied,
} from '#pages/sheet/worker/actions/clipboard/clipboard.ts';
import { Pointer } from '#pages/sheet/worker/pointer/pointer.ts';
import type { PointerAt } from '#pages/sheet/worker/pointer/tool.ts';
import { relationships, sheetFile, themeXml, withPart } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { setColumnWidth, setRowHeight } from '#xlsx/edit/lines/sizes.ts';
import { linkObjects } from '#xlsx/edit/objects/object-links.ts';
import { lastColumn } from '#xlsx/model/address.ts';
import { insertPulled } from './insert-pulled.ts';
import {
  boxOfObject,
  changeObjects,
  cropPicture,
  duplicateObjects,
  groupSelected,
  insertNew,
  insertSeveral,
  objectsOf,
  placeObjects,
  removeObjects,
  selectedObjects,
  setDefaultObject,
  setObjectDuties,
} from './object-actions.ts';

/**
 * An empty drawing is enough, also where it is passed as a PNG: the tests look at parts, places
 * and formats, not at what a picture shows.
 */
const bytes = new TextEncoder().encode('<svg xmlns="http://www.w3.org/2000/svg"/>');

test('a picture made from a drawing keeps that, and its new frame is told after it was cropped', () => {
  const session = openSession(sheetFile({ One: '<sheetData/>' }));
  const picture = { kind: 'picture', label: 'Picture', bytes, type: 'image/png', vector: bytes } as const;
  insertNew(session, 'Insert Picture', picture, { width: 90, height: 60 });
  const [{ id }] = selectedObjects(session);
  const { package: parts } = session.book;
  const media = parts.relationships('xl/drawings/drawing1.xml').map(({ target }) => target);
  // The picture itself comes first and the drawing it was made from second, which is why the
  // `svgBlip` below must name rId2.
  assert.deepEqual(media, ['xl/media/image1.png', 'xl/media/image1.svg']);
  assert.match(
    new TextDecoder().decode(parts.bytes('xl/drawings/drawing1.xml')),
    /svgBlip [^>]*r:embed="rId2"/,
  );
  const frame = { x: 15, y: 0, width: 45, height: 60, rotation: 0 };
  // A quarter is lost on the left and on the right, 22.5 of 90 points each, so the frame that
  // remains is 45 wide.
  cropPicture(session, id, frame, { left: 0.25, top: 0, right: 0.25, bottom: 0 });
  // Read straight after the crop, so that a list of objects remembered from the middle of the step
  // would show up here with the old box.
  const [{ box, format }] = selectedObjects(session);
  assert.deepEqual([box.x, box.width, box.height].map(Math.round), [15, 45, 60]);
  assert.equal(format.imageCrop?.left, 0.25);
  // Frame and crop are one step: a single undo brings the full width of 90 back.
  session.undo();
  assert.equal(Math.round(selectedObjects(session)[0].box.width), 90);
  session.redo();
  assert.equal(Math.round(selectedObjects(session)[0].box.width), 45);
});

test('a shape comes where it was pulled up, on the lines between cells if that is wished, and a line keeps its direction', () => {
  const session = openSession(sheetFile({ One: '<sheetData/>' }));
  session.size = { width: 900, height: 600, scale: 1 };
  const { x, y, width, height } = session.window().boxOf({ top: 3, left: 3, bottom: 5, right: 4 });
  // The pull begins near the upper right corner of the cells and ends at their lower left, a few
  // pixels off the lines between cells.
  const [from, to] = [
    { x: x + width - 3, y: y + 4 },
    { x: x + 5, y: y + height + 2 },
  ];
  const line = { kind: 'line', label: 'Line', preset: 'line' } as const;
  insertPulled(session, 'Insert Shape', line, { from, to, toGrid: false });
  insertPulled(session, 'Insert Shape', line, { from, to, toGrid: true });
  const places = objectsOf(session).map(({ box }) => boxOfObject(session.window(), box));
  const rounded = places.map(box => [box.x, box.y, box.width, box.height].map(Math.round));
  // The free line runs from x + 5 to x + width - 3, which is width - 8, and from y + 4 to y +
  // height + 2, which is height - 2. On the grid, both ends go to the nearest lines, which gives
  // the box of the cells itself.
  assert.deepEqual(rounded, [
    [x + 5, y + 4, width - 8, height - 2],
    [x, y, width, height],
  ]);
  const stored = new TextDecoder().decode(session.book.package.bytes('xl/drawings/drawing1.xml'));
  // Both lines were pulled leftwards and downwards, so both are flipped across and neither is
  // flipped down.
  assert.equal(stored.match(/flipH="1"/g)?.length, 2);
  assert.doesNotMatch(stored, /flipV="1"/);
});

test('dropped pictures come where they were let go, however far the sheet is scrolled, and none beyond its edge', () => {
  const session = openSession(sheetFile({ One: '<sheetData/>' }));
  session.size = { width: 900, height: 600, scale: 1 };
  const object = { kind: 'picture', label: 'Picture', bytes, type: 'image/svg+xml' } as const;
  const drop = (x: number, y: number) => {
    insertSeveral(session, 'Insert', [{ object, size: { width: 90, height: 60 } }], { x, y });
    return boxOfObject(session.window(), selectedObjects(session)[0]!.box);
  };
  session.scrollTo(640, 400);
  const { x, y, width, height } = drop(400, 300);
  // The point is where the middle of the picture comes, not its corner, and it counts in the
  // window as scrolled.
  assert.deepEqual([x + width / 2, y + height / 2].map(Math.round), [400, 300]);
  session.scrollTo(0, 0);
  // Half of 90 by 60 would put the corner 45 and 30 points before the pointer, so it is held at
  // the first cell.
  drop(0, 0);
  const { box } = selectedObjects(session)[0]!;
  assert.deepEqual([box.x, box.y], [0, 0]);
});

test('a member of a turned group goes where it is put, alone, and its group stays as large as what it holds', () => {
  const session = openSession(sheetFile({ One: '<sheetData/>' }));
  const shape = { kind: 'shape', label: 'Shape', preset: 'rect' } as const;
  const places = [0, 200, 400].map(x => ({ x, y: 100, width: 60, height: 30, rotation: 0 }));
  const ids = places.map(place => {
    insertNew(session, 'Insert Shape', shape, place);
    const [{ id }] = selectedObjects(session);
    // Inserting is meant for the active cell; this sets the whole frame, so that the three shapes
    // lie in a row with known gaps.
    placeObjects(session, 'Move', [[id, place]]);
    return id;
  });
  // Selects the object as well as measuring it. Further down it is also called just for that,
  // before actions that work on the selection.
  const seen = (id: string) => {
    session.objects.select(session.sheet, [id]);
    const [{ box, rotation }] = selectedObjects(session);
    return [box.x, box.y, box.width, box.height, rotation].map(Math.round);
  };
  // Every insertion left only its own shape selected, so all three are selected again before they
  // are grouped.
  session.objects.select(session.sheet, ids);
  groupSelected(session);
  const [{ id: group }] = selectedObjects(session);
  // The group reaches from 0 to 400 + 60, so 460 by 30 keeps its size and only the turn is new.
  placeObjects(session, 'Rotate', [[group, { x: 0, y: 100, width: 460, height: 30, rotation: 30 }]]);
  // Where the other two stand once the group is turned. Nothing that is done to the first may
  // change this.
  const others = ids.slice(1).map(seen);

  // The frame counts on the sheet, not within the group: the member ends at 10 degrees although
  // its group is turned by 30.
  placeObjects(session, 'Move', [[ids[0], { x: 300, y: 300, width: 90, height: 30, rotation: 10 }]]);
  assert.deepEqual(seen(ids[0]), [300, 300, 90, 30, 10]);
  assert.deepEqual(ids.slice(1).map(seen), others);
  changeObjects(session, 'Format', [ids[0]], { fill: { type: 'solid', color: '#00FF00' }, widthPt: 45 });
  assert.deepEqual(seen(ids[0]), [300, 300, 45, 30, 10]);

  seen(ids[0]);
  duplicateObjects(session, { x: 0, y: 50 });
  const [copy] = selectedObjects(session);
  // A copy of a member stands by itself, yet has the same place on the sheet, 50 points lower, and
  // the same fill.
  assert.equal(copy.group, undefined);
  assert.deepEqual([copy.format.fill?.type, ...seen(copy.id)], ['solid', 300, 350, 45, 30, 10]);

  seen(ids[0]);
  removeObjects(session);
  assert.deepEqual(ids.slice(1).map(seen), others);
  const [, , width, height] = seen(group);
  // The two that are left reached from 200 to 460 before the turn, so the group shrinks to 260.
  assert.deepEqual([width, height], [260, 30]);
  // Once its last members are deleted the group is gone too, and only the loose copy remains.
  for (const id of ids.slice(1)) {
    seen(id);
    removeObjects(session);
  }
  assert.deepEqual(
    objectsOf(session).map(({ id }) => id),
    [copy.id],
  );
});

test('new shapes and lines look as the ones that were made their models, and lines keep their own arrows', () => {
  // Default looks of shapes and lines are kept in the theme in this format, so the workbook needs
  // a theme part and a relationship that names it.
  const [link] = relationships({ theme: ['theme', 'theme/theme1.xml'] }).match(/<Relationship .*/)!;
  const file = withPart(
    sheetFile({ One: '<sheetData/>' }, { 'xl/theme/theme1.xml': themeXml }),
    'xl/_rels/workbook.xml.rels',
    text => text.replace('</Relationships>', link),
  );
  const session = openSession(file);
  const size = { width: 60, height: 30 };
  // The type of an object without its box isn't exported, so it is taken from the parameter of
  // `insertNew`.
  const add = (object: Parameters<typeof insertNew>[2]) => {
    insertNew(session, 'Insert Shape', object, size);
    return selectedObjects(session)[0];
  };
  const rect = { kind: 'shape', label: 'Shape', preset: 'rect' } as const;
  const line = { kind: 'line', label: 'Line', preset: 'straightConnector1' } as const;
  const models = [add(rect), add(line)];
  const outline = { color: '#00FF00', widthPt: 4 };
  for (const { id } of models) {
    changeObjects(session, 'Format', [id], { outline });
    setDefaultObject(session, id, 'Set as Default');
  }
  // Both differ from their models on purpose: the ellipse must take the outline but not the form,
  // and the line must keep the arrow it is given.
  const made = [add({ ...rect, preset: 'ellipse' }), add({ ...line, tailEnd: { type: 'arrow' } })];
  assert.deepEqual(
    made.map(({ format }) => [format.autoShapeType, format.outline?.color, format.outline?.widthPt]),
    [
      ['ellipse', '#00ff00', 4],
      ['straightConnector1', '#00ff00', 4],
    ],
  );
  assert.equal(made[1].format.outline?.tailEnd?.type, 'arrow');
});

test('an object follows its cells as somebody says, also one that named no cell before', () => {
  // A point is 12700 of these units, so the box stands at 400 and 100 points and is 60 by 30. An
  // absolute anchor names no cell.
  const places = '<xdr:pos x="5080000" y="1270000"/><xdr:ext cx="762000" cy="381000"/>';
  const shape =
    '<xdr:sp><xdr:nvSpPr><xdr:cNvPr id="2" name="Box"/><xdr:cNvSpPr/></xdr:nvSpPr><xdr:spPr><a:prstGeom prst="rect"/></xdr:spPr></xdr:sp>';
  const session = openSession(
    sheetFile(
      { One: '<sheetData/><drawing r:id="rId1"/>' },
      {
        'xl/worksheets/_rels/sheet1.xml.rels': relationships({
          rId1: ['drawing', '../drawings/drawing1.xml'],
        }),
        'xl/drawings/drawing1.xml': `<xdr:wsDr xmlns:xdr="http://schemas.openxmlformats.org/drawingml/2006/spreadsheetDrawing" xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"><xdr:absoluteAnchor>${places}${shape}<xdr:clientData/></xdr:absoluteAnchor></xdr:wsDr>`,
      },
    ),
  );
  session.objects.select(session.sheet, ['2']);
  let characters = 10;
  /** How far the object goes along when the first columns become wider, and how much it grows. */
  const follow = () => {
    const [{ box }] = selectedObjects(session);
    // Four characters wider with every call, as setting the same width again would move nothing.
    characters += 4;
    setColumnWidth(session.editor, session.sheet, [{ from: 1, to: 2 }], characters);
    const [after] = selectedObjects(session);
    return [after.follows, after.box.x - box.x > 20, after.box.width - box.width > 1];
  };
  assert.deepEqual(follow(), ['nothing', false, false]);
  // The object stands to the right of the widened columns, so even `moveAndSize` moves it without
  // making it grow. Having `nothing` between the others shows that the choice can be taken back.
  for (const [follows, goes, grows] of [
    ['moveAndSize', true, false],
    ['nothing', false, false],
    ['move', true, false],
  ] as const) {
    setObjectDuties(session, { follows });
    assert.deepEqual(follow(), [follows, goes, grows]);
  }
});

test('a linked object is pulled once it is selected; only a click without keys follows its link', () => {
  const session = openSession(sheetFile({ One: '<sheetData/>' }));
  session.size = { width: 900, height: 600, scale: 1 };
  insertNew(session, 'Insert', { kind: 'shape', label: 'Box', preset: 'rect' }, { width: 90, height: 60 });
  const [{ id, box }] = selectedObjects(session);
  linkObjects(session.editor, session.sheet, [id], { location: 'One!B25' });
  const { x, y } = boxOfObject(session.window(), box);
  // A new pointer for every press, so that none begins with what an earlier one left. The place is
  // 20 pixels inside the object.
  const press = (keys: Partial<PointerAt>) => {
    const pointer = new Pointer(session);
    const at = { x: x + 20, y: y + 20, shift: false, control: false, clicks: 1, ...keys };
    const { object, link } = pointer.down(at);
    return [object, link, selectedObjects(session).length];
  };
  // Inserting left the object selected, so the press takes hold of it and answers its link as
  // well.
  assert.deepEqual(press({}), [id, '#One!B25', 1]);
  session.selectCell(9, 9);
  // Selecting a cell has let the object go. Now the press answers only the link, and the object
  // stays unselected.
  assert.deepEqual(press({}), [undefined, '#One!B25', 0]);
  // With a key held or for the menu, the press selects the object and answers no link, so a linked
  // object can be selected at all.
  for (const keys of [{ shift: true }, { control: true }, { menu: true }]) {
    session.selectCell(9, 9);
    assert.deepEqual(press(keys), [id, undefined, 1], JSON.stringify(keys));
  }
});

test('a photo goes along with its row where that is put between others, and comes with a copy of it', async () => {
  for (const cut of [true, false]) {
    const session = openSession(sheetFile({ One: '<sheetData/>' }));
    // Rows of 60 points hold a photo of 50 in full, so that each photo belongs to one row.
    setRowHeight(session.editor, session.sheet, [{ from: 2, to: 5 }], 60);
    for (const row of [2, 3, 4]) {
      session.selectCell(row, 2);
      const picture = { kind: 'picture', label: `Photo ${row}`, bytes, type: 'image/png' } as const;
      insertNew(session, 'Insert', picture, { width: 40, height: 50 });
    }
    const rowSelected = (row: number) =>
      session.select(selectedRange({ top: row, bottom: row, left: 1, right: lastColumn }));
    rowSelected(4);
    (cut ? cutSelection : copySelection)(session);
    rowSelected(2);
    await insertCopied(session, 'down');
    const { rows } = session.geometry(session.sheet);
    // The seventh letter of the name is the photo's number. The place is taken one point below the
    // top edge, so that rounding can't give the row above, and is divided by 0.75 to get from
    // points to pixels.
    const places = objectsOf(session).map(
      ({ name, box }) => `${name[6]} ${rows.at((box.y + 1) / 0.75)} ${Math.round(box.height)}`,
    );
    // Putting row 4 before row 2 moves photos 2 and 3 down to rows 3 and 4. When cut, photo 4
    // itself goes to row 2; when copied, the original is pushed to row 5 and its copy, last in the
    // list, stands in row 2.
    const expected = cut ? ['2 3 50', '3 4 50', '4 2 50'] : ['2 3 50', '3 4 50', '4 5 50', '4 2 50'];
    assert.deepEqual(places, expected);
  }
});
