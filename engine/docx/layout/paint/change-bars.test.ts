/*
 * Builds small documents from WordprocessingML strings and checks beside which lines changeBars
 * puts its bars. Helpers wrap kept, deleted and moved text in markup, and the bodies made from
 * them are parsed and laid out with a simple measurer. The first page then goes to changeBars with
 * the same markup options that the layout had. One test compares the bars with line indexes, the
 * other counts them around deleted table rows.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { WordPages } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import type { MarkupOptions } from '#docx/views/markup-options.ts';
import { wordFile } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { changeBars } from './change-bars.ts';

const who = 'w:id="1" w:author="Ann"';
const text = (said: string) => `<w:r><w:t xml:space="preserve">${said}</w:t></w:r>`;
const gone = (said: string, by = who) => `<w:del ${by}><w:r><w:delText>${said}</w:delText></w:r></w:del>`;
const away = `<w:moveFrom ${who}>${text('moved')}</w:moveFrom>`;
const lostEnd = `<w:pPr><w:rPr><w:del ${who}/></w:rPr></w:pPr>`;
const long = 'word '.repeat(40);

test('a line has a bar also where text was only taken out, in every view that leaves it out', () => {
  // Each body stands with the indexes of the lines that need a bar. In the fourth, the moved text
  // follows forty words and marks index 2, the line where they end. Bob's deletion marks nothing,
  // because both views list only Ann.
  const cases: readonly (readonly [string, readonly number[]])[] = [
    [`<w:p>${text('a')}</w:p>`, []],
    [`<w:p>${text('a')}${gone('b')}${text('c')}</w:p>`, [0]],
    [`<w:p>${gone('b')}</w:p>`, [0]],
    [`<w:p>${text(long)}${away}</w:p>`, [2]],
    [`<w:p>${away}${text(long)}</w:p>`, [0]],
    [`<w:p>${lostEnd}${text('a')}</w:p><w:p>${text(long)}</w:p>`, [0]],
    [`<w:p>${text('a')}${gone('b', 'w:id="1" w:author="Bob"')}</w:p>`, []],
  ];
  const views: readonly MarkupOptions[] = [
    { view: 'simple', authors: ['Ann'] },
    { view: 'all', deletionsInBalloons: true, authors: ['Ann'] },
  ];
  for (const [body, expected] of cases)
    for (const markup of views) {
      const pages = new WordPages(parseDocx(wordFile(body)), simpleMeasurer, { markup });
      pages.layOut();
      const page = pages.page(0);
      const lines = page.items.filter(item => item.kind === 'line');
      const bars = changeBars(page, markup);
      // Bar and line must overlap by more than 0.1, so a bar that ends where the next line begins
      // doesn't count for that line too.
      const marked = lines.flatMap(({ y, line }, index) =>
        bars.some(({ y1, y2 }) => y1 < y + line.height - 0.1 && y2 > y + 0.1) ? [index] : [],
      );
      assert.deepEqual(marked, expected, `${markup.view}: ${body}`);
    }
});

test('Simple Markup has a bar beside the place of a deleted row or table', () => {
  const row = (said: string, isGone = false) =>
    `<w:tr>${isGone ? `<w:trPr><w:del ${who}/></w:trPr>` : ''}<w:tc><w:p>${isGone ? gone(said) : text(said)}</w:p></w:tc></w:tr>`;
  const table = (...rows: readonly string[]) =>
    `<w:tbl><w:tblGrid><w:gridCol w:w="3000"/></w:tblGrid>${rows.join('')}</w:tbl>`;
  const after = `<w:p>${text(long)}</w:p>`;
  const cases: readonly (readonly [string, number])[] = [
    [table(row('a'), row('b')) + after, 0],
    [table(row('a'), row('b', true), row('c')) + after, 1],
    [table(row('a'), row('b', true)) + after, 1],
    [table(row('a', true), row('b', true)) + after, 1],
  ];
  const markup: MarkupOptions = { view: 'simple' };
  for (const [body, expected] of cases) {
    const pages = new WordPages(parseDocx(wordFile(body)), simpleMeasurer, { markup });
    pages.layOut();
    const bars = changeBars(pages.page(0), markup);
    assert.equal(bars.length, expected, body);
    // The long paragraph after the table has several lines; the limit shows that the bar doesn't
    // run down along them.
    for (const { y1, y2 } of bars) assert.ok(y2 - y1 < 20);
  }
});
