/*
 * Builds diagrams in an in-memory Word package, changes them as an editor would, and checks the
 * data and drawing parts that come out. `opened` makes a fresh set of staged parts per call, so no
 * test sees another one's edits; its helpers read those parts anew each time, and what they return
 * after an edit is the new state. Several tests run over the whole gallery of layouts and pass the
 * layout's label as the assertion message, so that a failure says which one broke. The last few
 * skip this round trip in part or whole and call `refitDrawing`, `resizeText` or `seededIds`
 * directly.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened as openedNode } from '#core/lossless/edit.ts';
import { first, textContent, walk } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { nextFontSize } from '#drawing/text/font-steps.ts';
import { textOfBody } from '#shapes/text/type-text.ts';
import type { DiagramItem } from '#smartart/data/outline.ts';
import { diagramLayouts } from '#smartart/gallery/layouts.ts';
import { diagramFacts } from '#smartart/model/diagram-facts.ts';
import { itemBoxes } from '#smartart/model/item-boxes.ts';
import { seededIds } from '#smartart/model/model-ids.ts';
import { themeXml, wordFile } from '#test-support/office-file.ts';
import { changeDiagram } from './change-diagram.ts';
import type { DiagramEdit } from './diagram-edit.ts';
import { newDiagram } from './new-diagram.ts';
import { ownDiagram } from './own-parts.ts';
import { refitDrawing, resizeText } from './refit-drawing.ts';
import { diagramIn, diagramParts } from './stored-diagram.ts';

const owner = 'word/document.xml';
/**
 * The frame is in EMU, the unit of the drawing's `off` and `ext`, so tests compare the two without
 * converting. Six million wide also gives round numbers further down, such as 1,500,000 for each
 * of a pyramid's four levels.
 */
const surroundings = { frame: { width: 6_000_000, height: 4_000_000 }, language: 'de-DE' };

/** Two blanks before a line put it one level below. */
const itemsOf = (outline: string): DiagramItem[] =>
  outline.split('\n').map(line => ({ level: /^ */.exec(line)![0].length / 2, text: line.trim() }));

/**
 * The editable tree is written out and parsed again by the read-only parser, because
 * `diagramFacts` works on that other kind of node. This also means that the items are judged from
 * the XML as it would be saved.
 */
const itemsIn = (parts: StagedParts, data: string) =>
  diagramFacts(parseXmlText(serialize(parts.read(data))))!.items;

/**
 * Makes a diagram of the outline in an otherwise empty document and returns helpers that are
 * closed over its parts and frame. `layout` is only the last piece of a layout's id; the common
 * prefix is put before it here.
 */
function opened(outline: string, layout = 'blocks') {
  const parts = new StagedParts(new OfficePackage(wordFile('<w:p/>')));
  const frame = newDiagram(
    parts,
    owner,
    { layoutId: `urn:kestro:diagrams:${layout}`, items: itemsOf(outline) },
    surroundings,
  );
  // A function, not a value: the parts that belong to the frame are looked up at every use, so the
  // helpers still find them after an edit or after `ownDiagram`.
  const diagram = () => diagramIn(parts, owner, frame)!;
  const root = (part: string | undefined) => first(parts.read(part!))!;
  const items = () => itemsIn(parts, diagram().data);
  return {
    parts,
    frame,
    data: () => serialize(root(diagram().data)),
    outline: () =>
      items()
        .map(({ level, text }) => '  '.repeat(level) + text)
        .join('\n'),
    // Hands on what `changeDiagram` returns; for an added item that is its id, which some tests
    // use to delete it or to give it text.
    edit: (edit: DiagramEdit) => changeDiagram(diagram(), edit, surroundings),
    // Takes the first item with this text, so with duplicates the earlier one is meant, and a text
    // that isn't there throws. Look the id up before an edit that renames the item.
    item: (text: string) => items().find(each => each.text === text)!.id,
    /** Text and place of each shape, how it is turned, and how large its letters are. */
    drawn: () =>
      walk(root(diagram().drawing), 'sp').map(shape => {
        // The first `off` and `ext` are meant to be those of the shape itself: a shape's `xfrm` is
        // written before the `txXfrm` of its text, which has the same two children.
        const [off, ext] = ['off', 'ext'].map(name => walk(shape, name)[0]);
        const [xfrm] = walk(shape, 'xfrm');
        const numbers = [
          attribute(off, 'x'),
          attribute(off, 'y'),
          attribute(ext, 'cx'),
          attribute(ext, 'cy'),
          attribute(xfrm, 'rot') ?? 0,
          attribute(walk(shape, 'rPr')[0], 'sz') ?? 0,
        ];
        // Connectors have no text body and give an empty text. A missing `rot` or `sz` counts as
        // 0, so rows always have seven entries and can be compared as a whole. Turns are in
        // 60,000ths of a degree and letter sizes in hundredths of a point.
        return [textOfBody(first(shape, 'txBody')), ...numbers.map(Number)] as const;
      }),
    shapes: () => walk(root(diagram().drawing), 'sp'),
    /** Its data and drawing, to be read. */
    places: () =>
      [diagram().data, diagram().drawing!].map(part => parseXmlText(serialize(parts.read(part)))) as [
        XmlNode,
        XmlNode,
      ],
    /** The shapes whose ids lead nowhere. */
    strays: () => {
      // Each shape names a point of the data part by `modelId`. An edit that renews the points but
      // leaves old shapes behind would show up here.
      const known = new Set(walk(root(diagram().data), 'pt').map(point => attribute(point, 'modelId')));
      return walk(root(diagram().drawing), 'sp').filter(shape => !known.has(attribute(shape, 'modelId')));
    },
  };
}

