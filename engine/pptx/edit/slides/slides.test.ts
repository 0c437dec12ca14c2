/*
 * Builds small decks from slide XML in memory, runs deck operations on them and checks what the
 * parsed deck or the raw part XML holds afterwards. Tests that need one batch go through `after`,
 * which builds, runs, prunes and parses in that order. Tests that look at several states keep one
 * `PptxBuilder` and run batch after batch on it, so there each expectation rests on the calls
 * before it. Lengths in the XML are in EMU while parsed shapes are in points, with 12700 EMU to a
 * point.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { toBase64 } from '#core/bytes/base64.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import type { NotesEdit } from '#pptx/edit/notes/write-notes.ts';
import { addSection, removeSection } from '#pptx/edit/presentation/sections.ts';
import { applyPptxEdits } from '#pptx/editor/apply-edits.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { promotionExtension } from '#pptx/stored/drawing/promotion-marker.ts';
import { setPartXml } from '#pptx/stored/package/part-map.ts';
import { pruneUnreferencedParts } from '#pptx/stored/unused-parts/prune.ts';
import { slideFile, withPart } from '#test-support/office-file.ts';
import { footersOfNewSlide, footersToChange } from './footers.ts';

/**
 * A text placeholder without a frame of its own. Several tests search for the literal `<p:spPr/>`
 * to put a frame in, and the slide number test searches for the `<a:p></a:p>` that an empty text
 * leaves, so a change to this markup would make those replacements do nothing.
 */
