/*
 * Drives the running application in Chromium and checks how its dialogs treat the keyboard, the
 * pointer and refused entries. The first test starts the application and the later ones go on with
 * the same page, so they can't run alone or in another order. What one test leaves in the
 * workbook, such as a chart, is there for the next. The first four close their dialog and wait
 * until it is detached, since an open one would take the keys and clicks that follow.
 */
import assert from 'node:assert/strict';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { eventually } from '#test-support/eventually.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('dialogs');
let running: RunningApplication | undefined;

test('a dialog stays while cells are pointed at for it, and is pulled aside by its title', {
  skip: !installedChromium(),
}, async () => {
  const file = join(folder, 'Sums.xlsx');
  writeFileSync(file, sheetFile({ Sums: '<sheetData><row r="1"><c r="A1"><v>1</v></c></row></sheetData>' }));
  running = await startApplication(join(folder, 'data'), [file]);
  const { page } = running;
  const cells = page.locator('.grid-view > canvas');
  await cells.waitFor();
  // Opens the search for a function; Enter then leads on to the fields for the arguments of the
  // one found.
  await page.keyboard.press('Shift+F3');
  await page.getByRole('textbox', { name: 'What should it do?' }).fill('sumifs');
  await page.keyboard.press('Enter');
  const field = (name: string) => page.getByRole('textbox', { name, exact: true });
  await field('sum_range').fill('A1:A9');
  // The focused field is the one that takes the cell pointed at, so `sum_range` has to keep its
  // text.
  await field('criteria_range1').focus();
  // The click reaches the canvas only because the shade behind the dialog is cut open over the
  // document while a field takes cells.
  await cells.click({ position: { x: 60, y: 60 } });
  // Which cell lies at this point depends on the sizes of columns and rows, so one reference of
  // any cell will do.
  await eventually(async () => /^[A-Z]\d+$/.test(await field('criteria_range1').inputValue()), true);
  assert.equal(await field('sum_range').inputValue(), 'A1:A9');

  // A dialog grows to its size while it opens.
  await page
    .getByRole('dialog')
    .evaluate(dialog => Promise.all(dialog.getAnimations().map(({ finished }) => finished)));
  const title = page.locator('.dialog-title');
  const before = (await title.boundingBox())!;
  await page.mouse.move(before.x + 20, before.y + 10);
  await page.mouse.down();
  await page.mouse.move(before.x + 120, before.y + 50, { steps: 3 });
  await page.mouse.up();
  const pulledBy = async () => {
    const now = (await title.boundingBox())!;
    return [now.x - before.x, now.y - before.y];
  };
  // From 20 to 120 across and from 10 to 50 down makes 100 and 40. Each move counts from where the
  // pull began, so the three steps don't add up to more.
  await eventually(pulledBy, [100, 40]);

  await field('criteria1').focus();
  // A click beside the dialog must leave it open; Escape is what closes it.
  await page.mouse.click(500, 20);
  assert.equal(await page.getByRole('dialog').count(), 1);
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
});

test('a form whose entries were refused opens again with all of them', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  const field = (name: string) => page.getByRole('textbox', { name, exact: true });
  await page.getByRole('tab', { name: 'Page Layout' }).click();
  await page.getByRole('button', { name: /^Page Setup/ }).click();
  await page.getByRole('tab', { name: 'Sheet', exact: true }).click();
  await field('Print area').fill('A1:B5');
  await field('Rows to repeat at top').fill('the first');
  await page.keyboard.press('Enter');
  await page.getByText(/“the first” names no cells/).waitFor();
  // This Enter answers the message. The form is there again only after that, so the print area
  // read next is the one it was reopened with.
  await page.keyboard.press('Enter');
  assert.equal(await field('Print area').inputValue(), 'A1:B5');
  await field('Rows to repeat at top').fill('1');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
});

test('with Ctrl, cells are pointed at beside others, and a typed font counts without Enter', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  const cells = page.locator('.grid-view > canvas');
  const dialog = page.getByRole('dialog');
  const agree = async () => {
    await dialog.getByRole('button', { name: 'OK' }).click();
    await dialog.waitFor({ state: 'detached' });
  };
  await cells.click({ position: { x: 60, y: 30 } });
  // A locator searches anew at each use. While the dialog shows its own field named Font, this one
  // would match both, so it is used only after the dialog has gone.
  const font = page.getByRole('combobox', { name: 'Font', exact: true });
  await page.keyboard.press('Control+1');
  await dialog.getByRole('tab', { name: 'Font', exact: true }).click();
  // No Enter follows: the press on OK alone has to take over what was typed.
  await dialog.getByRole('combobox', { name: 'Font', exact: true }).fill('Garamond');
  await agree();
  await page.getByRole('tab', { name: 'Home', exact: true }).click();
  // The field in the ribbon may follow the change a little later, so its value is waited for and
  // not read once.
  await page.waitForFunction(
    field => (field as HTMLInputElement).value === 'Garamond',
    await font.elementHandle(),
  );

  // Puts a chart beside the cells, which brings up the Chart Design tab. The last test needs this
  // chart again.
  await page.keyboard.press('Alt+F1');
  await page.getByRole('tab', { name: 'Chart Design' }).click();
  await page.getByRole('button', { name: /^Select Data/ }).click();
  const range = dialog.getByRole('textbox', { name: 'Chart data range' });
  await range.fill('=A1:A2');
  // With Ctrl the cell is added behind a comma, so `=A1:A2` becomes `=A1:A2,` and a cell; the
  // pattern fails if the first range was replaced.
  await cells.click({ position: { x: 60, y: 60 }, modifiers: ['Control'] });
  await page.waitForFunction(
    field => /^=A1:A2,[A-Z]\d+$/.test((field as HTMLInputElement).value),
    await range.elementHandle(),
  );
  await page.keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });
});

test('a button that is gone once it was pressed leaves the keyboard to its dialog', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  const dialog = page.getByRole('dialog');
  await page.getByRole('tab', { name: 'Data', exact: true }).click();
  await page.getByRole('button', { name: 'Sort…', exact: true }).click();
  await dialog.getByRole('button', { name: 'Add Level' }).click();
  // The pressed button goes away with its row, and the browser would leave the keyboard to the
  // page. `DialogFrame` gives it to the first field, so that the Escape below still reaches the
  // dialog.
  await dialog.getByRole('button', { name: 'Remove' }).last().click();
  await page.keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });
});

test('Enter agrees from a list, and keys that open a pane lead into it', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  const dialog = page.getByRole('dialog');
  await page.getByRole('tab', { name: 'Page Layout' }).click();
  await page.getByRole('button', { name: /^Page Setup/ }).click();
  await dialog.locator('select').first().focus();
  // A closed list would open on Enter. `agreeInList` catches the key first and clicks the submit
  // button, which is why the dialog goes away.
  await page.keyboard.press('Enter');
  await dialog.waitFor({ state: 'detached' });

  // The chart has no words for those who can't see it.
  for (const key of ['Alt+r', 'y', 'a']) await page.keyboard.press(key);
  // Asks for a focused button, so a pane that opens without taking the keyboard fails here.
  await page.locator('.pane button:focus', { hasText: 'Chart' }).waitFor();

  // A tab with more than has room answers its letters at once, too.
  await page.keyboard.press('Escape');
  // The second letter comes without a wait for the tab to settle, so it has to count at once.
  for (const key of ['Alt+n', 'c']) await page.keyboard.press(key);
  await page.getByRole('option', { name: 'Clustered Column', exact: true }).waitFor();
});
