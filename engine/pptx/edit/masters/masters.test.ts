/*
 * Runs batches of operations on small decks built in memory, then reads the parts back and checks
 * what became of masters, layouts and themes. Results are read mostly through parsePptx, and from
 * the stored markup where the exact attributes matter. Several batches on one builder build on
 * each other, so a later expectation rests on the masters that earlier batches left. A design from
 * another presentation comes in as themeArchive, a written package in base64. Tests share no
 * builder, so they can run in any order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';
import { layoutPaths } from '#test-support/layout-paths.ts';
import { slideFile } from '#test-support/office-file.ts';

/**
 * Spread into the operations below. Where an operation names its slides in slideIndices or its
 * part in target, those decide: the first test themes slide 1 while slideIndex stays 0.
 */
const at = { slideIndex: 0 };
/** The master behind each slide, by its place in the list. */
const designs = ({ slides, layouts, masters }: DeckModel) =>
  slides.map(({ layoutId }) => {
    // A slide whose layout isn't in the deck gets -1 here instead of an exception, so the
    // comparison of places shows which slide lost its design.
    const layout = layouts.find(({ id }) => id === layoutId);
    return masters.findIndex(({ id }) => id === layout?.masterId);
  });

// The first batch covers all three slides, so master 0 is changed in place. The second takes slide
// 1 alone while slides 0 and 2 still stand on master 0, so a second master has to appear.
test('a theme goes onto a master that only the chosen slides use, and else onto a copy', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['', '', '']));
  // Differs between calls in slides and accent color alone, so the accent tells afterwards which
  // batch a master got its theme from.
  const theme = (slideIndices: readonly number[], accent1: string): DeckOperation => ({
    type: 'deck.applyTheme',
    ...at,
    slideIndices,
    themeName: 'Warm',
    colorSchemeName: 'Warm',
    colors: { accent1 },
    fonts: { heading: 'Georgia' },
  });
  runBatch(builder, [theme([0, 1, 2], '#102030')]);
  assert.deepEqual(designs(parsePptx(builder.parts)), [0, 0, 0]);
  runBatch(builder, [theme([1], '#aa0000')]);
  const deck = parsePptx(builder.parts);
  // Slide 1 moved to the new master at place 1, and its neighbours stayed at place 0.
  assert.deepEqual(designs(deck), [0, 1, 0]);
  assert.deepEqual(
    deck.masters.map(({ theme }) => theme?.colors.accent1?.toLowerCase()),
    ['#102030', '#aa0000'],
  );
  assert.equal(deck.masters[1]!.theme?.fonts.heading.name, 'Georgia');
  // Whatever the next slide stands on is still there.
  runBatch(builder, [{ type: 'deck.deleteSlides', ...at, deletedSlideIndexes: [0, 1, 2] }]);
  // No slide is left, yet both masters remain. Contrast the test of copied masters below, where
  // deleting one of two slides takes the master that it alone stood on.
  assert.equal(parsePptx(builder.parts).masters.length, 2);
});

// Both slides leave their masters at once, so the two old masters go and the one from the archive
// remains.
test('the design of another presentation takes the place of the old one', () => {
  const source = PptxBuilder.fromBuffer(slideFile(['']));
  const layout = { kind: 'layout', partPath: '/ppt/slideLayouts/slideLayout1.xml' } as const;
  const place = { placeholder: 'text', left: 90, top: 200, width: 400, height: 200 } as const;
  // The accent marks the source's theme, and the added text placeholder gives its layout something
  // that the slides of the other deck don't have.
  runBatch(source, [
    { type: 'deck.applyTheme', ...at, slideIndices: [0], colors: { accent2: '#123456' } },
    { type: 'layout.insertPlaceholder', ...at, target: layout, ...place },
  ]);
  const builder = PptxBuilder.fromBuffer(slideFile(['', '']));
  const themeArchive = Buffer.from(writePackage(source.parts)).toString('base64');
  runBatch(builder, [{ type: 'deck.applyTheme', ...at, slideIndices: [1], colors: { accent1: '#abcdef' } }]);
  // Makes sure that there are two old masters to replace. Without this, the count of one further
  // down could pass with nothing removed.
  assert.equal(parsePptx(builder.parts).masters.length, 2);
  runBatch(builder, [{ type: 'deck.applyTheme', ...at, slideIndices: [0, 1], themeArchive }]);
  const deck = parsePptx(builder.parts);
  // The first number counts the masters; the others are the places of slides 0 and 1.
  assert.deepEqual([deck.masters.length, ...designs(deck)], [1, 0, 0]);
  assert.equal(deck.theme.colors.accent2, '#123456');
  // What was deleted from a slide doesn't come back.
  assert.deepEqual(
    deck.slides.map(({ shapes }) => shapes.length),
    [0, 0],
  );
});

