/*
 * Runs operations on diagrams against small decks in memory and checks what comes out. Most tests
 * start with `opened`, which inserts a diagram with the frame id 7 and gives functions that read
 * the deck anew at each call, so a value kept in a constant shows the state before a later step.
 * The checks go two ways: through the parsed slide, for what a reader would see, and through the
 * XML of single parts, for what has to be stored or gone. In the parsed slide the frame comes
 * first and the shapes drawn in it follow.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { getPartXml, setPartXml } from '#pptx/stored/package/part-map.ts';
import { slideFile } from '#test-support/office-file.ts';

/**
 * Spread into the operations, which all work on the first slide.
 */
const at = { slideIndex: 0 } as const;
/**
 * In points, the unit that the parsed shapes are told in, so that widths can be compared directly.
 */
const box = { left: 30, top: 60, width: 600, height: 400 };
const slide = '/ppt/slides/slide1.xml';

/**
 * Opens a deck whose slide has no shapes and puts one diagram on it. A text that begins with a
 * space becomes an item at level 1, without the space: “ Below” gives level 1 and “Below”. Deeper
 * levels can't be written this way.
 */
function opened(layout: string, texts: readonly string[]) {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  const run = (...operations: DeckOperation[]) => runBatch(builder, operations);
  run({
    type: 'smartart.insert',
    ...at,
    frameId: '7',
    box,
    layoutId: `urn:kestro:diagrams:${layout}`,
    items: texts.map(text => ({ level: text.startsWith(' ') ? 1 : 0, text: text.trim() })),
  });
  // Functions, not values: a batch changes the parts, and a parsed slide doesn't follow.
  const shapes = () => parsePptx(builder.parts).slides[0]!.shapes;
  return { builder, run, shapes, xml: () => getPartXml(builder.parts, slide)! };
}

test('a diagram is edited as its frame shows it, and takes its parts along when it goes', () => {
  const { run, shapes, builder } = opened('blocks', ['One', 'Two']);
  const items = () => shapes()[0]!.diagram!.items!;
  // The item's id is read from the parsed diagram, as it is given when the diagram is made.
  run({ type: 'smartart.edit', ...at, shapeId: '7', edit: { do: 'delete', item: items()[0]!.id } });
  assert.deepEqual(
    items().map(({ text }) => text),
    ['Two'],
  );
  // One box has all the room.
  assert.equal(Math.round(shapes().at(-1)!.width), 600);
  run({ type: 'shape.delete', ...at, shapeId: '7' });
  // Looks at part names, so data, layout, style, colors and drawing are all covered if their path
  // has “diagram” in it.
  assert.ok([...builder.parts.keys()].every(part => !part.includes('diagram')));
});

test('a diagram becomes a group of shapes that show the same where it stood, and its effects play on that', () => {
  const { run, shapes, builder, xml } = opened('pyramid', ['One', 'Two', 'Three']);
  // What can be seen, without the frame or the group around it: those differ before and after by
  // nature. Places are rounded, since whole EMU make small differences in points.
  const seen = () =>
    shapes()
      .filter(({ shapeType }) => !['GROUP', 'DIAGRAM'].includes(shapeType))
      .map(({ textContent, left, top, width, height }) => [
        textContent,
        ...[left, top, width, height].map(Math.round),
      ]);
  const before = seen();
  // An effect on one part of the diagram, named by the model id of a point in its data.
  const effect = (part: string) =>
    `<p:par><p:cTn id="3" presetClass="entr"><p:childTnLst><p:set><p:cBhvr><p:cTn id="4"/><p:tgtEl><p:spTgt spid="7"><p:graphicEl><a:dgm id="${part}"/></p:graphicEl></p:spTgt></p:tgtEl></p:cBhvr></p:set></p:childTnLst></p:cTn></p:par>`;
  // The first presentation point in the data, so that one of the two effects has a part that
  // exists.
  const place = /<dgm:pt modelId="([^"]*)" type="pres"/.exec(
    getPartXml(builder.parts, '/ppt/diagrams/data1.xml')!,
  )![1]!;
  // One effect names a real part, the other one that isn't there, and the build list has an entry
  // for the frame.
  const timing = `<p:timing><p:tnLst><p:par><p:cTn id="1" nodeType="tmRoot"><p:childTnLst>${effect(place)}${effect('{GONE}')}</p:childTnLst></p:cTn></p:par></p:tnLst><p:bldLst><p:bldGraphic spid="7" grpId="0"/></p:bldLst></p:timing>`;
  setPartXml(builder.parts, slide, xml().replace('</p:sld>', `${timing}</p:sld>`));
  const { id, text } = shapes()[0]!.diagram!.items![0]!;
  // Puts in the text that is there already. Nothing looks different, but the edit drops the effect
  // whose part is gone, and one target is left.
  run({ type: 'smartart.edit', ...at, shapeId: '7', edit: { do: 'text', item: id, text } });
  assert.equal(xml().match(/<p:spTgt/g)!.length, 1);
  run({ type: 'smartart.convert', ...at, shapeId: '7', to: 'shapes' });
  assert.deepEqual(seen(), before);
  // The target is now empty inside: the effect that played on one part plays on the whole group,
  // under the id that the frame had.
  assert.match(xml(), /<p:spTgt spid="7"(?:\/>|><\/p:spTgt>)/);
  // A build entry for a graphic would have no graphic to refer to once the frame is a group.
  assert.doesNotMatch(xml(), /bldGraphic/);
  assert.ok([...builder.parts.keys()].every(part => !part.includes('diagram')));
});

