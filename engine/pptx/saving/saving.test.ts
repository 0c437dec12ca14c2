/*
 * Runs whole saves on small decks built in memory and looks at what lies in the resulting file.
 * Most cases start from `slideFile`, replace a few parts with damaged or unusual ones, save with
 * `saveDeck` or `applyPptxEdits`, and open the bytes again: with `LazyPartMap` for the exact
 * markup, with `parsePptx` for what a reader makes of it. Two cases call `tidyText` directly and
 * compare strings. The cases share a fixed time, an edit that does nothing and a few markup
 * builders, but no state, so they can run in any order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { readThemeStyles } from '#drawing/theme/theme-styles.ts';
import { addSlide } from '#pptx/building/add-slide.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { moveSlides } from '#pptx/building/slide-order.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { applyPptxEdits } from '#pptx/editor/apply-edits.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { builtInTableStyle } from '#pptx/reading/tables/built-in-table-styles.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { layoutPaths } from '#test-support/layout-paths.ts';
import { relationships, slideFile, slideNamespaces, withPart } from '#test-support/office-file.ts';
import { saveDeck } from './save-deck.ts';
import { tidyText } from './tidy-text.ts';

/**
 * The seconds are not zero on purpose: the stamp is cut to the minute, and the first test expects
 * `03:04:00`.
 */
const at = new Date('2026-01-02T03:04:05Z');
const nothing = () => {};
const addEmptySlide = (builder: PptxBuilder) => void addSlide(builder, layoutPaths(builder)[0]!);

/**
 * `inside` lands in the shape's own properties, which is where the tests put picture fills.
 */
