/*
 * Runs the whole application in a browser on a real presentation in a test folder, and judges it
 * by the page as well as by the file. The test is one chain in which each step needs the state
 * that the step before it left: correct a word, type behind it, save, check all slides, save
 * again. What is stored is read back from disk, first as parsed text and then as the raw XML of
 * the slide.
 */
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { strFromU8, unzipSync } from 'fflate';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { eventually, waitFor } from '#test-support/eventually.ts';
import { slideFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('slide-words');
const file = join(folder, 'Plan.pptx');
let running: RunningApplication | undefined;

/** It fills the slide, so that its first word stands in the corner. */
const box = `<p:sp><p:nvSpPr><p:cNvPr id="2" name="Note"/><p:cNvSpPr txBox="1"/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="12192000" cy="6858000"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr><p:txBody><a:bodyPr/><a:lstStyle/><a:p><a:r><a:rPr lang="en-US" sz="8000"/><a:t>Mistke</a:t></a:r></a:p><a:p><a:r><a:rPr lang="en-US" sz="2000"/><a:t>Erorr</a:t></a:r></a:p></p:txBody></p:sp>`;

test('a misspelt word on a slide is corrected from its menu or marked in the file, and a screen reader hears what is selected', {
  skip: !installedChromium(),
}, async () => {
  writeFileSync(file, slideFile([box]));
  running = await startApplication(join(folder, 'data'), [file]);
  const { page } = running;
  const stage = page.locator('.slide-stage .surface');
  await stage.waitFor();
  const { x, y, width, height } = (await stage.boundingBox())!;
  // The slide is taken as 16:9 in the stage less 48 pixels each way. A stage of 1048 by 900 gives
  // min(1000, 1514.7) = 1000, so the corner lies 24 pixels in and 168.75 down.
  const slide = Math.min(width - 48, ((height - 48) * 16) / 9);
  const corner = [x + (width - slide) / 2, y + (height - (slide * 9) / 16) / 2] as const;
  const correction = page.getByRole('menuitem', { name: 'Mistake' });
  // The dictionary may not have answered at the first click, so the menu is closed and opened
  // again until it offers the correction.
  while (!(await correction.isVisible())) {
    await page.keyboard.press('Escape');
    await page.mouse.click(corner[0] + 60, corner[1] + 50, { button: 'right' });
    await page.waitForTimeout(300);
  }
  await correction.click();
  // Writing goes on behind the word.
  await page.keyboard.type('s');
  await page.keyboard.press('Escape');
  const told = () => page.getByRole('textbox', { name: 'Slide', exact: true }).inputValue();
  await waitFor(async () => (await told()).startsWith('Note, text box. Mistake'), 'the shape is told');
  await page.keyboard.press('Control+s');
  // Reads the file anew at each call, as the save ends some time after the keys are pressed.
  const text = () => parsePptx(readFileSync(file)).slides[0]!.shapes[0]!.textContent;
  await eventually(text, 'Mistakes\nErorr');
  assert.equal(await page.getByRole('option', { name: 'Slide 1', exact: true }).count(), 1);
  // Other programs see what a check of all slides found, though it changed nothing.
  await page.keyboard.press('F7');
  await page.locator('.spelling-pane').getByText('Erorr', { exact: true }).waitFor();
  // The check by itself leaves the presentation without unsaved changes, yet the next save has to
  // write the mark.
  assert.equal(await page.locator('.tab .unsaved').count(), 0);
  await page.keyboard.press('Control+s');
  const stored = () => strFromU8(unzipSync(readFileSync(file))['ppt/slides/slide1.xml']!);
  await waitFor(() => /err="1"[^>]*><a:t>Erorr</.test(stored()), 'the slip is marked in the file');
  // Just one mark: the corrected word has none.
  assert.equal(stored().match(/ err=/g)?.length, 1);
});
