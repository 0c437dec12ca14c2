/*
 * Takes three pieces out of one document, folds them with `joinPieces` and parses the result again
 * to check order, text and alignment.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { copiedDocument } from '#docx/edit/clipboard/copied-document.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { WordEditorSession } from './editor-session.ts';
import { joinPieces } from './joined-pieces.ts';

test('pieces stand below each other, each in its own look', () => {
  const centered = '<w:p><w:pPr><w:jc w:val="center"/></w:pPr><w:r><w:t>three</w:t></w:r></w:p>';
  // The empty last paragraph gives the centered piece a place to end: it runs from 1:0 to 2:0.
  const body = `<w:p><w:r><w:t>one two</w:t></w:r></w:p>${centered}<w:p/>`;
  const { document } = new WordEditorSession(parseDocx(wordFile(body)));
  const piece = (paragraph: number, offset: number, ...end: [number, number]) =>
    copiedDocument(document, {
      anchor: { paragraph, offset },
      focus: { paragraph: end[0], offset: end[1] },
    });
  // A whole paragraph comes with its end, after which the next piece needs no other one.
  const all = [piece(1, 0, 2, 0), piece(0, 4, 0, 7)].reduce(joinPieces, piece(0, 0, 0, 3));
  const texts = parseDocx(all).blocks.map(
    block => block.kind === 'paragraph' && [block.runs.map(run => run.text).join(''), block.style.align],
  );
  // The order is that of joining, not of the source, and an empty paragraph between two pieces
  // would fail here as a fourth entry.
  assert.deepEqual(texts, [
    ['one', 'left'],
    ['three', 'center'],
    ['two', 'left'],
  ]);
});
