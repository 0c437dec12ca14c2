/*
 * Puts a document through sixty random edits and checks that pages kept up to date show the same
 * as pages laid out afresh. Each step swaps one block for none, one or two others and hands the
 * new document to the long-lived `WordPages`. Unless the step skips it, the page count and every
 * scene are then compared with those of a new `WordPages`.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { WordPages } from './word-pages.ts';

const words = 'one three fifteen seven eleven twenty-two ';

/**
 * Indexes that 11 divides get empty text, others up to ten repeats: index 3 gives 21 % 11 = 10.
 */
const paragraph = (index: number) =>
  `<w:p><w:pPr>${index % 7 === 0 ? '<w:keepNext/>' : ''}${index % 23 === 0 ? '<w:pageBreakBefore/>' : ''}</w:pPr><w:r><w:t xml:space="preserve">${words.repeat((index * 7) % 11)}</w:t></w:r></w:p>`;

const table = `<w:tbl><w:tblGrid><w:gridCol w:w="3000"/><w:gridCol w:w="3000"/></w:tblGrid>${`<w:tr><w:tc><w:p><w:r><w:t>${words}</w:t></w:r></w:p></w:tc><w:tc><w:p/></w:tc></w:tr>`.repeat(30)}</w:tbl>`;

function withText(block: WordBlock, text: string): WordBlock {
  // A table keeps its content but becomes a new record.
  if (block.kind === 'table') return { ...block };
  const { runs } = block;
  return runs.length ? { ...block, runs: [{ ...runs[0]!, text }] } : block;
}

/** A small generator, so that a failure can be repeated. */
function randoms(seed: number): (below: number) => number {
  let state = seed;
  return below => {
    state = (state * 1103515245 + 12345) % 2 ** 31;
    return Math.floor((state / 2 ** 31) * below);
  };
}

test('pages after any edits equal those of a layout from the beginning', () => {
  const blocks = Array.from({ length: 120 }, (_, index) => (index % 40 === 20 ? table : paragraph(index)));
  let doc: WordDocumentModel = parseDocx(wordFile(blocks.join('')));
  const pages = new WordPages(doc, simpleMeasurer);
  pages.layOut();
  const random = randoms(7);
  for (let step = 0; step < 60; step++) {
    const at = random(doc.blocks.length);
    const block = doc.blocks[at]!;
    const source = { ...block.source, address: `body/new${step}` };
    // All four edits are built before one is picked, so each step draws the same count of random
    // numbers whichever is chosen.
    const edited = [
      [withText(block, words.repeat(random(12)))],
      [],
      [block, { ...withText(block, 'new'), source } as WordParagraph],
      [withText(block, 'x'.repeat(random(300)))],
    ][random(4)]!;
    const now = doc.blocks.toSpliced(at, 1, ...edited);
    // The end of the sections has to follow the block count, which an edit can change by one.
    doc = {
      ...doc,
      blocks: now,
      sections: doc.sections!.map(section => ({ ...section, endBlock: now.length })),
    };
    pages.update(doc);
    if (random(3) === 0) continue;
    pages.layOut();
    const whole = new WordPages(doc, simpleMeasurer);
    whole.layOut();
    assert.equal(pages.count, whole.count, `step ${step}`);
    for (let page = 0; page < whole.count; page++) {
      assert.deepEqual(pages.scene(page), whole.scene(page), `step ${step}, page ${page}`);
    }
  }
});
