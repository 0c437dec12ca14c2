/*
 * Drives the running application in Chromium through a day's work on one workbook, mostly by
 * keyboard, and checks what ends up in the saved file. The first test writes the workbook and
 * starts the application; the later ones go on with the same page and file, so they depend on
 * their order and on the cells, sheets and names left by those before. Keys are often sent without
 * waiting, and in several tests the workers are slowed down, so that entries overtake the answers
 * of the engine. `savedAs` closes most steps by saving and reading the file again.
 */
import assert from 'node:assert/strict';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { eventually } from '#test-support/eventually.ts';
import { relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { slowWorkers } from '#test-support/slow-workers.ts';
import { testFolder } from '#test-support/test-folder.ts';
import { sheetNotes } from '#xlsx/read/notes.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

const folder = testFolder('ledger');
const file = join(folder, 'Ledger.xlsx');
/**
 * Without an installed Chromium every test here is skipped.
 */
const skip = !installedChromium();
/**
 * Set by the first test; the others rely on it and can't run alone.
 */
let running: RunningApplication | undefined;

/**
 * The text stands in the cell itself, so the workbook needs no shared strings.
 */
const text = (at: string, value: string) => `<c r="${at}" t="str"><v>${value}</v></c>`;
const number = (at: string, value: number) => `<c r="${at}"><v>${value}</v></c>`;
const row = (at: number, ...cells: string[]) => `<row r="${at}">${cells.join('')}</row>`;

/**
 * Supplier, day as a serial number, and amount. The amounts add up to 100, and to 60 without Farm.
 */
const postings = [
  ['Mill', 45_000, 10],
  ['Bakery', 45_001, 20],
  ['Mill', 45_002, 30],
  ['Farm', 45_003, 40],
] as const;

/** A list of postings, a table of expenses with its total, and a form in which only the answers are free. */
function ledger(): Uint8Array {
  // `at` counts from 0 and the headings take row 1, so the first posting lands in row 2 and Farm
  // in row 5.
  const list = postings.map(([who, day, amount], at) =>
    row(at + 2, text(`A${at + 2}`, who), number(`B${at + 2}`, day), number(`C${at + 2}`, amount)),
  );
  // The table ends at row 3. The total stands apart from it in D9, with 800 + 50 = 850 as its
  // stored value.
  const costs =
    row(1, text('A1', 'Item'), text('B1', 'Amount')) +
    row(2, text('A2', 'Rent'), number('B2', 800)) +
    row(3, text('A3', 'Gas'), number('B3', 50)) +
    row(9, '<c r="D9"><f>SUM(Costs[Amount])</f><v>850</v></c>');
  // The column names have to match the headings in A1 and B1.
  const table =
    '<autoFilter ref="A1:B3"/><tableColumns count="2"><tableColumn id="1" name="Item"/><tableColumn id="2" name="Amount"/></tableColumns>';
  // Costs is the second sheet, so its link to the table belongs to sheet2. On the protected Form
  // sheet, B1:B9 may be edited without a password, while A1 stays locked.
  return sheetFile(
    {
      Postings: `<sheetData>${row(1, text('A1', 'Supplier'), text('B1', 'Posting date'), text('C1', 'Amount'))}${list.join('')}</sheetData>`,
      Costs: `<sheetData>${costs}</sheetData><tableParts count="1"><tablePart r:id="rId1"/></tableParts>`,
      Form: `<sheetData>${row(1, text('A1', 'What is 6*7?'), number('B1', 41))}</sheetData><sheetProtection sheet="1"/><protectedRanges><protectedRange name="Answers" sqref="B1:B9"/></protectedRanges>`,
    },
    {
      'xl/worksheets/_rels/sheet2.xml.rels': relationships({ rId1: ['table', '../tables/table1.xml'] }),
      'xl/tables/table1.xml': `<table ${sheetNamespaces} id="1" name="Costs" displayName="Costs" ref="A1:B3">${table}</table>`,
    },
  );
}

/**
 * Goes through the name box as a user would. A new name in place of an address names the selected
 * cells instead.
 */
async function goTo(place: string): Promise<void> {
  const { page } = running!;
  await page.getByLabel('Name box').fill(place);
  await page.keyboard.press('Enter');
}

/**
 * Enter leads one row down, so several entries fill a column. Without entries it only goes to the
 * place.
 */
async function typeAt(place: string, ...entries: readonly string[]): Promise<void> {
  await goTo(place);
  for (const entry of entries) {
    await running!.page.keyboard.type(entry);
    await running!.page.keyboard.press('Enter');
  }
}

/** What the cells hold in the file once it is saved; formulas behind an equals sign. */
async function savedAs(sheet: string, expected: Readonly<Record<string, string | number>>): Promise<void> {
  await running!.page.keyboard.press('Control+s');
  // The file is parsed anew at each call, since the save may not have reached the disk yet. A
  // sheet that isn't found gives undefined for each address.
  const held = () => {
    const { cells } = parseXlsx(readFileSync(file)).sheets.find(({ name }) => name === sheet) ?? {};
    return Object.fromEntries(
      Object.keys(expected).map(address => {
        // A formula hides its value here, so a test that needs the result of a formula has to read
        // it separately.
        const { formula, value } = cells?.get(address) ?? {};
        return [address, formula === undefined ? value : `=${formula}`];
      }),
    );
  };
  await eventually(held, expected);
}

test('a table and its total take in what is typed below them', { skip }, async () => {
  // The file has to be there before the application starts with its path.
  writeFileSync(file, ledger());
  running = await startApplication(join(folder, 'data'), [file]);
  const { page } = running;
  await page.getByRole('tab', { name: 'Costs' }).click();
  // Row 4 is right below the table, which should grow by it: 800 + 50 + 900 = 1750.
  await typeAt('A4', 'Loan');
  await typeAt('B4', '900');
  await goTo('D9');
  await page.keyboard.press('Control+c');
  // The copied text shows the new total before anything is saved.
  await page.waitForFunction(async () => (await navigator.clipboard.readText()).trim() === '1750');
  await savedAs('Costs', { B4: 900, D9: '=SUM(Costs[Amount])' });
  // The formula reads the same with or without the new row; only its value proves that the table
  // has grown.
  assert.equal(parseXlsx(readFileSync(file)).sheets[1].cells.get('D9')?.value, 1750);

  // Tab completes a name that was begun, and leads on from one that stands there whole.
  await goTo('B2');
  // No such name exists yet, so this gives it to B2.
  await goTo('Rent_paid');
  await goTo('F2');
  // The first Tab completes the name and leaves the entry open for `*2`; the second one enters it
  // and leads to G2. There the name is already whole, so a single Tab leads on to H2.
  for (const entry of ['=Rent_p', '*2', '=Rent_paid', '7']) {
    await page.keyboard.type(entry);
    await page.keyboard.press('Tab');
  }
  await savedAs('Costs', { F2: '=Rent_paid*2', G2: '=Rent_paid', H2: 7 });
});

test('of a filtered list the status bar adds up what shows, and a new column is sorted with it', {
  skip,
}, async () => {
  const { page } = running!;
  await page.getByRole('tab', { name: 'Postings' }).click();
  await goTo('A1');
  await page.keyboard.press('Control+Shift+l');
  // Opens the filter menu of A1. Without Farm, 10 + 20 + 30 = 60 is left to add up.
  await page.keyboard.press('Alt+ArrowDown');
  await page.getByRole('checkbox', { name: 'Farm' }).click();
  await page.getByRole('button', { name: 'OK' }).click();
  await goTo('C2:C5');
  await page.getByText('Sum: 60').waitFor();
  await goTo('A1');
  // The filter is taken off while column D is filled, so that no row is hidden, and is set again
  // below to take in the new column.
  await page.keyboard.press('Control+Shift+l');
  await typeAt('D1', 'Remark', 'first', 'second', 'third', 'fourth');
  await goTo('A1');
  await page.keyboard.press('Control+Shift+l');
  // However long the button is held, its menu stays open.
  const { x, y } = (await page.locator('.grid-view > canvas').first().boundingBox())!;
  // Holds the button of A1 for 300 milliseconds. The click on Farm that follows works only if the
  // menu is still there, and Escape then drops that choice.
  await page.mouse.click(x + 90, y + 30, { delay: 300 });
  await page.getByRole('checkbox', { name: 'Farm' }).click();
  await page.keyboard.press('Escape');
  await page.getByRole('tab', { name: 'Data', exact: true }).click();
  await page.getByRole('button', { name: /^Sort A to Z|^Sort Ascending/ }).click();
  // The remarks move with their rows: Bakery stood in row 3 beside 'second', and Farm in row 5
  // beside 'fourth'.
  await savedAs('Postings', { A2: 'Bakery', D2: 'second', A3: 'Farm', D3: 'fourth' });
});

test('the pointer selects as far as it was let go, however quick it was', { skip }, async () => {
  const { page } = running!;
  await page.getByRole('tab', { name: 'Postings' }).click();
  // Moves the selection away, so that the size awaited below can come only from the drag.
  await goTo('F9');
  // All within one frame, from the second row to the fifth.
  await page
    .locator('.grid-view > canvas')
    .first()
    .evaluate(canvas => {
      const { left, top } = canvas.getBoundingClientRect();
      // Rows are 20 pixels high below a heading of the same height, so row 2 is hit in its middle
      // at 50 and row 5 at 110.
      const at = (type: string, row: number) =>
        new PointerEvent(type, { bubbles: true, clientX: left + 60, clientY: top + row * 20 + 10 });
      // The three events follow without a pause, so the end of the drag can't wait for a frame to
      // be drawn.
      canvas.dispatchEvent(at('pointerdown', 2));
      canvas.dispatchEvent(at('pointermove', 5));
      canvas.dispatchEvent(at('pointerup', 5));
    });
  // Rows 2 to 5 make four rows in one column.
  await page.getByText('4 R × 1 C').waitFor();
});

test('behind a click on its tab, keys go to the cells of a sheet', { skip }, async () => {
  const { page } = running!;
  // What is being typed goes into its own cell first.
  await page.getByRole('tab', { name: 'Postings' }).click();
  // Nothing is entered here; the text that follows stays open without an Enter.
  await typeAt('H30');
  await page.keyboard.type('meant for H30');
  await page.getByRole('tab', { name: 'Costs' }).click();
  await page.getByRole('tab', { name: 'Costs', selected: true }).waitFor();
  // Costs is in front by now, yet the text belongs to the sheet where it was begun.
  await savedAs('Postings', { H30: 'meant for H30' });
  // The first round clicks the tab that is already in front, the second one changes the sheet.
  for (const name of ['Costs', 'Postings']) {
    await goTo('A1');
    await page.getByRole('tab', { name }).click();
    await page.getByRole('tab', { name, selected: true }).waitFor();
    await page.keyboard.press('Control+Home');
    await page.keyboard.press('ArrowRight');
    await page.waitForFunction(
      () => document.querySelector<HTMLInputElement>('[aria-label="Name box"]')?.value === 'B1',
    );
  }
  // The Enter behind a new name isn't typed into the cell.
  await page.getByRole('tab', { name: 'Postings' }).dblclick();
  // The name stays as it was. Had the Enter or the arrow gone astray, B1 would have lost its text
  // or the name box wouldn't show C1.
  await page.getByLabel('Sheet name').press('Enter');
  await page.keyboard.press('ArrowRight');
  await savedAs('Postings', { B1: 'Posting date' });
  await eventually(() => page.getByLabel('Name box').inputValue(), 'C1');
  // A save takes the name that is being typed.
  for (const [old, name] of [
    ['Postings', 'Bookings'],
    ['Bookings', 'Postings'],
  ]) {
    // The name isn't confirmed with Enter before the save. The second round brings back the name
    // that later tests look for.
    await page.getByRole('tab', { name: old }).dblclick();
    await page.getByLabel('Sheet name').fill(name);
    await savedAs(name, { B1: 'Posting date' });
  }
});

test('keys behind the name box go to the cells that it names, or nowhere', { skip }, async () => {
  const { page } = running!;
  const { keyboard } = page;
  const box = page.getByLabel('Name box');
  await typeAt('K5', '5');
  await box.fill('K7');
  // Tab leads from the name box to K7 as Enter would, so the 7 lands there and Enter goes on to
  // K8.
  await keyboard.press('Tab');
  await keyboard.type('7');
  await keyboard.press('Enter');
  await box.fill('no name');
  await keyboard.press('Escape');
  // Escape drops the text, and the box shows the active cell again.
  await eventually(() => box.inputValue(), 'K8');
  await box.fill('no name');
  await keyboard.press('Enter');
  // Typed without waiting for the message. The 8 must not end up in K8, which is checked in the
  // file below.
  await keyboard.type('8');
  await page.getByText('The name that you entered is not valid').waitFor();
  await keyboard.press('Enter');
  await page.getByRole('alertdialog').waitFor({ state: 'detached' });

  // What stands half typed in its cell is taken before something comes over the cells.
  await goTo('K10');
  await keyboard.type('10');
  // Delete is for the cell that was just named, not for the text box that was selected.
  await page.getByRole('tab', { name: 'Insert', exact: true }).click();
  await page.getByRole('button', { name: 'Text Box' }).click();
  // Draws the text box by a drag of 200 by 100 pixels.
  await page.mouse.move(500, 500);
  await page.mouse.down();
  await page.mouse.move(700, 600);
  await page.mouse.up();
  // It opens for typing; an Escape before that would let go of it.
  await page.getByLabel('Text of the shape').waitFor();
  await keyboard.press('Escape');
  // The Escape has ended the typing but left the shape selected, so a new entry in the name box
  // renames the shape.
  await eventually(() => box.inputValue(), 'TextBox 1');
  await box.fill('Logo');
  await keyboard.press('Enter');
  await eventually(() => box.inputValue(), 'Logo');
  await goTo('K5');
  await keyboard.press('Delete');
  await goTo('K9');
  await keyboard.type('9');
  await keyboard.press('Enter');
  await savedAs('Postings', { K7: 7, K9: 9, K10: 10 });
  const { package: pkg, sheets } = parseXlsx(readFileSync(file));
  // K5 was emptied by Delete, and K8 never took the 8.
  assert.deepEqual(
    ['K5', 'K8'].map(at => sheets[0].cells.get(at)?.value),
    [undefined, undefined],
  );
  // The shape is still in the file, so Delete didn't reach it.
  assert.match(Buffer.from(pkg.bytes('xl/drawings/drawing1.xml')).toString(), /name="Logo"/);
  // Insert has been in front since the text box. The Subtotal test further down presses its button
  // without choosing a ribbon tab first.
  await page.getByRole('tab', { name: 'Data', exact: true }).click();
});

test('however busy the workbook is, all that is typed reaches its own cell', { skip }, async () => {
  const { page } = running!;
  const { keyboard } = page;
  // Keys are parted by spaces, so a number of two digits is written as two keys.
  const press = async (keys: string) => {
    for (const key of keys.split(' ')) await keyboard.press(key);
  };
  await goTo('M1');
  await slowWorkers(page, 50);
  // The arrows lead from M1 over N1 and O1 to O2 and back to N2, which gets the 5. F2 and Home put
  // a 6 before it, End and Backspace remove the 5, and the 7 makes 67.
  await press('1 ArrowRight 2 ArrowRight 3 ArrowDown 4 ArrowLeft 5 F2 Home 6 End Backspace 7 Enter');
  // Someone is in the name box while the entry still waits for the cell.
  await goTo('M5');
  await press('8 Tab');
  await page.getByLabel('Name box').click();
  // The 8 must be in M5 although the name box has taken the keys. The range then makes N6 the
  // active cell, which takes the 9.
  await keyboard.type('N6:P6');
  await press('Enter 9 Enter');
  // Dead keys and lists of signs give letters without a key.
  await goTo('Q1');
  // Playwright sends letters that its keyboard lacks as plain text, without a key being pressed.
  for (const entry of ['Café', 'École', 'Süß']) {
    await keyboard.type(entry);
    await press('ArrowDown');
  }
  await goTo('M7');
  // The 10 is still open in M7 when the sheet changes. The 11 behind the click belongs to Costs
  // and must not turn it into 1011.
  await press('1 0');
  await page.getByRole('tab', { name: 'Costs' }).click();
  await press('1 1 Enter');
  await slowWorkers(page, 0);
  await page.getByRole('tab', { name: 'Postings' }).click();
  await savedAs('Postings', { M1: 1, N1: 2, O1: 3, O2: 4, N2: 67, M5: 8, N6: 9, M7: 10 });
  await savedAs('Postings', { Q1: 'Café', Q2: 'École', Q3: 'Süß' });
});

test('beside a locked cell, a free one takes all that is typed as soon as it is chosen', {
  skip,
}, async () => {
  const { page } = running!;
  await page.getByRole('tab', { name: 'Form', exact: true }).click();
  await goTo('A1');
  await slowWorkers(page, 50);
  // The 42 follows at once, while the slowed workers may still be busy with the step from A1. It
  // must not be refused as an entry in the locked cell.
  await page.keyboard.press('ArrowRight');
  await page.keyboard.type('42');
  await page.keyboard.press('Enter');
  await slowWorkers(page, 0);
  await savedAs('Form', { B1: 42 });
  // The next test starts on whichever sheet is in front.
  await page.getByRole('tab', { name: 'Postings' }).click();
});

test('a note takes what is typed before its cell is there, and is safe from a crash while it is written', {
  skip,
}, async () => {
  const { page } = running!;
  const { keyboard } = page;
  await goTo('T1');
  await slowWorkers(page, 100);
  // Enter leaves T1 and ArrowUp comes back to it, so the note belongs to the cell that has just
  // been filled.
  for (const key of ['5', 'Enter', 'ArrowUp', 'Shift+F2']) await keyboard.press(key);
  await keyboard.type('Why?');
  await eventually(
    async () => /Why\?$/.test(await page.getByLabel('Note', { exact: true }).inputValue()),
    true,
  );
  await slowWorkers(page, 0);
  const copies = join(folder, 'data/AutoRecover');
  // Looks for the note in the recovery copy, while it is still open and nobody has saved. As long
  // as there is no copy, the answer is false and the question is asked again.
  const isKept = () => {
    const copy = readdirSync(copies).find(name => name.endsWith('.xlsx'));
    if (!copy) return false;
    const book = parseXlsx(readFileSync(join(copies, copy)));
    const notes = [...sheetNotes(book, book.sheets[0]!).values()];
    return notes.some(({ entries: [{ text }] }) => text.endsWith('Why?'));
  };
  await eventually(isKept, true);
  await keyboard.press('Escape');
  await savedAs('Postings', { T1: 5 });
});

test('keys behind a click go where that led, while rows are still being inserted', { skip }, async () => {
  const { page } = running!;
  const { keyboard } = page;
  // Two whole rows are selected, so the insertion adds two above row 30.
  await goTo('30:31');
  await slowWorkers(page, 500);
  await keyboard.press('Control+Shift++');
  for (const [place, text] of [
    ['V33', 'one'],
    ['V35', 'two'],
  ] as const) {
    await page.getByLabel('Name box').click();
    // Spreading a string gives single keys, so address and text are pressed letter by letter. Were
    // 'one' written before the rows are in, they would push it from V33 down to V35.
    for (const key of ['Control+a', ...place, 'Enter', ...text, 'Enter']) await keyboard.press(key);
  }
  await slowWorkers(page, 0);
  await savedAs('Postings', { V33: 'one', V35: 'two' });
});

test('copied cells arrive whole on a new sheet, into which somebody types first', { skip }, async () => {
  const { page } = running!;
  // The apostrophe makes the digits a text, which keeps the zeros in front.
  await typeAt('F1', "'00100000", '=H2+1');
  await goTo('F1:F2');
  await page.keyboard.press('Control+c');
  await page.getByRole('button', { name: 'New Sheet' }).last().click();
  await page.keyboard.type('one word');
  await page.keyboard.press('Enter');
  // What was copied has to outlast the typing in A1; it is pasted from A2 on.
  await page.keyboard.press('Control+v');
  // The formula moves from F2 to A3, five columns to the left and one row down, so H2 becomes C3.
  await savedAs('Sheet1', { A1: 'one word', A2: '00100000', A3: '=C3+1' });
  // The three sheets of the ledger and a single new one.
  assert.equal(parseXlsx(readFileSync(file)).sheets.length, 4);
});

test('who knows a dialog types on behind the key that opens it', { skip }, async () => {
  const { page } = running!;
  // Leaves B2 active on Form, which is where the formula at the end starts to point.
  await goTo('Form!B2');
  await page.getByRole('tab', { name: 'Form', exact: true, selected: true }).waitFor();
  await page.getByRole('tab', { name: 'Sheet1' }).click();
  await goTo('H1');
  // The cells have to hold the focus before the first key; after that nothing is waited for.
  await page.waitForFunction(() => document.activeElement?.matches('textarea'));
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };
  // Go To, two numbers, their sum, which is opened at once and goes on.
  await press('F5', 'H', '7', 'Enter', '4', 'Enter', '5', 'Enter', 'Alt+=', 'Enter', 'ArrowUp', 'F2');
  // Backspace takes away the closing bracket, which is typed again together with +1.
  await press('Backspace', ')', '+', '1', 'Enter', 'F5', 'K', '2', 'Enter', 'a', 'Enter');
  // An entry that is still open belongs to the cell that is left.
  await press('F5', 'M', '2', 'Enter', 'b', 'F5', 'M', '5', 'Enter', 'c', 'Enter', 'F5', 'K', '3', 'Enter');
  // A formula goes on with cells of the sheet before.
  await press('=', 'Control+PageUp', 'ArrowDown', '+', '1', 'Enter');
  await savedAs('Sheet1', {
    H7: 4,
    H8: 5,
    H9: '=SUM(H7:H8)+1',
    K2: 'a',
    K3: '=Form!B3+1',
    M2: 'b',
    M5: 'c',
  });
});

