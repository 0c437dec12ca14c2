import assert from 'node:assert/strict';
import { test } from 'node:test';
import { build } from 'esbuild';
import { chromium } from 'playwright-core';
import { installedChromium } from '#test-support/open-page.ts';

/** As spreadsheets put their cells on the clipboard. */
const cells = `<html><head><style><!--
  .x1 { font-size: 14.0pt; font-family: Georgia, serif; color: #ff0000; font-weight: 700; }
--></style></head><body><table><tr><td class=x1>Two<br>lines</td>
  <td style="color:#0000ff">blue</td></tr><tr><td>plain
  text</td></tr></table></body></html>`;

test('cells of a worksheet keep their fonts, colors and lines', { skip: !installedChromium() }, async () => {
  const contents = "import { tableOfHtml } from './html-table.ts'; Object.assign(window, { tableOfHtml });";
  const stdin = { contents, resolveDir: import.meta.dirname, loader: 'ts' } as const;
  const bundle = await build({ stdin, bundle: true, write: false, format: 'iife' });
  const browser = await chromium.launch({ executablePath: installedChromium(), args: ['--no-sandbox'] });
  try {
    const page = await browser.newPage();
    await page.addScriptTag({ content: bundle.outputFiles[0].text });
    const table = await page.evaluate(
      html => (window as never as typeof import('./html-table.ts')).tableOfHtml(html),
      cells,
    );
    assert.deepEqual(table?.values, [
      ['Two\nlines', 'blue'],
      ['plain text', ''],
    ]);
    assert.deepEqual(table?.excelCells, [
      [
        { sizePt: 14, fontName: 'Georgia', color: 'ff0000', bold: true, italic: false },
        { color: '0000ff', bold: false, italic: false },
      ],
      [null, null],
    ]);
  } finally {
    await browser.close();
  }
});
