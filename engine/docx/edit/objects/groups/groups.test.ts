/*
 * These tests run drawing commands in an editor session, save the package, parse it again and
 * check what a reader would then find. Most go through `edited`, which runs one command and undoes
 * it, and `shown` adds a comparison of the DrawingML with its VML copy. Tests that need several
 * steps in a row keep one session open instead, and fetch places anew from its current document,
 * since each command leaves another document behind. Positions and sizes are in points, while the
 * stored DrawingML is in EMU, at 12700 to the point.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type DrawingPlace, drawingPlace } from '#docx/edit/objects/find-drawing.ts';
import { formatObjects } from '#docx/edit/objects/format/format-objects.ts';
import { objectFormat } from '#docx/edit/objects/format/object-format.ts';
import { moveDrawing } from '#docx/edit/objects/place/move-drawing.ts';
import { deleteDrawing } from '#docx/edit/objects/place/relocate-drawing.ts';
import { wrapText } from '#docx/edit/objects/place/wrap-text.ts';
import { insertShape } from '#docx/edit/objects/shapes/new-shape.ts';
import { resizeDrawing, turnDrawing } from '#docx/edit/objects/size-and-turn.ts';
import { resolveAll } from '#docx/edit/review/resolving/accept-reject.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { floating, run } from '#test-support/documents/small-pages.ts';
import { wordFile } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { groupDrawings, type PlacedDrawing, ungroupDrawing } from './group-drawings.ts';

const red = { fill: { type: 'solid', color: '#ff0000' } } as const;
const emu = (points: number) => points * 12700;
const frame = (x: number, y: number, width: number, height: number) =>
  `<a:off x="${emu(x)}" y="${emu(y)}"/><a:ext cx="${emu(width)}" cy="${emu(height)}"/>`;
/**
 * Its numbers are written in points but count in the units of the group around it, so in `group` a
 * shape of 80 by 100 is shown as 40 by 50.
 */
const shape = (x: number, y: number, width: number, height: number) =>
  `<wps:wsp><wps:cNvSpPr/><wps:spPr><a:xfrm>${frame(x, y, width, height)}</a:xfrm><a:prstGeom prst="rect"/></wps:spPr><wps:bodyPr/></wps:wsp>`;
const namespaces = [
  'wp="http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing"',
  'wpg="http://schemas.microsoft.com/office/word/2010/wordprocessingGroup"',
  'wps="http://schemas.microsoft.com/office/word/2010/wordprocessingShape"',
  'a="http://schemas.openxmlformats.org/drawingml/2006/main"',
  'mc="http://schemas.openxmlformats.org/markup-compatibility/2006"',
  'v="urn:schemas-microsoft-com:vml"',
]
  .map(each => `xmlns:${each}`)
  .join(' ');

/** Two shapes side by side in a group that shows them half as large as they count. */
const group = `<w:p ${namespaces}><w:r><mc:AlternateContent><mc:Choice Requires="wpg"><w:drawing><wp:anchor relativeHeight="5"><wp:positionH relativeFrom="column"><wp:posOffset>${emu(10)}</wp:posOffset></wp:positionH><wp:positionV relativeFrom="paragraph"><wp:posOffset>${emu(20)}</wp:posOffset></wp:positionV><wp:extent cx="${emu(100)}" cy="${emu(50)}"/><wp:wrapNone/><wp:docPr id="7" name="Group"/><a:graphic><a:graphicData uri="http://schemas.microsoft.com/office/word/2010/wordprocessingGroup"><wpg:wgp><wpg:cNvGrpSpPr/><wpg:grpSpPr><a:xfrm>${frame(0, 0, 100, 50)}<a:chOff x="0" y="0"/><a:chExt cx="${emu(200)}" cy="${emu(100)}"/></a:xfrm></wpg:grpSpPr>${shape(0, 0, 80, 100)}${shape(120, 0, 80, 100)}</wpg:wgp></a:graphicData></a:graphic></wp:anchor></w:drawing></mc:Choice><mc:Fallback><w:pict><v:group style="position:absolute;margin-left:10pt;margin-top:20pt;width:100pt;height:50pt" coordsize="2000,1000"><v:rect style="left:0;top:0;width:800;height:1000"/><v:rect style="left:1200;top:0;width:800;height:1000"/></v:group></w:pict></mc:Fallback></mc:AlternateContent></w:r></w:p>`;

