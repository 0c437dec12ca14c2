/*
 * Builds small decks in memory, runs `importSlides` on a target and a source, and checks what the
 * target then holds. Some checks read parts, links and the master catalog straight from the
 * builder; others write the package and parse it again, so that they see what a reader of the
 * stored deck would. The import changes both decks, so a source serves for one import only and the
 * state to compare with is taken before it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { addLink, linkedPart, linksOf } from '#pptx/building/package-links.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';
import { pruneUnreferencedParts } from '#pptx/stored/unused-parts/prune.ts';
import { slideFile } from '#test-support/office-file.ts';
import { importSlides } from './import-slides.ts';

/**
 * The text goes into the markup unescaped, so it has to be valid XML. The empty `p:nvPr` makes
 * this a shape outside placeholders.
 */
const shape = (text: string) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="2" name="S"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:p><a:r><a:t>${text}</a:t></a:r></a:p></p:txBody></p:sp>`;

test('slides of a deck with the same design join it without bringing the design again', () => {
  const builder = PptxBuilder.fromBuffer(slideFile([shape('one'), shape('two')]));
  const source = PptxBuilder.fromBuffer(slideFile([shape('new'), shape('other')]));
  const [path] = source.getSlidePartPaths();
  // Taken before the import, so that the comparison below shows that no master or layout was
  // registered on the way.
  const masters = builder.getSlideMasterCatalog();
  // Positions count from zero: 1 puts the copy between "one" and "two".
  const [copy] = importSlides(builder, source, [path!], { at: 1, design: 'source' });
  pruneUnreferencedParts(builder.parts);
  assert.equal(builder.getSlidePartPaths()[1], copy);
  assert.deepEqual(builder.getSlideMasterCatalog(), masters);
  const texts = parsePptx(writePackage(builder.parts)).slides.map(slide => slide.shapes[0]!.textContent);
  assert.deepEqual(texts, ['one', 'new', 'two']);
});

test('slides of another design bring it along, or take on the one that is there', () => {
  // An empty design names no master, so the slides go under the first one of the deck.
  for (const design of ['source', {}] as const) {
    const builder = PptxBuilder.fromBuffer(slideFile([shape('one')]));
    const source = PptxBuilder.fromBuffer(slideFile([shape('new')]));
    const [own] = source.getSlideMasterCatalog();
    const text = source.getPartXml(own!.partPath)!;
    // Both decks come from the same helper, so their masters would match and none would be copied.
    // The extra shape makes them differ.
    source.setPartXml(own!.partPath, text.replace('<p:spTree>', `<p:spTree>${shape('logo')}`));
    const [copy] = importSlides(builder, source, source.getSlidePartPaths(), { design });
    const masters = builder.getSlideMasterCatalog();
    assert.equal(masters.length, design === 'source' ? 2 : 1);
    const ids = masters.flatMap(master => [master.id, ...master.layouts.map(layout => layout.id)]);
    // Masters and layouts share one range of ids, so a copied master needs new ids for its layouts
    // as well as for itself.
    assert.equal(new Set(ids).size, ids.length);
    const layout = linkedPart(builder.parts, copy!, 'slideLayout');
    // A copied master is registered last; where none was copied, the last one is the deck's own.
    assert.ok(masters.at(-1)!.layouts.some(each => each.partPath === layout));
  }
});

test('slides fit the size of the deck, but not where only their shapes are wanted', () => {
  const sizes = [true, false].map(keepsSize => {
    const builder = PptxBuilder.fromBuffer(slideFile([shape('one')]));
    const source = PptxBuilder.fromBuffer(slideFile(['']));
    const at = { slideIndex: 0 };
    const box = { shapeType: 'TEXT_BOX', left: 100, top: 100, width: 200, height: 50 } as const;
    runBatch(builder, [{ type: 'presentation.slideSize', ...at, width: 480, height: 270 }]);
    // The size is set before the box goes in, so the box is 200 wide on a slide of 960.
    runBatch(source, [
      { type: 'presentation.slideSize', ...at, width: 960, height: 540 },
      { type: 'shape.insert', ...at, shape: box },
    ]);
    importSlides(builder, source, source.getSlidePartPaths(), { design: 'source', keepsSize });
    return parsePptx(writePackage(builder.parts)).slides[1]!.shapes[0]!.width;
  });
  // With `keepsSize` the width stays 200; else it shrinks with the slide, 200 × 480 / 960 = 100.
  assert.deepEqual(sizes, [200, 100]);
});

test('a zoom comes along where its slide does, and is else the picture that stands for it', () => {
  const picture = (id: number) =>
    `<p:pic><p:nvPicPr><p:cNvPr id="${id}" name="Zoom"/><p:cNvPicPr/><p:nvPr/></p:nvPicPr><p:blipFill/><p:spPr/></p:pic>`;
  // The zoom leads to slide id 257, the second slide of the source. The fallback holds the picture
  // that is left when that slide stays behind.
  const zoom = `<mc:AlternateContent xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006"><mc:Choice xmlns:z="z" Requires="z"><p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="3" name="Zoom"/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr><p:xfrm/><a:graphic><a:graphicData uri="http://schemas.microsoft.com/office/powerpoint/2016/slidezoom"><z:sldZm><z:sldZmObj sldId="257" cId="0"/></z:sldZm></a:graphicData></a:graphic></p:graphicFrame></mc:Choice><mc:Fallback>${picture(3)}</mc:Fallback></mc:AlternateContent>`;
  // `count` is how many slides come along, from the first: 1 leaves the zoom's target behind, 2
  // brings it too.
  const copied = (count: number) => {
    const builder = PptxBuilder.fromBuffer(slideFile([shape('one'), shape('two')]));
    const source = PptxBuilder.fromBuffer(slideFile([shape('from') + zoom, shape('to')]));
    const [copy] = importSlides(builder, source, source.getSlidePartPaths().slice(0, count), { design: {} });
    return builder.getPartXml(copy!)!;
  };
  assert.ok(copied(1).includes(`</p:sp>${picture(3)}</p:spTree>`));
  // The deck has two slides already, so the copies get ids 258 and 259, and the zoom's 257 has to
  // become 259.
  assert.match(copied(2), /<z:sldZmObj sldId="259"/);
});

