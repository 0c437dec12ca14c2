/*
 * Guards the reuse of slides between two readings of a presentation. A deck of three slides is
 * read once, and what that reading leaves is handed to readings of the same file with one part
 * changed. Each of those must give the same deck as a reading from scratch, while the slides that
 * the change can't touch must keep the very same `shapes` object. A second test checks that
 * records pass through a reading that asks for no slides first.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parsePptx, parsePptxProgressive, type ReadRecords } from '#pptx/reading/parse-pptx.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { getPartXml, setPartXml } from '#pptx/stored/package/part-map.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';
import { relationships, slideFile } from '#test-support/office-file.ts';

const text = (words: string, link = '') =>
  `<p:sp><p:nvSpPr><p:cNvPr id="2" name="S">${link}</p:cNvPr><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:p><a:r><a:rPr><a:solidFill><a:schemeClr val="accent1"/></a:solidFill></a:rPr><a:t>${words}</a:t></a:r></a:p></p:txBody></p:sp>`;
const jump = '<a:hlinkClick r:id="rId2" action="ppaction://hlinksldjump"/>';
const picture =
  '<p:pic><p:nvPicPr><p:cNvPr id="3" name="P"/><p:cNvPicPr/><p:nvPr/></p:nvPicPr><p:blipFill><a:blip r:embed="rId2"/></p:blipFill><p:spPr/></p:pic>';
const layout = ['slideLayout', '../slideLayouts/slideLayout1.xml'] as const;

/** A plain slide, one that links to the first, and one with a picture. */
const file = slideFile([text('one'), text('two', jump), picture], {
  'ppt/media/a.png': 'picture',
  'ppt/slides/_rels/slide2.xml.rels': relationships({ rId1: layout, rId2: ['slide', 'slide1.xml'] }),
  'ppt/slides/_rels/slide3.xml.rels': relationships({ rId1: layout, rId2: ['image', '../media/a.png'] }),
});

const options = { mediaBytes: true, lazyLayouts: true };
const read = (bytes: Uint8Array, before?: ReadRecords) =>
  parsePptxProgressive(bytes, { ...options, firstSlides: 9 }, before);

test('what stayed from one version of a file to the next is taken over, and the deck is the same as without that', () => {
  const replaced = (from: string | RegExp, to: string) => (xml: string) => xml.replace(from, to);
  // The numbers are positions in the first deck of the slides that must be taken over. Swapping
  // the first two slides gives 0 and 2: the slide at 1 holds a jump to a slide, so it depends on
  // the order.
  const cases: readonly [string, (xml: string) => string, readonly number[]][] = [
    ['/ppt/slides/slide1.xml', replaced('>one<', '>1<'), [1, 2]],
    ['/ppt/media/a.png', replaced('picture', 'another'), [0, 1]],
    ['/ppt/theme/theme1.xml', replaced(/<a:accent1>.*?<\/a:accent1>/s, ''), []],
    ['/ppt/slideLayouts/slideLayout1.xml', replaced('"Blank"', '"Empty"'), []],
    ['/ppt/presentation.xml', replaced('<p:notesSz', '<p:defaultTextStyle/><p:notesSz'), []],
    ['/ppt/presentation.xml', replaced(/(<p:sldId [^>]*>)(<p:sldId [^>]*>)/, '$2$1'), [0, 2]],
    ['/ppt/slides/_rels/slide2.xml.rels', replaced('slide1.xml', 'slide3.xml'), [0, 2]],
    ['/docProps/other.xml', () => '<new/>', [0, 1, 2]],
  ];
  const first = read(file);
  const left = first.left();
  for (const [part, change, expected] of cases) {
    // Starts from the unchanged file each time, so a case differs from the first reading by its
    // own part alone.
    const parts = new LazyPartMap(file);
    setPartXml(parts, part, change(getPartXml(parts, part) ?? ''));
    const bytes = writePackage(parts);
    const { data } = read(bytes, left);
    assert.deepEqual(data, parsePptx(bytes, options), part);
    // Compares by identity, since slides that were read again could be equal and pass unnoticed.
    const taken = first.data.slides.filter(({ shapes }) =>
      data.slides.some(slide => slide.shapes === shapes),
    );
    assert.deepEqual(
      taken.map(slide => slide.index),
      expected,
      part,
    );
  }
});

test('records outlive readings that don’t ask for them', () => {
  const first = read(file);
  const between = parsePptxProgressive(file, { ...options, firstSlides: 0 }, first.left());
  assert.equal(read(file, between.left()).data.slides[2]!.shapes, first.data.slides[2]!.shapes);
});