// The ampersand in the outline makes sure that text is escaped and read back correctly on its way
// through the XML.
test('each layout shows all items within the frame, and names the places that show them', () => {
  const outline = 'Head & tail\n  One\n  Two\nLast';
  for (const { id, label } of diagramLayouts) {
    const { drawn, strays, places, outline: read } = opened(outline, id.split(':').at(-1));
    assert.equal(read(), outline, label);
    // Some layouts put an item and those below it into one shape, whose text then has several
    // lines. Splitting the lines and sorting them makes the check independent of how items are
    // grouped and in which order shapes are drawn.
    const said = drawn()
      .flatMap(([text]) => text.split('\n'))
      .filter(Boolean);
    assert.deepEqual(said.toSorted(), ['Head & tail', 'Last', 'One', 'Two'], label);
    const { width, height } = surroundings.frame;
    // Place and size are rounded to whole EMU separately, so their sum may be off by one at the
    // right or lower edge.
    for (const [text, x, y, w, h] of drawn())
      assert(x! >= -1 && y! >= -1 && x! + w! <= width + 1 && y! + h! <= height + 1, `${label}: ${text}`);
    assert.deepEqual(strays(), [], label);
    // These boxes are in parts of the frame, not in EMU, so 1 is the right edge and 0.001 is left
    // for rounding.
    const boxes = itemBoxes(...places(), surroundings.frame);
    assert(boxes.length > 0 && boxes.every(({ box }) => box.x + box.width < 1.001), label);
  }
});

test('a diagram that grew item by item looks like one that was made with all of them', () => {
  for (const { id, label } of diagramLayouts) {
    const layout = id.split(':').at(-1);
    const [grown, made] = [
      opened('One\nTwo\nThree', layout),
      opened('One\nTwo\nThree\n  Inner\nFour', layout),
    ];
    // Without an item, `after` adds at the end of the top level. Both edits together lead to the
    // same outline as `made`: Four after Three, then Inner below Three.
    grown.edit({ do: 'add', place: 'after', text: 'Four' });
    grown.edit({ do: 'add', item: grown.item('Three'), place: 'below', text: 'Inner' });
    // Compares text, place, turn and letter size exactly, but not the order of the shapes, which
    // is why the rows are sorted.
    const shown = ({ drawn }: typeof made) =>
      drawn()
        .map(each => each.join(' '))
        .sort();
    assert.deepEqual(shown(grown), shown(made), label);
  }
});

