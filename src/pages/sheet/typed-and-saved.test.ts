/*
 * Runs the whole application on workbooks in temporary folders, works it by keyboard and mouse,
 * and compares the saved files with what was typed. Parsing the file anew shows what was really
 * stored, independent of what the page displays. In two of the tests messages to the worker are
 * held back, so that keys overtake its answers and a wrong order would show. Within a test each
 * step starts from the cell and the contents that the step before left, so steps can't be moved or
 * taken out singly. Each test is skipped where no Chromium is installed.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { OfficePackage } from '#core/package/office-package.ts';
import { automationChannels } from '#main/automation/install-automation.ts';
import { largeSheetFile } from '#test-support/documents/large-files.ts';
import { eventually } from '#test-support/eventually.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { startApplication } from '#test-support/running-application.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

const input = (page: Page) => page.getByLabel('Formula bar').inputValue();
/**
 * Gives the formula, or null, together with the value; a cell that isn't in the file gives
 * undefined.
 */
const cellIn = (file: string, address: string) => {
  const cell = parseXlsx(readFileSync(file)).sheets[0].cells.get(address);
  return cell && [cell.formula ?? null, cell.value];
};
const isBold = (file: string, address: string) =>
  parseXlsx(readFileSync(file)).sheets[0].cells.get(address)?.style.font.bold === true;

