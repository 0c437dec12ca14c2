/*
 * Checks how Markdown becomes blocks and how the words of a line become runs. The tests of blocks
 * shorten what they get to a string for each block, so that a case is a text beside a list of
 * strings. The test of marks compares whole runs instead, because there the looks and links are
 * what matters. The cases share no state, and every call reads its text from scratch.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { WebBlock } from '#docx/model/web-content.ts';
import { markdownBlocks } from './markdown.ts';
import { markedRuns } from './marked-runs.ts';

/**
 * A table is told by the number of cells in each row, an entry by its list and level, and a
 * set-off paragraph by its left indent.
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
  const cases: Readonly<Record<string, readonly string[]>> = {
    '': [''],
    'a\n\n\n\nb\n': ['a', '', 'b'],
    '# A\n\na\n\n- b\n\n- c\n\nd': ['#1 A', 'a', '1.0 b', '1.0 c', 'd'],
    '|a|\n|-|\n\nb\n\n---\n\n|a|b|\n|-|-|\n\n|c|\n|-|': ['|1|', '', 'b', '|2|', '', '|1|'],
  };
  for (const [text, blocks] of Object.entries(cases))
    assert.deepEqual(markdownBlocks(text).map(told), blocks);
});

test('quotes, code, tasks and what goes on with an entry', () => {
  // The dashed entry is further in and of another kind, so it opens list 2 at level 1. The quote
  // ends the lists, so its own entry opens list 3 at level 0.
  assert.deepEqual(
    markdownBlocks('1. a\n   b\n   - c\n> d\n>\n> - e\n```js\nf\n\n  *g*\n```\n- [x] h').map(told),
    ['1.0 a\nb', '2.1 c', '>36 d', '3.0 e', 'f\n\n  *g*', '>18 ☑\th'],
  );
});

test('marks, escaped signs and the tags that models use', () => {
  const code = { family: 'Courier New' };
  const cases: Readonly<Record<string, ReturnType<typeof markedRuns>>> = {
    'a_b_c \\*d\\* &amp;<br>e': [{ text: 'a_b_c *d* &\ne', look: {} }],
    '_a_ __b__ ~~c~~': [
      { text: 'a', look: { italic: true } },
      { text: ' ', look: {} },
      { text: 'b', look: { bold: true } },
      { text: ' ', look: {} },
      { text: 'c', look: { strike: true } },
    ],
    '**`*x*` y**': [
      { text: '*x*', look: { ...code, bold: true } },
      { text: ' y', look: { bold: true } },
    ],
    '*http://a/b_c*.': [
      { text: 'http://a/b_c', look: { italic: true }, link: 'http://a/b_c' },
      { text: '.', look: {} },
    ],
    'H<sub>2</sub>[O](http://a/b_(c))': [
      { text: 'H', look: {} },
      { text: '2', look: { raised: 'subscript' } },
      { text: 'O', look: {}, link: 'http://a/b_(c)' },
    ],
  };
  // The comparison is strict: a run with `link: undefined` would not equal one without a link.
  for (const [text, runs] of Object.entries(cases)) assert.deepEqual(markedRuns(text), runs, text);
});