/**
 * Runs one command on a fresh session and returns what a new parse of the saved bytes finds, with
 * the raw XML. Without `member` the place means the whole drawing; with it, the member of that
 * number, counted from 0. The bytes are taken before the undo, so the result shows the change.
 */
function edited(
  body: string,
  id: string,
  member: number | undefined,
  command: (at: DrawingPlace) => WordCommand,
) {
  const session = new WordEditorSession(parseDocx(wordFile(body)));
  const before = session.document;
  session.run('Step', command(drawingPlace(before, 0, id, member)!));
  const { document } = session;
  const again = parseDocx(document.package.toBytesView());
  const xml = new TextDecoder().decode(document.package.bytes('word/document.xml'));
  session.undo();
  // Strict equality means identity here: undo has to bring back the very same document object, not
  // a rebuilt equal one.
  assert.equal(session.document, before);
  return { images: again.images, xml };
}

/** Where the drawing stands, how large it is, and the frames of its members in it. */
function shown(command: (at: DrawingPlace) => WordCommand, member?: number): string {
  const { images, xml } = edited(group, 'word/document.xml#drawing:7', member, command);
  const [whole] = images;
  // Once the whole group is deleted no image is left, and there is no frame or `coordsize` to
  // read.
  if (!whole) return '';
  const members = images.map(({ memberFrame: at }) => [at!.x, at!.y, at!.width, at!.height].map(Math.round));
  // Only sizes are read from the older copy, so a wrong `left` or `top` there would go unnoticed
  // by this helper.
  const older = [...xml.matchAll(/<v:rect style="[^"]*width:(\d+);height:(\d+)/g)];
  const [, across, down] = /coordsize="(\d+),(\d+)"/.exec(xml)!;
  // Units of the older group per point, taken from the size after the edit: 2000 over 100 points
  // makes 20, so a stored width of 800 is 40 points.
  const scale = [Number(across) / whole.width, Number(down) / whole.height];
  // Both versions say the same.
  for (const [at, [, width, height]] of older.entries())
    assert.deepEqual(
      [width, height].map((size, axis) => Math.round(Number(size) / scale[axis]!)),
      members[at]!.slice(2),
    );
  return [[whole.x, whole.y, whole.width, whole.height].map(Math.round), ...members].join(' ');
}

test('members of a group change alone, and the group fits itself to them', () => {
  assert.equal(
    shown(at => formatObjects([at], red), 1),
    '10,20,100,50 0,0,40,50 60,0,40,50',
  );
  // The right member starts 60 points into the group and is now 60 wide, so the group grows to 120
  // by 70 while the left one keeps its size.
  assert.equal(
    shown(at => resizeDrawing(at, { width: 60, height: 70 }), 1),
    '10,20,120,70 0,0,40,50 60,0,60,70',
  );
  // The left member now starts at 5 on the page and the right one still ends at 110, so the group
  // is 105 wide. Its top stays at 20 because the right one did not move, which leaves the left one
  // 10 below it.
  assert.equal(
    shown(at => moveDrawing(at, { dx: -5, dy: 10, x: 0, y: 0 }), 0),
    '5,20,105,60 0,10,40,50 65,0,40,50',
  );
  // A frame is stored unturned, but the group fits what is seen. Turned about its centre at 30,45,
  // the 40 by 50 shape covers 5 to 55 across, so the group starts at 5 and the unturned frame lies
  // 5 inside it.
  assert.equal(
    shown(at => turnDrawing(at, { rotation: 90 }), 0),
    '5,20,105,50 5,0,40,50 65,0,40,50',
  );
  // The group shrinks to the remaining member, and its corner moves from 10 to 70 so that this
  // member stays in place.
  assert.equal(shown(deleteDrawing, 0), '70,20,40,50 0,0,40,50');
  assert.equal(shown(deleteDrawing), '');
  // Resizing the group itself stretches its members: doubling the width doubles their widths and
  // the gap between them, and heights stay.
  assert.equal(
    shown(at => resizeDrawing(at, { width: 200, height: 50 })),
    '10,20,200,50 0,0,80,50 120,0,80,50',
  );
});

