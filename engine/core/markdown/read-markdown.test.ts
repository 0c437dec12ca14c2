/*
 * Checks the Markdown reader from text to blocks by writing each block as one short string and
 * comparing these strings with the expected ones. Blocks within quotes and list entries are told
 * by recursion, so a nested structure still fits in one line. The cases are a table from the
 * written text to its told blocks, in their order, blank ones included.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { MarkdownBlock, MarkdownRun } from './markdown.ts';
import { readMarkdown } from './read-markdown.ts';

/** A block in a line: what it is, and its text with the looks of its runs. */
function told(block: MarkdownBlock): string {
  const runs = (all: readonly MarkdownRun[]) =>
    all
      .map(({ text, link, raised, ...look }) => {
        // Flags are told by their key, but `raised` and `link` by their value, so they are taken
        // out of `look` first. Keys come in the order in which the looks were added, the outer one
        // first: `**bold *both***` ends in `{bold italic: both}`.
        const said = [...Object.keys(look), raised, link].filter(Boolean).join(' ');
        return said ? `{${said}: ${text}}` : text;
      })
      .join('');
  switch (block.kind) {
    case 'list': {
      // An entry without a box adds an empty list, which `flat` removes; so `• [x] c` tells `done
      // + c`, and a plain entry just its blocks.
      const entries = block.entries.map(({ isDone, blocks }) =>
        [isDone === undefined ? [] : isDone ? 'done' : 'open', blocks.map(told)].flat().join(' + '),
      );
      return `${block.start ?? '•'} (${entries.join('; ')})`;
    }
    case 'table':
      // Inner arrays become text with commas between their items: two columns of which only the
      // second names a side give `,right`, and a row gives `a,b`.
      return `${block.sides.map(side => side ?? '')} [${block.rows.map(row => row.map(runs)).join('] [')}]`;
    case 'quote':
      return `> ${block.blocks.map(told)}`;
    case 'heading':
      return `#${block.level} ${runs(block.runs)}`;
    case 'paragraph':
      return runs(block.runs);
    case 'note':
      return `${block.name}: ${runs(block.runs)}`;
    case 'code':
      return `code: ${block.text}`;
    case 'formula':
      return `formula: ${block.latex}`;
    default:
      // Only `line` and `blank` come here; they hold nothing but their kind.
      return block.kind;
  }
}

test('texts as people and models write them', () => {
  const cases: Readonly<Record<string, readonly string[]>> = {
    '*a **b** c* ~~d~~ ~5 to ~10': ['{italic: a }{italic bold: b}{italic:  c} {struck: d} ~5 to ~10'],
    '**bold *both***': ['{bold: bold }{bold italic: both}'],
    '5 * 3 * 2 file_name_x \\*a\\*': ['5 * 3 * 2 file_name_x *a*'],
    '**Note:**see': ['{bold: Note:}see'],
    '&lt;b> &amp;lt; `&lt;`': ['<b> &lt; {code: &lt;}'],
    'H<sub>2</sub>O <u>a *b*</u> <i>c': ['H{subscript: 2}O {underlined: a }{underlined italic: b} <i>c'],
    'a<br>b  \nc\nd': ['a\u2028b\u2028c\nd'],
    '<script>a</script>': ['<script>a</script>'],
    '````\n```\na\n```\n````': ['code: ```\na\n```'],
    '+ a\n+ b': ['• (a; b)'],
    '• a\n  • b\n• [x] c': ['• (a + • (b); done + c)'],
    '3. a\n  - b\n   more\n4. c\n   ```\n   d\n   ```\n5. e': ['3 (a + • (b\nmore); c + code: d; e)'],
    '3. Januar 2027\n\n- 4. ledna 2027: a': ['3. Januar 2027', 'blank', '• (4. ledna 2027: a)'],
    '1. Januar\n2. Mai 20 Tage': ['1 (Januar; Mai 20 Tage)'],
    '> a\n> - b\n\nc': ['> a,• (b)', 'blank', 'c'],
    '|a|b|\n|-|-:|\n|1 \\| 2|*3*|': [',right [a,b] [1 | 2,{italic: 3}]'],
    'Title\n=====\n# A #\n---': ['#1 Title', '#1 A', 'line'],
    'from $5 to $10, $a_1*b*$ \\$c$ \\(d\\)': ['from $5 to $10, {formula: a_1*b*} $c$ {formula: d}'],
    '$$\nx\n= y\n$$\n\\[ z \\]': ['formula: x\n= y', 'formula: z'],
    'a[^1]\n\n[^1]: see *c*\n  and d': ['a{note: 1}', 'blank', '1: see {italic: c} and d'],
    '[Q3](<Q3 report.docx>) [old](a/Q2 report.docx "Two") [a](b (1).docx)': [
      '{Q3 report.docx: Q3} {a/Q2 report.docx: old} {b (1).docx: a}',
    ],
    '![x](http://a/p.png) see https://b/c. *http://a/b_c*': [
      '{http://a/p.png: x} see {https://b/c: https://b/c}. {italic http://a/b_c: http://a/b_c}',
    ],
  };
  // The first case that differs throws, so the ones after it aren't run.
  for (const [text, blocks] of Object.entries(cases)) assert.deepEqual(readMarkdown(text).map(told), blocks);
});
