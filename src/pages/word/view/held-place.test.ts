// The lines in front of somebody stay there while pages before them grow.
import assert from 'node:assert/strict';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { wordFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('held-place');
let running: RunningApplication | undefined;

test('a line stays where it is in the window when a style makes all text larger', {
  skip: !installedChromium(),
}, async () => {
  const file = join(folder, 'long.docx');
  const words = 'some words that fill the lines of a page one after the other '.repeat(8);
  // Each paragraph starts with its own number, so that a search can reach one of them. The numbers
  // end at 699, which makes "n600" match a single place, far enough down that hundreds of growing
  // paragraphs lie before it.
  const paragraphs = Array.from(
    { length: 700 },
    (_, at) => `<w:p><w:r><w:t>n${at} ${words}</w:t></w:r></w:p>`,
  );
  writeFileSync(file, wordFile(paragraphs.join('')));
  running = await startApplication(join(folder, 'data'), [file]);
  const { page } = running;
  const pages = page.getByText(/^Page \d+ of \d+$/);
  const caret = page.locator('.caret');
  const top = async () => (await caret.boundingBox())!.y;
  await page.locator('.surface').waitFor();
  await page.keyboard.press('Control+f');
  await page.keyboard.type('n600');
  await page.keyboard.press('Escape');
  // Leaves the found word selected no longer: the arrow turns the selection into a caret, and the
  // caret's box is what the test measures.
  await page.keyboard.press('ArrowLeft');
  await caret.waitFor();
  // Both must be taken before the style changes: the page number tells later that the layout has
  // moved on, the height is what has to stay.
  const [before, place] = [await pages.textContent(), await top()];
  await page.getByText('Normal', { exact: true }).first().click({ button: 'right' });
  await page.getByText('Modify Style').click();
  const dialog = page.getByRole('dialog');
  await dialog.getByLabel(/Size/).first().fill('14');
  await dialog.getByRole('button', { name: 'OK' }).click();
  // It stands on a page much further behind.
  await page.waitForFunction(
    old => {
      // Runs inside the browser, where the test's variables are out of reach, so `before` is
      // handed in as `old`. If it was "Page 50 of 60", this waits for page 61 or later. Without
      // the wait the height could be compared before anything has grown.
      const shown = /Page (\d+) of/.exec(document.body.textContent ?? '');
      return shown && Number(shown[1]) > Number(/\d+/.exec(old!)![0]) + 10;
    },
    before,
    { timeout: 60_000 },
  );
  assert.ok(Math.abs((await top()) - place) < 12, `${place}, then ${await top()}`);
});