test('shapes in the older markup are changed there', () => {
  // The style also carries a relative width, so the resize below passes only if the new 60 points
  // win over it when the file is read again.
  const body = `<w:p xmlns:v="urn:schemas-microsoft-com:vml"><w:r><w:pict><v:rect style="position:absolute;margin-left:10pt;margin-top:20pt;width:100pt;height:50pt;mso-width-percent:500" fillcolor="#00ff00"/></w:pict></w:r></w:p>`;
  const one = (command: (at: DrawingPlace) => WordCommand) =>
    edited(body, 'word/document.xml#vml:0.0', undefined, command).images[0];
  assert.equal(one(at => resizeDrawing(at, { width: 60, height: 70 }))?.width, 60);
  assert.equal(one(at => moveDrawing(at, { dx: 5, dy: 0, x: 0, y: 0 }))?.x, 15);
  assert.equal(one(at => turnDrawing(at, { rotation: 30 }))?.rotation, 30);
  assert.equal(one(at => wrapText(at, 'square'))?.wrap, 'square');
  assert.equal(one(at => wrapText(at, 'inline'))?.inline, true);
  assert.match(JSON.stringify(one(at => formatObjects([at], red))), /ff0000/i);
  assert.equal(one(deleteDrawing), undefined);
});

test('a member goes where it is put, however its groups are turned and stored, and the others stay', () => {
  const older = (style: string, units: string, members: string) =>
    `<w:p xmlns:v="urn:schemas-microsoft-com:vml"><w:r><w:pict><v:group style="position:absolute;margin-left:100pt;margin-top:90pt;width:100pt;height:50pt;${style}" coordsize="${units}">${members}</v:group></w:pict></w:r></w:p>`;
  const rect = (x: number, y: number) => `<v:rect style="left:${x};top:${y};width:20;height:20"/>`;
  const line = '<v:line from="90,40" to="100,50"/>';
  // Two units make one point in this inner group, and it is mirrored top to bottom. Members are
  // numbered through nested groups, so number 1 is its first rect: 10 by 10 points, shown at the
  // bottom because of the flip.
  const nested = `<v:group style="left:40;top:0;width:60;height:50;flip:y" coordsize="120,100">${rect(0, 0)}${rect(100, 80)}</v:group>`;
  // Only the first transform is replaced, which is the group's own. DrawingML counts angles in
  // 60000ths of a degree, so the two cases below are turned by 90 and 30 degrees.
  const turned = (turn: string) => group.replace('<a:xfrm>', `<a:xfrm ${turn}>`);
  const cases: readonly (readonly [body: string, id: string])[] = [
    [older('', '100,50', rect(0, 0) + rect(40, 10) + line), 'vml:0.0'],
    [older('rotation:90', '100,50', rect(0, 0) + rect(40, 10) + line), 'vml:0.0'],
    [older('flip:x', '100,50', rect(0, 0) + nested), 'vml:0.0'],
    [turned('rot="5400000"'), 'drawing:7'],
    [turned('rot="1800000" flipH="1"'), 'drawing:7'],
  ];
  // Centres rather than corners are compared, because turning a shape about its centre leaves that
  // point where it is.
  const seen = (body: string, id: string, command: (at: DrawingPlace) => WordCommand) =>
    edited(body, `word/document.xml#${id}`, 1, command).images.map(({ x, y, memberFrame: own }) => {
      const { width, height, rotation } = own!;
      return [x + own!.x + width / 2, y + own!.y + height / 2, width, height, rotation];
    });
  // Stored values are rounded to whole units, so a small difference is allowed. A missing rotation
  // counts as 0.
  const isNear = (one: readonly (number | undefined)[], other: readonly (number | undefined)[]) =>
    one.every((value, at) => Math.abs((value ?? 0) - (other[at] ?? 0)) < 0.3);
  for (const [body, id] of cases) {
    // A command that changes nothing gives the starting frames by the same route of saving and
    // parsing.
    const before = seen(body, id, () => () => undefined);
    const [x = 0, y = 0, width = 0, height = 0, rotation = 0] = before[1]!;
    // Distances and angles are meant as seen on the page, whatever the groups around do: a turn to
    // 30 must read back as 30, not as 30 on top of the group's own angle.
    const steps: readonly (readonly [(at: DrawingPlace) => WordCommand, readonly number[]])[] = [
      [at => moveDrawing(at, { dx: 70, dy: -33, x: 0, y: 0 }), [x + 70, y - 33, width, height, rotation]],
      [at => turnDrawing(at, { rotation: 30 }), [x, y, width, height, 30]],
    ];
    for (const [command, wanted] of steps) {
      const after = seen(body, id, command);
      // Only member 1 gets new values, so a neighbour that drifts while the group refits itself
      // fails the test too.
      const expected = before.with(1, wanted as (typeof before)[number]);
      assert.ok(
        after.every((each, at) => isNear(each, expected[at]!)),
        JSON.stringify({ body, after, expected }),
      );
    }
    // Only width and height are compared; where the centre goes when a member is resized is left
    // open here.
    assert.ok(
      isNear(seen(body, id, at => resizeDrawing(at, { width: 33, height: 44 }))[1]!.slice(2, 4), [33, 44]),
    );
  }
  // A line has no turn there, but two ends.
  const long = older('', '100,50', `${rect(0, 0)}<v:line from="50,20" to="90,20"/>`);
  // The line runs from 150 to 190 at height 110 on the page. Turned about its middle at 170,110 it
  // becomes 0 wide and 40 high, with its rotation still 0.
  const upright = seen(long, 'vml:0.0', at => turnDrawing(at, { rotation: 90 }))[1]!;
  assert.ok(isNear(upright, [170, 110, 0, 40, 0]), JSON.stringify(upright));
});