test('a diagram without a saved drawing doesn’t take that of one that is put beside it', () => {
  const { run, shapes, builder } = opened('process', ['Old']);
  const rels = '/ppt/slides/_rels/slide1.xml.rels';
  const links = getPartXml(builder.parts, rels)!;
  // All three traces of the saved drawing go: the slide's link, the part itself, and the extension
  // in the data that points to it.
  setPartXml(builder.parts, rels, links.replace(/<Relationship [^>]*diagramDrawing[^>]*>/, ''));
  builder.parts.delete('/ppt/diagrams/drawing1.xml');
  const data = '/ppt/diagrams/data1.xml';
  setPartXml(builder.parts, data, getPartXml(builder.parts, data)!.replace(/<dsp:dataModelExt[^>]*>/, ''));
  const items = [{ level: 0, text: 'New' }];
  // The second diagram brings a drawing of its own, which is then the one drawing linked from the
  // slide.
  run({
    type: 'smartart.insert',
    ...at,
    frameId: '8',
    box,
    layoutId: 'urn:kestro:diagrams:process',
    items,
  });
  // The frame and shapes without words give an empty list and drop out. “Old” has to come from the
  // first diagram's data; if it took the neighbour's drawing, “New” would stand there twice.
  const texts = shapes().flatMap(({ textContent }) => textContent || []);
  assert.deepEqual(texts, ['Old', 'New']);
});

test('a diagram becomes text, in which items without words leave no gap', () => {
  // The first item is empty and has “Below” under it; “Last” has “Deep”.
  const { run, shapes } = opened('blocks', ['', ' Below', 'Last', ' Deep']);
  run({ type: 'smartart.convert', ...at, shapeId: '7', to: 'text' });
  const [{ textLines = [], shapeType }] = shapes() as [ReturnType<typeof shapes>[number]];
  assert.notEqual(shapeType, 'DIAGRAM');
  // “Below” moves up from level 1 to 0, because the item above it has no words and leaves no line.
  // “Deep” stays at 1, since “Last” is there to hold it.
  assert.deepEqual(
    textLines.map(({ text, level }) => `${level} ${text}`),
    ['0 Below', '0 Last', '1 Deep'],
  );
});