// The archive comes from an untouched deck of the same kind, so the layout altered below is the
// one thing that its design lacks.
test('slides on a layout that the new design lacks bring it along once', () => {
  const themeArchive = Buffer.from(writePackage(PptxBuilder.fromBuffer(slideFile([''])).parts)).toString(
    'base64',
  );
  const builder = PptxBuilder.fromBuffer(slideFile(['', '', '']));
  const [path] = layoutPaths(builder);
  const own = '<p:cSld name="Own"';
  // Without its type and with a name of its own, the layout can't be matched to one of the archive
  // by either. Neither pattern has the g flag, so just the first match of each is replaced.
  builder.setPartXml(
    path!,
    builder
      .getPartXml(path!)!
      .replace(/ type="\w+"/, '')
      .replace(/<p:cSld( name="[^"]*")?/, own),
  );
  // Counted after the layout was altered, which changes no number: the altered layout is one of
  // these.
  const before = layoutPaths(builder).length;
  runBatch(builder, [{ type: 'deck.applyTheme', ...at, slideIndices: [0, 1, 2], themeArchive }]);
  const { slides } = parsePptx(builder.parts);
  assert.equal(new Set(slides.map(({ layoutId }) => layoutId)).size, 1);
  // The archive brings as many layouts as the deck had before, and the carried one comes on top. A
  // copy for each slide would give three more instead of one.
  assert.equal(layoutPaths(builder).length, before + 1);
});

test('a theme that is taken on as a whole replaces what the old one had besides colors and fonts', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  // The id ends in 00 and the variant is 2. The stored vid is expected to be the same id with 02
  // at its end, as the match on the markup below checks.
  const family = { id: '{11111111-2222-3333-4444-555555555500}', variant: 2 };
  const look = { themeName: 'Harbor', colors: { accent1: '#102030' }, fonts: { heading: 'Georgia' }, family };
  runBatch(builder, [{ type: 'deck.applyTheme', ...at, slideIndices: [0], ...look }]);
  const { theme } = parsePptx(builder.parts);
  assert.deepEqual([theme.themeName, theme.family], ['Harbor', family]);
  assert.deepEqual(
    theme.formatScheme?.fills.map(({ name }) => name),
    ['solidFill', 'gradFill', 'gradFill'],
  );
  // Takes the first theme part in the order of the part map.
  const [part] = [...builder.parts.keys()].filter(name => name.includes('/theme/theme'));
  const text = getPartXml(builder.parts, part!)!;
  assert.match(text, / vid="\{11111111-2222-3333-4444-555555555502\}"/);
  // Its elements lie in the theme's own namespace.
  assert.match(text, /<a:fmtScheme name="Office">/);
});

// Slide 1 first gets a master of its own with a swapped color map. The second batch finds that
// master used by slide 1 alone, so it changes it in place.
test('a dark ground leaves the theme its dark letters for what is light on it, and a light one comes back', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['', '']));
  // Gives the bg1 and tx1 of each master in catalog order. The pattern needs tx1 right after bg1
  // with one space between, else the entry is undefined.
  const grounds = () =>
    builder
      .getSlideMasterCatalog()
      .map(({ partPath }) => /bg1="(\w+)" tx1="(\w+)"/.exec(getPartXml(builder.parts, partPath)!)?.slice(1));
  // Both batches use the same two colors, so a change in the result comes from darkGround and not
  // from the palette.
  const look = { colors: { dk1: '#102030', lt1: '#ffffff' } };
  const theme = { type: 'deck.applyTheme', ...at, ...look } as const;
  runBatch(builder, [{ ...theme, slideIndices: [1], darkGround: true }]);
  assert.deepEqual(grounds(), [
    ['lt1', 'dk1'],
    ['dk1', 'lt1'],
  ]);
  runBatch(builder, [{ ...theme, slideIndices: [1], darkGround: false }]);
  // Place 1 still exists and has its usual map again: dark letters (dk1) on a light ground (lt1).
  assert.deepEqual(grounds()[1], ['lt1', 'dk1']);
});

