/*
 * Feeds clipboard HTML to the modules that turn it into tables, text lines and slide operations,
 * and compares what comes back with exact values. The modules need a real DOM and style sheets, so
 * each is loaded into a Chromium page, where its exports are reached through window. The HTML goes
 * in as an argument of evaluate, and only plain data comes back for the assertions. Without an
 * installed Chromium the tests are skipped.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { installedChromium } from '#test-support/open-page.ts';
import { pageWith } from '#test-support/page-with.ts';

const skip = !installedChromium();

/** As spreadsheets put their cells on the clipboard. */
const cells = `<html><head><style><!--
  .x1 { font-size: 14.0pt; font-family: Georgia, serif; color: #ff0000; font-weight: 700; }
--></style></head><body><table><tr><td class=x1>Two<br>lines</td>
  <td style="color:#0000ff">blue</td></tr><tr><td>plain
  text</td></tr></table></body></html>`;

/**
 * Covers both directions of merging: Head reaches over two columns, Side over two rows. The
 * columns tell their widths in two ways, by attribute with a span and by style.
 */
const merged = `<table><colgroup><col width="40" span="2"><col style="width:120px"></colgroup>
  <tr><td colspan="2" style="background:#ffff00;border-bottom:1px solid #00ff00">Head</td><td>Last</td></tr>
  <tr><td rowspan="2">Side</td><td>b</td><td align="right">3</td></tr><tr><td>c</td><td>4</td></tr></table>`;

interface Box {
  readonly top: number;
}

/**
 * The number is written out as text within the item; the expected lines have apples without it.
 */
const marker = '<span style="mso-list:Ignore">1.&nbsp;&nbsp;</span>';
/** A list as word processors write it, and a table that only places another one. */
const report = `<p>We sell</p><p style="mso-list:l0 level1 lfo1">${marker}apples</p><table><tr><td><table><tr><td><p>a</p><p>b</p><p>c</p></td></tr></table></td></tr></table>
  <p>Before <img src="data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///ywAAAAAAQABAAACAUwAOw==" width="40" height="20"> behind</p>
  <table><tr><td>1</td><td>2</td></tr></table><p> </p>`;

test('text, tables and pictures that were copied together stay what they are, one below the other', {
  skip,
}, async () => {
  await pageWith('#pages/slides/clipboard/mixed-content.ts', async page => {
    const operations = await page.evaluate(async html => {
      const { piecesOfHtml, piecesOnSlide } = window as never as typeof import('./mixed-content.ts');
      const ground = { slideIndex: 0, left: 50, top: 100, width: 600, bottom: 500 };
      return piecesOnSlide(await piecesOfHtml(html, false), ground, false);
    }, report);
    // Reduces each operation to what can be compared: the values of a table, the trimmed lines of
    // a text shape, or the size of a shape without lines.
    const made = operations.map(operation => {
      if (operation.type === 'table.insert') return operation.table.values.flat();
      const { shape } = operation as Extract<typeof operation, { type: 'shape.insert' }>;
      return shape.textLines?.map(({ text }) => text.trim()) ?? `${shape.width} × ${shape.height}`;
    });
    // The outer table with a single cell vanishes in favour of the one inside it, and the picture
    // parts its paragraph into Before and behind. Its 40 × 20 pixels are 30 × 15 points at 0.75
    // each. The blank paragraph at the end leaves nothing.
    assert.deepEqual(made, [
      ['We sell', 'apples'],
      ['a\nb\nc'],
      ['Before'],
      '30 × 15',
      ['behind'],
      ['1', '2'],
    ]);
    // What follows a table leaves room for all lines in it.
    const [, table, next] = operations.map(
      operation =>
        (operation.type === 'table.insert' ? operation.table : (operation as { shape: Box }).shape).top!,
    );
    // The cell holds three lines, so the next piece must start more than 60 below the top of the
    // table.
    assert.ok(next! - table! > 3 * 20, `${table} ${next}`);
  });
});