test('slides that come together lead to each other, however often they come', () => {
  // The deck outlives both rounds while the source is made anew, so the second round meets copies
  // of the same slides.
  const builder = PptxBuilder.fromBuffer(slideFile([shape('one')]));
  for (const number of [1, 2]) {
    const source = PptxBuilder.fromBuffer(slideFile([shape('from'), shape('to')]));
    const paths = source.getSlidePartPaths();
    const link = addLink(source.parts, paths[0]!, 'slide', paths[1]!);
    const click = `<a:hlinkClick r:id="${link}" action="ppaction://hlinksldjump"/>`;
    source.setPartXml(
      paths[0]!,
      source.getPartXml(paths[0]!)!.replace('name="S"/>', `name="S">${click}</p:cNvPr>`),
    );
    const [from, to] = importSlides(builder, source, paths, { design: {} });
    pruneUnreferencedParts(builder.parts);
    // The link must lead to this round's copy alone; one to the copy of the first round would fail
    // here.
    const ways = linksOf(builder.parts, from!).filter(({ kind }) => kind === 'slide');
    assert.deepEqual(
      ways.map(({ target }) => target),
      [to],
      `time ${number}`,
    );
  }
});

test('discussions come along under ids of their own, and their authors join those of the deck', () => {
  const at = { slideIndex: 0 };
  const [ann, ben] = [{ name: 'Ann' }, { name: 'Ben' }];
  const [one, two] = [1, 2].map(digit => `{0A000000-0000-0000-0000-00000000000${digit}}`) as [string, string];
  const source = PptxBuilder.fromBuffer(slideFile([shape('new')]));
  runBatch(source, [
    { type: 'comment.add', ...at, id: one, text: 'Why?', author: ann },
    { type: 'comment.answer', ...at, commentId: one, id: two, text: 'Because.', author: ben },
  ]);
  const builder = PptxBuilder.fromBuffer(slideFile([shape('one')]));
  // Uses the same comment id as the source and an author found in both decks, so ids clash and Ben
  // has to be joined.
  runBatch(builder, [{ type: 'comment.add', ...at, id: one, text: 'Here', author: ben }]);
  importSlides(builder, source, source.getSlidePartPaths(), { design: 'source' });
  const { slides } = parsePptx(writePackage(builder.parts));
  const comments = slides.flatMap(slide => slide.comments ?? []);
  assert.deepEqual(
    comments.map(({ text, author, replies }) => [
      text,
      author?.name,
      ...replies.map(each => each.author?.name),
    ]),
    [
      ['Here', 'Ben'],
      ['Why?', 'Ann', 'Ben'],
    ],
  );
  const ids = comments.flatMap(({ id, replies }) => [id, ...replies.map(each => each.id)]);
  // Two comments and one reply make three ids, though only two different ones were given.
  assert.equal(new Set(ids).size, 3);
  const [list] = linksOf(builder.parts, builder.getSlidePartPaths()[1]!).filter(
    ({ kind }) => kind === 'comments',
  );
  // The comments must name their slide by its id in this deck, where the copy is the second slide
  // and so has 257.
  assert.match(builder.getPartXml(list!.target)!, /<pc:sldMk [^>]*sldId="257"/);
});