test('text boxes take the size of another design only where all slides take it on', () => {
  // Sizes are in hundredths of a point, so 2400 is 24 points and 1800 is 18.
  const style = (size: number) =>
    `<p:defaultTextStyle><a:lvl1pPr><a:defRPr sz="${size}"/></a:lvl1pPr></p:defaultTextStyle>`;
  // Takes out a default style that is there already before adding its own, so the presentation
  // ends up with one. The dot doesn't match line breaks, so the old style must lie on one line.
  const withStyle = (slides: readonly string[], size: number) => {
    const builder = PptxBuilder.fromBuffer(slideFile(slides));
    const text = builder.getPresentationXml().replace(/<p:defaultTextStyle.*<\/p:defaultTextStyle>/, '');
    builder.setPresentationXml(text.replace('</p:presentation>', `${style(size)}</p:presentation>`));
    return builder;
  };
  const themeArchive = Buffer.from(writePackage(withStyle([''], 2400).parts)).toString('base64');
  // With slide 0 alone the deck keeps its 1800; with both of its slides it takes the 2400 of the
  // archive.
  for (const [slideIndices, size] of [
    [[0], 1800],
    [[0, 1], 2400],
  ] as const) {
    const builder = withStyle(['', ''], 1800);
    runBatch(builder, [{ type: 'deck.applyTheme', ...at, slideIndices, themeArchive }]);
    assert.ok(builder.getPresentationXml().includes(style(size)));
  }
});

// Slide 0 gets the archive's design as a second master while slides 1 and 2 still hold the first.
// Slide 1 then gets the same archive in a batch of its own and must land on that second master,
// not on a third.
test('a design that some slides have is found again for others', () => {
  const source = PptxBuilder.fromBuffer(slideFile(['']));
  runBatch(source, [{ type: 'deck.applyTheme', ...at, slideIndices: [0], colors: { accent2: '#123456' } }]);
  const themeArchive = Buffer.from(writePackage(source.parts)).toString('base64');
  const builder = PptxBuilder.fromBuffer(slideFile(['', '', '']));
  for (const slide of [0, 1])
    runBatch(builder, [{ type: 'deck.applyTheme', ...at, slideIndices: [slide], themeArchive }]);
  const deck = parsePptx(builder.parts);
  assert.deepEqual([deck.masters.length, ...designs(deck)], [2, 1, 1, 0]);
  // Counts the theme parts as well, since a theme left over from the second run wouldn't show in
  // the list of masters.
  assert.equal([...builder.parts.keys()].filter(part => /\/theme\d*\.xml$/.test(part)).length, 2);
});

test('masters and layouts are copied, named, ordered and removed', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  const target = (partPath: string, kind: 'master' | 'layout' = 'master') => ({ kind, partPath });
  // The caller picks these paths, so that later operations of the same batch can name parts that
  // the earlier ones have yet to create.
  const [copy, layout] = ['/ppt/slideMasters/planned.xml', '/ppt/slideLayouts/planned.xml'];
  // The order counts: the layout goes onto the copied master, the placeholder into that layout,
  // and the slide is made from it last so that it has the placeholder.
  runBatch(builder, [
    { type: 'master.duplicate', ...at, name: 'Copy', copyPartPath: copy },
    { type: 'master.insertLayout', ...at, target: target(copy), name: 'Mine', layoutPath: layout },
    {
      type: 'layout.insertPlaceholder',
      ...at,
      target: target(layout, 'layout'),
      placeholder: 'text',
      left: 100,
      top: 200,
      width: 300,
      height: 100,
    },
    { type: 'deck.insertSlide', ...at, insertIndex: 1, layoutPath: layout },
  ]);
  const { masters, slides, layouts } = parsePptx(builder.parts);
  assert.deepEqual([masters.length, masters[1]!.name], [2, 'Copy']);
  // The copy brings layouts from the original too; the inserted one stands after them.
  const own = layouts.filter(({ masterId }) => masterId === masters[1]!.id);
  assert.equal(own.at(-1)?.layoutName, 'Mine');
  const body = slides[1]!.shapes.find(({ placeholderType }) => placeholderType === 'BODY');
  // The numbers are those given to the layout's placeholder, as the slide was inserted without a
  // place of its own.
  assert.deepEqual([body?.left, body?.top, body?.width], [100, 200, 300]);
  // The id of a parsed master is its part path, so it serves as a target.
  const deleteMaster: DeckOperation = { type: 'master.delete', ...at, target: target(masters[1]!.id) };
  // Tried on a fresh deck, which has no master at that path, so the batch must throw. The deck of
  // this test isn't touched by it.
  assert.throws(() => runBatch(PptxBuilder.fromBuffer(slideFile([''])), [deleteMaster]));
  const order = masters.map(({ id }) => id).reverse();
  // After the reordering the copy comes first. Deleting slide 1, the one slide on it, removes the
  // copy, so the original is left whatever its place.
  runBatch(builder, [
    { type: 'presentation.reorderMasters', ...at, orderedPartPaths: order },
    { type: 'deck.deleteSlides', ...at, deletedSlideIndexes: [1] },
  ]);
  assert.deepEqual(
    parsePptx(builder.parts).masters.map(({ id }) => id),
    [masters[0]!.id],
  );
});

