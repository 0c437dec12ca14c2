import assert from 'node:assert/strict';
import { test } from 'node:test';
import { paragraphLength } from '#docx/layout/places/line-offsets.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { caretBox, positionAt, selectionBoxes } from './text-places.ts';

const pagesOf = (body: string) => {
  const pages = new WordPages(parseDocx(wordFile(body)), simpleMeasurer);
  pages.layOut();
  return pages;
};

const words = 'The quick brown fox jumps over the lazy dog and sleeps. ';

test('a click on a caret finds the place that the caret stands for, in every line and direction', () => {
  const pages = pagesOf(
    `<w:p><w:r><w:t xml:space="preserve">${words.repeat(12)}</w:t></w:r></w:p>
     <w:p><w:pPr><w:jc w:val="both"/></w:pPr><w:r><w:t xml:space="preserve">${words.repeat(5)}</w:t></w:r></w:p>
     <w:p><w:pPr><w:bidi/></w:pPr><w:r><w:rPr><w:rtl/></w:rPr><w:t>שלום עולם</w:t></w:r></w:p>
     <w:p><w:r><w:t>one</w:t><w:tab/><w:t>two</w:t><w:br/><w:t>three</w:t></w:r></w:p><w:p/>`,
  );
  for (const block of pages.document.blocks) {
    assert(block.kind === 'paragraph');
    for (let offset = 0; offset <= paragraphLength(block); offset++) {
      const caret = caretBox(pages, { paragraph: block.source, offset });
      assert(caret, `${block.source.address} ${offset}`);
      const found = positionAt(pages, caret.page, { x: caret.x, y: caret.y + caret.height / 2 });
      const text = block.runs.map(run => run.text).join('');
      // Blanks that hang over a line's end may show their carets at one place.
      const isHanging = text[offset] === ' ' || text[offset - 1] === ' ';
      if (!isHanging)
        assert.deepEqual([found?.paragraph.address, found?.offset], [block.source.address, offset]);
    }
  }
});

test('the caret in front of a letter stands behind the width of those before it', () => {
  const pages = pagesOf('<w:p><w:r><w:rPr><w:sz w:val="40"/></w:rPr><w:t>letters</w:t></w:r></w:p>');
  const paragraph = pages.document.blocks[0]!.source;
  const { left, top } = pages.document.page;
  assert.deepEqual(caretBox(pages, { paragraph, offset: 3 }), {
    page: 0,
    x: left + 30,
    y: top,
    width: 0,
    height: 20,
  });
  assert.deepEqual(selectionBoxes(pages, 0, paragraph, 1, 3), [
    { x: left + 10, y: top, width: 20, height: 20 },
  ]);
});
