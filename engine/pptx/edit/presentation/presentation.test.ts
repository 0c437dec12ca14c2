/*
 * Runs presentation-wide edits through `runBatch` on small packages held in memory, then checks
 * them in the model that `parsePptx` reads and, where exact markup counts, in the text of the
 * stored part. Every test makes its own `PptxBuilder` from `slideFile`, so tests share no state.
 * Within a test the batches act on one builder in turn, and later checks build on what earlier
 * edits left there.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { addLink } from '#pptx/building/package-links.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { type ShowSettings, usualShow } from '#pptx/deck-model/show-settings.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';
import { relationships, slideFile } from '#test-support/office-file.ts';
import type { ViewState } from './view-state.ts';

test('a show that was set up is read as it was written, and keeps what it says besides', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['', '', '']));
  const set = (show: ShowSettings) => runBatch(builder, [{ type: 'presentation.show', slideIndex: 0, show }]);
  assert.equal(parsePptx(builder.parts).show, undefined);
  set({ ...usualShow, kind: 'kiosk', loops: true, slides: { from: 1, to: 2 } });
  const properties = '/ppt/presProps.xml';
  // The changed pen color is a marker for what later edits must leave alone. The replacement needs
  // the first edit to have written `val="red"`; without that the text stays as it was and the
  // match for blue below fails.
  const colored = getPartXml(builder.parts, properties)!.replace('val="red"', 'val="blue"');
  builder.setPartXml(properties, colored);
  // The second case has to clear the loop and the slide range of the first, and the third the
  // flags of the second. `usualShow` has to come last because the markup check after the loop
  // expects its elements.
  const cases: readonly ShowSettings[] = [
    { ...usualShow, kind: 'kiosk', loops: true, slides: { from: 1, to: 2 } },
    { ...usualShow, kind: 'browse', withoutAnimation: true, isManual: true },
    usualShow,
  ];
  for (const show of cases) {
    set(show);
    assert.deepEqual(parsePptx(builder.parts).show, show);
  }
  assert.match(getPartXml(builder.parts, properties)!, /<p:present\/><p:sldAll\/><p:penClr>.*blue/);
  assert.throws(() => set({ ...usualShow, slides: { customShow: 7 } }), /Custom show 7 does not exist/);
});

test('guides lie where they were put, and stay away once they were taken away', () => {
  const view =
    '<p:viewPr xmlns:p="http://schemas.openxmlformats.org/presentationml/2006/main"><p:slideViewPr><p:cSldViewPr><p:cViewPr/></p:cSldViewPr></p:slideViewPr></p:viewPr>';
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  builder.setPartXml('/ppt/viewProps.xml', view);
  addLink(builder.parts, builder.presentationPartPath, 'viewProps', '/ppt/viewProps.xml');
  const guides = [
    { orientation: 'horizontal', position: 270, color: '#FF0000' },
    { orientation: 'vertical', position: 12.5 },
  ] as const;
  const set = (next: readonly (typeof guides)[number][]) =>
    runBatch(builder, [{ type: 'presentation.guides', slideIndex: 0, guides: next }]);
  assert.equal(parsePptx(builder.parts).guides, undefined);
  set(guides);
  const read = parsePptx(builder.parts).guides!.map(({ orientation, position }) => [orientation, position]);
  assert.deepEqual(read, [
    ['horizontal', 270],
    ['vertical', 12.5],
  ]);
  // The file counts eight units for one of the model's: 270 × 8 = 2160.
  assert.match(getPartXml(builder.parts, '/ppt/viewProps.xml')!, /<p:guide orient="horz" pos="2160"\/>/);
  set([]);
  // Guides that were taken away read as an empty list, while a view that had none yet gives
  // undefined.
  assert.deepEqual(parsePptx(builder.parts).guides, []);
});

test('masters and layouts have guides of their own', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  const { masters, layouts } = parsePptx(builder.parts);
  const [master, layout] = [masters[0]!.id, layouts[0]!.partPath];
  const guide = (position: number) => ({ orientation: 'vertical', position }) as const;
  const set = (kind: 'master' | 'layout', partPath: string, position: number): DeckOperation => ({
    type: 'presentation.guides',
    slideIndex: 0,
    target: { kind, partPath },
    guides: [guide(position)],
  });
  runBatch(builder, [set('master', master, 100), set('layout', layout, 200), set('layout', layout, 300)]);
  const deck = parsePptx(builder.parts);
  assert.partialDeepStrictEqual(
    [deck.masters[0]!.guides, deck.layouts[0]!.guides],
    [[guide(100)], [guide(300)]],
  );
  // The partial comparison lets additional guides pass, so the length is checked on its own. The
  // presentation's own guides stay undefined, since each edit named a target.
  assert.deepEqual([deck.layouts[0]!.guides!.length, deck.guides], [1, undefined]);
});

test('slides of another presentation bring its guides along on their master, and their design only once', () => {
  const guide = { orientation: 'vertical', position: 100 } as const;
  const other = PptxBuilder.fromBuffer(slideFile(['']));
  runBatch(other, [
    { type: 'presentation.guides', slideIndex: 0, guides: [guide] },
    { type: 'deck.applyTheme', slideIndex: 0, slideIndices: [0], colors: { accent1: '#123456' } },
  ]);
  const file = Buffer.from(writePackage(other.parts)).toString('base64');
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  const reuse: DeckOperation = {
    ...{ type: 'deck.reuseSlides', slideIndex: 0, slideIndexes: [0], keepSourceFormatting: true },
    sourcePackage: file,
  };
  runBatch(builder, [reuse]);
  // The second run finds the design already there: the deck ends with two masters, its own and the
  // one brought along, not three.
  runBatch(builder, [reuse]);
  const { masters, guides } = parsePptx(builder.parts);
  assert.deepEqual([masters.length, guides], [2, undefined]);
  assert.partialDeepStrictEqual(
    masters.map(master => master.guides ?? []),
    [[], [guide]],
  );
});

test('a replaced font goes from text that names it and from text that has it from the theme', () => {
  const text = (look: string) => `<a:p><a:r>${look}<a:t>A</a:t></a:r></a:p>`;
  const style = '<p:style><a:fontRef idx="minor"><a:schemeClr val="lt1"/></a:fontRef></p:style>';
  const shape = (id: number, styled: string, look: string) =>
    `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="S"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/>${styled}<p:txBody><a:bodyPr/><a:lstStyle/>${text(look)}</p:txBody></p:sp>`;
  const named = (face: string) => `<a:rPr><a:latin typeface="${face}" panose="1"/></a:rPr>`;
  const shapes = [
    shape(2, '', named('Calibri')),
    shape(3, '', named('Arial')),
    shape(4, '', named('+mn-lt')),
    shape(5, style, ''),
    shape(6, style, named('Arial')),
  ];
  const namespaces = 'xmlns:c="c" xmlns:a="a"';
  // Both fonts of the override are Arial, so the second chart doesn't show Calibri, although its
  // markup equals the first one's.
  const override =
    '<a:fontScheme name="O"><a:majorFont><a:latin typeface="Arial"/></a:majorFont><a:minorFont><a:latin typeface="Arial"/></a:minorFont></a:fontScheme>';
  const chart = `<c:chartSpace ${namespaces}><c:chart/></c:chartSpace>`;
  const builder = PptxBuilder.fromBuffer(
    slideFile([shapes.join('')], {
      'ppt/charts/chart1.xml': chart,
      'ppt/charts/chart2.xml': chart,
      'ppt/charts/_rels/chart2.xml.rels': relationships({ rId1: ['themeOverride', '../theme/own.xml'] }),
      'ppt/theme/own.xml': `<a:themeOverride ${namespaces}>${override}</a:themeOverride>`,
    }),
  );
  runBatch(builder, [{ type: 'deck.replaceFonts', slideIndex: 0, from: 'Calibri', to: 'Georgia' }]);
  // A chart has its font from the theme, or from its own.
  assert.match(getPartXml(builder.parts, '/ppt/charts/chart1.xml')!, /<a:latin typeface="Georgia"\/>/);
  assert.equal(getPartXml(builder.parts, '/ppt/charts/chart2.xml'), chart);
  const slide = getPartXml(builder.parts, '/ppt/slides/slide1.xml')!;
  const faces = [...slide.matchAll(/typeface="([^"]*)"/g)].map(([, face]) => face);
  // In the order of the shapes: Calibri is replaced; Arial stays; `+mn-lt` stands for the theme's
  // Calibri and is replaced; the fourth named no font and had Calibri through its style, so it
  // gains a name; the fifth has the same style, but its own Arial wins.
  assert.deepEqual(faces, ['Georgia', 'Arial', 'Georgia', 'Georgia', 'Arial']);
  assert.match(getPartXml(builder.parts, '/ppt/theme/theme1.xml')!, /Calibri/);
});

test('text boxes have another font, too, where notes have a theme of their own', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  // Ends before the closing tag of `defaultTextStyle`, which is added where this goes into the
  // part.
  const usual =
    '<p:defaultTextStyle><a:lvl1pPr><a:defRPr><a:latin typeface="+mn-lt"/></a:defRPr></a:lvl1pPr>';
  const main = getPartXml(builder.parts, '/ppt/presentation.xml')!;
  const end = '</p:presentation>';
  builder.setPartXml('/ppt/presentation.xml', main.replace(end, `${usual}</p:defaultTextStyle>${end}`));
  const at = { slideIndex: 0 };
  // The order counts: the notes come first and bring a master with a theme of their own, then
  // Verdana enters the slides' theme, and only then is there something to replace. The
  // presentation part links to both masters, and its default text has to resolve `+mn-lt` through
  // the slides' theme to count as Verdana.
  runBatch(builder, [
    { type: 'slide.notes', ...at, text: 'Say' },
    { type: 'deck.applyTheme', ...at, slideIndices: [0], fonts: { body: 'Verdana' } },
    { type: 'deck.replaceFonts', ...at, from: 'Verdana', to: 'Georgia' },
  ]);
  assert.match(getPartXml(builder.parts, '/ppt/presentation.xml')!, /typeface="Georgia"/);
});

test('a font is replaced where it shows: in the slides of one design, and in diagrams', () => {
  const box =
    '<p:sp><p:nvSpPr><p:cNvPr id="2" name="B"/><p:cNvSpPr txBox="1"/><p:nvPr/></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:p><a:r><a:t>A</a:t></a:r></a:p></p:txBody></p:sp>';
  const builder = PptxBuilder.fromBuffer(slideFile([box, box]));
  const at = { slideIndex: 0 };
  const place = { left: 60, top: 60, width: 300, height: 200 };
  // The theme goes to the first slide alone, so the deck has two designs and the usual text means
  // a different font in each. Georgia can't be written into the presentation part then, as it
  // would reach the second slide too; the first slide's box has to name it.
  runBatch(builder, [
    { type: 'deck.applyTheme', ...at, slideIndices: [0], fonts: { body: 'Verdana' } },
    { type: 'smartart.insert', ...at, frameId: 'team', box: place, layoutId: 'urn:kestro:diagrams:chart' },
    { type: 'deck.replaceFonts', ...at, from: 'Verdana', to: 'Georgia' },
  ]);
  const shown = parsePptx(builder.parts).slides.map(({ shapes }) =>
    shapes.flatMap(({ textLines = [] }) => textLines.flatMap(({ runs }) => runs.map(run => run.fontName))),
  );
  assert.deepEqual([...new Set(shown[0])], ['Georgia']);
  assert.deepEqual(shown[1], [undefined], 'the other design keeps its font');
});

test('a presentation asks once to be opened read-only, and not at all after that was taken back', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  const set = (enabled: boolean) =>
    runBatch(builder, [{ type: 'presentation.readOnlyRecommended', slideIndex: 0, enabled }]);
  runBatch(builder, [{ type: 'presentation.show', slideIndex: 0, show: usualShow }]);
  // Asking twice must not leave two entries, taking back twice must not fail, and the last round
  // asks again after a removal.
  for (const enabled of [true, true, false, false, true]) {
    set(enabled);
    assert.equal(parsePptx(builder.parts).readOnlyRecommended === true, enabled);
  }
  const text = getPartXml(builder.parts, '/ppt/presProps.xml')!;
  // A second `p:ext` would break the match, as `[^>]*` doesn't cross a tag's end and the closing
  // tags must follow directly.
  assert.match(
    text,
    /<\/p:showPr><p:extLst><p:ext [^>]*><p1710:readOnlyRecommended [^>]*\/><\/p:ext><\/p:extLst>/,
  );
});

test('notes pages that are turned take along what stands on their master', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  const run = (...operations: DeckOperation[]) => runBatch(builder, operations);
  run({ type: 'slide.notes', slideIndex: 0, text: 'Say' });
  run({ type: 'presentation.notesSize', slideIndex: 0, cx: 9_144_000, cy: 6_858_000 });
  const { notesSize } = parsePptx(builder.parts);
  assert.ok(notesSize && notesSize.width > notesSize.height);
  const master = getPartXml(builder.parts, '/ppt/notesMasters/notesMaster1.xml')!;
  // Six places are left once the first match is dropped; each has to end inside the turned page,
  // for instance with `x + cx` at most 9144000.
  const places = [...master.matchAll(/<a:off x="(\d+)" y="(\d+)"\/><a:ext cx="(\d+)" cy="(\d+)"/g)].slice(1);
  assert.equal(places.length, 6);
  for (const [, x, y, cx, cy] of places) {
    assert.ok(Number(x) + Number(cx) <= 9_144_000 && Number(y) + Number(cy) <= 6_858_000);
  }
  const [, , , cx, cy] = places[2]!;
  assert.ok(Math.abs(Number(cx) / Number(cy) - 16 / 9) < 0.001, 'the slide keeps its form');
});

test('other programs find a presentation as it was last looked at', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  const set = (state: ViewState) =>
    runBatch(builder, [{ type: 'presentation.viewState', slideIndex: 0, ...state }]);
  set({ gridSpacing: { cx: 180_000, cy: 180_000 }, snapToGrid: false, restoredLeft: 20.5 });
  // Sets other fields than the call before; the checks expect the values of both calls, so a field
  // that isn't given has to stay.
  set({ lastView: 'sldSorterView', sorterScale: { n: 2, d: 3 }, slideScale: { n: 50, d: 100 } });
  const { viewSnap, normalView, sorterScale, gridSpacing } = parsePptx(builder.parts);
  assert.equal(viewSnap?.snapToGrid, false);
  assert.deepEqual(normalView, { restoredLeft: 21, restoredTop: 94_660, slideScale: { n: 50, d: 100 } });
  assert.deepEqual(sorterScale, { n: 2, d: 3 });
  assert.equal(gridSpacing?.width, gridSpacing?.height);
  const text = getPartXml(builder.parts, '/ppt/viewProps.xml')!;
  assert.match(text, /lastView="sldSorterView"/);
  // Opening tags in document order. The sorter view comes with the second call, yet has to stand
  // before the `gridSpacing` that the first one wrote. The root `viewPr` isn't caught, since the
  // pattern needs letters before a capital `ViewPr`.
  const order = [...text.matchAll(/<p:(\w+ViewPr|gridSpacing)\b/g)].map(([, name]) => name);
  assert.deepEqual(order, [
    'normalViewPr',
    'slideViewPr',
    'cSldViewPr',
    'cViewPr',
    'sorterViewPr',
    'cViewPr',
    'gridSpacing',
  ]);
  assert.equal(parsePptx(builder.parts).lastView, 'sldSorterView');
  // Both values are stored as an absence: `fit` removes the scale, and `sldView` leaves no
  // `lastView` attribute.
  set({ lastView: 'sldView', slideScale: 'fit' });
  assert.equal(parsePptx(builder.parts).normalView?.slideScale, undefined);
  assert.doesNotMatch(getPartXml(builder.parts, '/ppt/viewProps.xml')!, /lastView/);
});
