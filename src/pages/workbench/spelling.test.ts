// F7 in workbooks and presentations: from one misspelt word to the next. Word has more, and a test of its own.
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { eventually, waitFor } from '#test-support/eventually.ts';
import { sheetFile, slideFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

const folder = testFolder('spelling');
const path = (name: string) => join(folder, name);
let running: RunningApplication | undefined;

/**
 * The row number is what follows the first character, so only columns of one letter work: `A2`
 * gives row 2.
 */
const cell = (address: string, text: string) =>
  `<row r="${address.slice(1)}"><c r="${address}" t="inlineStr"><is><t>${text}</t></is></c></row>`;
/**
 * The text goes in as markup and has to be made of runs, not of plain words.
 */
const box = (text: string) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="2" name="Box"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="609600" y="609600"/><a:ext cx="6096000" cy="1219200"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr><p:txBody><a:bodyPr/><a:p>${text}</a:p></p:txBody></p:sp>`;
const run = (text: string, language: string) => `<a:r><a:rPr lang="${language}"/><a:t>${text}</a:t></a:r>`;

/**
 * For each file: its bytes, what shows that it is open, how its texts are read back, what they
 * must be in the end, and how many notes about unchecked Finnish the pane must have. One word of
 * the deck is split over two runs, `accomo` and `dation`, so it is only corrected if runs are read
 * together. The text marked as Finnish must stay as it is.
 */
const documents = {
  'Plan.pptx': {
    file: slideFile([
      box(run('Our ', 'en-US') + run('accomo', 'en-US') + run('dation', 'en-US')),
      box(run('Das Huas', 'de-DE')),
      box(run('Una casa', 'fi-FI')),
    ]),
    shows: '.slide-stage .surface',
    // The first line of the first shape on each slide, to be compared with `after` in the order of
    // the slides.
    texts: (file: Uint8Array) => parsePptx(file).slides.map(({ shapes }) => shapes[0]!.textLines?.[0]?.text),
    after: ['Our accommodation', 'Das Haus', 'Una casa'],
    unchecked: 1,
  },
  'Costs.xlsx': {
    file: sheetFile({
      One: `<sheetData>${cell('A1', 'Rent')}${cell('A2', 'Accomodation, Accomodation')}</sheetData>`,
    }),
    shows: '.sheet-view',
    // Rows 1 and 2 of the first column; both numbers count from 1.
    texts: (file: Uint8Array) => [1, 2].map(row => parseXlsx(file).sheets[0]!.cells.at(row, 1)?.value),
    after: ['Rent', 'Accommodation, Accommodation'],
    unchecked: 0,
  },
};

test('F7 corrects cells and slides', { skip: !installedChromium() }, async () => {
  // The files have to be on the disk before the application starts, since it gets their paths to
  // open.
  for (const [name, { file }] of Object.entries(documents)) writeFileSync(path(name), file);
  running = await startApplication(join(folder, 'data'), Object.keys(documents).map(path));
  const { page } = running;
  for (const [name, { shows, texts, after: expected, unchecked }] of Object.entries(documents)) {
    // The tab is found by the name without its extension: `Plan.pptx` becomes `Plan`.
    await page.getByRole('tab', { name: new RegExp(name.replace(/\..*/, '')) }).click();
    await page.locator(`${shows}:visible`).first().waitFor();
    await page.mouse.click(600, 600);
    await page.keyboard.press('F7');
    // Only the visible pane counts, as both documents are open in the same page.
    const pane = page.locator('.spelling-pane:visible');
    const isDone = pane.getByText('No misspelt word is left.');
    const change = pane.getByRole('button', { name: 'Change', exact: true });
    // The number of words isn't fixed here: the loop waits for either a next word or the closing
    // message, and ends with the message.
    for (;;) {
      await change.or(isDone).waitFor();
      if (await isDone.isVisible()) break;
      const shown = () => pane.locator('.misspelt').allTextContents();
      // Remembered before the click, so that the wait below can tell when the pane has moved on.
      // Otherwise the next round could click while the old word still shows.
      const [word] = await shown();
      await change.click();
      // The next word, or the end, at which nothing is shown any more.
      await waitFor(async () => (await shown())[0] !== word, `“${word}” is corrected`);
    }
    // A workbook is told nothing of the languages of the deck beside it.
    assert.equal(await pane.getByText('Text in Finnish (Finland) isn’t checked').count(), unchecked, name);
    await page.keyboard.press('Control+s');
    // The file is read within the function, so that each try sees what is on the disk by then;
    // saving goes on after the keys are pressed.
    await eventually(() => texts(readFileSync(path(name))), expected);
  }
});
