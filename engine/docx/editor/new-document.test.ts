/*
 * Builds a document from a blank one with each ending and parses it again, to see that the blank's
 * own paragraph is gone.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { WordEditRecord } from '#docx/edit/records/edit-kinds.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { newDocument } from './new-document.ts';

test('a new document ends with its last line, also when it is protected or tracked from then on', () => {
  const written: WordEditRecord = { op: 'insert_markdown', after: -1, markdown: 'Name\nTown' };
  // Behind the last two, deleting that paragraph would be refused or tracked, so it has to happen
  // ahead of them.
  const endings: readonly WordEditRecord[][] = [
    [],
    [{ op: 'protect', mode: 'forms', password: '' }],
    [{ op: 'track_changes', on: true }],
  ];
  for (const ending of endings) {
    const { blocks } = parseDocx(newDocument(wordFile('<w:p/>'), [written, ...ending], 'Ann'));
    assert.deepEqual(
      blocks.map(block => block.kind === 'paragraph' && block.runs.map(({ text }) => text).join('')),
      ['Name', 'Town'],
    );
  }
});