const holder = (id: number, ph: string, text = '') =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="Title ${id}"/><p:cNvSpPr/><p:nvPr><p:ph ${ph}/></p:nvPr></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:p>${text && `<a:r><a:t>${text}</a:t></a:r>`}</a:p></p:txBody></p:sp>`;

/**
 * Runs all operations as one batch, so each one sees the deck as the ones before it left it. Parts
 * that nothing refers to any more are dropped before the deck is read back.
 */
function after(slides: readonly string[], ...operations: readonly DeckOperation[]) {
  const builder = PptxBuilder.fromBuffer(slideFile(slides));
  runBatch(builder, operations);
  pruneUnreferencedParts(builder.parts);
  return parsePptx(builder.parts);
}

/**
 * Takes the text of the first shape on each slide; a slide without shapes gives an empty string.
 */
const titles = (deck: ReturnType<typeof after>) =>
  deck.slides.map(slide => slide.shapes[0]?.textContent ?? '');
/**
 * Spread into operations to aim them at the first slide.
 */
const at = { slideIndex: 0 };

test('slides are added, copied, moved and deleted as the deck then stands', () => {
  const slides = ['a', 'b', 'c'].map(text => holder(2, 'type="title"', text));
  // From a b c, the copy gives a b b c. The order names the old index for each new place, so [3,
  // 0, 1, 2] gives c a b b. Index 1 is listed twice but deleted once, which leaves c b b, and the
  // empty slide then goes in front.
  const deck = after(
    slides,
    { type: 'deck.duplicateSlide', slideIndex: 1 },
    { type: 'deck.reorderSlides', ...at, order: [3, 0, 1, 2] },
    { type: 'deck.deleteSlides', ...at, deletedSlideIndexes: [1, 1] },
    { type: 'deck.insertSlide', ...at, insertIndex: 0 },
  );
  assert.deepEqual(titles(deck), ['', 'c', 'b', 'b']);
  // Index 9 lies beyond the end of a deck of three slides, and the batch throws rather than moving
  // the slide to the end.
  assert.throws(() => after(slides, { type: 'deck.insertSlide', ...at, insertIndex: 9 }), /out of range/);
});

test('a reset takes from placeholders all that is their own but text, levels and links', () => {
  // Both shapes get the same frame, fill, anchor, alignment and font size, so that `ph` alone
  // decides what the reset does to them.
  const shape = (ph: string, id: number) =>
    `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="S"/><p:cNvSpPr/><p:nvPr>${ph}</p:nvPr></p:nvSpPr><p:spPr><a:xfrm><a:off x="9525" y="0"/><a:ext cx="9525" cy="9525"/></a:xfrm><a:noFill/></p:spPr><p:txBody><a:bodyPr anchor="b"><a:normAutofit fontScale="50000"/></a:bodyPr><a:lstStyle><a:lvl1pPr algn="r"/></a:lstStyle><a:p><a:pPr algn="ctr" lvl="1"><a:buNone/></a:pPr><a:r><a:rPr lang="de" sz="900"/><a:t>t</a:t></a:r></a:p></p:txBody></p:sp>`;
  // The first shape is a placeholder; the second has no `p:ph`, and the reset has to pass it by.
  const deck = after([shape('<p:ph idx="1"/>', 2) + shape('', 3)], { type: 'slide.reset', ...at });
  const [held, free] = deck.slides[0]!.shapes;
  const line = held!.textLines![0]!;
  // The fill, anchor, alignment and font size are gone, and the anchor reads as the default 'top'.
  // The shrink factor of 50000, read as 0.5, and the level stay.
  assert.deepEqual(
    [held!.fill, held!.verticalAlign, held!.autoFitFontScale, line.align, line.level, line.runs[0]!.fontSize],
    [undefined, 'top', 0.5, undefined, 1, undefined],
  );
  // The free shape keeps its own values: 9525 / 12700 = 0.75 points from the left, and a size of
  // 900 hundredths, which is 9 points.
  assert.deepEqual([free!.left, free!.textLines![0]!.runs[0]!.fontSize], [0.75, 9]);
});

test('a background of the theme in a text color has text and background change places', () => {
  const style = (color: 'bg2' | 'tx1') =>
    ({ type: 'slide.backgroundStyle', ...at, idx: 1001, color }) as const;
  // The background is stored as 'bg1' although 'tx1' was asked for, because the slide's color map
  // now points bg1 at the dark color and tx1 at the light one. Text that uses tx1 so stays
  // readable, and accents keep their mapping.
  const dark = after([''], style('tx1')).slides[0]!;
  assert.deepEqual(dark.backgroundStyle, { idx: 1001, color: 'bg1' });
  assert.deepEqual(
    [dark.colorMap!.bg1, dark.colorMap!.tx1, dark.colorMap!.accent1],
    ['dk1', 'lt1', 'accent1'],
  );
  // Choosing a background color afterwards has to take the swapped color map away again; if it
  // stayed, 'bg2' would be looked up in the exchanged colors.
  const light = after([''], style('tx1'), style('bg2')).slides[0]!;
  assert.deepEqual([light.backgroundStyle, light.colorMap], [{ idx: 1001, color: 'bg2' }, undefined]);
});

test('notes keep the look of what stays, and a slide without notes gets a page', () => {
  const write = (text: string, more: Partial<NotesEdit> = {}): DeckOperation => ({
    type: 'slide.notes',
    ...at,
    text,
    ...more,
  });
  // The first write has to create the notes page, with "this" at 4 to 8 in bold. The second passes
  // no marks, so any bold found afterwards was carried over from the first.
  const deck = after(
    [''],
    write('say this\nnow', { marks: [{ start: 4, end: 8, bold: true }], lang: 'en-US' }),
    write('say all this\nlater'),
  );
  const { notes } = deck.slides[0]!;
  assert.equal(notes?.text, 'say all this\nlater');
  // "all " puts four characters in front of "this", so the mark moves from 4–8 to 8–12.
  assert.deepEqual(notes?.format?.marks, [{ start: 8, end: 12, bold: true }]);
  // The line "say" becomes "sag" and takes the new language, while the unchanged "OK" keeps the
  // one it had. Tagging the whole text with the language of the last write would give de-DE twice.
  const translated = after([''], write('say\nOK', { lang: 'en-US' }), write('sag\nOK', { lang: 'de-DE' }));
  const languages = translated.slides[0]!.notes!.languages?.map(({ lang }) => lang);
  assert.deepEqual(languages, ['de-DE', 'en-US']);
});

test('a saved deck shows the numbers that its slides have now', async () => {
  // The field holds 7 as its stored text, a number that neither slide has, so a result of 1 and 2
  // shows that the text was written anew.
  const number = '<a:p><a:fld id="{1}" type="slidenum"><a:t>7</a:t></a:fld></a:p>';
  // The letter goes behind the paragraph, not into a run. It makes the two slides differ without
  // showing up in the text that `titles` reads.
  const slides = ['a', 'b'].map(name => holder(2, 'type="sldNum"').replace('<a:p></a:p>', number + name));
  const operations = [{ type: 'deck.reorderSlides', slideIndex: 0, order: [1, 0] }];
  // Goes through the whole path to saved bytes instead of `after`, since the numbers are checked
  // in the file that comes out.
  const { bytes } = await applyPptxEdits(slideFile(slides), operations, { stamp: { at: new Date() } });
  assert.deepEqual(titles(parsePptx(bytes)), ['1', '2']);
});

test('sections are split and joined', () => {
  const list = [
    { name: 'A', slideCount: 2 },
    { name: 'B', slideCount: 1 },
  ];
  const counts = (sections: readonly { slideCount: number }[]) => sections.map(each => each.slideCount);
  // Five slides without sections, split at slide 2, give a section for the two slides in front and
  // one for the remaining three.
  assert.deepEqual(counts(addSection([], 5, 2, 'X')), [2, 3]);
  // A split at slide 0 gives an empty section at the front; the counts still add up to the three
  // slides.
  assert.deepEqual(counts(addSection(list, 3, 0, 'X')), [0, 2, 1]);
  // The slides of a removed section go to its neighbor, so 2 + 1 = 3 and no slide is left outside
  // a section.
  assert.deepEqual(counts(removeSection(list, 0, 0)), [3]);
  // With a single section there is no neighbor to take the slides, so removing it this way throws.
  assert.throws(() => removeSection([list[0]!], 0, 0), /need a section to join/);
});

test('what a slide took over from its old layout hides nothing in the new one', () => {
  const mark = (layer: 'layout' | 'master') => promotionExtension({ layer, shapeId: '7' });
  // A plain shape whose extension marks it as taken over from the given layer. The layer serves as
  // its name too, so the result can be told apart by name.
  const taken = (id: number, layer: 'layout' | 'master') =>
    `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="${layer}"><a:extLst>${mark(layer)}</a:extLst></p:cNvPr><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/></p:sp>`;
  const master = { kind: 'master', partPath: '/ppt/slideMasters/slideMaster1.xml' } as const;
  // The path is chosen before the layout exists, which lets the second operation of the same batch
  // name the layout that the first one makes.
  const layoutPath = '/ppt/slideLayouts/planned.xml';
  const deck = after(
    [taken(2, 'layout') + taken(3, 'master')],
    { type: 'master.insertLayout', ...at, target: master, name: 'Mine', layoutPath },
    { type: 'deck.changeLayout', ...at, layoutPath },
  );
  const from = deck.slides[0]!.shapes.map(({ name, promotedFrom }) => [name, promotedFrom?.layer]);
  // The mark for the layout goes, since it spoke of a shape on the layout that was left. The mark
  // for the master stays, because the new layout belongs to the same master. Shapes after these
  // two aren't compared.
  assert.deepEqual(from.slice(0, 2), [
    ['layout', undefined],
    ['master', 'master'],
  ]);
});

test('a placeholder goes back to the frame of its layout turned as it is, and content stays on the slide', () => {
  const placed = (xfrm: string) =>
    holder(2, 'type="body" idx="7"', 'Text').replace('<p:spPr/>', `<p:spPr>${xfrm}</p:spPr>`);
  // Starts at 900 points and is 150 wide, so its right edge is at 1050.
  const frame = '<a:off x="11430000" y="0"/><a:ext cx="1905000" cy="952500"/>';
  const builder = PptxBuilder.fromBuffer(slideFile([placed(`<a:xfrm rot="5400000">${frame}</a:xfrm>`)]));
  const update = (updates: object) =>
    runBatch(builder, [{ type: 'shape.update', ...at, shapeId: '2', updates }] as never);
  // Reads the raw XML at each call, because the parsed shape would show a frame whether it is the
  // slide's own or inherited.
  const transform = () => /<a:xfrm.*<\/a:xfrm>/.exec(builder.getPartXml('/ppt/slides/slide1.xml')!)?.[0];
  // Going back to the layout's frame removes `a:off` and `a:ext` but keeps the `a:xfrm` element
  // for its rotation.
  update({ inheritPlaceholderGeometry: true });
  assert.equal(transform(), '<a:xfrm rot="5400000"></a:xfrm>');
  // A frame set afterwards goes into the same element, so the rotation survives; 10 points become
  // 127000 EMU.
  update({ left: 10, top: 0, width: 20, height: 20 });
  assert.match(transform()!, /^<a:xfrm rot="5400000"><a:off x="127000" y="0"\/>/);
  // A second deck without rotation, for the other rule: a shape that reaches past the slide is
  // brought back when the layout changes, until its right edge meets the slide's.
  const beyond = PptxBuilder.fromBuffer(slideFile([placed(`<a:xfrm>${frame}</a:xfrm>`)]));
  const [layout] = beyond.getSlideMasterCatalog()[0]!.layouts;
  runBatch(beyond, [
    { type: 'deck.changeLayout', ...at, layoutPath: layout!.partPath, layoutId: layout!.id },
  ] as never);
  const [shape] = parsePptx(beyond.parts).slides[0]!.shapes;
  assert.equal(shape!.left + shape!.width, parsePptx(beyond.parts).dimensions.width);
});

test('two texts keep their sides from layout to layout, also past one with room for a single one', () => {
  const builder = PptxBuilder.fromBuffer(
    slideFile([holder(2, 'idx="1"', 'left') + holder(3, 'idx="2"', 'right')]),
  );
  const [layout] = builder.getSlideMasterCatalog()[0]!.layouts;
  // Kept so that each call of `on` starts from the layout without the slots of the call before.
  const empty = builder.getPartXml(layout!.partPath)!;
  /** The slots of the texts on a layout with these. */
  const on = (...slots: readonly number[]) => {
    const holders = slots.map(idx => holder(10 + idx, `idx="${idx}"`)).join('');
    setPartXml(builder.parts, layout!.partPath, empty.replace('</p:spTree>', `${holders}</p:spTree>`));
    // Changing to the layout that the slide already has still assigns the texts to slots anew,
    // which is what lets one layout part stand in for several.
    runBatch(builder, [{ type: 'deck.changeLayout', ...at, layoutPath: layout!.partPath }]);
    const slide = builder.getPartXml('/ppt/slides/slide1.xml')!;
    // Pairs each placeholder index with the first text after it, in the order of the markup. The
    // `s` flag lets the match run across line breaks.
    return [...slide.matchAll(/idx="(\d+)".*?<a:t>(\w+)/gs)].map(([, idx, text]) => `${text} ${idx}`);
  };
  // With one slot, the first text takes it. The second isn't dropped but stays on the slide under
  // the index 4294967295, which no slot here has.
  assert.deepEqual(on(1), ['left 1', 'right 4294967295']);
  // The text that had no slot finds one again. Left takes slot 2 although right began there, so
  // sides count for more than equal numbers.
  assert.deepEqual(on(2, 4), ['left 2', 'right 4']);
  assert.deepEqual(on(1, 2), ['left 1', 'right 2']);
});

test('a table goes with its placeholder to another layout, and is as wide as there is room', () => {
  const cells = '<a:tc><a:txBody><a:bodyPr/><a:p/></a:txBody></a:tc>'.repeat(2);
  const place = (x: number, cx: number) => `<a:off x="${x}" y="0"/><a:ext cx="${cx}" cy="370840"/>`;
  // The columns are 6,000,000 and 2,000,000 wide, which adds up to the 8,000,000 of the frame.
  const table = `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="2" name="T"/><p:cNvGraphicFramePr/><p:nvPr><p:ph idx="1"/></p:nvPr></p:nvGraphicFramePr><p:xfrm>${place(1_000_000, 8_000_000)}</p:xfrm><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/table"><a:tbl><a:tblGrid><a:gridCol w="6000000"/><a:gridCol w="2000000"/></a:tblGrid><a:tr h="370840">${cells}</a:tr></a:tbl></a:graphicData></a:graphic></p:graphicFrame>`;
  const builder = PptxBuilder.fromBuffer(slideFile([table]));
  const layout = '/ppt/slideLayouts/slideLayout1.xml';
  const empty = builder.getPartXml(layout)!;
  // Starts from the stored empty layout every time, so a layout holds exactly one slot for the
  // table.
  const withSlot = (x: number, cx: number) => {
    const slot = holder(9, 'idx="1"').replace(
      '<p:spPr/>',
      `<p:spPr><a:xfrm>${place(x, cx)}</a:xfrm></p:spPr>`,
    );
    return empty.replace('</p:spTree>', `${slot}</p:spTree>`);
  };
  setPartXml(builder.parts, layout, withSlot(1_000_000, 8_000_000));
  const master = { kind: 'master', partPath: '/ppt/slideMasters/slideMaster1.xml' } as const;
  const layoutPath = '/ppt/planned/Half.xml';
  runBatch(builder, [{ type: 'master.insertLayout', ...at, target: master, name: 'Half', layoutPath }]);
  // The new layout is looked up as the second in the catalog, and the path found there is used
  // from here on instead of the planned one.
  const half = builder.getSlideMasterCatalog()[0]!.layouts[1]!.partPath;
  setPartXml(builder.parts, half, withSlot(5_000_000, 4_000_000));
  const widths = (onto: string) => {
    runBatch(builder, [{ type: 'deck.changeLayout', ...at, layoutPath: onto }]);
    // Collects the frame's x and cx and then both column widths, in document order and in millions
    // of EMU. The space in the pattern keeps `x` from matching inside `cx`.
    return [...builder.getPartXml('/ppt/slides/slide1.xml')!.matchAll(/ (?:x|cx|w)="(\d+)"/g)].map(
      ([, value]) => Number(value) / 1e6,
    );
  };
  // The room is halved from 8 to 4, so the columns shrink in proportion from 6 and 2 to 3 and 1.
  assert.deepEqual(widths(half), [5, 4, 3, 1]);
  // On the way back they grow to their old widths. This runs on the deck that the line above left
  // narrowed.
  assert.deepEqual(widths(layout), [1, 8, 6, 2]);
});