test('a word typed into a cell is in the file, and there again when it opens', {
  skip: !installedChromium(),
  timeout: 120_000,
}, async () => {
  const folder = mkdtempSync(join(tmpdir(), 'kestro-sheet-'));
  const file = join(folder, 'plan.xlsx');
  // Whole numbers above 0 are asked for in E1:E9, so that entries there have to be judged before
  // they are taken.
  const rule =
    '<dataValidations><dataValidation type="whole" operator="greaterThan" showErrorMessage="1" sqref="E1:E9"><formula1>0</formula1></dataValidation></dataValidations>';
  writeFileSync(
    file,
    sheetFile({ Plan: `<sheetData><row r="1"><c r="A1"><v>4</v></c></row></sheetData>${rule}` }),
  );
  const first = await startApplication(join(folder, 'data'), [file]);
  try {
    const { page } = first;
    await page.waitForSelector('.sheet-view');
    // The automatic color has to be stored as such and not as black; the styles are searched for
    // it after the save.
    await page.getByRole('button', { name: 'Font Color: more colors' }).click();
    await page.getByRole('button', { name: 'Automatic', exact: true }).click();
    await page.keyboard.press('ArrowDown');
    await page.keyboard.type('Hello');
    await page.keyboard.press('Enter');
    await page.keyboard.type('=A1*2');
    await page.keyboard.press('Control+s');
    // The save ends some time after the key, so the file is read until it holds the text. The
    // formula typed last was still open when Ctrl+S was pressed, and the save must have taken it
    // in.
    await eventually(() => cellIn(file, 'A2'), [null, 'Hello']);
    assert.deepEqual(cellIn(file, 'A3'), ['A1*2', 8]);
    assert.deepEqual(cellIn(file, 'A1'), [null, 4]);
    const styles = new OfficePackage(readFileSync(file)).bytes('xl/styles.xml');
    assert.match(new TextDecoder().decode(styles), /<color auto="1"\/>/);

    // A busy worker tells late how a clicked cell is called: what is typed behind the click waits for it.
    await page.evaluate(() => {
      // Holds back each message by the same 150 ms, which keeps their order but lets the page run
      // ahead of the worker.
      const { postMessage } = Worker.prototype;
      Worker.prototype.postMessage = function (...sent: unknown[]) {
        setTimeout(() => postMessage.apply(this, sent as Parameters<typeof postMessage>), 150);
      };
    });
    // From A3 to A4, where the formula is built from typed signs and two clicks on A1.
    await page.keyboard.press('ArrowDown');
    await page.keyboard.type('=SUM(');
    await page
      .locator('.grid-view > canvas')
      .first()
      .click({ position: { x: 60, y: 30 } });
    await page.keyboard.type('*3,');
    await page
      .locator('.grid-view > canvas')
      .first()
      .click({ position: { x: 60, y: 30 } });
    // Makes the reference clicked last absolute, so that the copy in B4 keeps it while the other
    // one moves along.
    await page.keyboard.press('F4');
    await page.keyboard.press('Enter');
    // A paste brings what was copied right before it, and the keys behind it are for the next cell.
    for (const key of [
      'ArrowUp',
      'Control+c',
      'ArrowRight',
      'Control+v',
      'ArrowRight',
      '7',
      'Enter',
      'Control+s',
    ])
      await page.keyboard.press(key);
    // A4 is 4 × 3 + 4 = 16. Its copy in B4 points to the empty B1 and gives 0 + 4 = 4. The 7 must
    // be in C4 and not in the cell of the paste.
    await eventually(
      () => ['A4', 'B4', 'C4'].map(address => cellIn(file, address)),
      [
        ['SUM(A1*3,$A$1)', 16],
        ['SUM(B1*3,$A$1)', 4],
        [null, 7],
      ],
    );

    // Entries that a rule judges are in their cells before what comes behind them.
    const judged = ['ArrowRight', 'ArrowRight', '5', 'Enter', '6', 'Enter', 'Control+s'];
    // Goes from C5 to E5, fills E5 and E6, saves, and returns from E7 to C5 for the next step.
    for (const key of [...judged, 'ArrowUp', 'ArrowUp', 'ArrowLeft', 'ArrowLeft'])
      await page.keyboard.press(key);
    await eventually(
      () => [cellIn(file, 'E5'), cellIn(file, 'E6')],
      [
        [null, 5],
        [null, 6],
      ],
    );

    // Bold is switched off where it is on, also when the page hears late which cell that is.
    for (const key of ['Control+b', 'ArrowDown', 'Control+b', 'ArrowUp', 'Control+b', 'Control+s'])
      await page.keyboard.press(key);
    // C5 was switched on and off again, C6 only on. If a press went by the state of the wrong
    // cell, the two would differ from this.
    await eventually(() => ['C5', 'C6'].map(address => isBold(file, address)), [false, true]);

    // Who holds Ctrl+S for a while and goes on typing loses no letter.
    for (const key of ['7', 'Enter', 'ArrowUp']) await page.keyboard.press(key);
    // Stands for a key that repeats while it is held: many saves are asked for before the first is
    // done.
    for (let times = 0; times < 20; times++) await page.keyboard.press('Control+s');
    // The pause between the letters lets saves finish in the middle of the typing.
    await page.keyboard.type('one whole sentence', { delay: 60 });
    for (const key of ['Enter', 'Control+s', 'ArrowUp']) await page.keyboard.press(key);
    await eventually(() => cellIn(file, 'C5'), [null, 'one whole sentence']);

    // One message tells what is wrong with an entry, and that the file waits for it.
    await page.keyboard.type('=SUM(');
    await page.keyboard.press('Control+s');
    // The message may have either role, so both are looked for.
    const refusal = page.getByRole('alertdialog').or(page.getByRole('dialog'));
    await refusal.filter({ hasText: /SUM needs more arguments.*isn’t saved yet/ }).waitFor();
    // The refused entry and the waiting save must share one message.
    assert.equal(await page.getByText('isn’t saved yet').count(), 1);
    await page.keyboard.press('Enter');
    await refusal.waitFor({ state: 'detached' });
    // Enter closed only the message; Escape gives up the entry, so that C5 keeps its sentence.
    await page.keyboard.press('Escape');

    // Who closes the workbook over an unfinished entry is asked, and Save takes it in.
    await page.keyboard.press('ArrowLeft');
    await page.keyboard.press('ArrowLeft');
    await page.keyboard.type('Late');
    // The dot in the title marks unsaved changes, and it has to be there for an entry that is
    // still open.
    await page.waitForFunction(() => document.title.startsWith('•'));
    // The answer is laid ready first, because the question comes up as soon as the window is asked
    // to close.
    await first.ask(automationChannels.answerAhead, { button: 'Save' });
    await page.keyboard.press('Control+w');
    await page.waitForFunction(() => !document.title.includes('plan'));
    await eventually(() => cellIn(file, 'A5'), [null, 'Late']);
  } finally {
    // Runs after a failure too; waiting for the end makes sure that the process no longer holds
    // the file when the next one starts.
    first.process.kill('SIGKILL');
    await first.ended;
  }
  // A data folder of its own makes sure that what is shown comes from the workbook and not from
  // something the first run remembered.
  const second = await startApplication(join(folder, 'other'), [file]);
  try {
    const { page } = second;
    await page.waitForSelector('.sheet-view');
    await page.getByLabel('Name box').fill('A2');
    await page.keyboard.press('Enter');
    await page.waitForFunction(
      () => document.querySelector<HTMLTextAreaElement>('.bar-field textarea')?.value === 'Hello',
    );
    assert.equal(await input(page), 'Hello');
    // Waits until the formula bar shows the expected text, so a cell with other contents fails by
    // running out of time.
    const goTo = async (address: string, shown: string) => {
      await page.getByLabel('Name box').fill(address);
      await page.keyboard.press('Enter');
      await page.waitForFunction(
        text => document.querySelector<HTMLTextAreaElement>('.bar-field textarea')?.value === text,
        shown,
      );
    };
    await goTo('A1', '4');
    await page.keyboard.type('other');
    await page.keyboard.press('Enter');
    // More often than there are steps: the browser's own undo must not reach the cell.
    for (let times = 0; times < 5; times++) {
      await page.keyboard.press('Control+z');
      await page.waitForTimeout(100);
    }
    await page.keyboard.press('Enter');
    // The only change was “other” in A1; after all the undoing the 4 must be back, and the surplus
    // presses must have done no harm.
    await goTo('A1', '4');
  } finally {
    second.process.kill('SIGKILL');
    await second.ended;
    rmSync(folder, { recursive: true, force: true });
  }
});

