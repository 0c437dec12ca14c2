/*
 * Sends edits through doJob, without a worker thread, and checks the lines that a model would get
 * back. Small Word, PowerPoint and Excel files are built in memory for it. Where a test needs
 * several steps, the bytes of one answer, and often the comment id read from its lines, go into
 * the next job.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile, slideFile, wordFile } from '#test-support/office-file.ts';
import { doJob } from './do-job.ts';
import type { EditJob } from './office-jobs.ts';

/**
 * The first row names the series and the first column the categories. Written to a sheet from A1,
 * the 5 lands in B2 and "Jan" in A2, which are the references expected of the workbook's chart.
 */
const data = [
  ['', 'North'],
  ['Jan', 5],
];
const items = [
  { level: 0, text: 'Director' },
  { level: 1, text: 'Sales' },
];
const box = { left: 9, top: 9, width: 300, height: 200 };

test('a model reads the numbers of charts and the texts of diagrams and shapes, by the names that edits take', async () => {
  // Each job is paired with the patterns its answer must match. The order of edits counts in the
  // workbook: "Shape 2" can take a text only after the shape is inserted, and its number follows
  // "Chart 1".
  const files: readonly (readonly [Pick<EditJob, 'kind' | 'bytes' | 'edits'>, readonly RegExp[]])[] = [
    [
      {
        kind: 'docx',
        bytes: wordFile('<w:p/>'),
        edits: [
          { op: 'insert_smartart', paragraph: 0, layout: 'process', items },
          { op: 'insert_chart', paragraph: 0, form: 'column', data },
        ],
      },
      [/"Chart 2" \(column chart: \| North \/ Jan \| 5\)/, /"Diagram 1" \(diagram: Director \/ - Sales\)/],
    ],
    [
      {
        kind: 'pptx',
        bytes: slideFile(['']),
        edits: [
          {
            type: 'smartart.insert',
            slideIndex: 0,
            box,
            layoutId: 'urn:kestro:diagrams:process',
            items,
          },
          { type: 'chart.insert', slideIndex: 0, chart: { form: 'column', ...box, data } },
        ],
      },
      [/shape 3 "Chart 2": column chart: \| North \/ Jan \| 5/, /shape 2 "Diagram 1": diagram: Director/],
    ],
    [
      {
        kind: 'xlsx',
        bytes: sheetFile({ One: '<sheetData/>' }),
        edits: [
          { op: 'set_cells', at: 'A1', values: data },
          { op: 'insert_chart', at: 'A1:B2', form: 'column', title: 'Sales' },
          { op: 'insert_shape', at: 'A9', preset: 'rect' },
          { op: 'set_object_text', sheet: 'One', object: 'Shape 2', text: 'Good' },
        ],
      },
      [/"Chart 1" \(column chart “Sales” of ='One'!\$B\$2 by ='One'!\$A\$2\), "Shape 2" \(Good\)/],
    ],
  ] as never;
  for (const [job, expected] of files) {
    const edit = { ask: 'edit', ...job, writer: { by: 'Agent' } } as EditJob;
    const { lines } = await doJob(edit);
    for (const each of expected) assert.match(lines.join('\n'), each);
    // An edit reported as without effect fails the test even if the patterns above were found.
    assert.doesNotMatch(lines.join('\n'), /changed nothing/);
  }
});

test('a model reads comments, answers them and marks them as done', async () => {
  const run = async (job: Pick<EditJob, 'kind' | 'bytes' | 'edits'>) => {
    const { bytes, lines } = await doJob({ ask: 'edit', ...job, writer: { by: 'Agent' } } as EditJob);
    // Without a line that starts with "Comment", the match below is null and the test fails there.
    // The id is what stands between that word and the next blank.
    const told = lines.find(line => line.startsWith('Comment'))!;
    return { bytes, told, id: /^Comment (\S+)/.exec(told)![1]! };
  };
  const ann = { name: 'Ann' };
  const onSlide = { slideIndex: 0 } as const;
  const deck = await run({
    kind: 'pptx',
    bytes: slideFile(['']),
    edits: [{ type: 'comment.add', ...onSlide, text: 'True?', author: ann }],
  });
  // Works on the bytes of the first answer, as only they hold the comment that the id names.
  const answered = await run({
    kind: 'pptx',
    bytes: deck.bytes,
    edits: [
      { type: 'comment.answer', ...onSlide, commentId: deck.id, text: 'Yes', author: ann },
      { type: 'comment.resolve', ...onSlide, commentId: deck.id, resolved: true },
    ],
  });
  assert.match(answered.told, /^Comment \S+ \(resolved\) by Ann: True\?; answer by Ann: Yes$/);
  const book = await run({
    kind: 'xlsx',
    bytes: sheetFile({ One: '<sheetData/>' }),
    edits: [{ op: 'add_comment', at: 'B2', text: 'Why?' }],
  });
  // This edit names no author, nor did the one that added the comment, so the line tells the
  // writer, "Agent"; the slide's comment gave its own, "Ann".
  const done = await run({
    kind: 'xlsx',
    bytes: book.bytes,
    edits: [{ op: 'resolve_comment', comment: book.id, done: true }],
  });
  assert.match(done.told, /^Comment \S+ \(resolved\) on B2 by Agent: Why\?$/);
});

test('where a comment goes with its text, the others are told with the ids that they have now', async () => {
  const bytes = wordFile('<w:p><w:r><w:t>one</w:t></w:r></w:p><w:p><w:r><w:t>two</w:t></w:r></w:p>');
  const run = (file: Uint8Array, edits: Extract<EditJob, { kind: 'docx' }>['edits']) =>
    doJob({ ask: 'edit', kind: 'docx', bytes: file, edits, writer: { by: 'Agent' } } as EditJob);
  const commented = await run(bytes, [
    { op: 'add_comment', paragraph: 0, text: 'First' },
    { op: 'add_comment', paragraph: 1, text: 'Second' },
  ]);
  // Deleting paragraph 0 takes "First" along. "Second" was put on paragraph 1 and is now told as
  // comment 0 on [0], so numbers read before an edit can't be relied on after it.
  const { lines } = await run(commented.bytes, [{ op: 'delete_paragraphs', paragraph: 0 }]);
  assert.equal(lines[0], 'Comment 0 by Agent on [0] “two”: Second');
});