test('floating drawings are grouped where they stand, and come apart there', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/><w:p/>')));
  session.run('Insert', insertShape({ preset: 'ellipse', width: 40, height: 20, x: 100, y: 10 }));
  session.run('Insert', insertShape({ width: 60, height: 30, x: 10, y: 50 }));
  session.run('Insert', insertShape({ preset: 'rect', width: 20, height: 20, x: 200, y: 90 }));
  // A drawing outside a group has no member frame, so its own box at offset 0 stands in, and both
  // states give page positions that can be compared. Text boxes are listed apart from images and
  // have to be added.
  const shown = () => {
    const { images, textBoxes } = parseDocx(session.document.package.toBytesView());
    return [...images, ...textBoxes].map(model => {
      const { x, y, width, height, memberFrame: own = { x: 0, y: 0, width, height } } = model;
      return {
        id: model.source.objectId!,
        frame: [x + own.x, y + own.y, own.width, own.height].map(Math.round),
      };
    });
  };
  // Sorted, because grouping may change the order in which the drawings are found.
  const frames = () =>
    shown()
      .map(({ frame }) => frame.join(' '))
      .sort();
  const placed = () =>
    shown().map(({ id, frame: [x, y] }) => ({ place: drawingPlace(session.document, 0, id)!, x: x!, y: y! }));
  const before = frames();
  assert.equal(before.length, 3);
  session.run('Group', groupDrawings(placed()));
  // Members report the id of the drawing that holds them, so one id is left while three frames
  // remain.
  assert.equal(new Set(shown().map(({ id }) => id)).size, 1);
  assert.deepEqual(frames(), before);
  const [{ place }] = placed() as [PlacedDrawing];
  // The corner of the whole group: its left edge comes from the text box at x 10, its top from the
  // ellipse at y 10.
  session.run('Ungroup', ungroupDrawing({ place, x: 10, y: 10 }));
  assert.equal(new Set(shown().map(({ id }) => id)).size, 3);
  assert.deepEqual(frames(), before);
});

test('in a group and after it, each keeps its proportions or not as before', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  for (const x of [10, 100])
    session.run('Insert', insertShape({ preset: 'rect', width: 40, height: 20, x, y: 10 }));
  const drawings = () =>
    parseDocx(session.document.package.toBytesView()).images.map(({ source, x, y }) => ({
      place: drawingPlace(session.document, 0, source.objectId!)!,
      x,
      y,
    }));
  const locked = (places: readonly DrawingPlace[]) =>
    places.map(place => objectFormat(session.document, place)?.aspectRatioLocked === true);
  const [, second] = drawings();
  session.run('Lock', formatObjects([second!.place], { aspectRatioLocked: true }));
  session.run('Group', groupDrawings(drawings()));
  const [group] = drawings();
  // The same place with a member number added addresses each shape inside the group, and the lock
  // has to sit on the second alone.
  assert.deepEqual(locked([0, 1].map(member => ({ ...group!.place, member }))), [false, true]);
  session.run('Ungroup', ungroupDrawing(group!));
  assert.deepEqual(locked(drawings().map(({ place }) => place)), [false, true]);
});