test('what is typed and taken back while rows are still read is so in the file', {
  skip: !installedChromium(),
  timeout: 180_000,
}, async () => {
  const folder = mkdtempSync(join(tmpdir(), 'kestro-rows-'));
  const file = join(folder, 'long.xlsx');
  writeFileSync(file, largeSheetFile(45_000));
  // Kept for the end, to show that the row below the typed ones wasn't touched.
  const before = cellIn(file, 'A3');
  const running = await startApplication(join(folder, 'data'), [file]);
  try {
    const { page } = running;
    page.setDefaultTimeout(60_000);
    await page.waitForSelector('.sheet-view');
    // A text in the formula bar tells that the first cells have arrived; the typing begins then,
    // without waiting for the rest of the 45,000 rows.
    await page.waitForFunction(
      () => document.querySelector<HTMLTextAreaElement>('.bar-field textarea')?.value !== '',
    );
    const press = async (...keys: string[]) => {
      for (const key of keys) await page.keyboard.press(key);
    };
    await press('5', 'Enter', '6', 'Enter');
    await page.getByRole('button', { name: 'Undo Typing' }).waitFor();
    await page.waitForFunction(() => document.title.startsWith('•'));
    // Undo takes the 6 out of A2 and goes back there, so the 7 lands in A2 and not in A3.
    await press('Control+z', '7', 'Enter', 'Control+s');
    // The name without the dot means that the save is done, so the file can be read once, without
    // repeating.
    await page.waitForFunction(() => document.title.includes('long') && !document.title.startsWith('•'));
    assert.deepEqual(
      [cellIn(file, 'A1'), cellIn(file, 'A2')],
      [
        [null, 5],
        [null, 7],
      ],
    );
    assert.deepEqual(cellIn(file, 'A3'), before);
  } finally {
    running.process.kill('SIGKILL');
    await running.ended;
    rmSync(folder, { recursive: true, force: true });
  }
});

/**
 * Collects the text of the equations in the first drawing. Before there is a drawing the list is
 * empty, so the check can be repeated while the save is under way.
 */
const formulasIn = (file: string) => {
  const [saved, part] = [new OfficePackage(readFileSync(file)), 'xl/drawings/drawing1.xml'];
  const drawing = saved.has(part) ? Buffer.from(saved.bytes(part)).toString() : '';
  return Array.from(drawing.matchAll(/<m:t>(.*?)<\/m:t>/g), ([, letters]) => letters);
};

const listIn = (file: string) => parseXlsx(readFileSync(file)).sheets[0].cells;
const agree = (page: Page) => page.getByRole('dialog').getByRole('button', { name: 'OK' }).click();