test('from right to left, each layout is its own mirrored picture', () => {
  for (const { id, label } of diagramLayouts) {
    const { drawn, edit } = opened('One\n  Inner\n  Other\nTwo\nThree', id.split(':').at(-1));
    // With `isMirrored`, a box's left edge becomes its distance from the right edge of the frame:
    // x = 0 and a width of 1,500,000 give 4,500,000. Numbers are then rounded to steps of 10,000
    // EMU, here 450, so that tiny differences in rounding don't count; the text passes through as
    // it is.
    const places = (isMirrored: boolean) =>
      drawn()
        .map(([text, x, y, w, h]) =>
          [text, isMirrored ? surroundings.frame.width - x! - w! : x!, y!, w!, h!]
            .map(each => (typeof each === 'number' ? Math.round(each / 10_000) : each))
            .join(' '),
        )
        .sort();
    // Has to be taken before the edit, since `places` reads the current drawing.
    const before = places(true);
    edit({ do: 'direction', fromRight: true });
    assert.deepEqual(places(false), before, label);
  }
});

test('in each layout one item can have a fill of its own, and a larger shape', () => {
  for (const { id, label } of diagramLayouts) {
    const diagram = opened('One\nTwo\nThree', id.split(':').at(-1));
    const item = diagram.item('Two');
    diagram.edit({ do: 'look', item, look: { fill: { type: 'solid', color: '#00AA00' } } });
    // Looks for the color within `spPr` only, which holds what is set on the shape itself and not
    // what comes from its style. It runs again after scaling, as the drawing may have been
    // rewritten by then.
    const filled = () =>
      diagram.shapes().filter(shape => serialize(first(shape, 'spPr')!).includes('00AA00'));
    assert.equal(filled().length, 1, label);
    const width = () => Number(attribute(walk(filled()[0]!, 'ext')[0], 'cx'));
    const before = width();
    diagram.edit({ do: 'scale', item, by: 1.5 });
    // The steps of a pyramid have no widths of their own.
    const isFree = !id.endsWith('pyramid');
    // The item is scaled by 1.5, but only more than 1.1 is asked for, because the check has to
    // hold in layouts that share out the width differently. For the pyramid the comparison must
    // come out false.
    assert.equal(width() > before * 1.1, isFree, label);
  }
  // An item within another one's shape means that shape.
  const { edit, item, shapes } = opened('One\n  below\nTwo', 'process');
  edit({ do: 'look', item: item('below'), look: { fill: { type: 'solid', color: '#00AA00' } } });
  const filled = shapes().filter(shape => serialize(first(shape, 'spPr')!).includes('00AA00'));
  assert.deepEqual(
    filled.map(shape => textOfBody(first(shape, 'txBody'))),
    ['One\nbelow'],
  );
});

test('letters of one shape, or of all, look as somebody has chosen', () => {
  for (const { id, label } of diagramLayouts) {
    const { edit, shapes } = opened('One\n  below\nTwo', id.split(':').at(-1));
    // Keyed by the text of a run, so each text may occur only once in the outline. The values are
    // the bold attribute, undefined where nobody set it, and the size in points.
    const looks = () =>
      new Map(
        shapes().flatMap(shape =>
          walk(shape, 'r').map(run => {
            const look = first(run, 'rPr');
            return [textContent(run), [attribute(look, 'b'), Number(attribute(look, 'sz')) / 100]];
          }),
        ),
      );
    // This id is used for two edits in a row, so it must still name the same shape after the
    // first. The second edit must also leave the bold letters of the first as they are.
    const shape = attribute(
      shapes().find(each => textOfBody(first(each, 'txBody')) === 'Two'),
      'modelId',
    );
    edit({ do: 'letters', shape, look: { bold: true } });
    edit({ do: 'letters', shape, look: { fontSize: 10.5 } });
    assert.deepEqual(looks().get('Two'), ['1', 10.5], label);
    const before = ['One', 'below'].map(text => looks().get(text)![1] as number);
    // Without a shape, all letters go one step up the list of font sizes, each from its own size:
    // Two goes from 10.5 to 11 and stays bold, while the others get no bold attribute.
    edit({ do: 'letters', grows: 1 });
    const after = before.map(size => [undefined, nextFontSize(size, 1)]);
    assert.deepEqual(
      [...['One', 'below', 'Two'].map(text => looks().get(text))],
      [...after, ['1', 11]],
      label,
    );
  }
});