test('a word in the Subtotal dialog ticks its own box', { skip }, async () => {
  const { page } = running!;
  await page.getByRole('tab', { name: 'Postings' }).click();
  await goTo('A2');
  await page.getByRole('button', { name: /^Subtotal/ }).click();
  const dialog = page.getByRole('dialog');
  // Remark comes ticked, and this click clears it. The next one lands on the word Amount and not
  // on its box.
  await dialog.getByRole('checkbox', { name: 'Remark' }).click();
  await dialog.getByText('Amount', { exact: true }).last().click();
  await dialog.getByRole('button', { name: 'OK' }).click();
  // The sorted list begins with a single row for Bakery, so its subtotal in row 3 covers C2 alone.
  await savedAs('Postings', { C3: '=SUBTOTAL(9,C2:C2)' });
  const { cells } = parseXlsx(readFileSync(file)).sheets[0];
  // B3 and D3 stay empty: neither the date nor the remark was to be totalled.
  assert.deepEqual([cells.valueAt(3, 2), cells.valueAt(3, 4)], [null, null]);
});

test('fields of a PivotTable that are ticked one right behind the other all come', { skip }, async () => {
  const { page } = running!;
  await page.getByRole('tab', { name: 'Costs' }).click();
  await goTo('A1');
  await page.getByRole('tab', { name: 'Insert', exact: true }).click();
  await page.getByRole('button', { name: /^PivotTable/ }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'OK' }).click();
  const fields = page.getByRole('list', { name: 'Fields' }).getByRole('checkbox');
  await fields.first().waitFor();
  // Clicks all the boxes within one call, so none waits for the PivotTable to take in the one
  // before.
  await fields.evaluateAll(boxes => {
    // biome-ignore lint/suspicious/noExplicitAny: the page's own elements
    for (const box of boxes as any[]) box.click();
  });
  // The name of the new sheet is read from its tab, as other sheets named in the same way may
  // exist.
  const sheet = (await page.getByRole('tab', { name: /^Sheet/, selected: true }).textContent())!;
  // Loan lies between the two in row 5, with the names in order.
  await savedAs(sheet, { A4: 'Gas', B4: 50, A6: 'Rent', B6: 800 });
});