const shape = (id: number, inside = '') =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="S"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr>${inside}</p:spPr></p:sp>`;

/**
 * Names the parts of the new file whose text differs from the old one. A part that was added
 * counts as changed, but one that was removed is not listed, so removals need a check of their
 * own.
 */
function changedParts(before: Uint8Array, after: Uint8Array): string[] {
  const [old, now] = [new LazyPartMap(before), new LazyPartMap(after)];
  return [...now.keys()].filter(part => getPartXml(old, part) !== getPartXml(now, part));
}

// The deck is sound, as the two shapes numbered 2 lie on different slides, so no notes are
// expected.
test('a save touches what was edited, and the next one only its own stamp', async () => {
  const file = slideFile([shape(2), shape(2)]);
  const { bytes, notes } = await saveDeck(file, addEmptySlide, { at, by: 'Ann' });
  assert.deepEqual(notes, []);
  assert.equal(parsePptx(bytes).slides.length, 3);
  // The new slide may appear among the changed parts, but neither the two old slides nor any
  // layout, master or theme. The pattern also covers the relationship parts of the old slides.
  assert.ok(!changedParts(file, bytes).some(part => /slide[12]\.xml|Layout|Master|theme/.test(part)));
  assert.match(getPartXml(new LazyPartMap(bytes), '/docProps/core.xml')!, /Ann.*2026-01-02T03:04:00Z/s);
  // The second save has another date and no name. That only the core properties differ shows that
  // the repairs, the statistics and the tidying find nothing more to do in a file they have been
  // through.
  const again = await saveDeck(bytes, nothing, { at: new Date('2027-01-01T00:00:00Z') });
  assert.deepEqual(changedParts(bytes, again.bytes), ['/docProps/core.xml']);
});

// The slide holds a date field and a slide number field in one paragraph, and only the date may
// change.
test('dates that keep themselves up to date say the day of the save, other fields stay', async () => {
  const field = (type: string, text: string) =>
    `<a:fld id="{1}" type="${type}"><a:rPr lang="de-DE"/><a:t>${text}</a:t></a:fld>`;
  const texts = (date: string) =>
    `<p:sp><p:nvSpPr><p:cNvPr id="2" name="S"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:p>${field('datetime1', date)}${field('slidenum', '7')}</a:p></p:txBody></p:sp>`;
  const file = slideFile([texts('1.1.1999'), shape(2)]);
  // Months count from 0, so this is 3 May. It is built from local parts, not from a UTC string, so
  // that the day is the same in whatever time zone the test runs.
  const { bytes } = await saveDeck(file, nothing, { at: new Date(2026, 4, 3) });
  const read = (saved: Uint8Array) => getPartXml(new LazyPartMap(saved), '/ppt/slides/slide1.xml');
  // The expected slide is built afresh with the new date in the German form. Comparing the whole
  // text also shows that the slide number still says 7, although this is the first slide.
  assert.equal(read(bytes), read(slideFile([texts('03.05.2026'), shape(2)])));
  assert.ok(!changedParts(file, bytes).includes('/ppt/slides/slide2.xml'));
});

// `rId2` and `rId4` are named by the slide until the edit takes their markup away. `rId3` is named
// nowhere from the start.
test('addresses and pictures that were taken off a slide are no longer in the file', async () => {
  const link = (id: string) => `<a:hlinkClick r:id="${id}"/>`;
  const fill = '<a:blipFill><a:blip r:embed="rId4"/></a:blipFill>';
  const file = slideFile([shape(2, fill) + link('rId2')], {
    'ppt/media/old.png': 'x',
    'ppt/slides/_rels/slide1.xml.rels': relationships({
      rId1: ['slideLayout', '../slideLayouts/slideLayout1.xml'],
      rId2: ['hyperlink', 'https://one.example/', true],
      rId3: ['hyperlink', 'https://unnamed.example/', true],
      rId4: ['image', '../media/old.png'],
    }),
  });
  const slide = '/ppt/slides/slide1.xml';
  const withoutBoth = (builder: PptxBuilder) =>
    builder.setPartXml(slide, builder.getPartXml(slide)!.replace(fill, '').replace(link('rId2'), ''));
  const saved = new LazyPartMap((await saveDeck(file, withoutBoth, { at })).bytes);
  const links = getPartXml(saved, '/ppt/slides/_rels/slide1.xml.rels')!;
  // Only links that lost their name during the edit go. `rId3` stays because it was unnamed
  // already when the deck was opened, and `rId1` because a layout link is never named in the
  // slide's markup.
  assert.deepEqual([...links.matchAll(/Id="(\w+)"/g)].map(([, id]) => id).sort(), ['rId1', 'rId3']);
  // With its only link gone the picture is unreferenced, so the part goes too.
  assert.ok(!saved.has('/ppt/media/old.png'));
});

// Slide 1 has two shapes numbered 2 and a picture with an unknown relationship. Slide 2 has no
// layout and a picture file that is absent. The relationships of slide 3 are cut off, and what is
// left of them names no layout. In the slide list 256 occurs twice and 7 is too low, and the
// master has no number.
test('what programs leave broken is mended before it is saved, and told', async () => {
  const broken = slideFile(
    [shape(2) + shape(2, '<a:blipFill><a:blip r:embed="rId77"/></a:blipFill>'), '', ''],
    {
      'ppt/presentation.xml': `<p:presentation ${slideNamespaces}><p:sldMasterIdLst><p:sldMasterId r:id="rId1"/></p:sldMasterIdLst><p:sldIdLst><p:sldId id="256" r:id="rId10"/><p:sldId id="256" r:id="rId11"/><p:sldId id="7" r:id="rId12"/></p:sldIdLst></p:presentation>`,
      'ppt/slides/_rels/slide2.xml.rels': relationships({ rId1: ['image', '../media/a.png'] }),
      'ppt/slides/_rels/slide3.xml.rels': '<Relationships><Relationship Id="rId1" Type="t" Target="x"',
    },
  );
  const { bytes, notes } = await saveDeck(broken, nothing, { at });
  // Each note is cut at its first colon, which leaves the part it speaks of. The order is that of
  // the steps: relationships, layouts, slide list, pictures, and last the absent parts, which are
  // handled after the edit. A step that is moved changes this list.
  assert.deepEqual(
    notes.map(note => note.replace(/:.*/, '')),
    [
      'Repaired ppt/slides/_rels/slide3.xml.rels',
      'Repaired ppt/slides/slide2.xml',
      'Repaired ppt/slides/slide3.xml',
      'Repaired the slide list',
      'Repaired ppt/slides/slide1.xml',
      'ppt/media/a.png was missing from this file',
    ],
  );
  const { slides, masters } = parsePptx(bytes);
  assert.equal(new Set(slides.map(slide => slide.sldId)).size, 3);
  // The second shape gets a number of its own, and no note tells of it.
  assert.deepEqual(
    slides[0]!.shapes.map(each => each.id),
    [2, 3],
  );
  // The master's new number comes from the row that it shares with the layouts. This is mended
  // without a note as well.
  assert.ok(masters[0]!.registrationId! > 2_147_483_649);
  // Saving the mended file again tells of nothing, so no repair leaves something for the next save
  // to mend.
  assert.deepEqual((await saveDeck(bytes, nothing, { at })).notes, []);
});

// Every relationship here but the layout leads to a part that isn't in the file, and the outcome
// depends on its kind.
test('a deck does without parts that are missing, where it can', async () => {
  const file = slideFile(['<p:pic><p:blipFill><a:blip r:embed="rId2"/></p:blipFill></p:pic>', ''], {
    'ppt/slides/_rels/slide1.xml.rels': relationships({
      rId1: ['slideLayout', '../slideLayouts/slideLayout1.xml'],
      rId2: ['image', '../media/gone.png'],
      rId3: ['customThing', 'odd.xml'],
      rId4: ['notesSlide', '../notesSlides/gone.xml'],
      rId5: ['diagramLayout', '../diagrams/gone.xml'],
      rId6: ['theme', '../theme/gone.xml'],
    }),
  });
  const saved = new LazyPartMap((await saveDeck(file, nothing, { at })).bytes);
  assert.doesNotMatch(getPartXml(saved, '/ppt/slides/slide1.xml')!, /embed/);
  const links = getPartXml(saved, '/ppt/slides/_rels/slide1.xml.rels')!;
  // One comparison checks two things: the link of an unknown kind stays although its target is
  // absent, and the link to the notes is gone.
  assert.deepEqual(links.match(/customThing|notesSlide/g), ['customThing']);
  // Its diagram has to name a layout, if an empty one.
  assert.match(getPartXml(saved, '/ppt/diagrams/gone.xml')!, /<dgm:layoutNode\/>/);
  // The theme isn't dropped either: a part with colors is written at the path that the link names.
  assert.match(getPartXml(saved, '/ppt/theme/gone.xml')!, /<a:accent1>/);
});

// Three things are absent: the workbook of an embedded object, the data of a picture effect, and
// the master of the notes page. The preview picture, `image1.png`, is there, so the object has
// something to be replaced by.
test('an object without its file becomes its picture, and notes without their master get a plain one', async () => {
  const image = (rest = '') =>
    `<p:blipFill><a:blip r:embed="rId2">${rest}</a:blip><a:stretch><a:fillRect/></a:stretch></p:blipFill>`;
  const place = '<a:off x="1" y="2"/><a:ext cx="30" cy="40"/>';
  const object = `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="4" name="Table"/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr><p:xfrm>${place}</p:xfrm><a:graphic><a:graphicData uri="ole"><p:oleObj r:id="rId3" progId="Excel.Sheet.12"><p:embed/><p:pic>${image()}</p:pic></p:oleObj></a:graphicData></a:graphic></p:graphicFrame>`;
  const effects =
    '<a:extLst><a:ext uri="{BEBA}"><a14:imgProps xmlns:a14="a14"><a14:imgLayer r:embed="rId4"/></a14:imgProps></a:ext></a:extLst>';
  const file = slideFile([`${object}<p:pic>${image(effects)}</p:pic>`], {
    'ppt/slides/_rels/slide1.xml.rels': relationships({
      rId1: ['slideLayout', '../slideLayouts/slideLayout1.xml'],
      rId2: ['image', '../media/image1.png'],
      rId3: ['package', '../embeddings/gone.xlsx'],
      rId4: ['hdphoto', '../media/gone.wdp'],
      rId5: ['notesSlide', '../notesSlides/notesSlide1.xml'],
    }),
    'ppt/media/image1.png': new Uint8Array(9),
    'ppt/notesSlides/notesSlide1.xml': `<p:notes ${slideNamespaces}><p:cSld><p:spTree/></p:cSld></p:notes>`,
    'ppt/notesSlides/_rels/notesSlide1.xml.rels': relationships({
      rId1: ['notesMaster', '../notesMasters/gone.xml'],
      rId2: ['slide', '../slides/slide1.xml'],
    }),
  });
  const saved = new LazyPartMap((await saveDeck(file, nothing, { at })).bytes);
  const slide = getPartXml(saved, '/ppt/slides/slide1.xml')!;
  // The picture inside the object has no name or place of its own here; it takes the number, the
  // name and the size of the frame it replaces.
  assert.match(slide, /<p:pic><p:nvPicPr><p:cNvPr id="4" name="Table"\/>.*<a:ext cx="30" cy="40"\/>/);
  assert.doesNotMatch(slide, /graphicFrame|imgLayer/);
  // The links to the workbook and to the effect data must go together with the markup that named
  // them.
  assert.doesNotMatch(getPartXml(saved, '/ppt/slides/_rels/slide1.xml.rels')!, /gone/);
  // The path of the new master is read from the link, so the test doesn't depend on how the part
  // is called.
  const [, master] = /Target="([^"]*notesMaster[^"]*)"/.exec(
    getPartXml(saved, '/ppt/notesSlides/_rels/notesSlide1.xml.rels')!,
  )!;
  // The target is relative to the folder of the notes page, so `../notesMasters/x.xml` stands for
  // `/ppt/notesMasters/x.xml`.
  assert.ok(saved.has(master!.replace('..', '/ppt')));
});

// The slide holds a title, and of the two layouts that the master lists, `title.xml` is the one
// made with a title placeholder.
test('a slide gets the best layout that is left, and a silent transition keeps no action', async () => {
  const holder = (type: string) =>
    `<p:sp><p:nvSpPr><p:cNvPr id="2" name=""/><p:cNvSpPr/><p:nvPr><p:ph type="${type}"/></p:nvPr></p:nvSpPr><p:spPr/></p:sp>`;
  const sound =
    '<p:transition><p:sndAc><p:stSnd><p:snd r:embed="rId2" name="a"/></p:stSnd></p:sndAc></p:transition>';
  const layout = (type: string) =>
    `<p:sldLayout ${slideNamespaces}><p:cSld><p:spTree>${holder(type)}</p:spTree></p:cSld></p:sldLayout>`;
  // `link` brings the layout relationship or nothing, while `rId2` is always the sound whose file
  // is absent. The transition is put in afterwards, since it belongs behind the shapes, at the end
  // of the slide.
  const fileWith = (link: Parameters<typeof relationships>[0]) =>
    withPart(
      slideFile([holder('title')], {
        'ppt/slides/_rels/slide1.xml.rels': relationships({
          ...link,
          rId2: ['audio', '../media/gone.wav'],
        }),
        'ppt/slideMasters/slideMaster1.xml': `<p:sldMaster ${slideNamespaces}><p:cSld><p:spTree/></p:cSld><p:sldLayoutIdLst><p:sldLayoutId id="2147483649" r:id="rId1"/><p:sldLayoutId id="2147483650" r:id="rId3"/></p:sldLayoutIdLst></p:sldMaster>`,
        'ppt/slideMasters/_rels/slideMaster1.xml.rels': relationships({
          rId1: ['slideLayout', '../slideLayouts/slideLayout1.xml'],
          rId2: ['theme', '../theme/theme1.xml'],
          rId3: ['slideLayout', '../slideLayouts/title.xml'],
        }),
        'ppt/slideLayouts/title.xml': layout('title'),
      }),
      'ppt/slides/slide1.xml',
      text => text.replace('</p:sld>', `${sound}</p:sld>`),
    );
  // Its layout is missing, or it never had one.
  const links: readonly Parameters<typeof relationships>[0][] = [
    { rId1: ['slideLayout', '../slideLayouts/gone.xml'] },
    {},
  ];
  // The two cases take different ways through the save: a slide that never had a layout gets one
  // before the edit, while a link to an absent layout is left to the step for missing parts after
  // it. Both have to end at the same layout.
  for (const link of links) {
    const saved = new LazyPartMap((await saveDeck(fileWith(link), nothing, { at })).bytes);
    assert.match(getPartXml(saved, '/ppt/slides/_rels/slide1.xml.rels')!, /slideLayouts\/title\.xml/);
    // The transition itself stays; only the sound action inside it goes.
    assert.match(getPartXml(saved, '/ppt/slides/slide1.xml')!, /<p:transition><\/p:transition>/);
  }
});

// The comments lie in a folder with an unusual name that has spaces in it, so they can only be
// found by following the slide's relationship, not by the usual path.
test('authors stay as long as a comment names them, wherever it lies', async () => {
  const authors = '<p:cmAuthorLst><p:cmAuthor id="0"/><p:cmAuthor id="1"/></p:cmAuthorLst>';
  const file = slideFile([''], {
    'ppt/_rels/presentation.xml.rels': relationships({
      rId1: ['slideMaster', 'slideMasters/slideMaster1.xml'],
      rId2: ['commentAuthors', 'commentAuthors.xml'],
      rId10: ['slide', 'slides/slide1.xml'],
    }),
    'ppt/slides/_rels/slide1.xml.rels': relationships({
      rId1: ['slideLayout', '../slideLayouts/slideLayout1.xml'],
      rId2: ['comments', '../notes of others/remarks.xml'],
    }),
    'ppt/commentAuthors.xml': authors,
    'ppt/notes of others/remarks.xml': '<p:cmLst><p:cm authorId="1"/></p:cmLst>',
  });
  const saved = new LazyPartMap((await saveDeck(file, nothing, { at })).bytes);
  // No comment names author 0, so that entry goes. The rest of the list must stay as it was,
  // character for character.
  assert.equal(getPartXml(saved, '/ppt/commentAuthors.xml'), authors.replace('<p:cmAuthor id="0"/>', ''));
});

// Each pair gives the text before and after. Where the two are equal, as in the last pair, the
// text must not be touched.
test('text properties that an edit left in disorder are put in order', () => {
  // The paragraph case takes three rounds, since only the outermost element in disorder is
  // rearranged in each: first the paragraph, then its `pPr`, then the `defRPr` within. The second
  // `pPr` is dropped, while both runs stay. In the last pair `rPr` has the right name but not the
  // drawing namespace, so its children keep their order.
  const cases = [
    ['<a:rPr><a:latin/><a:solidFill/></a:rPr>', '<a:rPr><a:solidFill/><a:latin/></a:rPr>'],
    ['<a:rPr><a:solidFill/><a:gradFill/></a:rPr>', '<a:rPr><a:gradFill/></a:rPr>'],
    [
      '<a:effectLst><a:softEdge/><a:outerShdw/><a:glow/></a:effectLst>',
      '<a:effectLst><a:glow/><a:outerShdw/><a:softEdge/></a:effectLst>',
    ],
    [
      '<a:p><a:r/><a:pPr><a:defRPr><a:cs/><a:ea/></a:defRPr><a:buNone/></a:pPr><a:endParaRPr/><a:r/><a:pPr/></a:p>',
      '<a:p><a:pPr><a:buNone/><a:defRPr><a:ea/><a:cs/></a:defRPr></a:pPr><a:r/><a:r/><a:endParaRPr/></a:p>',
    ],
    [
      '<a:schemeClr val="Text1"/><a:schemeClr val="own"/>',
      '<a:schemeClr val="tx1"/><a:schemeClr val="own"/>',
    ],
    ['<a:t>A & B &amp; &#38;<![CDATA[&]]></a:t>', '<a:t>A &amp; B &amp; &#38;<![CDATA[&]]></a:t>'],
    ['<a:p> <a:r/> </a:p><p:rPr><p:b/><p:a/></p:rPr>', '<a:p> <a:r/> </a:p><p:rPr><p:b/><p:a/></p:rPr>'],
  ] as const;
  // The namespaces have to be declared around each case, because elements are rearranged by their
  // vocabulary and not by their prefix.
  const part = (inside: string) => `<p:sld ${slideNamespaces}>${inside}</p:sld>`;
  for (const [given, expected] of cases) assert.equal(tidyText(part(given)), part(expected));
  // Text that can't be read as markup comes back as it was, without an error.
  assert.equal(tidyText('<broken'), '<broken');
});

test('objects that ask for a drawing which their slide lacks are replaced by their pictures', () => {
  const frame = (attributes: string) =>
    `<p:graphicFrame><mc:AlternateContent xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006"><mc:Choice Requires="v"><p:oleObj ${attributes}/></mc:Choice><mc:Fallback><p:oleObj><p:pic/></p:oleObj></mc:Fallback></mc:AlternateContent></p:graphicFrame>`;
  const slide = (inside: string) => `<p:sld ${slideNamespaces}>${inside}</p:sld>`;
  const broken = frame('progId="TCLayout.ActiveDocument.1"');
  assert.equal(tidyText(slide(broken)), slide('<p:pic/>'));
  // Each of these differs from the broken frame in one point: another program, or a `spid` that
  // names its drawing. The third one kept, below, has a `legacyDrawing` on its slide.
  const others = [frame('progId="Excel.Sheet.12"'), frame('spid="s1" progId="TCLayout.ActiveDocument.1"')];
  for (const kept of [...others, `${broken}<p:legacyDrawing/>`])
    assert.equal(tidyText(slide(kept)), slide(kept));
});

