/*
 * Combines a copy in which Ben tracked the change of one word with a copy whose author parted that
 * paragraph, or joined its halves, without tracking and added another word. Both directions go
 * through the same steps. Accepting everything must give both people's changes, and rejecting
 * everything must bring back the words and paragraphs from before.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { combineDocuments } from '#docx/compare/compare-documents.ts';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { type ReviewAction, resolveAll } from '#docx/edit/review/resolving/accept-reject.ts';
import { runCommand } from '#docx/edit/session/run-command.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';

const track = { author: 'Ann', date: '2026-01-01T00:00:00Z' };
/**
 * Without `preserve` the blank at the end of a run such as 'Their ' may be dropped, and the words
 * would run together.
 */
const t = (text: string) => `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`;
const p = (text: string) => `<w:p>${t(text)}</w:p>`;
const open = (file: Uint8Array) => new WordEditingDocument(parseDocx(file));

test('a paragraph that somebody parted or joined without tracking keeps what a colleague changed in it', () => {
  const by = 'w:id="1" w:author="Ben" w:date="2025-01-01T00:00:00Z"';
  const changed = `<w:del ${by}><w:r><w:delText>ponds</w:delText></w:r></w:del><w:ins ${by}>${t('lakes')}</w:ins>`;
  const first =
    'Cities grow faster than ever before, and nobody knows where it ends for all that lives there. ';
  // Before Ben's change the 16 letters behind the seam are 'Theirpondsvanish' in both documents,
  // so the added 'whole' lies beyond what withSameHalves looks at.
  const [start, end] = ['Their ', ' vanish from the countryside.'];
  const whole = (second: string) => `<w:p>${t(first)}${second}</w:p>`;
  const halves = (second: string) => `${p(first)}<w:p>${second}</w:p>`;
  const cases = [
    [whole, halves, [first, 'Their lakes vanish from the whole countryside.']],
    [halves, whole, [`${first}Their lakes vanish from the whole countryside.`]],
  ] as const;
  for (const [before, after, says] of cases) {
    const ben = wordFile(before(t(start) + changed + t(end)) + p('The end'));
    const copy = wordFile(after(t(`${start}ponds vanish from the whole countryside.`)) + p('The end'));
    const combined = combineDocuments(ben, copy, track)!;
    const linesOf = (action: ReviewAction) =>
      runCommand(open(combined), caretAt(0, 0), resolveAll(action)).document.paragraphs.map(
        ({ text }) => text,
      );
    assert.deepEqual(linesOf('accept'), [...says, 'The end']);
    // Ben's layout with the old word in it: rejecting has to undo his tracked change and the
    // untracked ones alike.
    const original = open(wordFile(before(t(`${start}ponds${end}`)) + p('The end')));
    assert.deepEqual(
      linesOf('reject'),
      original.paragraphs.map(({ text }) => text),
    );
  }
});
