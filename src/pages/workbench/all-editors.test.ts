/*
 * Drives the real application through its pages and checks both what shows and what lands on disk.
 * The tests share one running application and one folder: the first test starts it, and the later
 * ones go on with the tabs it left open. They therefore depend on their order and can't run alone.
 * Without an installed Chromium all of them are skipped, so none meets an application that was not
 * started.
 */
import assert from 'node:assert/strict';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { wholeOf } from '#core/zip/pieced-file.ts';
import { newModifyVerifier, withModifyVerifier } from '#main/documents/passwords/modify-password.ts';
import { eventually, waitFor } from '#test-support/eventually.ts';
import { sheetFile, slideFile, wordFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import {
  answerWith,
  questionWith,
  type RunningApplication,
  startApplication,
} from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

const folder = testFolder('save-as');
let running: RunningApplication | undefined;

/**
 * Saving goes on in the application after the click that starts it, so the file is awaited before
 * it is read.
 */
async function written(file: string): Promise<Uint8Array> {
  await waitFor(() => existsSync(file), `${file} is there`);
  return readFileSync(file);
}

test('a CSV file with a formula becomes a workbook, and a letter a template', {
  skip: !installedChromium(),
}, async () => {
  const [sums, letter] = [join(folder, 'sums.csv'), join(folder, 'Report.docx')];
  // The semicolon parts two cells, 1 and 2; the formula typed below goes into the first.
  writeFileSync(sums, '1;2\n');
  writeFileSync(letter, wordFile('<w:p><w:r><w:t>Dear reader,</w:t></w:r></w:p>'));
  running = await startApplication(join(folder, 'data'), [sums, letter]);
  const { page } = running;
  await page.getByRole('tab', { name: 'sums.csv' }).click();
  await page.locator('.grid-view > canvas').waitFor();
  // The grid's canvas has to be there first, or the keys would go to no cell.
  await page.keyboard.type('=2*21');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Control+s');
  // A CSV file can't hold the formula, so saving asks twice: first whether to make a workbook,
  // then where to put it. The answers have to come in that order.
  await answerWith(await questionWith(running, 'Save as Workbook'), 'Save as Workbook');
  await answerWith(await questionWith(running, 'Save'), 'Save');
  const book = parseXlsx(await written(join(folder, 'sums.xlsx')));
  // The formula is kept without its equals sign, in row 1 and column 1.
  assert.equal(book.sheets[0].cells.at(1, 1)?.formula, '2*21');
  // The workbook is a new file beside the CSV file, whose text must be as it was.
  assert.equal(readFileSync(sums, 'utf8'), '1;2\n');

  await page.getByRole('tab', { name: 'Report.docx' }).click();
  await page.keyboard.press('F12');
  const chooser = await questionWith(running, 'Save');
  await chooser.getByLabel('Kind of file').selectOption({ label: 'Word Template' });
  const name = chooser.getByRole('textbox', { name: 'Name' });
  // Choosing the kind changes the ending in the name field from docx to dotx. Saving before that
  // has happened could write under the old name.
  await eventually(() => name.inputValue(), 'Report.dotx');
  await answerWith(chooser, 'Save');
  // The ending alone doesn't make a template: the content type of the main part has to say so as
  // well.
  const types = new OfficePackage(await written(join(folder, 'Report.dotx'))).bytes('[Content_Types].xml');
  assert.match(new TextDecoder().decode(types), /template\.main\+xml/);
});

test('Alt and a letter open a ribbon tab at once, and its tips keep off the ribbon', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  await page.keyboard.press('Alt+w');
  await page.getByRole('tab', { name: 'View', selected: true }).waitFor();
  await page.keyboard.press('Alt+h');
  await page.getByRole('tab', { name: 'Home', selected: true }).waitFor();
  // Leaves the letters that Alt brought up before the pointer goes to a button.
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Bold' }).hover();
  const tip = await page.getByRole('tooltip').boundingBox();
  const ribbon = await page.locator('.ribbon').boundingBox();
  // The tip must begin at or below the lower edge of the ribbon. One pixel is allowed for
  // rounding: a ribbon from 40 with a height of 100 asks for a tip at 139 or more.
  assert.ok(tip!.y >= ribbon!.y + ribbon!.height - 1, `${tip!.y} lies over the ribbon`);
});

