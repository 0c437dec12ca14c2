/*
 * Starts the application with one empty file each for a document, a slide deck and a workbook,
 * types the same equation into all three, and reads the saved files back until their XML holds the
 * expected formula. One running application serves all three, so the loop brings each file to the
 * front by its tab before it types. The worksheet skips the steps about Backspace and clicking,
 * and ends with a check of bold instead.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { attr, descendants } from '#core/xml/node.ts';
import { linearText } from '#math/input/linear-text.ts';
import { eventually } from '#test-support/eventually.ts';
import { sheetFile, slideFile, wordFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('equations');
let running: RunningApplication | undefined;

/**
 * `part` is where the equation lands in the package. A drawing need not exist before the first
 * save that has an equation, so the check below asks `has` before it reads.
 */
const documents = {
  'Letter.docx': { bytes: wordFile('<w:p/>'), part: 'word/document.xml' },
  'Talk.pptx': { bytes: slideFile(['']), part: 'ppt/slides/slide1.xml' },
  'Sums.xlsx': { bytes: sheetFile({ One: '<sheetData/>' }), part: 'xl/drawings/drawing1.xml' },
};

test('the same keys write the same equation in a document, on a slide and on a worksheet', {
  skip: !installedChromium(),
  timeout: 180_000,
}, async () => {
  const files = Object.entries(documents).map(([name, { bytes, part }]) => ({
    name,
    part,
    path: join(folder, name),
    bytes,
  }));
  for (const { path, bytes } of files) writeFileSync(path, bytes);
  running = await startApplication(
    join(folder, 'data'),
    files.map(({ path }) => path),
  );
  const { page } = running;
  // Wide enough for all groups of the ribbon.
  await page.setViewportSize({ width: 1900, height: 900 });
  for (const { name, path, part } of files) {
    await page.getByRole('tab', { name }).click();
    await page.getByRole('tab', { name: 'Insert', exact: true }).click();
    await page
      .getByRole('button', { name: /^Equation/ })
      .first()
      .click();
    await page.getByRole('tab', { name: 'Equation', exact: true }).waitFor();
    // The space after "c" ends the fraction, so "=" stands beside it and not in the denominator;
    // the last space builds the root. ArrowLeft then goes back in behind the "x", which is why
    // "+1" ends up under the root.
    await page.keyboard.type('a+b/c =√x ');
    await page.keyboard.press('ArrowLeft');
    await page.keyboard.type('+1');
    await page.keyboard.press('Escape');
    // Behind the equation, one Backspace goes into it.
    if (!name.endsWith('.xlsx')) {
      // This must only enter the equation and take nothing away: the formula expected below is
      // still whole.
      await page.keyboard.press('Backspace');
      await page.keyboard.press('Escape');
    }
    // A click into an equation enters it, also where it is selected with the text.
    if (!name.endsWith('.xlsx')) {
      // Measured before Control+a, while there is a caret to measure. It stands right behind the
      // equation, so a point 20 pixels to its left lies within it.
      const caret = (await page.locator('.caret:visible').boundingBox())!;
      await page.keyboard.press('Control+a');
      await page.mouse.click(caret.x - 20, caret.y + caret.height / 2);
      await page.getByRole('tab', { name: 'Equation', exact: true }).waitFor();
    }
    // Saves anew at each call, so a try that came too early is followed by one that reads a fresh
    // file.
    const saved = async () => {
      await page.keyboard.press('Control+s');
      return new OfficePackage(readFileSync(path));
    };
    await eventually(async () => {
      const file = await saved();
      return file.has(part) ? linearText(file.xml(part)) : '';
    }, 'a+b/c=√(x+1)');
    // Here its box is still selected.
    if (!name.endsWith('.xlsx')) continue;
    await page.keyboard.press('Control+b');
    // The set folds equal values into one: it matches only if there is at least one `sty` and each
    // of them says `bi`, for bold italic.
    const styles = async () => descendants((await saved()).xml(part), 'sty').map(style => attr(style, 'val'));
    await eventually(async () => new Set(await styles()), new Set(['bi']));
  }
});