test('a list becomes a diagram in its place, with its levels, looks and links, and comes in one go', () => {
  // `run` starts inside the open `a:rPr`, and so has to close it. That lets a link be put within
  // the run properties.
  const line = (level: number, run: string) =>
    `<a:p><a:pPr lvl="${level}"/><a:r><a:rPr lang="en-US" sz="900" b="1">${run}</a:r></a:p>`;
  const link = '<a:hlinkClick r:id="rId9"/>';
  const lines = [
    line(0, '</a:rPr><a:t>Plan</a:t>'),
    line(1, `${link}</a:rPr><a:t>Read</a:t>`),
    '<a:p/>',
  ].join('');
  // The width of 7,620,000 EMU is 600 points, which the frame must have afterwards.
  const text = `<p:sp><p:nvSpPr><p:cNvPr id="4" name="Content 3"/><p:cNvSpPr/><p:nvPr><p:ph idx="1"/></p:nvPr></p:nvSpPr><p:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="7620000" cy="3810000"/></a:xfrm></p:spPr><p:txBody><a:bodyPr/>${lines}</p:txBody></p:sp>`;
  const builder = PptxBuilder.fromBuffer(slideFile([text]));
  const links = '/ppt/slides/_rels/slide1.xml.rels';
  const target = `<Relationship Id="rId9" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/hyperlink" Target="https://a.example/" TargetMode="External"/></Relationships>`;
  // The slide needs a relationship that `rId9` names, or the link in the text would lead nowhere.
  setPartXml(builder.parts, links, getPartXml(builder.parts, links)!.replace('</Relationships>', target));
  const look = { presetClass: 'entr', presetId: 10, presetSubtype: 0, durationMs: 500 } as const;
  // In one batch, so the conversion meets an animation by paragraphs that was made a step before
  // and not yet saved and opened again.
  runBatch(builder, [
    { type: 'animation.add', ...at, shapeId: '4', start: 'onClick', ...look },
    { type: 'animation.text', ...at, place: 0, by: 1 },
    { type: 'smartart.fromText', ...at, shapeId: '4', layoutId: 'urn:kestro:diagrams:process' },
  ]);
  const { shapes, animations } = parsePptx(builder.parts).slides[0]!;
  const [frame] = shapes;
  // Two items from three paragraphs: the empty one at the end is left out.
  assert.deepEqual(
    frame!.diagram!.items!.map(item => [item.level, item.text]),
    [
      [0, 'Plan'],
      [1, 'Read'],
    ],
  );
  assert.deepEqual([frame!.id, frame!.width, frame!.placeholderType], [4, 600, 'OBJECT']);
  // The last run in the drawn shapes, which is that of “Read”, the item with the link.
  const run = shapes.flatMap(({ textLines = [] }) => textLines.flatMap(each => each.runs)).at(-1)!;
  assert.deepEqual(
    [run.text, run.bold, run.hyperlink],
    ['Read', true, { kind: 'url', url: 'https://a.example/' }],
  );
  // One effect is left, on shape 4, and it no longer names paragraphs.
  assert.deepEqual(
    animations?.map(({ shapeId, paragraphs }) => [shapeId, paragraphs]),
    [[4, undefined]],
  );
  // Neither the build entry for paragraphs nor the old link id may stay in the slide; the link
  // itself was read from the diagram above.
  assert.doesNotMatch(getPartXml(builder.parts, slide)!, /bldP|rId9/);
});

test('a formula goes into a diagram as text on one line, which all programs know there', () => {
  const math = 'http://schemas.openxmlformats.org/officeDocument/2006/math';
  const office = 'http://schemas.microsoft.com/office/drawing/2010/main';
  // An argument of the formula with a single run in it, such as the lower bound “i”.
  const part = (name: string, text: string) => `<m:${name}><m:r><m:t>${text}</m:t></m:r></m:${name}>`;
  // A sum from i to n over x+1.
  const sum = `<m:nary><m:naryPr><m:chr m:val="∑"/></m:naryPr>${part('sub', 'i')}${part('sup', 'n')}${part('e', 'x+1')}</m:nary>`;
  const equation = `<a14:m xmlns:a14="${office}"><m:oMath xmlns:m="${math}">${sum}</m:oMath></a14:m>`;
  const lines = `<a:p><a:r><a:rPr lang="en-US" b="1"/><a:t>Add </a:t></a:r>${equation}</a:p>`;
  const text = `<p:sp><p:nvSpPr><p:cNvPr id="4" name="Text"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="7620000" cy="3810000"/></a:xfrm></p:spPr><p:txBody><a:bodyPr/>${lines}</p:txBody></p:sp>`;
  const builder = PptxBuilder.fromBuffer(slideFile([text]));
  runBatch(builder, [
    { type: 'smartart.fromText', ...at, shapeId: '4', layoutId: 'urn:kestro:diagrams:process' },
  ]);
  // Bounds follow `_` and `^`, and the body gets brackets as it is more than one sign. The run is
  // as bold as the words before it.
  const run = '<a:r><a:rPr lang="en-US" b="1"/><a:t>∑_i^n (x+1)</a:t></a:r>';
  assert.ok(getPartXml(builder.parts, '/ppt/diagrams/data1.xml')!.includes(run));
  assert.doesNotMatch(getPartXml(builder.parts, '/ppt/diagrams/drawing1.xml')!, /oMath/);
});