test('what is set of a prompt on the master is how slides look', () => {
  // Slide and master get the same shape with id 9. Its run has no properties, so bold or size seen
  // on the slide must come from elsewhere.
  const placeholder = (type: string) =>
    `<p:sp><p:nvSpPr><p:cNvPr id="9" name="T"/><p:cNvSpPr/><p:nvPr><p:ph type="${type}"/></p:nvPr></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:p><a:r><a:t>Prompt</a:t></a:r></a:p></p:txBody></p:sp>`;
  const builder = PptxBuilder.fromBuffer(slideFile([placeholder('title')]));
  const [master] = parsePptx(builder.parts).masters;
  const partPath = master!.id;
  builder.setPartXml(
    partPath,
    builder.getPartXml(partPath)!.replace('</p:spTree>', `${placeholder('title')}</p:spTree>`),
  );
  // Looks for id 9, because the master may have other shapes before the one just added.
  const [title] = parsePptx(builder.parts).masters[0]!.shapes.filter(({ id }) => id === 9);
  const lines = title!.textLines!.map(line => ({
    ...line,
    align: 'right' as const,
    runs: line.runs.map(run => ({ ...run, bold: true, fontSize: 50 })),
  }));
  runBatch(builder, [
    { type: 'shape.textLines', ...at, target: { kind: 'master', partPath }, shapeId: '9', lines },
  ]);
  // Nothing was done to the slide itself. Bold and size show up in its run, while the alignment is
  // reported under inherited.
  const [line] = parsePptx(builder.parts).slides[0]!.shapes[0]!.textLines!;
  assert.deepEqual(
    [line?.runs[0]?.bold, line?.runs[0]?.fontSize, line?.inherited?.align],
    [true, 50, 'right'],
  );
});

test('a color for the master’s empty footer and for its page number is that of the slides', () => {
  const corner = (id: number, type: string, text: string) =>
    `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="T"/><p:cNvSpPr/><p:nvPr><p:ph type="${type}"/></p:nvPr></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:p>${text}</a:p></p:txBody></p:sp>`;
  const number = corner(9, 'sldNum', '<a:fld id="{1}" type="slidenum"><a:rPr/><a:t>1</a:t></a:fld>');
  const builder = PptxBuilder.fromBuffer(
    slideFile([corner(8, 'ftr', '<a:r><a:t>Draft</a:t></a:r>') + number]),
  );
  const partPath = parsePptx(builder.parts).masters[0]!.id;
  // The master's footer has no run that could carry a color, just the properties at the
  // paragraph's end, and its page number is a field. Both must still pass the color on.
  const corners = corner(8, 'ftr', '<a:endParaRPr/>') + number;
  builder.setPartXml(partPath, builder.getPartXml(partPath)!.replace('</p:spTree>', `${corners}</p:spTree>`));
  const target = { kind: 'master', partPath } as const;
  runBatch(
    builder,
    ['8', '9'].map(shapeId => ({ type: 'text.format', ...at, target, shapeId, color: '#ff0000' })),
  );
  assert.deepEqual(
    parsePptx(builder.parts).slides[0]!.shapes.map(({ textLines }) => textLines![0]!.runs[0]!.color),
    ['#ff0000', '#ff0000'],
  );
});

test('what somebody writes into a layout’s placeholder is what slides ask with', () => {
  const target = { kind: 'layout', partPath: '/ppt/planned/Own.xml' } as const;
  const master = { kind: 'master', partPath: '/ppt/slideMasters/slideMaster1.xml' } as const;
  const place = { placeholder: 'text', left: 90, top: 200, width: 400, height: 200 } as const;
  const insert: readonly DeckOperation[] = [
    { type: 'master.insertLayout', ...at, target: master, name: 'Own', layoutPath: target.partPath },
    { type: 'layout.insertPlaceholder', ...at, target, shapeId: 'body', ...place },
  ];
  // Each call starts from a fresh deck, so the operations of one case don't reach the next. The
  // layout and its placeholder were added last, hence the last of each is read.
  const asksInOwnWords = (...more: readonly DeckOperation[]) => {
    const builder = PptxBuilder.fromBuffer(slideFile(['']));
    runBatch(builder, [...insert, ...more]);
    return Boolean(parsePptx(builder.parts).layouts.at(-1)!.ownShapes.at(-1)!.placeholderHasCustomPrompt);
  };
  const body = { ...at, target, shapeId: 'body' };
  assert.equal(asksInOwnWords(), false);
  // Formatting alone leaves the prompt a standard one; other text makes it custom.
  assert.equal(asksInOwnWords({ type: 'text.format', ...body, bold: true }), false);
  assert.equal(asksInOwnWords({ type: 'shape.textLines', ...body, lines: [{ text: 'Your address' }] }), true);
});