test('the font size and the number format of the active cell can be chosen for all that is selected', {
  skip,
}, async () => {
  const { page } = running!;
  await page.getByRole('tab', { name: 'Postings' }).click();
  await page.getByRole('tab', { name: 'Home', exact: true }).click();
  const size = page.getByRole('combobox', { name: 'Font Size' });
  const format = page.getByTitle('Number Format');
  // Waits until both fields of the ribbon show the format of the active cell.
  const shows = (points: string, name: string) =>
    page.waitForFunction(
      ([points, name]) => {
        const { value } = document.querySelector<HTMLInputElement>('[title="Font Size"]')!;
        const list = document.querySelector<HTMLSelectElement>('[title="Number Format"]')!;
        return value === points && list.selectedOptions[0]?.text === name;
      },
      [points, name],
    );
  const choose = async (points: string, name: string) => {
    await size.click();
    await page.keyboard.type(points);
    await page.keyboard.press('Enter');
    await format.selectOption({ label: name });
    await shows(points, name);
  };
  await goTo('M2');
  await choose('20', 'Percentage');
  // M1 is the active cell, so the ribbon shows its format and nothing of the 20 and Percentage in
  // M2.
  await goTo('M1:M2');
  await shows('11', 'General');
  // Both choices equal what is shown already, yet they have to be applied, since M2 differs.
  await choose('11', 'General');
  await goTo('M2');
  await shows('11', 'General');
});