test('a shape that is pulled elsewhere takes the end of its line along', () => {
  const { edit, drawn, shapes } = opened('Boss\n  One\n  Two', 'chart');
  const boxes = (wanted: string) =>
    drawn().flatMap(([text, x, y, width, height]) => (text === wanted ? [{ x, y, width, height }] : []));
  // The lines are the shapes without text. The one to Two ends at the middle of its box and
  // reaches furthest right, so its right edge tells where the line's end is.
  const rightmostLine = () => Math.max(...boxes('').map(({ x, width }) => x + width));
  const from = boxes('Two')[0]!;
  // `shapes` and `drawn` walk the same elements in the same order, so an index in one fits the
  // other.
  const shape = attribute(shapes()[drawn().findIndex(([text]) => text === 'Two')], 'modelId')!;
  const to = { ...from, x: from.x - from.width / 5, y: from.y - from.height / 5 };
  const isNear = (one: number, other: number) => assert.ok(Math.abs(one - other) < 100, `${one}, ${other}`);
  isNear(rightmostLine(), from.x + from.width / 2);
  edit({ do: 'place', shape, from, to });
  const after = boxes('Two')[0]!;
  isNear(after.x, to.x);
  isNear(after.y, to.y);
  isNear(rightmostLine(), to.x + to.width / 2);
  // Over the diagram's edge neither of them goes.
  edit({ do: 'place', shape, from: to, to: { ...to, x: to.x + to.width } });
  // From a fifth of a width left of its first place, the box was pulled a whole width to the
  // right, which would be four fifths beyond that place. It stops at `from.x`, where it touches
  // the edge, and the line's end stops with it.
  isNear(boxes('Two')[0]!.x, from.x);
  isNear(rightmostLine(), from.x + from.width / 2);
});

test('everybody in a chart can tell who reports to whom, also beside large boxes', () => {
  const outline = 'Boss\n  Ann\n    a1\n    a2\n  Bob\n    b1\n    b2\n  Cem\n    c1\n    c2';
  for (const branch of ['r', 'l', 'std', 'hang'] as const) {
    const { edit, item, drawn, shapes } = opened(outline, 'chart');
    for (const name of ['Ann', 'Bob', 'Cem']) edit({ do: 'branch', item: item(name), branch });
    // Finds boxes by their text, which is why all names in the outline differ.
    const box = (text: string) => {
      const [, x, y, width, height] = drawn().find(each => each[0] === text)!;
      return { left: x, right: x + width, middle: x + width / 2, top: y, bottom: y + height };
    };
    // The line below a manager keeps away from the neighbors' boxes.
    const free = branch === 'r' ? box('Bob').middle - box('a1').right : box('b1').left - box('Ann').middle;
    assert.ok(free > (box('Ann').right - box('Ann').left) / 10, branch);
    // Pulled at its lower right corner.
    const [, x, y, width, height] = drawn().find(([text]) => text === 'Bob')!;
    const shape = attribute(shapes()[drawn().findIndex(([text]) => text === 'Bob')], 'modelId')!;
    const from = { x, y, width, height };
    // The upper left corner stays while width and height double, so Bob now needs room that the
    // layout didn't plan for. The item added next forces a new layout that has to respect the
    // larger box.
    edit({ do: 'place', shape, from, to: { ...from, width: width * 2, height: height * 2 } });
    edit({ do: 'add', item: item('Ann'), place: 'below', text: 'a3' });
    const boxes = drawn().flatMap(([text]) => (text ? [box(text)] : []));
    for (const [at, one] of boxes.entries())
      for (const other of boxes.slice(at + 1)) {
        // Two boxes are apart if they are so in one direction; touching edges are allowed.
        // Starting the inner loop at `at + 1` looks at each pair once and no box against itself.
        const isBeside = one.right <= other.left || other.right <= one.left;
        assert.ok(isBeside || one.bottom <= other.top || other.bottom <= one.top, branch);
      }
  }
});