/** As a word processor writes them, and a list in a cell. */
const paragraphs = `<table><tr><td><p><span style="font-size:9pt">Street 1</span></p>
  <p><span style="font-size:9pt">12345 Town</span></p></td><td><ul><li>a</li><li>b<br></li></ul></td></tr></table>`;

test('paragraphs in cells are lines, and what is pasted as text has tabs only between cells', {
  skip,
}, async () => {
  await pageWith('#pages/slides/clipboard/html-table.ts', async page => {
    const table = await page.evaluate(
      html => (window as never as typeof import('./html-table.ts')).tableOfHtml(html, true),
      paragraphs,
    );
    assert.deepEqual(table?.values, [['Street 1\n12345 Town', 'a\nb']]);
    // The size stands on a span within the paragraph, which is the third element from the cell
    // inwards. It is read only because the second argument of tableOfHtml is true; otherwise just
    // the first two elements count for size and face.
    assert.equal(table?.excelCells?.[0]?.[0]?.sizePt, 9);
  });
  await pageWith('#pages/slides/clipboard/html-text.ts', async page => {
    // The line ends between the tags are text nodes of the table and its rows, and must not become
    // text. Ann is the last cell of its row and gets no tab, while Bo has a neighbour and does.
    const rows = '<table>\n<tr>\n<td>Ann</td>\n</tr>\n<tr>\n<td>Bo</td>\n<td>3</td>\n</tr></table>';
    const texts = await page.evaluate(
      all => {
        const { linesOfHtml } = window as never as typeof import('./html-text.ts');
        return all.map(html => linesOfHtml(html).map(({ text }) => text));
      },
      [rows, paragraphs],
    );
    assert.deepEqual(texts, [
      ['Ann', 'Bo\t3'],
      ['Street 1', '12345 Town', 'a', 'b'],
    ]);
  });
});

test('cells of a worksheet keep their places, fonts, colors and lines', { skip }, () =>
  pageWith('#pages/slides/clipboard/html-table.ts', async page => {
    const table = await page.evaluate(
      html => (window as never as typeof import('./html-table.ts')).tableOfHtml(html),
      cells,
    );
    const spans = await page.evaluate(
      html => (window as never as typeof import('./html-table.ts')).tableOfHtml(html),
      merged,
    );
    assert.deepEqual(spans?.values, [
      ['Head', '', 'Last'],
      ['Side', 'b', '3'],
      ['', 'c', '4'],
    ]);
    // Only areas of more than one cell are listed, counted from zero. The places they cover stay
    // in the values as empty strings.
    assert.deepEqual(spans?.merged, [
      { row: 0, column: 0, rows: 1, columns: 2 },
      { row: 1, column: 0, rows: 2, columns: 1 },
    ]);
    // The first col counts twice because of its span, which gives 40, 40 and then 120.
    assert.deepEqual(spans?.columnWidths, [40, 40, 120]);
    assert.deepEqual(spans?.excelCells?.[1], [null, null, { align: 'right' }]);
    // One pixel is 0.75 points.
    const line = { color: '#00ff00', widthPt: 0.75 };
    assert.deepEqual(spans?.looks[0], [{ fill: '#ffff00', borders: { bottom: line } }, null, null]);
    assert.deepEqual(table?.values, [
      ['Two\nlines', 'blue'],
      ['plain text', ''],
    ]);
    // The first look comes from the class x1, whose weight of 700 counts as bold. Once a cell has
    // any look of its own, bold and italic are both spelled out, hence the false values beside
    // blue. In the second row one null is a cell without a look, the other a place that has no
    // cell.
    assert.deepEqual(table?.excelCells, [
      [
        { sizePt: 14, fontName: 'Georgia', color: 'ff0000', bold: true, italic: false },
        { color: '0000ff', bold: false, italic: false },
      ],
      [null, null],
    ]);
  }),
);