test('slides from another presentation take the places of the design here, and keep those that it lacks', () => {
  // Takes `left` in points; the frame is always 127000 EMU, or 10 points, wide.
  const placed = (id: number, ph: string, left: number) => {
    const place = `<a:off x="${left * 12_700}" y="0"/><a:ext cx="127000" cy="127000"/>`;
    return holder(id, ph, 'Prompt').replace('<p:spPr/>', `<p:spPr><a:xfrm>${place}</a:xfrm></p:spPr>`);
  };
  // Puts placeholders into the layout part of the file before it is opened. The part is named
  // without a leading slash here, unlike in the operations.
  const deck = (slide: string, layout: string) =>
    withPart(slideFile([slide]), 'ppt/slideLayouts/slideLayout1.xml', text =>
      text.replace('</p:spTree>', `${layout}</p:spTree>`),
    );
  const [content, footer, picture] = ['type="body" idx="13"', 'type="ftr" idx="11"', 'type="pic" idx="14"'];
  const source = deck(
    holder(2, content, 'a') + holder(3, footer, 'b') + holder(4, picture, 'c'),
    placed(2, content, 10) + placed(3, footer, 20) + placed(4, picture, 30),
  );
  // The design here has a body at 40 points and neither a footer nor a picture. Its body also has
  // another index than the source's, 1 against 13, so the two have to be matched by type.
  const builder = PptxBuilder.fromBuffer(deck('', placed(2, 'type="body" idx="1"', 40)));
  runBatch(builder, [
    {
      type: 'deck.reuseSlides',
      slideIndex: 0,
      sourcePackage: toBase64(source),
      slideIndexes: [0],
      keepSourceFormatting: false,
    },
  ]);
  // The reused slide comes after the one already there, hence index 1.
  const seen = parsePptx(builder.parts).slides[1]!.shapes.map(({ left, width }) => [left, width]);
  // The body moves from 10 to the 40 of this design. The footer and the picture find no
  // counterpart and keep the 20 and 30 that they had from the layout of their source.
  assert.deepEqual(seen, [
    [40, 10],
    [20, 10],
    [30, 10],
  ]);
});