/** Commands that ask the sheet something before they change it, and what the file holds then. */
const askingCommands: readonly {
  /**
   * The cells to select before the command runs, as typed into the name box. The entries share one
   * workbook and use separate columns, so that none disturbs the next.
   */
  readonly cells: string;
  readonly run: (page: Page) => Promise<void>;
  readonly saved: (file: string) => unknown;
  readonly wanted: unknown;
}[] = [
  {
    cells: 'A1:B1',
    run: page => page.getByRole('button', { name: 'Merge & Center', exact: true }).click(),
    saved: file => parseXlsx(readFileSync(file)).sheets[0].merges.length,
    wanted: 1,
  },
  {
    cells: 'C1:C2',
    // Names are made from the selection: C1 holds “total” and so names the cell below it.
    run: page => page.keyboard.press('Control+Shift+F3').then(() => agree(page)),
    saved: file => parseXlsx(readFileSync(file)).names.map(({ name }) => name),
    wanted: ['total'],
  },
  {
    cells: 'E1',
    // The dialog is accepted as it opens; “a,b” in E1 is split at the comma, which puts “b” into
    // F1.
    run: async page => {
      await page.getByRole('tab', { name: 'Data', exact: true }).click();
      await page.getByRole('button', { name: 'Text to Columns' }).click();
      await agree(page);
    },
    saved: file => listIn(file).get('F1')?.value,
    wanted: 'b',
  },
  {
    cells: 'J1:J2',
    // J1 and J2 hold 4 and 5, so sorting downwards brings the 5 to the top.
    run: page => page.getByRole('button', { name: 'Sort Z to A' }).click(),
    saved: file => listIn(file).get('J1')?.value,
    wanted: 5,
  },
];

test('a save right behind a command holds what it did, and who closes then is asked', {
  skip: !installedChromium(),
  timeout: 120_000,
}, async () => {
  const folder = mkdtempSync(join(tmpdir(), 'kestro-behind-'));
  const file = join(folder, 'list.xlsx');
  const text = (address: string, words: string) => `<c r="${address}" t="str"><v>${words}</v></c>`;
  const rows = `<row r="1">${text('A1', 'head')}${text('C1', 'total')}${text('E1', 'a,b')}<c r="J1"><v>4</v></c></row><row r="2"><c r="C2"><v>2</v></c><c r="J2"><v>5</v></c></row>`;
  writeFileSync(file, sheetFile({ List: `<sheetData>${rows}</sheetData>` }));
  const running = await startApplication(join(folder, 'data'), [file]);
  try {
    const { page } = running;
    await page.waitForSelector('.sheet-view');
    // Twice the delay of the first test, so that Ctrl+S surely comes while the command still waits
    // for its answer.
    await page.evaluate(() => {
      const { postMessage } = Worker.prototype;
      Worker.prototype.postMessage = function (...sent: unknown[]) {
        setTimeout(() => postMessage.apply(this, sent as Parameters<typeof postMessage>), 300);
      };
    });
    for (const { cells, run, saved, wanted } of askingCommands) {
      await page.getByLabel('Name box').fill(cells);
      await page.keyboard.press('Enter');
      await run(page);
      // Pressed without waiting for the command; the save itself has to wait for it.
      await page.keyboard.press('Control+s');
      await eventually(() => saved(file), wanted);
    }
    // Neither another equation nor the Save button takes the keyboard from the field of one.
    for (const letters of ['12', '34']) {
      await page.getByRole('tab', { name: 'Insert', exact: true }).click();
      await page.getByRole('button', { name: 'Equation', exact: true }).click();
      // The keys go wherever the focus is, so typing starts only when the field of the new
      // equation has it.
      await page.locator('.equation-field textarea:focus').waitFor();
      await page.keyboard.type(letters);
    }
    // A button is clicked here instead of the keys, while the second equation is still open; its
    // 34 must be saved too.
    await page.getByRole('button', { name: /^Save \(/ }).click();
    await eventually(() => formulasIn(file), ['12', '34']);
    await page.getByRole('tab', { name: 'Home', exact: true }).click();
    await page.getByLabel('Name box').fill('A5:B5');
    await page.keyboard.press('Enter');
    await running.ask(automationChannels.answerAhead, { button: 'Save' });
    // The window is closed right behind this command, before the worker has answered, and the
    // prepared Save must still take the merge in.
    await page.getByRole('button', { name: 'Merge & Center', exact: true }).click();
    await page.keyboard.press('Control+w');
    await page.waitForFunction(() => !document.title.includes('list'));
    // One merge is A1:B1 from the first command, the other A5:B5.
    assert.equal(parseXlsx(readFileSync(file)).sheets[0].merges.length, 2);
  } finally {
    running.process.kill('SIGKILL');
    await running.ended;
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  }
});
