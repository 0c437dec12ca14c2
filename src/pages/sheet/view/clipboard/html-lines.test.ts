/*
 * Checks in a real browser page which looks formattedLines gives to the cells of pasted text. Each
 * case pairs some HTML with the plain text beside it; the text is split into cells here in Node,
 * and both go to the page. Cases with null are those where the text alone should be pasted.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { installedChromium } from '#test-support/open-page.ts';
import { pageWith } from '#test-support/page-with.ts';
import { cellsOfText } from '#xlsx/edit/clipboard/other-programs/clipboard-text.ts';
import { placedTexts } from '#xlsx/edit/clipboard/other-programs/paste-table.ts';

/**
 * Without an installed Chromium the test is skipped rather than failed.
 */
const skip = !installedChromium();

const bold = { font: { bold: true } };
const red = { font: { color: '#FF0000' } };

/** What each cell has beside its text; nothing where the text alone is pasted. */
const cases: readonly (readonly [html: string, text: string, looks: readonly object[] | null])[] = [
  ['<p><b>Sum</b></p><p></p><p>of all</p>', 'Sum\n\nof all', [{ look: bold }, {}, {}]],
  [
    '<p>one <span style="color:red;font-size:20px">two</span></p>',
    'one two',
    [
      {
        letters: [
          { text: 'one ', font: {} },
          { text: 'two', ...red },
        ],
      },
    ],
  ],
  ['a<br><b>b</b>', 'a\nb', [{}, { look: bold }]],
  ['<a href="https://a.example/">a</a>', 'a', [{ link: 'https://a.example/' }]],
  ['<span style="color:#eee;background-color:#111;font-size:14px">dark</span>', 'dark', null],
  ['<b>one</b>&nbsp; two', 'one\ttwo', null],
  ['<b>1.</b> one', 'one', null],
];

test('words of a text come to cells as somebody marked them, in the rows that the text fills', { skip }, () =>
  pageWith('#pages/sheet/view/clipboard/html-lines.ts', async page => {
    for (const [html, text, looks] of cases) {
      // The callback runs in the page and sees nothing of this scope, so the HTML and the cells
      // are handed over as arguments.
      const cells = await page.evaluate(
        ([html, cells]) => (window as never as typeof import('./html-lines.ts')).formattedLines(html, cells),
        [html, placedTexts(cellsOfText(text))] as const,
      );
      // Place and text are taken off, which leaves only the looks to compare; no result at all
      // becomes null. The HTML as message tells which case failed.
      assert.deepEqual(cells?.map(({ row, column, text, ...look }) => look) ?? null, looks, html);
    }
  }),
);
