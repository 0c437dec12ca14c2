/*
 * Runs the whole application in a browser page and follows one cell value from the keyboard to the
 * saved presentation. The worksheet tab is saved first, which hands its workbook to the slide, and
 * then the presentation, which writes it to disk. Between the steps the test waits for visible
 * signs, such as the names of undo steps, and at the end it parses the file itself.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { eventually } from '#test-support/eventually.ts';
import { slideFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

const folder = testFolder('worksheet');
const file = join(folder, 'Plan.pptx');
let running: RunningApplication | undefined;

/** The first cell of the worksheet that the saved presentation holds. */
function savedCell(): unknown {
  // The file is read anew on each call, so repeated calls can see a save that finishes later. The
  // worksheet has to be the first shape on the first slide.
  const bytes = readFileSync(file);
  const [shape] = parsePptx(bytes).slides[0]!.shapes;
  const workbook = shape?.ole?.partPath && new LazyPartMap(bytes).get(shape.ole.partPath);
  return workbook ? parseXlsx(workbook).sheets[0]!.cells.at(1, 1)?.value : undefined;
}

test('a worksheet on a slide is edited in a tab of its own, which saves it into the presentation', {
  skip: !installedChromium(),
}, async () => {
  writeFileSync(file, slideFile(['']));
  running = await startApplication(join(folder, 'data'), [file]);
  const { page } = running;
  page.setDefaultTimeout(90_000);
  await page.getByText('Slide 1 of 1').waitFor();
  await page.getByRole('tab', { name: 'Insert', exact: true }).click();
  await page.getByRole('button', { name: 'Worksheet', exact: true }).click();
  await page.getByRole('tab', { name: /^Worksheet on slide 1/, selected: true }).waitFor();
  // Keys wait until the worksheet is open.
  await page.keyboard.type('Sales');
  // Enter ends the cell entry, and the undo button then shows that 'Sales' has become a step that
  // can be saved.
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: /^Undo Typing/ }).waitFor();
  await page.keyboard.press('Control+s');
  await page.getByRole('tab', { name: /^Plan/ }).click();
  // This step appears once the slide has taken the workbook; saving before it could store the
  // worksheet without 'Sales'.
  await page.getByRole('button', { name: /^Undo Edit Worksheet/ }).waitFor();
  await page.keyboard.press('Control+s');
  await eventually(savedCell, 'Sales');
});