test('text typed into a shape goes to the items that it shows', () => {
  // `|` parts the typed lines. In the outline `/` parts the items, and a leading space stands for
  // one level.
  const cases: readonly [typed: string, outline: string][] = [
    ['Plan!|a|b', 'Plan!/ a/ b/Sell'],
    ['Plan|a|new|b', 'Plan/ a/ new/ b/Sell'],
    ['Plan|new|a|b', 'Plan/ new/ a/ b/Sell'],
    ['Plan|ab', 'Plan/ ab/Sell'],
    ['new|Plan|a|b', 'new/ Plan/ a/ b/Sell'],
    ['', '/Sell'],
  ];
  for (const [typed, outline] of cases) {
    // A fresh deck for each case, so that none builds on the outline of the one before.
    const { run, shapes } = opened('process', ['Plan', ' a', ' b', 'Sell']);
    const shape = () => shapes().find(({ textContent }) => textContent?.includes('Plan'))!;
    const before = shape().textLines!;
    // A line whose text was there before is passed as it was read, with its runs; a new one
    // borrows the look of the first line.
    const lines = typed.split('|').map(text => {
      const known = before.find(line => line.text === text);
      return known ?? { ...before[0]!, text, runs: [{ ...before[0]!.runs[0]!, text }] };
    });
    run({ type: 'shape.textLines', ...at, shapeId: String(shape().id), lines });
    const items = shapes()[0]!.diagram!.items!;
    assert.equal(items.map(({ level, text }) => ' '.repeat(level) + text).join('/'), outline, typed);
    // The drawing has to follow the data: some shape shows just what was typed.
    assert.equal(
      shapes().some(({ textContent }) => textContent === typed.replaceAll('|', '\n')),
      true,
      typed,
    );
  }
});

test('an empty shape asks for its text, and takes it in the size of the others', () => {
  const { run, shapes } = opened('process', ['Planning', '']);
  // Keeps the shapes that have words or ask for them; a plain arrow between the boxes has neither.
  const [full, empty] = shapes().filter(({ smartArtPrompt, textContent }) => smartArtPrompt ?? textContent);
  assert.deepEqual([full!.smartArtPrompt, empty!.smartArtPrompt], [undefined, '[Text]']);
  // The prompt is drawn in the size of the filled shape, so nothing jumps when text is typed.
  assert.equal(empty!.textLines![0]!.fontSize, full!.textLines![0]!.fontSize);
  // A line with nothing but text is enough; the prompt gives way to it.
  run({ type: 'shape.textLines', ...at, shapeId: String(empty!.id), lines: [{ text: 'Go' }] });
  assert.deepEqual(
    shapes().flatMap(({ smartArtPrompt, textContent }) => smartArtPrompt ?? (textContent || [])),
    ['Planning', 'Go'],
  );
});

test('the place that a layout has for a picture is known, and takes one', () => {
  const { run, shapes } = opened('pictures', ['Ann']);
  const places = () => shapes().filter(({ smartArtTakesPicture }) => smartArtTakesPicture);
  // The layout offers one such place for one item.
  const [place, ...others] = places();
  assert.equal(others.length, 0);
  const fill = { type: 'picture', imageData: 'iVBORw0KGgo=', imageContentType: 'image/png' } as const;
  run({ type: 'shape.update', ...at, shapeId: String(place!.id), updates: { fill } });
  // The place is looked up again: after it has been filled it still counts as one for pictures.
  assert.equal(places()[0]!.fill?.type, 'picture');
});

