/*
 * Runs the operations for misspelt words and text language on a slide with a single shape, and
 * compares the stored XML as plain text. Operations of one call work on the same deck in turn, so
 * each result builds on the one before. That is how the tests show that a repeated operation
 * changes nothing more. Since text is compared, the order of attributes counts, too.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { slideFile } from '#test-support/office-file.ts';

const run = (text: string, attributes = '') =>
  `<a:r><a:rPr lang="en-US"${attributes}/><a:t>${text}</a:t></a:r>`;
/**
 * In the order in which marking sets them: `dirty` first, then `err`.
 */
const wrong = ' dirty="0" err="1"';

/** The paragraphs of shape 2 after each operation. */
function edited(paragraphs: string, ...operations: readonly DeckOperation[]): string[] {
  const shape = `<p:sp><p:nvSpPr><p:cNvPr id="2" name="T"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:lstStyle/>${paragraphs}</p:txBody></p:sp>`;
  const builder = PptxBuilder.fromBuffer(slideFile([shape]));
  return operations.map(operation => {
    runBatch(builder, [operation]);
    const text = getPartXml(builder.parts, '/ppt/slides/slide1.xml')!;
    // Cuts out just the paragraphs, which stand between the list styles and the end of the body.
    return text.slice(text.indexOf('<a:lstStyle/>') + '<a:lstStyle/>'.length, text.indexOf('</p:txBody>'));
  });
}

/**
 * Each pair is a start and an end that is no longer part of the word. Without pairs the paragraph
 * still counts as checked, which clears its marks.
 */
const marks = (paragraph: number, ...words: readonly (readonly [number, number])[]): DeckOperation => {
  const misspelt = words.map(([start, end]) => ({ start, end }));
  const texts = [{ shapeId: '2', paragraphs: [{ paragraph, misspelt }] }];
  return { type: 'text.misspelt', slideIndex: 0, texts };
};

test('misspelt words are marked where they stand, whatever stands before them', () => {
  // The emoji, the space and "a" are characters 0 to 2 and the break is 3, so "Mis" takes 4 to 6
  // and "tke" 7 to 9: the word is [4, 10] across two runs.
  const line = `<a:p>${run('😀 a')}<a:br/>${run('Mis', ' b="1"')}${run('tke &amp; co')}</a:p>`;
  const [once, again, none] = edited(line, marks(0, [4, 10]), marks(0, [4, 10]), marks(0));
  // Only the second run is cut, as the word ends inside it; its rest is checked text and gets
  // `dirty="0"` as well. Clearing the marks later removes `err` but doesn't join the pieces again.
  const after = `<a:p>${run('😀 a')}<a:br/>${run('Mis', ` b="1"${wrong}`)}${run('tke', wrong)}${run(' &amp; co', ' dirty="0"')}</a:p>`;
  assert.equal(once, after);
  assert.equal(again, after);
  assert.equal(none, after.replaceAll(' err="1"', ''));
});

test('marks that are right and paragraphs that weren’t checked stay as they are; so does a save without the shape', () => {
  // The first word is marked already over all its six letters, so its run mustn't even gain a
  // `dirty`. The second paragraph is never named by an operation.
  const lines = `<a:p>${run('Mistke', ' err="1"')}</a:p><a:p>${run('Erorr', ' err="1"')}</a:p>`;
  // No shape has the id 7, and the operation has to pass over it without throwing.
  const gone = { ...marks(0), texts: [{ shapeId: '7', paragraphs: [] }] } as DeckOperation;
  for (const result of edited(lines, marks(0, [0, 6]), gone)) assert.equal(result, lines);
});

test('a language counts for runs, breaks and dates, and for text that is added at the end', () => {
  const date = (lang: string, text: string) =>
    `<a:fld id="{1}" type="datetime4"><a:rPr lang="${lang}"/><a:t>${text}</a:t></a:fld>`;
  // The first run has no properties, so they must be created; the second paragraph lies outside
  // the range [0, 0] and keeps its mark.
  const line = `<a:p><a:r><a:t>Huas</a:t></a:r>${date('en-US', 'Monday, March 1, 2021')}</a:p><a:p>${run('b', ' err="1"')}</a:p>`;
  const [after, again] = edited(
    line,
    ...[1, 2].map(
      (): DeckOperation => ({
        type: 'text.language',
        slideIndex: 0,
        shapeId: '2',
        lang: 'de-DE',
        noProof: false,
        paragraphs: [0, 0],
      }),
    ),
  );
  const german = 'lang="de-DE" noProof="0" dirty="0"';
  // Taken from today's date, since a date field whose language changes is written anew with the
  // current day and not with the stored one of 2021.
  const month = new Intl.DateTimeFormat('de-DE', { month: 'long' }).format(new Date());
  assert.ok(after!.startsWith(`<a:p><a:r><a:rPr ${german}/><a:t>Huas</a:t></a:r>`), after);
  assert.match(after!, new RegExp(`<a:t>[^<]*${month}[^<]*</a:t></a:fld><a:endParaRPr ${german}/></a:p>`));
  assert.ok(after!.endsWith(`<a:p>${run('b', ' err="1"')}</a:p>`));
  assert.equal(again, after);
});
