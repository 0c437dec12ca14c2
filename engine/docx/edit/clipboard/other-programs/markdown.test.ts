/*
 * Runs Markdown text through markdownBlocks and compares the blocks that come out. Most cases go
 * through `told`, which turns a block into a short string, so that order, headings, lists, indents
 * and text can be compared at a glance. Looks, links, formulas and notes don't show in that
 * string, so the tests for them read the runs themselves.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { WebBlock, WebTable } from '#docx/model/web-content.ts';
import { markdownBlocks } from './markdown.ts';

/**
 * The first that applies wins: a heading as #level, an entry as list.level, an indent as >points.
 * A table gives the number of cells in each row, so |2| is one row of two cells.
 */
const told = (block: WebBlock): string => {
  if (block.kind === 'table') return `|${block.rows.map(row => row.length).join('|')}|`;
  const { heading, item, setting, runs } = block;
  const place = heading
    ? `#${heading} `
    : item
      ? `${item.list}.${item.level} `
      : setting
        ? `>${setting.left} `
        : '';
  return place + runs.map(({ text }) => text).join('');
};

test('blank lines part paragraphs, but only set off what has its own space', () => {
  // In the case with "3. d", the first list has two entries from 1 and so expects 3 next, which is
  // why d is in list 1 again; "1. f" doesn't fit and opens list 2.
  const cases: Readonly<Record<string, readonly string[]>> = {
    '': [''],
    'a\n\n\n\nb\n': ['a', '', 'b'],
    '# A\n\na\n\n- b\n\n- c\n\nd': ['#1 A', 'a', '1.0 b', '1.0 c', 'd'],
    '- a\n  b\nc\nd\n> e\nf': ['1.0 a\nb', 'c', 'd', '>36 e', 'f'],
    '1. a\n2. b\n\nc\n\n3. d\n\ne\n1. f': ['1.0 a', '1.0 b', 'c', '1.0 d', 'e', '2.0 f'],
    '|a|\n|-|\nb\n```\n- c\nd\n```': ['|1|', '', 'b', '- c\nd'],
    '|a|\n|-|\n\nb\n\n---\n\n|a|b|\n|-|-|\n\n|c|\n|-|': ['|1|', '', 'b', '|2|', '', '|1|'],
  };
  for (const [text, blocks] of Object.entries(cases))
    assert.deepEqual(markdownBlocks(text).map(told), blocks);
});

test('quotes, code, tasks and what goes on with an entry', () => {
  assert.deepEqual(
    markdownBlocks('1. a\n   b\n   - c\n> d\n>\n> - e\n```js\nf\n\n  *g*\n```\n- [x] h').map(told),
    ['1.0 a\nb', '2.1 c', '>36 d', '3.0 e', 'f\n\n  *g*', '>18 ☑\th'],
  );
});

test('formulas by themselves and over several lines, and notes where their marks stand', () => {
  const blocks = markdownBlocks(
    'a[^1] `[^1]`\n\n$$\nx\n= y\n$$\n\\[ z \\]\n\n|b[^n]|\n|-|\n\n[^1]: see *c*\n  and d\n[^n]: e\n[^2]: f',
  );
  // Nothing refers to the note named 2, so it stays as text, while the other two move into the
  // runs that mark them.
  assert.deepEqual(blocks.map(told), ['a [^1]', 'x\n= y', 'z', '|1|', '', '[^2]: f']);
  const runs = (block = blocks[0]!) => (block.kind === 'paragraph' ? block.runs : []);
  const notes = [runs(), runs((blocks[3] as WebTable).rows[0]![0]!.blocks[0])].map(all =>
    all.flatMap(({ footnote = [] }) => footnote.map(({ text }) => text)),
  );
  assert.deepEqual(notes, [['see ', 'c', ' and d'], ['e']]);
});

test('looks, formulas and addresses come along, and what leads to a file of the writer’s is text', () => {
  const [block] = markdownBlocks('H<sub>2</sub> **`*x*`** $a_1$ [O](http://a/b) [Q3](Q3 report.docx)');
  assert.deepEqual(block?.kind === 'paragraph' && block.runs, [
    { text: 'H', look: {} },
    { text: '2', look: { raised: 'subscript' } },
    { text: ' ', look: {} },
    { text: '*x*', look: { bold: true, family: 'Courier New' } },
    { text: ' ', look: {} },
    { text: 'a_1', formula: 'inLine' },
    { text: ' ', look: {} },
    { text: 'O', look: {}, link: 'http://a/b' },
    { text: ' ', look: {} },
    { text: 'Q3', look: {} },
  ]);
});