test('a chart fills its placeholder again when its slide is reset, and an embedded object keeps its proportions', () => {
  const target = { kind: 'layout', partPath: '/ppt/slideLayouts/slideLayout1.xml' } as const;
  // `data` starts inside the opening tag of `a:graphicData`, so it has to close that tag itself.
  // The frame is 1 by 1 point, far from the placeholder's size and proportions.
  const framed = (data: string) =>
    `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="5" name="Sales"/><p:cNvGraphicFramePr/><p:nvPr><p:ph type="chart" idx="13"/></p:nvPr></p:nvGraphicFramePr><p:xfrm><a:off x="0" y="0"/><a:ext cx="12700" cy="12700"/></p:xfrm><a:graphic><a:graphicData ${data}</a:graphicData></a:graphic></p:graphicFrame>`;
  const uri = 'uri="http://schemas.openxmlformats.org';
  const chart = framed(`${uri}/drawingml/2006/chart">`);
  const embedded = framed(
    `${uri}/presentationml/2006/ole"><p:oleObj progId="Word.Document.8"><p:embed/></p:oleObj>`,
  );
  const place = { left: 100, top: 120, width: 400, height: 200 };
  // A 1 by 1 object fits into 400 by 200 at 200 by 200, centered: 100 + (400 - 200) / 2 = 200 from
  // the left.
  const square = { left: 200, top: 120, width: 200, height: 200 };
  for (const [frame, there] of [
    [chart, place],
    [embedded, square],
  ] as const) {
    // The placeholder comes onto the layout when the slide already has its frame, so it is the
    // reset that makes the frame follow it.
    const { slides } = after(
      [frame],
      { type: 'layout.insertPlaceholder', ...at, target, placeholder: 'chart', ...place },
      { type: 'slide.reset', ...at },
    );
    const { left, top, width, height } = slides[0]!.shapes[0]!;
    assert.deepEqual({ left, top, width, height }, there);
  }
});