test('the levels of a pyramid go on into each other at any height', () => {
  const { parts, frame, shapes } = opened('a\nb\nc\nd', 'pyramid');
  const diagram = diagramIn(parts, owner, frame)!;
  const guides = () => shapes().map(shape => walk(shape, 'gd')[0]!);
  // A value that the layout would not give stands for a change by hand, and must survive the new
  // height.
  setAttribute(guides()[3]!, 'fmla', 'val 12345');
  const { width, height } = surroundings.frame;
  refitDrawing(first(parts.write(diagram.drawing!))!, diagramParts(diagram), surroundings.frame, {
    width,
    height: height * 3,
  });
  // Turns a guide back into the length that the side leans by: the shorter side times the guide,
  // in 100,000ths. The step is 6,000,000 / 4 = 1,500,000 EMU and half of it 750,000, in thousands
  // 750. With a shorter side of 1,500,000 the guide is 50,000. This length must be the same for
  // all levels, or their sides would not meet in one line. `slice(4)` cuts off `val `.
  const slopes = shapes().map((shape, at) => {
    const [w, h] = ['cx', 'cy'].map(side => Number(attribute(walk(shape, 'ext')[0], side)));
    const value = Number(attribute(guides()[at], 'fmla')!.slice(4));
    return at === 3 ? value : Math.round((Math.min(w!, h!) * value) / 100_000 / 1000);
  });
  // What somebody pulled elsewhere stays there.
  assert.deepEqual(slopes, [750, 750, 750, 12_345]);
});

test('items are added, moved and deleted one by one', () => {
  const start = 'a\n  b\n  c\n  d\ne';
  const cases: readonly [edit: (item: (text: string) => string) => DiagramEdit, after: string][] = [
    [at => ({ do: 'add', item: at('a'), place: 'after', text: 'n' }), 'a\n  b\n  c\n  d\nn\ne'],
    [at => ({ do: 'add', item: at('a'), place: 'before', text: 'n' }), 'n\na\n  b\n  c\n  d\ne'],
    [at => ({ do: 'add', item: at('a'), place: 'above', text: 'n' }), 'n\n  a\n    b\n    c\n    d\ne'],
    [at => ({ do: 'add', item: at('e'), place: 'below', text: 'n' }), 'a\n  b\n  c\n  d\ne\n  n'],
    [at => ({ do: 'add', item: at('a'), place: 'assistant', text: 'n' }), 'a\n  n\n  b\n  c\n  d\ne'],
    [() => ({ do: 'add', place: 'after', text: 'n' }), 'a\n  b\n  c\n  d\ne\nn'],
    [at => ({ do: 'delete', item: at('a') }), 'b\n  c\n  d\ne'],
    [at => ({ do: 'up', item: at('c') }), 'a\n  c\n  b\n  d\ne'],
    [at => ({ do: 'down', item: at('a') }), 'e\na\n  b\n  c\n  d'],
    [at => ({ do: 'demote', item: at('e') }), 'a\n  b\n  c\n  d\n  e'],
    [at => ({ do: 'promote', item: at('b') }), 'a\nb\n  c\n  d\ne'],
    [at => ({ do: 'text', item: at('b'), text: 'x\ny' }), 'a\n  x\ny\n  c\n  d\ne'],
    [() => ({ do: 'items', items: itemsOf('a\n  c\nd\n  e') }), 'a\n  c\nd\n  e'],
  ];
  // A new diagram for each case, so that the expected outlines all start from the same one.
  // Deleting or promoting an item has effects on its relatives: without a, its first child b takes
  // its place and gets c and d below it, and a promoted b takes along the siblings that followed
  // it. A line break within a text makes no new item, so y stands without blanks.
  for (const [edit, after] of cases) {
    const diagram = opened(start);
    diagram.edit(edit(diagram.item));
    assert.equal(diagram.outline(), after);
    assert.deepEqual(diagram.strays(), []);
  }
  const refused: readonly [DiagramEdit['do'], string, RegExp][] = [
    ['up', 'b', /the item cannot move up/],
    ['down', 'e', /the item cannot move down/],
    ['demote', 'b', /first item of a level cannot be demoted/],
    ['promote', 'a', /top-level item cannot be promoted/],
  ];
  for (const [what, text, message] of refused) {
    const { edit, item } = opened(start);
    assert.throws(() => edit({ do: what, item: item(text) } as DiagramEdit), message);
  }
});

