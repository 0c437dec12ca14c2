// Somebody writes in documents while an agent edits them: nobody loses their place or a letter.
import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { tracksChanges } from '#docx/edit/review/track-setting.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { automationChannels } from '#main/automation/install-automation.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { IPC } from '#shared/channels.ts';
import { waitFor } from '#test-support/eventually.ts';
import { sheetFile, slideFile, wordFile } from '#test-support/office-file.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

const folder = testFolder('beside');
const files = join(folder, 'Work');
/**
 * Started by the first test and used by the two after it, which also rely on the files as it left
 * them. They can't run alone or in another order.
 */
let running: RunningApplication | undefined;

const inFolder = (name: string) => join(files, name);
/**
 * Read from disk at each call, so it shows what was saved and not what the window holds.
 */
const read = (name: string) => new Uint8Array(readFileSync(inFolder(name)));

/** Sends a turn that makes one call, and waits until it has ended. The keyboard stays where it is. */
async function turn({ ask }: RunningApplication, workspaceId: string, tool: string, input: object) {
  // All of this goes over the channels and not through the page, so neither focus nor caret moves.
  // That is what lets the tests type on right after an edit.
  const place = await ask(IPC.newChat, { workspaceId });
  const { model, effort } = await ask(IPC.openChat, place);
  const text = `Go on. [fake-tools]${JSON.stringify([{ tool, input }])}[/fake-tools]`;
  await ask(IPC.sendMessage, { ...place, text, model, effort });
  const items = async () => (await ask(IPC.openChat, place)).items;
  // A `result` item marks the end of the turn. The call must then be `done`: an edit that was
  // refused fails here and not later at some odd text.
  await waitFor(async () => (await items()).some(({ type }) => type === 'result'), tool);
  const call = (await items()).find(({ type }) => type === 'tool');
  assert.ok(call?.type === 'tool' && call.status === 'done', JSON.stringify(call));
  // The result is taken from the whole item, asked for by its id.
  const whole = await ask(IPC.wholeItem, { ...place, itemId: call.id });
  return (whole?.type === 'tool' && whole.result) || '';
}

