/*
 * Runs two workbooks in the real application, one of which has formulas that read the other, and
 * follows the values through typing, a change in the source, a rename and the closing of the
 * source. Results are mostly checked in the saved file, which is parsed again from disk, so they
 * cover what a save writes and not only what the page shows. The steps build on each other: each
 * relies on the cell values and open tabs that the previous ones left.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { automationChannels } from '#main/automation/install-automation.ts';
import { eventually } from '#test-support/eventually.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

const folder = testFolder('linked');
let running: RunningApplication | undefined;

test('a formula reads another workbook as it is typed, and follows what is typed there', {
  skip: !installedChromium(),
  timeout: 180_000,
}, async () => {
  const [prices, offer] = [join(folder, 'Prices.xlsx'), join(folder, 'Offer.xlsx')];
  writeFileSync(
    prices,
    sheetFile({
      One: '<sheetData><row r="1"><c r="A1"><v>20</v></c><c r="B1"><v>5</v></c><c r="C1"><v>7</v></c></row></sheetData>',
    }),
  );
  writeFileSync(offer, sheetFile({ Sum: '<sheetData/>' }));
  running = await startApplication(join(folder, 'data'), [prices, offer]);
  const { page } = running;
  const tab = (name: string) => page.getByRole('tab', { name });
  const sheet = page.locator('.sheet-view:visible');
  // Control+Home first, so the text lands in A1 wherever the selection was.
  const type = async (text: string) => {
    await page.keyboard.press('Control+Home');
    await page.keyboard.type(text);
    await page.keyboard.press('Enter');
  };
  const inFile = (address: string) =>
    parseXlsx(new Uint8Array(readFileSync(offer))).sheets[0]!.cells.get(address)?.value;
  /** A cell of the offer, as a save writes it. */
  const saved = (value: number, address = 'A1') =>
    eventually(async () => {
      await page.keyboard.press('Control+s');
      return inFile(address);
    }, value);

  await tab('Offer.xlsx').click();
  await sheet.waitFor();
  await running.ask(automationChannels.answerAhead, { button: 'Open' });
  // This formula goes into A2 and is made by pointing: the click picks A1 of Prices.xlsx, which
  // holds 20, and `*3` makes it 60.
  await page.keyboard.press('ArrowDown');
  await page.keyboard.type('=');
  await tab('Prices.xlsx').click();
  const cells = page.locator('main[aria-label="Prices.xlsx"] .grid-view > canvas').first();
  await cells.click({ position: { x: 60, y: 30 } });
  // What is typed right behind a click comes behind the cell that was meant.
  await page.keyboard.type('*3');
  await page.keyboard.press('Enter');
  await tab('Offer.xlsx').click();
  await type('=[Prices.xlsx]One!A1*2');
  await saved(40);
  await saved(60, 'A2');

  await tab('Prices.xlsx').click();
  await sheet.waitFor();
  await type('30');
  await tab('Offer.xlsx').click();
  await sheet.waitFor();
  await page.keyboard.type('sent');
  await page.keyboard.press('Enter');
  // A1 is now 30 * 2. The test hasn't saved Prices.xlsx, so its file still says 20 and the 30 has
  // to come from the open workbook.
  await saved(60);

  // A source that is renamed takes its links along.
  await tab('Prices.xlsx').click();
  await sheet.waitFor();
  await page.getByRole('menuitem', { name: 'File' }).click();
  await page.getByRole('menuitem', { name: 'Rename…' }).click();
  await page.keyboard.type('Costs');
  await page.keyboard.press('Enter');
  await tab('Costs.xlsx').waitFor();
  await tab('Offer.xlsx').click();
  await sheet.waitFor();
  await page.keyboard.press('Control+Home');
  await eventually(
    () => page.getByRole('textbox', { name: 'Formula bar' }).filter({ visible: true }).inputValue(),
    '=[Costs.xlsx]One!A1*2',
  );

  // Copied formulas have their values when a save writes them right away, whether their source is open or closed.
  const fillRight = async (address: string, value: number) => {
    // The selection grows by one cell, and Control+r copies the left formula into it with its
    // reference moved one column. The save is pressed just once, so a value that is missing from
    // it fails the check.
    await page.keyboard.press('Shift+ArrowRight');
    await page.keyboard.press('Control+r');
    await page.keyboard.press('Control+s');
    await eventually(() => inFile(address) ?? '', value);
  };
  // B1 reads B1 of the source: 5 * 2 = 10.
  await fillRight('B1', 10);
  await tab('Costs.xlsx').click();
  await sheet.waitFor();
  // Saved before it closes, since the 30 typed there is so far only in the open workbook.
  await page.keyboard.press('Control+s');
  await page.keyboard.press('Control+w');
  await tab('Costs.xlsx').waitFor({ state: 'detached' });
  await sheet.waitFor();
  await page.keyboard.press('Control+Home');
  await page.keyboard.press('ArrowRight');
  // Starting from B1, the copy in C1 reads a source cell that no formula used before: 7 * 2 = 14,
  // with the source closed.
  await fillRight('C1', 14);
});
