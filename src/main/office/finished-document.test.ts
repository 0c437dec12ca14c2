/*
 * Checks what finishedDocument adds to a Word file after editDocument: entries and page numbers of
 * contents, column widths, references and indexes. Most tests edit a small file, finish it and
 * compare its text line by line, where the number in brackets is the paragraph's index. Some
 * finish a file twice, because the edits under test need an earlier state to be compared with. The
 * last two go through doJob, to see that its answers carry the finished state.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { WordEditRecord } from '#docx/edit/records/edit-kinds.ts';
import { editDocument } from '#docx/editor/edit-document.ts';
import { documentText } from '#docx/output/text/document-text.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { doJob } from './do-job.ts';
import { finishedDocument } from './finished-document.ts';
import type { EditJob } from './office-jobs.ts';

test('a table of contents lists headings that came after it, with their pages', async () => {
  // Edits run in order and count paragraphs as they are at that moment. The new contents take
  // index 0, so “One” is at 1 and “Two” at 2 when they become headings.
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
  const { bytes: finished } = await finishedDocument(bytes);
  assert.deepEqual(documentText(finished), [
    '[0] (Toc 1) One\t1',
    '[1] (Toc 1) Two\t2',
    '[2]',
    '[3] (Heading 1) One',
    '[4] (Heading 1) Two',
  ]);
  // The strict comparison is by identity: with entries in place nothing is left to do, and the
  // same array comes back instead of a newly written package.
  assert.equal((await finishedDocument(finished)).bytes, finished);
});

test('what is put in before or behind a new table of contents stays outside of it', async () => {
  const heading = { op: 'apply_style', paragraph: 0, style: 'Heading 1' } as const;
  // The edit in each case runs after the contents were inserted, so its paragraph 0 is the still
  // empty table. A page break before it pushes the heading to page 2, which the entry must show;
  // the other two leave it on page 1.
  const cases: readonly (readonly [WordEditRecord, readonly string[]])[] = [
    [
      { op: 'insert_break', paragraph: 0, type: 'page' },
      ['[0] [page break]', '[1] (Toc 1) One\t2', '[2]', '[3] (Heading 1) One'],
    ],
    [
      { op: 'insert_markdown', after: -1, markdown: 'Contents' },
      ['[0] Contents', '[1] (Toc 1) One\t1', '[2]', '[3] (Heading 1) One'],
    ],
    [
      { op: 'insert_markdown', after: 0, markdown: 'Behind' },
      ['[0] (Toc 1) One\t1', '[1]', '[2] Behind', '[3] (Heading 1) One'],
    ],
  ];
  for (const [edit, text] of cases) {
    const edits = [heading, { op: 'insert_contents', paragraph: 0 } as const, edit];
    const { bytes } = editDocument(wordFile('<w:p><w:r><w:t>One</w:t></w:r></w:p>'), edits, 'Test');
    assert.deepEqual(documentText((await finishedDocument(bytes)).bytes), text);
  }
});

test('a table that fits its contents stores how wide its columns are then', async () => {
  // The table follows paragraph 0, which makes its first cell paragraph 1, the place that
  // fit_table is given.
  const table = { op: 'insert_table', after: 0, cells: [['a', 'a longer text']] } as const;
  const edits = [table, { op: 'fit_table', paragraph: 1, to: 'contents' } as const];
  const { bytes } = editDocument(wordFile('<w:p><w:r><w:t>One</w:t></w:r></w:p>'), edits, 'Test');
  const widths = (file: Uint8Array) =>
    parseDocx(file).blocks.flatMap(block => (block.kind === 'table' ? block.columns : []));
  const [short = 0, long = 0] = widths((await finishedDocument(bytes)).bytes);
  // The bounds are loose since the exact widths depend on the font: “a” needs little, and the
  // longer text more than twice as much.
  assert.ok(short < 25 && long > 2 * short && long < 100, `${short} ${long}`);
  // Compared with itself, the file has no new table, so its grid is left as it was, even though it
  // was never fitted.
  assert.equal((await finishedDocument(bytes, bytes)).bytes, bytes);
});

test('references and contents follow an edit, and nothing else that was out of date', async () => {
  const run = (text: string) => `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`;
  // The length of the name serves as bookmark id. That works because the three names differ in
  // length: 5, 8 and 3.
  const clause = (name: string) =>
    `<w:p><w:pPr><w:pStyle w:val="Heading1"/></w:pPr><w:bookmarkStart w:id="${name.length}" w:name="${name}"/>${run(name)}<w:bookmarkEnd w:id="${name.length}"/></w:p>`;
  const reference = (name: string, shown: string) =>
    `<w:fldSimple w:instr=" REF ${name} \\h ">${run(shown)}</w:fldSimple>`;
  // The reference to “Price” shows “old price” from the start. It is the one that was out of date
  // before the edit and must remain so.
  const body = [
    ...['Price', 'Warranty', 'End'].map(clause),
    `<w:p>${reference('Price', 'old price')}${run(', ')}${reference('Warranty', 'Warranty')}${run(', ')}${reference('End', 'End')}</w:p>`,
  ].join('');
  const first = editDocument(wordFile(body), [{ op: 'insert_contents', paragraph: 0 }], 'Test');
  const { bytes: before } = await finishedDocument(first.bytes);
  // The finished contents have three entries and an empty paragraph, indexes 0 to 3. The headings
  // follow at 4, 5 and 6, so these edits rename “Warranty” and delete “End”.
  const edits: readonly WordEditRecord[] = [
    { op: 'replace_text', paragraph: 5, find: 'Warranty', text: 'Liability' },
    { op: 'delete_paragraphs', paragraph: 6 },
  ];
  const { bytes, notes, isMoved } = await finishedDocument(editDocument(before, edits, 'Test').bytes, before);
  // “Warranty” was renamed, so its entry and its reference follow. The target of “old price” did
  // not change, and “End” keeps its last text because its bookmark is gone, which the note
  // reports.
  assert.deepEqual(documentText(bytes), [
    '[0] (Toc 1) Price\t1',
    '[1] (Toc 1) Liability\t1',
    '[2]',
    '[3] Price',
    '[4] Liability',
    '[5] old price, Liability, End',
  ]);
  // The contents went from three entries to two, so the text behind them has moved up by one
  // paragraph.
  assert.ok(isMoved);
  assert.match(notes.join(), /^“End” \(the field REF End .*gone/);
  assert.equal((await finishedDocument(before, before)).bytes, before);
});

test('an index follows the words that an edit marks for it', async () => {
  const edits: readonly WordEditRecord[] = [
    { op: 'mark_entry', paragraph: 0, within: 'Lamps', code: 'XE "Lamps"' },
    { op: 'insert_table_field', paragraph: 1, code: 'INDEX' },
  ];
  const text = '<w:p><w:r><w:t>Lamps and bells</w:t></w:r></w:p><w:p/>';
  const { bytes: before } = await finishedDocument(editDocument(wordFile(text), edits, 'Test').bytes);
  const mark = { op: 'mark_entry', paragraph: 0, within: 'bells', code: 'XE "Bells"' } as const;
  const { bytes } = await finishedDocument(editDocument(before, [mark], 'Test').bytes, before);
  // The index is sorted, so “Bells” comes before “Lamps” although the text names them the other
  // way round.
  assert.match(documentText(bytes).join('\n'), /\(Index 1\) Bells, 1\n.*\(Index 1\) Lamps, 1/);
  // This changes a word that isn't marked. The index has no reason to be renewed, and the edited
  // bytes come back as they are.
  const other = { op: 'replace_text', paragraph: 0, find: 'and', text: 'or' } as const;
  const { bytes: edited } = editDocument(bytes, [other], 'Test');
  assert.equal((await finishedDocument(edited, bytes)).bytes, edited);
});

test('the answer to an edit shows contents as they are now', async () => {
  const heading = '<w:p><w:pPr><w:pStyle w:val="Heading1"/></w:pPr><w:r><w:t>Price</w:t></w:r></w:p>';
  const { bytes } = editDocument(wordFile(heading), [{ op: 'insert_contents', paragraph: 0 }], 'Test');
  const { bytes: before } = await finishedDocument(bytes);
  // Paragraph 0 is the entry and 1 the empty line behind it, which leaves the heading at 2.
  const edits = [{ op: 'set_text', paragraph: 2, text: 'Fees' }];
  const job = { ask: 'edit', kind: 'docx', bytes: before, edits, writer: { by: 'Test' } };
  const { lines } = await doJob(job as unknown as EditJob);
  assert.deepEqual(lines, ['[0] (Toc 1) Fees\t1', '[1]', '[2] Fees']);
});

test('a document that a script made leaves its thread with its contents', async () => {
  const heading = '<w:p><w:pPr><w:pStyle w:val="Heading1"/></w:pPr><w:r><w:t>Price</w:t></w:r></w:p>';
  const { bytes } = editDocument(wordFile(heading), [{ op: 'insert_contents', paragraph: 0 }], 'Test');
  // structuredClone copies a value as messages between threads do and throws on functions, so this
  // fails if the answer holds anything that can't be sent.
  const finished = structuredClone(await doJob({ ask: 'finish', kind: 'docx', bytes }));
  assert.match(documentText(finished.bytes).join('\n'), /Price\t1/);
});
