/*
 * Runs notes through the edit batch, the parser and the stage, and checks the pages that
 * `notesPagesOfMaster` makes of them. One builder is changed step by step: first it has no notes,
 * then a hundred lines, then a master with another text style. `printed` parses the builder's
 * parts afresh on each call, so it sees every change made before it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { slideFile } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { SlideStage } from '#viewer/stage/slide-stage.ts';
import { notesPagesOfMaster } from './master-notes.ts';

const paper = { width: 540, height: 720 };

/** The texts of each printed page of the first slide; the slide itself is one blue box. */
function printed(builder: PptxBuilder) {
  const deck = parsePptx(builder.parts);
  const stage = new SlideStage({ measure: simpleMeasurer, pictureUri: key => key });
  const box = { kind: 'rect', x: 0, y: 0, width: 960, height: 540, fill: '#0000ff' } as const;
  const picture = { width: 960, height: 540, diagnostics: [], primitives: [box] };
  // Placing the picture changes its position and size, so its fill is what identifies it
  // afterwards.
  return notesPagesOfMaster(deck, deck.slides[0]!, paper, stage)?.map(page => {
    const { primitives } = page(picture);
    return {
      texts: primitives.flatMap(item => (item.kind === 'text' ? [item] : [])),
      picture: primitives.find(item => item.kind === 'rect' && item.fill === box.fill),
    };
  });
}

test('printed notes have the frames and letters of their master, and go on on further pages', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  assert.equal(printed(builder), undefined);
  const numbers = Array.from({ length: 100 }, (_, index) => `${index + 1}`);
  runBatch(builder, [{ type: 'slide.notes', slideIndex: 0, text: numbers.join('\n') }]);
  const master = '/ppt/notesMasters/notesMaster1.xml';
  const stored = getPartXml(builder.parts, master)!;
  const look = '<a:lvl1pPr><a:defRPr sz="1600"><a:solidFill><a:schemeClr val="accent2"/></a:solidFill>';
  const other = stored.replace(
    /(<p:notesStyle>)<a:lvl1pPr.*?<\/a:lvl1pPr>/,
    `$1${look}</a:defRPr></a:lvl1pPr>`,
  );
  // `replace` returns its input when the pattern finds nothing; the checks below would then run
  // against the old style.
  assert.notEqual(other, stored);
  builder.setPartXml(master, other);
  const pages = printed(builder)!;
  assert.deepEqual(
    new Set(pages.map(page => page.texts[0]!.text)),
    new Set(['1']),
    'the number of the slide',
  );
  // The first text is the slide's number. The rest must be 1 to 100 in order, so a page break may
  // neither lose nor repeat a line.
  const texts = pages.flatMap(page => page.texts.slice(1));
  assert.deepEqual(
    texts.map(({ text }) => text),
    numbers,
  );
  const color = parsePptx(builder.parts).notesMaster!.theme!.colors.accent2;
  assert.ok(texts.every(({ font }) => font.size === 16 && font.color.toLowerCase() === color?.toLowerCase()));
  assert.ok(texts.every(({ y }) => y > 0 && y < paper.height));
  // Further pages keep only the body and the corners, so the slide's picture belongs to page one
  // alone.
  assert.deepEqual(
    pages.map(page => page.picture !== undefined),
    pages.map((_, at) => at === 0),
  );
});