test('a picture is as large as fits into its placeholder, also on another layout', () => {
  const target = { kind: 'layout', partPath: '/ppt/slideLayouts/slideLayout1.xml' } as const;
  const place = { left: 100, top: 100, width: 400, height: 200 };
  const imageData =
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
  const picture = { shapeType: 'PICTURE', imageData, placeholder: { type: 'pic', index: 13 } } as const;
  // The placeholder has to be there before the reset. The picture gets a frame of its own at
  // first, which the reset must replace.
  const edits: readonly DeckOperation[] = [
    { type: 'layout.insertPlaceholder', ...at, target, placeholder: 'picture', ...place },
    { type: 'shape.insert', ...at, shape: { ...picture, left: 5, top: 5, width: 50, height: 50 } },
    { type: 'slide.reset', ...at },
  ];
  const deck = after([''], ...edits);
  const other = '/ppt/planned/Other.xml';
  const master = { kind: 'master', partPath: '/ppt/slideMasters/slideMaster1.xml' } as const;
  const moved = after(
    [''],
    ...edits,
    { type: 'master.insertLayout', ...at, target: master, name: 'Other', layoutPath: other },
    {
      type: 'layout.insertPlaceholder',
      ...at,
      target: { kind: 'layout', partPath: other },
      placeholder: 'picture',
      ...{ left: 10, top: 20, width: 60, height: 90 },
    },
    { type: 'deck.changeLayout', ...at, layoutIndex: 1 },
  );
  const places = [deck, moved].map(({ slides }) => {
    const { left, top, width, height } = slides[0]!.shapes[0]!;
    return [left, top, width, height];
  });
  // The picture is square. In 400 by 200 it becomes 200 wide and starts at 100 + 100 = 200; in 60
  // by 90 it becomes 60 high and starts at 20 + 15 = 35.
  assert.deepEqual(places, [
    [200, 100, 200, 200],
    [10, 35, 60, 60],
  ]);
});

