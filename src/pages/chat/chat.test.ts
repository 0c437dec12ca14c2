import assert from 'node:assert/strict';
import { test } from 'node:test';
import { blocksOf, runsOf } from './formatted/blocks.ts';
import { GrowingBlocks } from './formatted/growing-blocks.ts';
import { listedProjects } from './listed-projects.ts';
import { projectNameFor } from './project-name.ts';
import { stepText } from './transcript/step-text.ts';

test('replies are read as the Markdown that models write', () => {
  const text =
    '# Title\nfirst\nsecond\n\n1. one\n   more\n2. two\n   - inner\n   - [x] done\n\n3. three\n   ```\n   a\n   ```\n4. four\n   |x|\n   |-|\n\n> said\n> - so\n\n```js\n# code\n```\n|a|b|\n|--|:-:|\n|1|2 \\| 3|\n---\nlast';
  assert.deepEqual(blocksOf(text), [
    { kind: 'heading', level: 1, text: 'Title' },
    { kind: 'paragraph', text: 'first\nsecond' },
    {
      kind: 'list',
      items: [
        { mark: '1.', text: 'one\nmore', depth: 0 },
        { mark: '2.', text: 'two', depth: 0 },
        { mark: '•', text: 'inner', depth: 1 },
        { mark: '☑', text: 'done', depth: 1 },
        { mark: '3.', text: 'three', depth: 0 },
      ],
    },
    { kind: 'code', text: 'a' },
    { kind: 'list', items: [{ mark: '4.', text: 'four', depth: 0 }] },
    { kind: 'table', sides: ['start'], rows: [['x']] },
    {
      kind: 'quote',
      blocks: [
        { kind: 'paragraph', text: 'said' },
        { kind: 'list', items: [{ mark: '•', text: 'so', depth: 0 }] },
      ],
    },
    { kind: 'code', text: '# code' },
    {
      kind: 'table',
      sides: ['start', 'center'],
      rows: [
        ['a', 'b'],
        ['1', '2 | 3'],
      ],
    },
    { kind: 'line' },
    { kind: 'paragraph', text: 'last' },
  ]);
  // While it streams, only its end is read again, and that comes to the same.
  const growing = new GrowingBlocks();
  for (let end = 0; end <= text.length; end++)
    assert.deepEqual(growing.of(text.slice(0, end)), blocksOf(text.slice(0, end)));
});

test('marks in a line', () => {
  const cases: Readonly<Record<string, ReturnType<typeof runsOf>>> = {
    '5 * 3 * 2': [{ text: '5 * 3 * 2' }],
    file_name_x: [{ text: 'file_name_x' }],
    '**bold *both***': [
      { text: 'bold ', bold: true },
      { text: 'both', bold: true, italic: true },
    ],
    '~~old~~ 5~': [{ text: 'old', struck: true }, { text: ' 5~' }],
    'a `*b*` c': [{ text: 'a ' }, { text: '*b*', code: true }, { text: ' c' }],
    '[Q3](<Q3 report.docx>), [old](a/Q2 report.docx "Two")': [
      { text: 'Q3', link: 'Q3 report.docx' },
      { text: ', ' },
      { text: 'old', link: 'a/Q2 report.docx' },
    ],
    '[a](b (1).docx)': [{ text: 'a', link: 'b (1).docx' }],
    '\\*a\\*<br>b': [{ text: '*' }, { text: 'a' }, { text: '*' }, { text: '\n' }, { text: 'b' }],
    '![x](http://a/p.png) see https://b/c.': [
      { text: 'x', link: 'http://a/p.png' },
      { text: ' see ' },
      { text: 'https://b/c', link: 'https://b/c' },
      { text: '.' },
    ],
  };
  for (const [text, runs] of Object.entries(cases)) assert.deepEqual(runsOf(text), runs, text);
});

test('steps are told in words', () => {
  const step = { id: 't', type: 'tool', status: 'done' } as const;
  const input = { path: 'a/Q3.xlsx' };
  assert.equal(stepText({ ...step, name: 'read_office_file', input }), 'Read Q3.xlsx');
  assert.equal(
    stepText({ ...step, name: 'edit_excel_workbook', input, status: 'running' }),
    'Editing Q3.xlsx',
  );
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
  const names = (query: string, isArchive = false) =>
    listedProjects(projects, query, isArchive).map(({ name }) => name);
  assert.deepEqual(names(''), ['Offer', 'Plan', 'Old']);
  assert.deepEqual([names('MÜLL'), names('falc'), names('', true)], [['Offer'], ['Plan'], ['Done']]);
});
