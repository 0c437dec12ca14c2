import assert from 'node:assert/strict';
import { test } from 'node:test';
import { editDocument } from '#docx/editor/edit-document.ts';
import { documentText } from '#docx/output/text/document-text.ts';
import { wordFile } from '#test-support/office-file.ts';
import { finishedDocument } from './finished-document.ts';

test('a table of contents lists headings that came after it, with their pages', async () => {
  const { bytes } = editDocument(
    wordFile('<w:p><w:r><w:t>One</w:t></w:r></w:p><w:p><w:r><w:t>Two</w:t></w:r></w:p>'),
    [
      { op: 'insert_contents', paragraph: 0 },
      { op: 'apply_style', paragraph: 1, style: 'Heading 1' },
      { op: 'apply_style', paragraph: 2, style: 'Heading 1' },
      { op: 'format_paragraphs', paragraph: 2, pageBreakBefore: true },
    ],
    'Test',
  );
  const finished = await finishedDocument(bytes);
  assert.deepEqual(documentText(finished), [
    '[0] (Toc 1) One\t1',
    '[1] (Toc 1) Two\t2',
    '[2]',
    '[3] (Heading 1) One',
    '[4] (Heading 1) Two',
  ]);
  assert.equal(await finishedDocument(finished), finished);
});
