/*
 * Checks how HTML from the clipboard becomes placed cells, by running cellsOfHtml and
 * cellsAndPictures in a real browser page. Each test hands HTML to the page and brings back only
 * plain values, which are compared here in Node. They cover rows and spans, mixed letters,
 * pictures, and the marks that spreadsheets leave in their cells.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { installedChromium } from '#test-support/open-page.ts';
import { pageWith } from '#test-support/page-with.ts';

/**
 * The tests need a Chromium to open their page and are skipped without one.
 */
const skip = !installedChromium();

/** A mail with a table, whose cells come from a spreadsheet. */
const mail = `<style>td {color: black} .x1 {mso-number-format:"Short Date"; color: red}</style>
  <div>Hi Ann,</div><div><br></div><p><b>the numbers</b>:<br>all of them</p><pre>a
  b</pre><table><caption>Rent</caption><tr><td colspan=2 style="mso-ignore:colspan">A long text</td></tr>
  <tr><td>May</td><td class=x1>3/4/2026</td></tr></table>Bye`;

test('text around a table comes to a worksheet with it, each line in a row', { skip }, () =>
  pageWith('#pages/sheet/view/clipboard/html-table.ts', async page => {
    const cells = await page.evaluate(
      html => (window as never as typeof import('./html-table.ts')).cellsOfHtml(html)!,
      mail,
    );
    // One row for each line, whether a div, a break, a line of preformatted text or the table's
    // caption ends it. The empty div gives no row.
    const lines = ['Hi Ann,', 'the numbers:', 'all of them', 'a', 'b', 'Rent'];
    // A cell without columns counts as 1. The long text is expected to be 1 wide despite its
    // colspan of 2, because its style says mso-ignore:colspan.
    assert.deepEqual(
      cells.map(({ row, column, text, columns = 1 }) => [row, column, text, columns]),
      [
        ...lines.map((text, row) => [row, 0, text, 1]),
        [6, 0, 'A long text', 1],
        [7, 0, 'May', 1],
        [7, 1, '3/4/2026', 1],
        [8, 0, 'Bye', 1],
      ],
    );
    // The last cell but one is the date. The red of its class wins over the black set for td, and
    // the named format Short Date arrives as a format code.
    assert.deepEqual(cells.at(-2)!.look, { font: { color: '#FF0000' }, numberFormat: 'm/d/yy' });
  }),
);

test('parts of a cell that look different are told apart, whatever marks them', { skip }, () =>
  pageWith('#pages/sheet/view/clipboard/html-table.ts', async page => {
    const letters = await page.evaluate(html => {
      const { cellsOfHtml } = window as never as typeof import('./html-table.ts');
      return cellsOfHtml(html)!.map(({ letters }) => letters ?? null);
    }, '<table><tr><td> CO<sub>2</sub></td><td><p><span style="font-size:9pt">m</span><span style="font-size:9pt;vertical-align:super">2 </span></p></td><td><i>a</i><i>b</i></td></tr></table>');
    // Spaces at the edges of a cell are gone, also where they stood inside a marked part. The last
    // cell has two elements that look the same, so it isn't split into letters.
    assert.deepEqual(letters, [
      [{ text: 'CO' }, { text: '2', font: { verticalAlign: 'subscript' } }],
      [
        { text: 'm', font: { size: 9 } },
        { text: '2', font: { size: 9, verticalAlign: 'superscript' } },
      ],
      null,
    ]);
  }),
);

test('nothing is written below a picture that stood between two lines', { skip }, () =>
  pageWith('#pages/sheet/view/clipboard/html-table.ts', async page => {
    // The size comes from the attributes: 50 pixels at 96 to the inch are the 37.5 points expected
    // below.
    const picture =
      '<img width="50" height="50" src="data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///ywAAAAAAQABAAACAUwAOw==">';
    // cellsAndPictures is asynchronous, so the callback is too; evaluate waits for its promise.
    const places = await page.evaluate(async html => {
      const { cellsAndPictures } = window as never as typeof import('./html-table.ts');
      const found = await cellsAndPictures(html);
      return found?.map(({ row, text, picture }) => [row, picture?.height ?? text]);
    }, `<p>above</p>${picture}<p>below</p>`);
    // The picture is placed in row 1 and the next text in row 5, so rows 2 to 4 stay free for it.
    assert.deepEqual(places, [
      [0, 'above'],
      [1, 37.5],
      [5, 'below'],
    ]);
  }),
);

test('cells of a spreadsheet say what is a text, and only what somebody aligned is aligned', { skip }, () =>
  pageWith('#pages/sheet/view/clipboard/html-table.ts', async page => {
    // Gives two values for each cell, with false and an empty string where nothing was told. The
    // HTML is an argument because the callback runs in the page.
    const told = (html: string) =>
      page.evaluate(
        html =>
          (window as never as typeof import('./html-table.ts'))
            .cellsOfHtml(html)!
            .map(({ isText, look }) => [isText ?? false, look?.horizontal ?? '']),
        html,
      );
    const cells =
      '<table><tr><td x:str>007</td><td align="right" x:num="7">7</td><td align="right">8</td><td align="right" style="text-align:right">9</td></tr></table>';
    // The third is a cell aligned to the right without being marked as text.
    const [text, number, right] = [
      [true, ''],
      [false, ''],
      [false, 'right'],
    ];
    assert.deepEqual(await told(cells), [text, number, right, right]);
    // The same cells, now named as coming from a spreadsheet. Only the third result changes: its
    // align attribute no longer counts as somebody's choice, while the text-align style of the
    // fourth still does.
    assert.deepEqual(await told(`<meta name=ProgId content=Excel.Sheet>${cells}`), [
      text,
      number,
      number,
      right,
    ]);
  }),
);