test('words in a shape of a diagram keep the look that was chosen for them', () => {
  const { run, shapes, builder } = opened('process', ['Plan it']);
  const shape = () => shapes().find(({ textContent }) => textContent?.includes('Plan'))!;
  const [line] = shape().textLines!;
  const [first] = line!.runs;
  // Both runs are copies of the one that was read, so they carry the size that the layout had
  // found.
  const runs = [
    { ...first!, text: 'Plan ' },
    { ...first!, text: 'it', bold: true, color: '#FF0000' },
  ];
  run({ type: 'shape.textLines', ...at, shapeId: String(shape().id), lines: [{ ...line!, runs }] });
  const looks = () =>
    shape().textLines![0]!.runs.map(({ text, bold, color }) => [text, bold ?? false, color]);
  // The color comes back in small letters.
  assert.deepEqual(looks().at(-1), ['it', true, '#ff0000']);
  const data = getPartXml(builder.parts, '/ppt/diagrams/data1.xml')!;
  // The bold run is stored without `sz`. The size that came along was the layout's and not chosen
  // by anybody; if it were stored, the text could no longer shrink or grow with its diagram.
  assert.match(data, /<a:t>Plan <\/a:t><\/a:r><a:r><a:rPr(?=[^>]* b="1")(?![^>]* sz=)/);
});

test('texts of a diagram stay alike in a theme with wider letters', () => {
  const { run, shapes } = opened('process', ['Start', 'Workshops', 'Implementation of the platform']);
  // Changes the body font and gives the sizes in use, without repeats: a list of one means that
  // all texts are alike.
  const sizes = (body: string) => {
    run({ type: 'deck.applyTheme', ...at, slideIndices: [0], fonts: { body } });
    const texts = shapes().filter(({ textContent }) => textContent);
    return [...new Set(texts.map(({ textLines }) => textLines![0]!.runs[0]!.fontSize!))];
  };
  const [narrow, wide, again] = ['Calibri', 'Verdana', 'Calibri'].map(sizes);
  // One size for all, and a smaller one, as the wider letters need more room. Going back to the
  // first font gives the first sizes again, so nothing of the step between was kept.
  assert.equal(wide!.length, 1);
  assert.ok(wide![0]! < narrow![0]!);
  assert.deepEqual(again, narrow);
});

test('one shape gets a look of its own, another form, size and place', () => {
  const { run, shapes } = opened('process', ['One', 'Two', 'Three']);
  const two = () => shapes().find(({ textContent }) => textContent === 'Two')!;
  // Taken once: the id has to go on naming the same shape through the updates below.
  const shapeId = String(two().id);
  const update = (updates: object) =>
    run({ type: 'shape.update', slideIndex: 0, shapeId, updates } as DeckOperation);
  // The state before any change, against which place, height and form are measured.
  const before = two();
  update({ fill: { type: 'solid', color: '#00FF00' }, autoShapeType: 'ellipse' });
  assert.deepEqual([two().fill?.color?.toLowerCase(), two().autoShapeType], ['#00ff00', 'ellipse']);
  update({ top: before.top + 20, rotation: 30 });
  // Moved by 20 points and turned by 30 degrees, with both read back from the new drawing.
  assert.deepEqual([Math.round(two().top - before.top), two().rotation], [20, 30]);
  update({ height: two().height * 1.5 });
  // Compared as a percentage of the first height, so that rounding to whole EMU doesn't matter.
  assert.equal(Math.round((two().height / before.height) * 100), 150);
  const others = shapes().filter(({ textContent }) => ['One', 'Three'].includes(textContent ?? ''));
  // Shapes one and three keep the form that the second one had at first.
  assert.deepEqual(
    new Set(others.map(({ autoShapeType }) => autoShapeType)),
    new Set([before.autoShapeType]),
  );
});

test('the words in the top of a pyramid have the room that its drawing gives them, not that of the form', () => {
  const top = opened('pyramid', ['Vision', 'Strategy', 'Operations'])
    .shapes()
    .find(({ textContent }) => textContent === 'Vision')!;
  // All four values are 0 after rounding: the tip of the form would leave little room of its own,
  // and the drawing's place for the text is what counts.
  assert.deepEqual(Object.values(top.smartArtTextFrame!).map(Math.round), [0, 0, 0, 0]);
});