test('arrow keys lead to what is wrong in a formula, which no new sheet takes along', { skip }, async () => {
  const { page } = running!;
  await page.getByRole('tab', { name: 'Postings' }).click();
  // Counted beforehand, to tell later that a sheet has been added.
  const count = await page.locator('.sheet-tabs [role=tab]').count();
  const message = page.getByRole('button', { name: 'OK' });
  await goTo('V1');
  // The semicolon is wrong here, as arguments are parted by commas.
  await page.keyboard.type('=ROUND(2.26;1)');
  // Either key tries to finish the entry and brings up the message, so Shift+F11 adds no sheet
  // yet.
  for (const key of ['Enter', 'Shift+F11']) {
    await page.keyboard.press(key);
    await message.click();
  }
  // Two steps left from the end lie the bracket and the 1, so Backspace hits the semicolon and a
  // comma takes its place. Now Shift+F11 can enter the formula and add the sheet.
  for (const key of ['End', 'ArrowLeft', 'ArrowLeft', 'Backspace', ',', 'Shift+F11'])
    await page.keyboard.press(key);
  // `nth` counts from 0, so a tab at this place means one more than before.
  await page.locator('.sheet-tabs [role=tab]').nth(count).waitFor();
  await savedAs('Postings', { V1: '=ROUND(2.26,1)' });
});