test('an edit changes only what it means', () => {
  const { edit, item, drawn, data, parts, frame } = opened('Topic\nTopic\nLast');
  // The data is kept as text, so that the comparisons below notice any change in the XML, not only
  // in the items.
  const [before, stored] = [drawn(), data()];
  const made = edit({ do: 'add', item: item('Last'), place: 'after', text: 'New' })!;
  // The fourth item takes room from the first three; otherwise the return to the old drawing after
  // deleting it would prove little.
  assert.notDeepEqual(drawn().slice(0, 3), before);
  edit({ do: 'delete', item: made });
  assert.deepEqual(drawn(), before);
  assert.equal(data(), stored);
  edit({ do: 'items', items: itemsOf('Topic\nTopic\nLast') });
  assert.equal(data(), stored);
  // Of two boxes that read the same, one is meant.
  edit({ do: 'text', item: item('Topic'), text: 'Topics' });
  assert.deepEqual(
    drawn().map(([text]) => text),
    ['Topics', 'Topic', 'Last'],
  );
  // So is one of two frames that show the same diagram.
  const copy = serialize(frame);
  // The frame itself goes into the document and its clone behind it, both pointing to the same
  // parts. The clone must be made before `ownDiagram`, which changes the frame's own references,
  // and it is found again as the last child.
  const story = first(parts.write(owner))!;
  story.children.push(frame, cloneTree(frame));
  ownDiagram(parts, owner, frame);
  assert.notEqual(serialize(frame), copy);
  changeDiagram(
    diagramIn(parts, owner, frame)!,
    { do: 'text', item: item('Last'), text: 'Own' },
    surroundings,
  );
  const other = diagramIn(parts, owner, story.children.at(-1) as typeof frame)!;
  assert.deepEqual(
    itemsIn(parts, other.data).map(({ text }) => text),
    ['Topics', 'Topic', 'Last'],
  );
});

test('another layout keeps the items with their fills, and other looks reach every shape', () => {
  // Three items become five shapes in the new layout, so two are drawn besides those of the items.
  const { edit, drawn, data, outline } = opened('a\nb\nc');
  edit({ do: 'layout', id: 'urn:kestro:diagrams:process' });
  assert.equal(drawn().length, 5);
  assert.match(data(), /loTypeId="urn:kestro:diagrams:process" loCatId="process"/);
  const leftOf = (text: string) => drawn().find(each => each[0] === text)![1]!;
  assert(leftOf('a') < leftOf('c'));
  edit({ do: 'direction', fromRight: true });
  assert(leftOf('a') > leftOf('c'));
  edit({ do: 'style', id: 'urn:kestro:diagrams:style:raised' });
  edit({ do: 'colors', id: 'urn:kestro:diagrams:colors:colorful' });
  assert.equal(outline(), 'a\nb\nc');
});

test('an item keeps the style and size that somebody gave it, and colors go over into each other', () => {
  const { edit, parts, item, shapes, frame } = opened('Top\n  a\n  b\n  c\n  d', 'chart');
  const type = 'application/vnd.openxmlformats-officedocument.theme+xml';
  parts.relate(owner, 'theme', parts.add('word/theme/theme1.xml', themeXml, type));
  const { data, colors } = diagramIn(parts, owner, frame)!;
  const root = first(parts.write(data))!;
  const b = item('b');
  // Finds the point that shows the item, not the item itself: it refers to the item by
  // `presAssocID`, and the style label leaves out points that have none.
  const place = walk(root, 'prSet').find(
    each => attribute(each, 'presAssocID') === b && attribute(each, 'presStyleLbl'),
  )!;
  // A scale of 50,000 stands for half, as 100,000 is the full size. It is written straight into
  // the data, so the drawing follows only with the next edit.
  setAttribute(place, 'custScaleY', '50000');
  // Some layouts call their places otherwise for each number of items.
  setAttribute(place, 'presName', 'second of three');
  const own = first(walk(root, 'pt').find(each => attribute(each, 'modelId') === b)!, 'prSet')!;
  const style =
    '<dgm:style><a:lnRef idx="2"/><a:fillRef idx="1"><a:schemeClr val="accent3"/></a:fillRef></dgm:style>';
  openedNode(own).children = [parseElement(style)];
  // Without `meth` the standard's default, `span`, applies, by which colors run from the first of
  // the list to the last over all items.
  for (const list of walk(parts.write(colors!), 'fillClrLst')) {
    removeAttribute(list, 'meth');
    list.children = ['accent1', 'accent2'].map(val => create('a:schemeClr', { val }));
  }
  edit({ do: 'style', id: 'urn:kestro:diagrams:style:strong' });
  edit({ do: 'delete', item: item('a') });
  // Once a is gone, c is the middle one of three, so its color is the first accent with one shift
  // of hue towards the second. The style set on b wins over the list and has no shift.
  const fills = shapes().flatMap(shape => {
    const text = textOfBody(first(shape, 'txBody'));
    const fill = walk(shape, 'fillRef')[0]!;
    const color = attribute(walk(fill, 'schemeClr')[0], 'val');
    return text ? [[text, color, walk(fill, 'hueOff').length]] : [];
  });
  assert.deepEqual(
    fills.find(([text]) => text === 'b'),
    ['b', 'accent3', 0],
  );
  assert.deepEqual(
    fills.find(([text]) => text === 'c'),
    ['c', 'accent1', 1],
  );
  const heights = ['c', 'b'].map(text => {
    const shape = shapes().find(each => textOfBody(first(each, 'txBody')) === text)!;
    return Number(attribute(walk(shape, 'ext')[0], 'cy'));
  });
  // c has its full height and serves as the measure; b must still be half as high after a new
  // style and a deleted sibling.
  assert.ok(Math.abs(heights[1]! / heights[0]! - 0.5) < 0.01);
});

