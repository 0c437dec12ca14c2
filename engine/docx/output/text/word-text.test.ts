/*
 * Builds small Word files from body XML, edits them and compares the lines that come out, so a
 * change to the wording of those lines fails here. Bytes from `editDocument` are parsed again by
 * `documentText`, while `wordText` and `changedText` are given the edited document itself. The
 * arithmetic of `withStep` is checked on bare ranges, without a file. No state is shared between
 * the tests.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { withStep } from '#docx/edit/records/changed-paragraphs.ts';
import type { WordEditRecord } from '#docx/edit/records/edit-kinds.ts';
import { editDocument } from '#docx/editor/edit-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { changedText } from './changed-text.ts';
import { documentText } from './document-text.ts';
import { wordText } from './word-text.ts';

const paragraph = (text: string) => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`;
/**
 * Each text holds the number its paragraph starts with, so a line such as `[22] changed` shows how
 * far edits have moved it.
 */
const numbered = (count: number) =>
  wordFile(Array.from({ length: count }, (_, index) => paragraph(`line ${index}`)).join(''));

test('paragraphs are told by their numbers, with their places in tables and tracked changes', () => {
  const table = `<w:tbl><w:tr><w:tc>${paragraph('a')}</w:tc><w:tc>${paragraph('b')}${paragraph('c')}</w:tc></w:tr></w:tbl>`;
  const inserted =
    '<w:p><w:r><w:t>old </w:t></w:r><w:ins w:id="1" w:author="A"><w:r><w:t>new</w:t></w:r></w:ins></w:p>';
  assert.deepEqual(documentText(wordFile(`${paragraph('first')}${table}${inserted}`)), [
    '[0] first',
    '[1] (row 1, column 1) a',
    '[2] (row 1, column 2) b',
    '[3] (row 1, column 2) c',
    '[4] (tracked as inserted: “new”) old new',
  ]);
});

test('links to pages are told with the words that lead there', () => {
  const markdown = 'See [our **hay**](https://hay.example) and https://a.example';
  const { document } = editDocument(numbered(1), [{ op: 'insert_markdown', after: -1, markdown }], 'Agent');
  // "our " and the bold "hay" are separate runs with one address and come out as one link. The
  // second link's text is its address, so it is told once, without quotes.
  assert.match(
    wordText(document)[0]!,
    /\[links: "our hay" → https:\/\/hay\.example, https:\/\/a\.example\]$/,
  );
});

test('a text that is replaced everywhere also goes from headers and text boxes', () => {
  const box = (words: string) =>
    `<w:r><w:pict><v:shape><v:textbox><w:txbxContent>${paragraph(words)}</w:txbxContent></v:textbox></v:shape></w:pict></w:r>`;
  const file = wordFile(`${paragraph('a letter')}<w:p>${box('from Acme')}</w:p>`);
  const edits = [
    { op: 'set_header', side: 'header', text: 'Acme Ltd, {page} of {pages}' },
    { op: 'replace_text', find: 'Acme', text: 'Apex' },
  ] as const;
  const { bytes } = editDocument(file, edits, 'Agent');
  // The first two lines are the body's paragraphs; the rest is what `surroundingText` adds,
  // headers before text boxes.
  assert.deepEqual(documentText(bytes).slice(2), [
    'Header: Apex Ltd, {page} of {pages}',
    'Text box on [1]: from Apex',
  ]);
  const nowhere = { op: 'replace_text', find: 'Acme', text: '' } as const;
  assert.throws(() => editDocument(bytes, [nowhere], 'Agent'), /isn’t there/);
});

test('a long document is read in pieces, and an edit tells what it changed with a few lines around', () => {
  const file = numbered(30);
  // From 8, ten paragraphs end before 18, and 30 - 18 leaves 12. A piece that doesn't start at 0
  // gets no surrounding text, so the hint is its last line.
  assert.deepEqual(documentText(file, 8, 10).slice(-2), [
    '[17] line 17',
    '… 12 more paragraphs: read on with from 18.',
  ]);
  assert.throws(() => documentText(file, 30), /only 30 paragraphs/);
  const { document, changed, idle } = editDocument(
    file,
    [
      { op: 'set_text', paragraph: 20, text: 'changed' },
      { op: 'insert_markdown', after: 4, markdown: 'new\nnewer' },
      { op: 'remove_link', paragraph: 1 },
    ],
    'Test',
  );
  assert.deepEqual(idle, ['edits[2] (remove_link) changed nothing.']);
  const lines = changedText(document, changed, 20);
  assert.match(lines[0]!, /has 32 paragraphs now/);
  // The marks for gaps have no number and stay as they are, so the comparison covers where lines
  // were left out, too.
  const numbers = lines.slice(1).map(line => /^\[(\d+)\]/.exec(line)?.[1] ?? line);
  assert.equal(numbers.join(' '), '… 1 2 3 4 5 6 7 8 9 … 19 20 21 22 23 24 25 …');
  assert.ok(lines.includes('[22] changed'));
});

test('ranges of changes follow later steps', () => {
  // Leaves 10 to 13, with the end not included. The next step puts two paragraphs above it, which
  // moves it to 12 to 15.
  const first = withStep([], { from: 10, removed: 1, added: 3 });
  assert.deepEqual(withStep(first, { from: 2, removed: 0, added: 2 }), [
    { from: 2, to: 4 },
    { from: 12, to: 15 },
  ]);
  // Removing 9 to 14 swallows the whole earlier range. An empty range stays at 9 to mark where
  // something went.
  assert.deepEqual(withStep(first, { from: 9, removed: 5, added: 0 }), [{ from: 9, to: 9 }]);
});

test('a comment stays with the words that an edit puts in place of its own, and goes with deleted ones', () => {
  const comment = { op: 'add_comment', paragraph: 1, within: 'line', text: 'Which one?' } as const;
  const rewrite = { op: 'set_text', paragraph: 1 } as const;
  // The words that the comment should stand on after the edit; a case without them expects the
  // comment to be gone.
  const cases: [WordEditRecord, string?][] = [
    [{ op: 'replace_text', find: 'line 1', text: 'the first' }, 'the first'],
    [{ op: 'replace_text', find: 'line 1', text: '' }],
    [{ ...rewrite, text: 'A text of its own' }, 'A text of its own'],
    [{ ...rewrite, text: 'See line one' }, 'line'],
    [{ ...rewrite, text: 'Three\nfour' }, 'Threefour'],
    [{ ...rewrite, text: '1' }],
  ];
  const accept = { op: 'resolve_changes', action: 'accept', everywhere: true } as const;
  // Each case runs twice, once directly and once as a tracked change that is then accepted: both
  // ways must leave the same comment.
  for (const [edit, words] of cases)
    for (const edits of [[edit], [{ op: 'track_changes', on: true } as const, edit, accept]]) {
      const told = documentText(editDocument(numbered(3), [comment, ...edits], 'Agent').bytes);
      const expected = words ? [`Comment 0 by Agent on [1] “${words}”: Which one?`] : [];
      assert.deepEqual(
        told.slice(told.findLastIndex(each => each.startsWith('[')) + 1),
        expected,
        JSON.stringify(edits),
      );
    }
});