test('a layout whose footer says nothing says what the first slide on it does, and keeps that', () => {
  const footer = (id: number, text = '') => holder(id, 'type="ftr" idx="11"', text);
  const layoutPath = '/ppt/slideLayouts/slideLayout1.xml';
  // Gives the footer text of the layout after the operations. They are made from the parsed deck,
  // because `footersOfNewSlide` needs one to work from.
  const said = (text: string, operations: (deck: ReturnType<typeof parsePptx>) => DeckOperation[]) => {
    const file = withPart(slideFile([footer(2, 'Draft')]), layoutPath.slice(1), layout =>
      layout.replace('</p:spTree>', `${footer(9, text)}</p:spTree>`),
    );
    const builder = PptxBuilder.fromBuffer(file);
    runBatch(builder, operations(parsePptx(builder.parts)));
    // The footer was put in right before the end of the shape tree, so it is the last of the
    // layout's own shapes.
    return parsePptx(builder.parts).layouts[0]!.ownShapes.at(-1)!.textContent;
  };
  const moved = (): DeckOperation[] => [{ type: 'deck.changeLayout', ...at, layoutPath }];
  // The slide has to be inserted first, since the footer operations after it are meant for the
  // slide at index 1.
  const added = (deck: ReturnType<typeof parsePptx>): DeckOperation[] => [
    { type: 'deck.insertSlide', ...at, insertIndex: 1, layoutPath },
    ...footersOfNewSlide(deck, deck.slides[0], 1, layoutPath),
  ];
  // Both ways of bringing a slide onto the layout follow one rule: an empty footer takes "Draft"
  // from the slide, and "Plan" stays.
  for (const operations of [moved, added])
    assert.deepEqual([said('', operations), said('Plan', operations)], ['Draft', 'Plan']);
});

test('title slides without footers stay without when those of the others change', () => {
  const footer = holder(3, 'type="ftr" idx="11"', 'Draft');
  // Slide 0 is the title slide and `front` is the slide whose footers are being changed. Titles
  // are left out in just the first case, where the title has no footer, another slide has one, and
  // the change starts from that other slide.
  const cases = [
    { slides: ['', footer], front: 1, notOnTitles: true },
    { slides: ['', footer], front: 0, notOnTitles: false },
    { slides: [footer, footer], front: 1, notOnTitles: false },
    { slides: ['', ''], front: 1, notOnTitles: false },
  ];
  for (const { slides, front, notOnTitles } of cases) {
    const deck = after(slides);
    const [layout] = deck.layouts;
    // Copies one layout under the ids 0 and 1. Together with `layoutId: slide.index` below, this
    // makes slide 0 a title slide and slide 1 an ordinary one.
    const layouts = ['title', 'obj'].map((layoutType, id) => ({ ...layout!, id, layoutType }));
    const placed = deck.slides.map(slide => ({ ...slide, layoutId: slide.index }));
    assert.equal(footersToChange({ slides: placed, layouts }, placed[front]!).notOnTitles, notOnTitles);
  }
});