test('the text of a new item looks as that beside it, and the others stay where they are', () => {
  const { edit, item, parts, frame, shapes, data } = opened('Head\n  one', 'rows');
  const diagram = () => diagramIn(parts, owner, frame)!;
  for (const part of [diagram().data, diagram().drawing!])
    for (const run of walk(parts.write(part), 'r')) {
      const look = create('a:rPr', { lang: 'de-DE', sz: 1200, b: 1 });
      // `rPr` has to be the first child of a run, so the old one is dropped and the new one put in
      // front. Strings among the children are kept.
      run.children = [
        look,
        ...run.children.filter(each => typeof each === 'string' || each.name !== 'a:rPr'),
      ];
    }
  const body = () =>
    first(
      shapes().find(each => textOfBody(first(each, 'txBody')).includes('one')),
      'txBody',
    )!;
  // Set only in the drawing, not in the data, so it can survive the edits below only if they carry
  // over what the drawn shape already had.
  setAttribute(first(body(), 'bodyPr')!, 'lIns', '247650');
  // The item is added empty and gets its text in a second edit, so the look of its neighbor must
  // be kept while there is no text yet.
  const made = edit({ do: 'add', item: item('one'), place: 'after' })!;
  edit({ do: 'text', item: made, text: 'two' });
  assert.equal(textOfBody(body()), 'one\ntwo');
  assert.deepEqual(
    walk(body(), 'rPr').map(look => [attribute(look, 'sz'), attribute(look, 'b')]),
    [
      ['1200', '1'],
      ['1200', '1'],
    ],
  );
  assert.equal(attribute(first(body(), 'bodyPr'), 'lIns'), '247650');
  assert.match(data(), /sz="1200" b="1"\/?>(?:<\/a:rPr>)?<a:t>two/);
});

test('margins grow with the letters only where the layout says so', () => {
  const shape = (size: number, margin: number) =>
    `<sp><txBody><bodyPr lIns="${margin}"/><p><r><rPr sz="${size}"/></r></p></txBody></sp>`;
  // The letters grow from 20 to 30 points in each case. A layout margin that stays at 120 leaves
  // the stored one alone; one that goes from 120 to 180 takes it along. Where the layout has 0 on
  // both sides, the stored margin follows the letters: 120 × 3000 / 2000 = 180.
  const cases = [
    { from: 120, to: 120, gives: '120' },
    { from: 120, to: 180, gives: '180' },
    { from: 0, to: 0, gives: '180' },
  ];
  for (const { from, to, gives } of cases) {
    const stored = parseElement(shape(2000, 120));
    resizeText(stored, parseXmlText(shape(2000, from)), parseXmlText(shape(3000, to)));
    assert.equal(attribute(walk(stored, 'bodyPr')[0], 'lIns'), gives);
  }
});

test('new ids follow from their seed', () => {
  // The same seed must give the same ids in the same order, and each call another one. The ids are
  // written out, so any change to how they are made fails here.
  const next = seededIds('abc');
  assert.deepEqual(
    [next(), next()],
    ['{ABD9D080-3560-416B-BD85-EFFAFF3AE1BD}', '{F78FCAB1-4A01-4572-84F8-47263082D342}'],
  );
});
