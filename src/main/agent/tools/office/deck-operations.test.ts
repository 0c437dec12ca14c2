import assert from 'node:assert/strict';
import { test } from 'node:test';
import { blankDocumentBytes } from '#main/documents/blanks/blank-document.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { toldOperations } from './deck-operations.ts';
import { doJob } from './do-job.ts';

test('what a model is told of presentations works as it stands, one after the other', async () => {
  const second = { type: 'deck.duplicateSlide', slideIndex: 0 };
  const { bytes } = await doJob({
    ask: 'edit',
    kind: 'pptx',
    bytes: blankDocumentBytes('pptx', { languageTag: 'en-US' }),
    edits: [second, ...toldOperations.map(({ example }) => ({ ...example }))],
    writer: { by: 'Agent' },
  });
  const { slides } = parsePptx(bytes);
  assert.equal(slides.length, 3);
  assert.ok(slides[0]!.shapes.some(({ chartData }) => chartData));
});