/** A title over the whole slide. */
const middleTitle = (text: string) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="2" name="Title"/><p:cNvSpPr/><p:nvPr><p:ph type="title"/></p:nvPr></p:nvSpPr><p:spPr><a:xfrm><a:off x="609600" y="457200"/><a:ext cx="10972800" cy="5943600"/></a:xfrm></p:spPr><p:txBody><a:bodyPr anchor="ctr"/><a:lstStyle/><a:p><a:r><a:rPr lang="en-US" sz="4000"/><a:t>${text}</a:t></a:r></a:p></p:txBody></p:sp>`;

// Three rounds of one pattern: put the caret somewhere, let the agent change something else in the
// same file, type without clicking again, save, and look in the file for where the letter went.
test('who writes in a document, a workbook or a presentation goes on there after an edit of the agent', async () => {
  mkdirSync(files);
  // 90 paragraphs of two words each make the 180 words awaited below.
  const paragraphs = Array.from(
    { length: 90 },
    (_, index) => `<w:p><w:r><w:t>line ${index}</w:t></w:r></w:p>`,
  );
  writeFileSync(inFolder('a.docx'), wordFile(paragraphs.join('')));
  writeFileSync(inFolder('b.xlsx'), sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' }));
  writeFileSync(inFolder('c.pptx'), slideFile(['First', 'Second'].map(middleTitle)));
  const paths = ['a.docx', 'b.xlsx', 'c.pptx'].map(inFolder);
  running = await startApplication(join(folder, 'data'), paths, { KESTRO_FAKE_MODEL: '20' });
  const { page, ask } = running;
  page.setDefaultTimeout(60_000);
  // `addProjectFolder` is given no path, so the answer has to be laid down before it is called.
  await ask(automationChannels.answerAhead, { paths: [files] });
  const { id } = (await ask(IPC.addProjectFolder, undefined))!;
  const change = (tool: string, input: object) => turn(running!, id, tool, input);
  const show = (name: string) => page.getByRole('tab', { name }).first().click();
  // The key press returns before the file is written, so the file is read until it holds what is
  // expected.
  const save = async (holds: () => boolean, what: string) => {
    await page.keyboard.press('Control+s');
    await waitFor(holds, what);
  };

  await show('a.docx');
  await page.getByText('180 words', { exact: true }).waitFor();
  await page.keyboard.press('Control+End');
  for (let up = 0; up < 20; up++) await page.keyboard.press('ArrowUp');
  const seen = await change('user_view', {});
  assert.match(seen, /a\.docx \(Word, focused\): page \d+ of \d+; caret in paragraph \[69\]/);
  // The first edit puts three paragraphs before the caret, so its line moves from 69 to 72; the
  // second changes a line after it.
  const edits = [
    { op: 'insert_markdown', after: -1, markdown: '# New\none\ntwo' },
    { op: 'replace_text', find: 'line 85', text: 'the line 85' },
  ];
  await change('edit_word_document', { path: 'a.docx', edits });
  // `New`, `one`, `two` and the added `the` make four more words. Typing waits until the edit has
  // reached the window.
  await page.getByText('184 words', { exact: true }).waitFor();
  await page.keyboard.type('!');
  const lines = () => new WordEditingDocument(parseDocx(read('a.docx'))).paragraphs.map(({ text }) => text);
  await save(() => lines().includes('line 69!'), 'the letter in its line');
  assert.deepEqual([lines()[0], lines()[88]], ['New', 'the line 85']);

  // Whoever takes back what the agent did goes on tracking changes.
  await change('read_office_file', { path: 'a.docx' });
  const again = [{ op: 'replace_text', find: 'New', text: 'Newer' }];
  await change('edit_word_document', { path: 'a.docx', edits: again });
  // These keys switch the tracking of changes on; the same keys switch it off again further down.
  await page.keyboard.press('Control+Shift+E');
  await page.getByRole('button', { name: 'Undo Agent’s Edits' }).click();
  // The button turns to Redo once the edits are taken back, so the next letter comes after that.
  await page.getByRole('button', { name: 'Redo Agent’s Edits' }).waitFor();
  await page.keyboard.type('?');
  await save(() => lines().includes('line 69!?'), 'the letter behind the one before');
  assert.equal(lines()[0], 'New');
  // The tracked insertion begins with the question mark: the exclamation mark before it was typed
  // without tracking and isn't part of it.
  assert.match(
    new TextDecoder().decode(parseDocx(read('a.docx')).package.bytes('word/document.xml')),
    /<w:ins [^>]+><w:r><w:t>\?</,
  );
  await page.keyboard.press('Control+Shift+E');
  await save(() => !tracksChanges(parseDocx(read('a.docx'))), 'the switch');

  await show('b.xlsx');
  await page.waitForSelector('.sheet-view');
  await page.getByLabel('Name box').fill('Two!B3');
  await page.keyboard.press('Enter');
  // The edit goes to the other sheet, so the view must neither switch to `One` nor lose the active
  // cell.
  const operations = [{ op: 'set_cells', sheet: 'One', at: 'A1', values: [['agent']] }];
  assert.match(await change('user_view', {}), /sheet "Two"; active cell B3; showing A1:/);
  await change('edit_excel_workbook', { path: 'b.xlsx', operations });
  await page.keyboard.type('7');
  await page.keyboard.press('Enter');
  // Sheets count from 0 in the order they were made: 0 is `One`, 1 is `Two`.
  const cell = (sheet: number, at: string) => parseXlsx(read('b.xlsx')).sheets[sheet]!.cells.get(at)?.value;
  await save(() => cell(1, 'B3') === 7, 'the number in its sheet');
  assert.equal(cell(0, 'A1'), 'agent');

  await show('c.pptx');
  const slide = page.locator('.slide-stage .surface');
  await slide.waitFor();
  await page.locator('.slide-thumbnails > *').nth(1).click();
  // The title covers nearly the whole slide and its text is centred in height, so a click in the
  // middle lands in it. `End` then puts the caret behind the last letter.
  const box = (await slide.boundingBox())!;
  await page.mouse.click(box.x + box.width / 2, box.y + box.height / 2);
  await page.keyboard.press('End');
  await page.locator('.caret:not([hidden])').waitFor();
  // A copy of the first slide goes in front, so the slide being typed in moves from index 1 to
  // index 2.
  const before = [{ type: 'deck.duplicateSlide', slideIndex: 0, insertIndex: 0 }];
  assert.match(await change('user_view', {}), /slide 2 of 2 .+typing in shape 2/);
  await change('edit_presentation', { path: 'c.pptx', operations: before });
  await page.keyboard.type('!');
  const titles = () => parsePptx(read('c.pptx')).slides.map(({ shapes }) => shapes[0]?.textContent);
  // The letter must follow its slide; kept by index, it would land in `First`.
  await save(() => titles()[2] === 'Second!', 'the letter in its title');
  assert.deepEqual(titles(), ['First', 'First', 'Second!']);
});

test('with unsaved work the file stays as it is until Save and Continue', async () => {
  const { page } = running!;
  await page.getByRole('tab', { name: 'a.docx' }).first().click();
  await page.keyboard.press('Control+Home');
  await page.keyboard.type('Mine: ');
  // Taken after typing, and still without `Mine: `, since nothing has been saved.
  const before = read('a.docx');
  await page.keyboard.press('Control+Shift+I');
  // `New` is the first paragraph as the test before left it.
  const edits = [{ op: 'replace_text', find: 'New', text: 'Newer' }];
  const call = { tool: 'edit_word_document', input: { path: 'a.docx', edits } };
  const box = page.getByLabel('Message to the agent');
  await box.fill(`Change the title. [fake-tools]${JSON.stringify([call])}[/fake-tools]`);
  await box.press('Enter');
  const proceed = page.getByRole('button', { name: 'Save and Continue' });
  await proceed.first().waitFor();
  // The agent's call waits for the person, so neither the typed text nor the edit is in the file
  // yet.
  assert.deepEqual(read('a.docx'), before);
  await proceed.first().click();
  await page.getByText('It is saved. Go on.').waitFor();
  const [title] = new WordEditingDocument(parseDocx(read('a.docx'))).paragraphs;
  // The person's text was saved, but the edit itself wasn't made: it would read `Newer`. The agent
  // is only told to go on.
  assert.equal(title!.text, 'Mine: New');
});

test('a form of the agent is filled in, and the answer goes as a message', async () => {
  const { page } = running!;
  // One field of each kind, to be filled in below by text, by choice and by tick.
  const children = [
    { type: 'TextInput', label: 'For whom' },
    { type: 'Choice', label: 'Length', options: ['One page', 'Five pages'] },
    { type: 'Checkbox', label: 'With charts' },
  ];
  const call = { tool: 'show_ui', input: { title: 'Report', root: { type: 'Form', children } } };
  const box = page.getByLabel('Message to the agent');
  await box.fill(`Ask me. [fake-tools]${JSON.stringify([call])}[/fake-tools]`);
  await box.press('Enter');
  const form = page.getByRole('region', { name: 'Report' });
  await form.getByLabel('For whom').fill('The board');
  await form.getByLabel('Length').selectOption('Five pages');
  await form.getByLabel('With charts').check();
  // The picture is taken only where the variable names a folder for it, with the form filled in
  // and not yet sent.
  if (process.env.KESTRO_PICTURES)
    await page.screenshot({ path: join(process.env.KESTRO_PICTURES, 'form.png') });
  await form.getByRole('button', { name: 'Send' }).click();
  await form.getByRole('button', { name: 'Sent' }).waitFor();
  // The answer appears as text in the page, each label with its value and a ticked box as `Yes`.
  // The pattern leaves open how the lines are parted.
  await page.getByText(/For whom: The board\s+Length: Five pages\s+With charts: Yes/).waitFor();
});
