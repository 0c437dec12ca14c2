import { renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { eventually } from '#test-support/eventually.ts';
import { sheetFile, wordFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import {
  launch,
  questionWith,
  type RunningApplication,
  startApplication,
} from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('letters');
let running: RunningApplication | undefined;

test('letters are merged from a text file', { skip: !installedChromium() }, async () => {
  const [file, list] = [join(folder, 'Letter.docx'), join(folder, 'People.csv')];
  writeFileSync(file, wordFile('<w:p/>'));
  writeFileSync(list, 'First Name,Last Name,City\nAnn,Roe,Bonn\nBen,"Poe, Jr.",Rome\n');
  running = await startApplication(join(folder, 'data'), [file]);
  const { page } = running;
  await page.locator('.surface').click({ position: { x: 700, y: 135 } });
  const press = (name: string) =>
    page
      .locator('.ribbon-groups')
      .getByRole('button', { name: new RegExp(`^${name}`) })
      .first()
      .click();
  const agree = () => page.getByRole('dialog').getByRole('button', { name: 'OK' }).click();
  await page.getByRole('tab', { name: 'Mailings' }).click();
  await press('Select Recipients');
  const name = (await questionWith(running, 'Open')).getByRole('textbox').last();
  await name.fill(list);
  // The window closes under the key.
  await name.press('Enter').catch(() => undefined);
  await page.getByText('2 recipients in “People.csv”').waitFor();
  await press('Greeting Line');
  await agree();
  await press('Insert Merge Field');
  await page.getByRole('menuitem', { name: 'City' }).click();
  const text = () => page.getByRole('textbox', { name: 'Document', includeHidden: true }).last().inputValue();
  const shows = (wanted: string) => eventually(text, wanted);
  await shows('«GreetingLine»«City»');
  // With codes shown, a click means the field under it, also at the end of one where the next begins.
  const code = page.getByRole('textbox', { name: 'Field codes' });
  for (const key of ['Alt+F9', 'ArrowLeft']) await page.keyboard.press(key);
  const border = (await page
    .getByRole('textbox', { name: 'Document', includeHidden: true })
    .last()
    .boundingBox())!;
  await page.mouse.click(border.x - 8, border.y + border.height / 2);
  await eventually(async () => (await code.inputValue()).split(' ')[0], 'GREETINGLINE');
  for (const key of ['Escape', 'Alt+F9', 'Control+End']) await page.keyboard.press(key);
  // A column chosen while a field's code is typed becomes a part of it; what is typed next comes behind that field.
  await page.keyboard.press('Control+F9');
  await page.keyboard.type('QUOTE "/');
  await press('Insert Merge Field');
  await page.getByRole('menuitem', { name: 'City' }).click();
  await eventually(() => code.inputValue(), 'QUOTE "/{ MERGEFIELD City }');
  await page.keyboard.type('"');
  await page.keyboard.press('Enter');
  await page.keyboard.type('!');
  await shows('«GreetingLine»«City»/!');
  await press('Preview Results');
  await press('Next Record');
  await shows('Dear Poe, Jr.,Rome/Rome!');
  // Who corrects the list gets the letters that it asks for now, and stays at the same person.
  writeFileSync(list, 'First Name,Last Name,City\nAnn,Roe,Bonn\nBen,"Poe, Jr.",Paris\n');
  await press('Finish & Merge');
  await page.getByRole('menuitem', { name: /^Edit Individual/ }).click();
  await shows('Dear Poe, Jr.,Paris/Paris!');
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
  // The letters are those of the text, also for whoever is in a note of it.
  await page.keyboard.press('Control+Alt+f');
  await shows('[1] ');
  await press('Finish & Merge');
  await page.getByRole('menuitem', { name: /^Edit Individual/ }).click();
  await agree();
  await page.getByRole('tab', { name: /Letters/ }).waitFor();
  await shows('Dear Roe,Bonn/Bonn![1]');
  // Opened again, the letter knows the columns of its list.
  await page.getByRole('tab', { name: /^Letter\.docx/ }).click();
  await page.keyboard.press('Control+s');
  await page.keyboard.press('Control+w');
  await page.getByRole('tab', { name: /^Letter\.docx/ }).waitFor({ state: 'detached' });
  launch(join(folder, 'data'), [file]);
  await page.getByRole('tab', { name: /^Letter\.docx/ }).waitFor();
  await page.getByRole('tab', { name: 'Mailings' }).click();
  await press('Insert Merge Field');
  await page.getByRole('menuitem', { name: 'City' }).waitFor();
  await page.keyboard.press('Escape');
  // A workbook that gets a second sheet, in front, goes on giving the list that was chosen.
  const book = join(folder, 'People.xlsx');
  const row = (at: number, text: string) =>
    `<row r="${at}"><c r="A${at}" t="inlineStr"><is><t>${text}</t></is></c></row>`;
  const people = `<sheetData>${row(1, 'City')}${row(2, 'Oslo')}</sheetData>`;
  writeFileSync(book, sheetFile({ People: people }));
  await press('Select Recipients');
  const other = (await questionWith(running, 'Open')).getByRole('textbox').last();
  await other.fill(book);
  await other.press('Enter').catch(() => undefined);
  await page.getByText('1 recipients in “People.xlsx”').waitFor();
  await shows('Dear Sir or Madam,Oslo/Oslo![1]');
  writeFileSync(
    book,
    sheetFile({ Sums: `<sheetData>${row(1, 'City')}${row(2, 'All')}</sheetData>`, People: people }),
  );
  await press('Finish & Merge');
  await page.getByRole('menuitem', { name: /^Edit Individual/ }).click();
  await page.getByRole('dialog').waitFor();
  await shows('Dear Sir or Madam,Oslo/Oslo![1]');
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
  // Letters whose list is gone go by what is known of it, and say so.
  const elsewhere = join(folder, 'Members.xlsx');
  renameSync(book, elsewhere);
  await press('Finish & Merge');
  await page.getByRole('menuitem', { name: /^Edit Individual/ }).click();
  await page.getByText('“People.xlsx” isn’t found any more').waitFor();
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
  renameSync(elsewhere, book);
  // Labels that are made alike while records show go on showing those, each its own.
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Delete');
  await press('Labels');
  await agree();
  await press('Insert Merge Field');
  await page.getByRole('menuitem', { name: 'City' }).click();
  await shows('Oslo');
  await press('Update Labels');
  await page.keyboard.press('Tab');
  await page.keyboard.press('Tab');
  await shows('');
});