test('letters choose from an open submenu, and Ctrl+Tab leads on from every document', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  const front = page.locator('.tab[data-front="true"]');
  await page.keyboard.press('Alt+f');
  // Opens the submenu of the File menu. Its item is awaited so that the next letter is meant for
  // the submenu.
  await page.keyboard.press('n');
  await page.getByRole('menuitem', { name: 'Presentation' }).waitFor();
  await page.keyboard.press('p');
  await front.filter({ hasText: 'Presentation' }).waitFor();
  const count = await page.locator('.tab').count();
  const seen = new Set<string | null>();
  // As many steps as there are tabs: if one were skipped or visited twice, fewer different names
  // than tabs would be seen.
  for (let step = 0; step < count; step++) {
    const before = await front.textContent();
    seen.add(before);
    // Waits until something in the visible document has the keyboard. Ctrl+Tab is thus pressed
    // from within each document, which is where an editor could swallow it.
    await page.locator('[data-document]:visible :focus').waitFor({ state: 'attached' });
    await page.keyboard.press('Control+Tab');
    // The next step may begin only when another tab is in front, or the same name would be read
    // twice.
    await front.filter({ hasNotText: before! }).waitFor();
  }
  assert.equal(seen.size, count);
});

/** Files that open only to be read, and where their editors take letters. */
const readOnlyFiles = [
  ['docx', wordFile('<w:p/>'), '.surface', 'word/document.xml'],
  ['xlsx', sheetFile({ One: '' }), '.grid-view > canvas', 'xl/sharedStrings.xml'],
  ['pptx', slideFile(['']), '.slide-notes [role="textbox"]', 'ppt/notesSlides/notesSlide1.xml'],
] as const;

test('a copy of a file that opens only to be read takes what is typed, in each editor', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  // The three editors take their turns in the same window, so tabs of earlier rounds stay open
  // behind the current one.
  for (const [kind, plain, place, part] of readOnlyFiles) {
    const [locked, copy] = [join(folder, `Locked.${kind}`), join(folder, `Copy.${kind}`)];
    const verifier = await newModifyVerifier(kind, 'secret');
    // The file gets a password for changing it, which is what brings up the Read-Only choice on
    // opening.
    writeFileSync(locked, wholeOf(withModifyVerifier(plain, kind, verifier)));
    await page.keyboard.press('Control+o');
    const chooser = await questionWith(running!, 'Open');
    await chooser.getByRole('textbox', { name: 'Name' }).fill(locked);
    await answerWith(chooser, 'Open');
    await page.getByRole('button', { name: 'Read-Only' }).click();
    await page.locator('.tab[data-front="true"]', { hasText: `Locked.${kind}` }).waitFor();
    // Documents behind the front one stay in the page, so the selector can match several places;
    // only the visible one is meant.
    await page.locator(place).locator('visible=true').waitFor();
    await page.keyboard.press('F12');
    const saving = await questionWith(running!, 'Save');
    await saving.getByRole('textbox', { name: 'Name' }).fill(copy);
    await answerWith(saving, 'Save');
    // After saving, the tab goes by the name of the copy. Typing before that would still meet the
    // locked document.
    await page.locator('.tab[data-front="true"]', { hasText: `Copy.${kind}` }).waitFor();
    await page.locator(place).locator('visible=true').click();
    await page.keyboard.type('Mine');
    await page.keyboard.press('Control+s');
    // The copy exists before anything is typed, so its being there proves nothing. The part is
    // looked for first because a file without such text may lack it, as a workbook without shared
    // strings does.
    const holdsLetters = () => {
      const saved = new OfficePackage(readFileSync(copy));
      return saved.has(part) && new TextDecoder().decode(saved.bytes(part)).includes('Mine');
    };
    await waitFor(holdsLetters, `${copy} holds what was typed`);
  }
});
