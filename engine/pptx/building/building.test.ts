/*
 * Checks that moving, reordering, removing, copying and adding slides keep the rest of a deck in
 * step: its sections, custom shows, notes and links. Each test builds a fresh deck of three
 * slides, changes it through the builder, and compares an outline read back by parsePptx, in which
 * slides go by letter and by index. Where the outline can't show an effect, the tests look at the
 * stored parts themselves.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { pruneUnreferencedParts } from '#pptx/stored/unused-parts/prune.ts';
import { layoutPaths } from '#test-support/layout-paths.ts';
import { relationships, slideFile, slideNamespaces } from '#test-support/office-file.ts';
import { addSlide } from './add-slide.ts';
import { duplicateSlide } from './copy-slide.ts';
import { PptxBuilder } from './pptx-builder.ts';
import { removeSlides } from './remove-slides.ts';
import { moveSlides, reorderSlides } from './slide-order.ts';

/**
 * The name is what outline later shows for a slide, and `inside` takes the link that a click on
 * the shape follows.
 */
const named = (name: string, inside = '') =>
  `<p:sp><p:nvSpPr><p:cNvPr id="2" name="${name}">${inside}</p:cNvPr><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/></p:sp>`;

/** A deck of slides a, b and c in two sections, with a custom show, notes on b, and a link from a to b. */
function deck(): PptxBuilder {
  // Slide b is the one that much leads to: slide a, the layout and its own notes all have a
  // relationship to slide2.xml. Removing or copying it therefore touches each kind of link.
  const builder = PptxBuilder.fromBuffer(
    slideFile(
      [named('a', '<a:hlinkClick r:id="rId2" action="ppaction://hlinksldjump"/>'), named('b'), named('c')],
      {
        'ppt/slides/_rels/slide1.xml.rels': relationships({
          rId1: ['slideLayout', '../slideLayouts/slideLayout1.xml'],
          rId2: ['slide', 'slide2.xml'],
        }),
        'ppt/slides/_rels/slide2.xml.rels': relationships({
          rId1: ['slideLayout', '../slideLayouts/slideLayout1.xml'],
          rId2: ['notesSlide', '../notesSlides/notesSlide1.xml'],
        }),
        'ppt/slideLayouts/slideLayout1.xml': `<p:sldLayout ${slideNamespaces}><p:cSld><p:spTree>${named('button', '<a:hlinkClick r:id="rId2" action="ppaction://hlinksldjump"/>')}</p:spTree></p:cSld></p:sldLayout>`,
        'ppt/slideLayouts/_rels/slideLayout1.xml.rels': relationships({
          rId1: ['slideMaster', '../slideMasters/slideMaster1.xml'],
          rId2: ['slide', '../slides/slide2.xml'],
        }),
        'ppt/notesSlides/notesSlide1.xml': '<p:notes xmlns:p="p"/>',
        'ppt/notesSlides/_rels/notesSlide1.xml.rels': relationships({
          rId1: ['slide', '../slides/slide2.xml'],
        }),
      },
    ),
  );
  // Section One holds a (256), section Two holds b and c (257 and 258). The custom show names its
  // slides by relationship id instead: rId11 is b and rId12 is c.
  const extras = `<p:custShowLst><p:custShow name="S" id="0"><p:sldLst><p:sld r:id="rId11"/><p:sld r:id="rId12"/></p:sldLst></p:custShow></p:custShowLst><p:extLst><p:ext uri="{521415D9-36F7-43E2-AB2F-B90AF26B5E84}"><p14:sectionLst xmlns:p14="http://schemas.microsoft.com/office/powerpoint/2010/main"><p14:section name="One" id="{1}"><p14:sldIdLst><p14:sldId id="256"/></p14:sldIdLst></p14:section><p14:section name="Two" id="{2}"><p14:sldIdLst><p14:sldId id="257"/><p14:sldId id="258"/></p14:sldIdLst></p14:section></p14:sectionLst></p:ext></p:extLst></p:presentation>`;
  builder.setPresentationXml(builder.getPresentationXml().replace('</p:presentation>', extras));
  return builder;
}

/**
 * Sections and shows come out as slide indexes, so their numbers change whenever the order does,
 * even if their members stay the same. A slide without shapes is shown as "-".
 */
function outline(builder: PptxBuilder) {
  const { slides, sections, customShows } = parsePptx(builder.parts);
  return {
    names: slides.map(slide => slide.shapes[0]?.name ?? '-').join(''),
    sections: sections?.map(section => section.slides),
    shows: customShows?.map(show => show.slides),
  };
}

test('moved slides join the section around their new place', () => {
  const builder = deck();
  const [, b, c] = builder.getSlidePartPaths();
  moveSlides(builder, [c!], 0);
  // Slide c now stands before a and so belongs to section One, leaving b alone in Two. The show
  // still plays b and then c, which are now at 2 and 0.
  assert.deepEqual(outline(builder), { names: 'cab', sections: [[0, 1], [2]], shows: [[2, 0]] });
  moveSlides(builder, [b!], 9);
  // A place beyond the end means the end, where b already was.
  assert.equal(outline(builder).names, 'cab');
  assert.throws(() => moveSlides(builder, ['/ppt/slides/other.xml'], 0), /not in the presentation/);
});

test('slides that another one was moved past stay in their sections', () => {
  const reordered = (order: readonly number[]) => {
    const builder = deck();
    reorderSlides(builder, order);
    return outline(builder);
  };
  // The order lists old indexes. Only a was moved, past b and c, so it joins them in section Two,
  // and section One stays although it is empty.
  assert.deepEqual(reordered([1, 2, 0]), { names: 'bca', sections: [[], [0, 1, 2]], shows: [[0, 1]] });
  assert.deepEqual(reordered([0, 2, 1]).sections, [[0], [1, 2]]);
});

test('a removed slide takes its notes with it, and no link leads to it any longer', () => {
  const builder = deck();
  removeSlides(builder, [builder.getSlidePartPaths()[1]!]);
  pruneUnreferencedParts(builder.parts);
  // With b gone, the show keeps only c, now at index 1.
  assert.deepEqual(outline(builder), { names: 'ac', sections: [[0], [1]], shows: [[1]] });
  assert.deepEqual(
    [...builder.parts.keys()].filter(part => /notesSlide|slide2/.test(part)),
    [],
  );
  // Both the slide and the layout had a shape that led to b; the click itself has to go, not just
  // the relationship.
  for (const part of ['/ppt/slides/slide1.xml', '/ppt/slideLayouts/slideLayout1.xml'])
    assert.doesNotMatch(builder.getPartXml(part)!, /hlinkClick/);
  assert.doesNotMatch(builder.getPartXml('/[Content_Types].xml')!, /slide2/);
});

test('a copy stands after its original with notes of its own, a new slide at the end', () => {
  const builder = deck();
  const copy = duplicateSlide(builder, builder.getSlidePartPaths()[1]!);
  const added = addSlide(builder, layoutPaths(builder)[0]!);
  // The copy stands at 2 and the new slide, which has no shapes, at 4; both fall into section Two.
  // The show still plays the original b and c, at 1 and 3, without the copy.
  assert.deepEqual(outline(builder), { names: 'abbc-', sections: [[0], [1, 2, 3, 4]], shows: [[1, 3]] });
  // The copied notes have to lead back to the copy, not to the original in slide2.xml.
  assert.match(builder.getPartXml('/ppt/notesSlides/_rels/notesSlide2.xml.rels')!, /slides\/slide4\.xml/);
  assert.deepEqual([copy, added], ['/ppt/slides/slide4.xml', '/ppt/slides/slide5.xml']);
});
