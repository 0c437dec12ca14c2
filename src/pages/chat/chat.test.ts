/*
 * Checks the chat's plain functions against small records made on the spot: the blocks of a
 * growing reply, the words for steps, the names and listing of projects, and whether a failed step
 * was made good later. The growing reader is compared with a full read of the same text, the
 * others with fixed results. The tests share no state, so their order does not matter.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { readMarkdown } from '#core/markdown/read-markdown.ts';
import type { ToolItem } from '#shared/chat/items.ts';
import { GrowingBlocks } from './formatted/growing-blocks.ts';
import { listedProjects } from './listed-projects.ts';
import { projectNameFor } from './project-name.ts';
import { stepText, wentOn } from './transcript/step-text.ts';

test('while a reply streams, only its end is read again, and that comes to the same', () => {
  const text =
    '# Title\nfirst\nsecond\n\n1. one\n   more\n2. two\n   - inner\n   - [x] done\n\n3. three\n   ```\n   a\n   ```\n4. four\n   |x|\n   |-|\n\n> said\n> - so\n\n```js\n# code\n```\n|a|b|\n|--|:-:|\n|1|2 \\| 3|\n---\nlast\n\n- a\n\n  b\n\n$$\nx\n$$\nend';
  // One reader gets all the beginnings of the text in turn, from the empty one to the whole, as it
  // would while a reply streams. A new reader for each length would have no earlier blocks to
  // build on and would prove nothing.
  const growing = new GrowingBlocks();
  for (let end = 0; end <= text.length; end++)
    assert.deepEqual(growing.of(text.slice(0, end)), readMarkdown(text.slice(0, end)));
});

test('steps are told in words', () => {
  const step = { id: 't', type: 'tool', status: 'done' } as const;
  const input = { path: 'a/Q3.xlsx' };
  assert.equal(stepText({ ...step, name: 'read_office_file', input }), 'Read Q3.xlsx');
  assert.equal(
    stepText({ ...step, name: 'edit_excel_workbook', input, status: 'running' }),
    'Editing Q3.xlsx',
  );
  // A name in the form mcp__server__tool is told as server and tool, with the underscores of the
  // tool as blanks.
  assert.equal(stepText({ ...step, name: 'mcp__mail__send_all', input }), 'Used mail: send all');
});

test('a project that begins with a request is called by its first words', () => {
  for (const [request, name] of [
    ['Write a letter to the landlord about the heating. Be friendly.', 'Write a letter to the landlord'],
    ['  Q3/Q4 report:\nsales', 'Q3 Q4 report'],
    ['', ''],
  ])
    assert.equal(projectNameFor(request!), name);
});

test('projects are found by their names, clients and code names, and archived ones apart', () => {
  const project = (name: string, updatedAt: number, more = {}) => ({
    name,
    updatedAt,
    client: null,
    codename: null,
    archived: false,
    ...more,
  });
  const projects = [
    project('Old', 1),
    project('Offer', 3, { client: 'Müller' }),
    project('Done', 2, { archived: true }),
    project('Plan', 2, { codename: 'Falcon' }),
  ];
  // The real function does the filtering and sorting; names alone are kept, so a failure shows the
  // order at a glance.
  const names = (query: string, isArchive = false) =>
    listedProjects(projects, query, isArchive).map(({ name }) => name);
  // Sorted by updatedAt, 3 comes before 2 and 1. Done also has 2, but is archived and must not
  // show up here.
  assert.deepEqual(names(''), ['Offer', 'Plan', 'Old']);
  assert.deepEqual([names('MÜLL'), names('falc'), names('', true)], [['Offer'], ['Plan'], ['Done']]);
});

test('a way on is offered until the same step succeeds', () => {
  const step = (status: ToolItem['status'], path: string): ToolItem => ({
    ...{ id: path + status, type: 'tool', name: 'edit_word_document', status, input: { path } },
    ...(status === 'error' && { notice: { label: 'Save and Continue', command: 'x' } }),
  });
  const failed = step('error', 'a.docx');
  // Success with b.docx does not count for a.docx, and the later step on a.docx failed again.
  assert.ok(!wentOn([failed, step('done', 'b.docx'), step('error', 'a.docx')], 0));
  assert.ok(wentOn([failed, step('done', 'a.docx')], 0));
});