test('a picture that moves text is grouped with its labels where it stands', () => {
  // Gives each drawing its own id and layer, as both would otherwise carry the same ones.
  const named = (id: number, object: string) =>
    object.replace('id="1"', `id="${id}"`).replace('relativeHeight="1"', `relativeHeight="${id}"`);
  for (const wrap of ['wrapSquare', 'wrapTopAndBottom']) {
    const picture = named(1, floating(500, 150, wrap, { y: 5 }));
    const label = named(2, floating(60, 20, 'wrapNone', { x: 50, y: -60 }));
    const body = `<w:p>${picture}${run('Picture')}</w:p><w:p>${label}${run('Label')}</w:p><w:sectPr/>`;
    const session = new WordEditorSession(parseDocx(wordFile(body)));
    const pages = new WordPages(session.document.model, simpleMeasurer);
    // Laid out anew on each call, since a drawing that moves text is placed by the layout and the
    // parsed offsets alone do not tell where it ends up.
    const drawn = () => {
      pages.layOut();
      return pages
        .page(0)
        .items.flatMap(item =>
          item.kind === 'paint' && item.drawing ? [{ ...item, of: item.drawing }] : [],
        );
    };
    const frames = () => drawn().map(({ x, y }) => [x, y].map(Math.round));
    const before = frames();
    // The index serves as paragraph number too, which holds because the picture is in the first
    // paragraph and its label in the second.
    const placed = drawn().map(({ x, y, of }, at) => ({
      place: drawingPlace(session.document, at, of.source.objectId!)!,
      x,
      y,
    }));
    session.run('Group', groupDrawings(placed));
    pages.update(session.document.model);
    assert.deepEqual(frames(), before, wrap);
  }
});

test('a group is as large as its turned members are seen', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  const shapes = () => parseDocx(session.document.package.toBytesView()).images;
  const placed = () =>
    shapes().map(({ source, x, y }) => ({
      place: drawingPlace(session.document, 0, source.objectId!)!,
      x,
      y,
    }));
  session.run('Insert', insertShape({ preset: 'rect', width: 100, height: 40, x: 10, y: 50 }));
  session.run('Turn', turnDrawing(placed()[0]!.place, { rotation: 60 }));
  session.run('Insert', insertShape({ preset: 'rect', width: 60, height: 30, x: 200, y: 60 }));
  session.run('Group', groupDrawings(placed()));
  const [{ width, height }] = shapes() as [ReturnType<typeof shapes>[number]];
  // Turned by 60 degrees about 60,70, the first shape covers about 17.7 to 102.3 across and 16.7
  // to 123.3 down. With the second ending at 260, that makes 242.3 by 106.6; the unturned frames
  // would give 250 by 40.
  assert.deepEqual([width, height].map(Math.round), [242, 107]);
});

test('who rejects all changes keeps the shapes that were grouped with a new one', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/><w:p/>')));
  session.run('Insert', insertShape({ preset: 'rect', width: 60, height: 30, x: 10, y: 50 }));
  const track = { author: 'Ann', date: '2026-01-01T00:00:00Z' };
  session.run('Insert', insertShape({ preset: 'ellipse', width: 40, height: 20, x: 100, y: 10 }), { track });
  const shapes = () => parseDocx(session.document.package.toBytesView()).images;
  const placed = shapes().map(({ source, x, y }) => ({
    place: drawingPlace(session.document, 0, source.objectId!)!,
    x,
    y,
  }));
  session.run('Group', groupDrawings(placed), { track });
  session.run('Reject', resolveAll('reject'));
  // Both are kept, even the ellipse whose own insertion was tracked.
  assert.equal(shapes().length, 2);
});