// An added slide goes to the end and leaves the first one alone, so the picture stays. Moving the
// first slide back by one puts another in front. Both slides are empty, which doesn't matter: the
// stored byte arrays are compared by identity, not by content.
test('the small picture of a deck goes when its first slide changes', async () => {
  const file = slideFile(['', ''], {
    '_rels/.rels': relationships({
      rId1: ['officeDocument', 'ppt/presentation.xml'],
      rId2: ['thumbnail', 'docProps/t.jpeg'],
    }),
    'docProps/t.jpeg': 'picture',
  });
  const partsAfter = async (edit: (builder: PptxBuilder) => void) =>
    new LazyPartMap((await saveDeck(file, edit, { at })).bytes);
  assert.ok((await partsAfter(addEmptySlide)).has('/docProps/t.jpeg'));
  const moved = await partsAfter(builder => moveSlides(builder, builder.getSlidePartPaths().slice(0, 1), 1));
  assert.ok(!moved.has('/docProps/t.jpeg'));
});

// Slide 2 breaks off in the middle of a word, with its text, its shape and the slide itself left
// open.
test('a damaged slide is copied as it is stored, and edited as far as it can be read', async () => {
  const damaged = withPart(
    slideFile([shape(2), shape(2)]),
    'ppt/slides/slide2.xml',
    text => `${text.slice(0, text.indexOf('<p:spPr>'))}<p:txBody><a:p><a:r><a:t>Cut o`,
  );
  const stored = getPartXml(new LazyPartMap(damaged), '/ppt/slides/slide2.xml');
  const saved = (operation: DeckOperation) =>
    applyPptxEdits(damaged, [operation], { stamp: { at, by: 'Ann' } });
  // Slide indexes count from 0, so this copies `slide2.xml`. The copy must hold the same broken
  // text, not a mended one.
  const copied = await saved({ type: 'deck.duplicateSlide', slideIndex: 1 });
  assert.equal(getPartXml(new LazyPartMap(copied.bytes), '/ppt/slides/slide3.xml'), stored);
  const runs = [{ text: 'Whole' }];
  // An edit of the damaged slide itself does work: the shape is found by its number, and its new
  // text can be read back.
  const typed = await saved({ type: 'shape.text', slideIndex: 1, shapeId: '2', runs });
  assert.equal(parsePptx(typed.bytes).slides[1]!.shapes[0]!.textContent, 'Whole');
  // An edit of another slide must leave the damaged one exactly as it is stored.
  const elsewhere = await saved({ type: 'slide.hidden', slideIndex: 0, hidden: true });
  assert.equal(getPartXml(new LazyPartMap(elsewhere.bytes), '/ppt/slides/slide2.xml'), stored);
});

test('the file defines the styles of new tables as they are drawn here, each once', async () => {
  const id = '{5C22544A-7EE6-4342-B048-85BDC9FD1C3A}';
  const place = { left: 10, top: 10, width: 300, height: 100, values: [['Head'], ['1']] };
  const insert: DeckOperation = { type: 'table.insert', slideIndex: 0, unit: 'pt', table: place };
  const { bytes } = await applyPptxEdits(slideFile(['']), [insert], { stamp: { at } });
  // The second table goes into the file that the first save wrote, so its style is defined there
  // already.
  const again = await applyPptxEdits(bytes, [insert], { stamp: { at } });
  const list = getPartXml(new LazyPartMap(again.bytes), '/ppt/tableStyles.xml')!;
  // Splitting at the id gives two pieces only if it occurs exactly once; a second definition would
  // give three.
  assert.equal(list.split(`styleId="${id}"`).length, 2);
  const [drawn] = parsePptx(again.bytes).slides[0]!.shapes;
  const { parts } = drawn!.tableData!.tableStyle!;
  assert.deepEqual(parts, builtInTableStyle(id, { colors: {}, theme: readThemeStyles(undefined) })!.parts);
});