test('a glow on members makes room around the group', () => {
  const around = group.replace('<wp:wrapNone/>', '<wp:effectExtent l="0" t="0" r="0" b="0"/><wp:wrapNone/>');
  const glow = { glow: { color: '#ff0000', radiusPt: 6, opacity: 0.5 } };
  const { xml } = edited(around, 'word/document.xml#drawing:7', 1, at => formatObjects([at], glow));
  const [, ...sides] = /effectExtent l="(\d+)" t="(\d+)" r="(\d+)" b="(\d+)"/.exec(xml)!;
  // The glow is around the right one of both.
  assert.deepEqual(sides.map(Number), [0, emu(6), emu(6), emu(6)]);
  // Starts from the saved paragraph, glow included. Moved 60 to the left, the glowing shape lies
  // exactly over the other one, so its glow passes the group's left edge as well.
  const moved = edited(
    xml.slice(xml.indexOf('<w:p '), xml.indexOf('</w:body>')),
    'word/document.xml#drawing:7',
    1,
    at => moveDrawing(at, { dx: -60, dy: 0, x: 0, y: 0 }),
  );
  // It is the left one now, as far out as the other.
  const [, ...now] = /effectExtent l="(\d+)" t="(\d+)" r="(\d+)" b="(\d+)"/.exec(moved.xml)!;
  assert.deepEqual(now.map(Number), [emu(6), emu(6), emu(6), emu(6)]);
});

test('a member on its side needs no room beyond the group that it fills', () => {
  // In group units its stored frame runs from -50 to 150 down, beyond the group's 100. Turned by
  // 90 degrees it is seen from 0 to 200 across and 30 to 70 down, which fits.
  const onItsSide = shape(80, -50, 40, 200).replace('<a:xfrm>', '<a:xfrm rot="5400000">');
  const around = group
    .replace('<wp:wrapNone/>', '<wp:effectExtent l="0" t="0" r="0" b="0"/><wp:wrapTopAndBottom/>')
    .replace(shape(120, 0, 80, 100), onItsSide);
  const { xml } = edited(around, 'word/document.xml#drawing:7', 0, at => formatObjects([at], red));
  assert.match(xml, /<wp:effectExtent l="0" t="0" r="0" b="0"\/>/);
});

test('what a group is called is its own, and its look that of its members, in both versions', () => {
  const change = { altText: 'Two', outline: { color: '#0000ff', widthPt: 2 } };
  const { xml } = edited(group, 'word/document.xml#drawing:7', undefined, at => formatObjects([at], change));
  // 2 points are 25400 EMU, once for each member.
  assert.equal(xml.match(/<a:ln w="25400">/g)?.length, 2);
  assert.equal(xml.match(/strokecolor="#0000ff"/g)?.length, 2);
  assert.match(xml, /<wp:docPr [^>]*descr="Two"/);
  assert.match(xml, /<v:group [^>]*alt="Two"/);
  assert.doesNotMatch(xml, /<v:rect [^>]*alt=/);
});

test('the members of an aligned group stay where they were shown, each in a layer of its own', () => {
  // Without the global flag only the horizontal offset becomes an alignment; the vertical one
  // stays.
  const aligned = group.replace(/<wp:posOffset>.*?<\/wp:posOffset>/, '<wp:align>center</wp:align>');
  const inFront = group.replace('relativeHeight="5"', 'relativeHeight="6"').replace('id="7"', 'id="8"');
  const session = new WordEditorSession(parseDocx(wordFile(aligned + inFront)));
  const place = drawingPlace(session.document, 0, 'word/document.xml#drawing:7')!;
  // An alignment gives no offset to start from, so the caller passes the corner at which the group
  // is shown.
  session.run('Ungroup', ungroupDrawing({ place, x: 90, y: 20 }));
  const xml = new TextDecoder().decode(session.document.package.bytes('word/document.xml'));
  assert.doesNotMatch(xml, /<wp:align>/);
  const layers = [...xml.matchAll(/relativeHeight="(\d+)"/g)].map(([, layer]) => Number(layer));
  // The two members take layers 5 and 6, so the group in front has to rise from 6 to 7 to stay
  // above both.
  assert.deepEqual(layers, [5, 6, 7]);
  // An extent has only `cx` and `cy`. The word boundary keeps those two from matching.
  assert.doesNotMatch(xml, /<wp:extent [^>]*\b[xy]=/);
});
