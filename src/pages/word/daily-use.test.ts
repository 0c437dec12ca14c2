/*
 * Drives one running application with real keys and clicks and checks what it writes to one file
 * on disk. The first test starts the application; the others go on with the same page, document
 * and clipboard, so they depend on their order and cannot run alone. Most of them empty the
 * document first, while some build on what the test before left behind. The helpers save with the
 * keyboard and then read the file again until it holds what is expected.
 */
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { parseDocx } from '#docx/read/open-document.ts';
import { eventually, waitFor } from '#test-support/eventually.ts';
import { wordFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('daily');
const file = join(folder, 'Report.docx');
const skip = !installedChromium();
/**
 * Set by the first test and used with a non-null assertion by the rest.
 */
let running: RunningApplication | undefined;

/**
 * Parses the file anew at each call, so that polling sees the latest save.
 */
const saved = () => parseDocx(readFileSync(file));

/** Each paragraph: its style and its text, with "▣" for a picture. */
const lines = () =>
  saved().blocks.map(block => {
    if (block.kind === 'table') return 'table';
    // A paragraph in Normal or without a style has nothing before the colon: “:Minutes”, but
    // “Heading1:Outlook”. Only the first picture of a paragraph is turned into the sign.
    const text = block.runs.map(run => run.text).join('');
    return `${block.style.styleId?.replace('Normal', '') || ''}:${text.replace('\uFFFC', '▣')}`;
  });

/**
 * The key press returns before the file is written, hence the polling instead of a single look.
 */
async function savedAs(expected: readonly string[]): Promise<void> {
  await running!.page.keyboard.press('Control+s');
  await eventually(lines, expected);
}

test('a picture that is pasted stays when a caption is typed below it', { skip }, async () => {
  writeFileSync(file, wordFile('<w:p/>'));
  running = await startApplication(join(folder, 'data'), [file]);
  const { page } = running;
  await page.locator('.surface').click({ position: { x: 700, y: 135 } });
  // The picture is drawn and put on the clipboard inside the page, 80 by 40 pixels, so no image
  // file is needed.
  await page.evaluate(async () => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 80, height: 40 });
    canvas.getContext('2d')!.fillRect(0, 0, 80, 40);
    const picture = new Promise<Blob>(take => canvas.toBlob(blob => take(blob!)));
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': picture })]);
  });
  await page.keyboard.press('Control+v');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Our new hall');
  await savedAs([':▣', ':Our new hall']);
  // An empty clipboard takes nothing away.
  await page.evaluate(() => navigator.clipboard.writeText(''));
  // Everything is selected when the empty paste comes, so a paste that replaced the selection with
  // nothing would clear the document. ArrowRight then leaves the selection at its end, where “!”
  // is typed.
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Control+v');
  await page.keyboard.press('ArrowRight');
  await page.keyboard.type('!');
  await savedAs([':▣', ':Our new hall!']);
  // Shift and arrow keys select on from the picture.
  const surface = page.locator('.surface');
  // Centres a width of 816 in the surface and goes 96 further in, to where the text begins: at a
  // client width of 1016 that is 100 + 96 = 196. The tests below use the same sum.
  const left = await surface.evaluate(({ clientWidth }) => (clientWidth - 816) / 2 + 96);
  await surface.click({ position: { x: left + 20, y: 24 + 96 + 10 } });
  // The click has selected the picture. The first step adds the end of its paragraph and the
  // second the “O”, so Delete leaves “ur new hall!” in one paragraph.
  for (const key of ['Shift+ArrowRight', 'Shift+ArrowRight', 'Delete']) await page.keyboard.press(key);
  await savedAs([':ur new hall!']);
});

test('whatever comes behind a slow paste waits for it', { skip }, async () => {
  const { page } = running!;
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Delete');
  await page.evaluate(async () => {
    const { clipboard } = navigator;
    await clipboard.writeText('Minutes');
    // The originals are bound before they are replaced: called without their clipboard they would
    // throw, and looked up later they would call themselves. The replacements stay for the rest of
    // the tests, as the page is never reloaded here.
    const [read, write] = [clipboard.read.bind(clipboard), clipboard.write.bind(clipboard)];
    const wait = () => new Promise(resume => setTimeout(resume, 150));
    clipboard.read = () => wait().then(read);
    clipboard.write = items => wait().then(() => write(items));
  });
  // No wait between the keys: each Enter and the heading style are pressed while a paste is still
  // on its way. If they overtook it, the paragraphs would come out in another order or style.
  for (const keys of ['Control+v', 'Enter', 'Control+v', 'Enter', 'Control+Alt+1'])
    await page.keyboard.press(keys);
  await page.keyboard.type('Outlook');
  await savedAs([':Minutes', ':Minutes', 'Heading1:Outlook']);
  // What was just cut comes back where it was, although somebody clicks elsewhere before that is there.
  for (const keys of ['Shift+Home', 'Control+x', 'Control+v']) await page.keyboard.press(keys);
  // The click comes while the paste is pending. “Outlook” must still return to its heading, and
  // “!” must go to the first paragraph, where the click was.
  await page.locator('.surface').click({ position: { x: 700, y: 135 } });
  await page.keyboard.type('!');
  await savedAs([':Minutes!', ':Minutes', 'Heading1:Outlook']);
});

test('lines that are selected one after the other end where they began', { skip }, async () => {
  const { keyboard } = running!.page;
  for (const keys of ['Control+a', 'Delete']) await keyboard.press(keys);
  for (const text of ['First line', 'No', 'First words']) {
    await keyboard.type(text);
    if (text !== 'First words') await keyboard.press('Enter');
  }
  await keyboard.press('Control+Home');
  // The selection starts behind “First ”, at column 6. “No” is too short for that column, yet the
  // second step down must return to it, before “words”. Typing “and ” over the selection therefore
  // gives “First and words”.
  for (const keys of ['Control+ArrowRight', 'Shift+ArrowDown', 'Shift+ArrowDown']) await keyboard.press(keys);
  await keyboard.type('and ');
  await savedAs([':First and words']);
  // After F8, a search selects up to what it finds.
  for (const keys of ['Control+Home', 'F8', 'Control+f']) await keyboard.press(keys);
  const search = running!.page.getByRole('search');
  await search.getByRole('textbox', { name: 'Find' }).fill('and');
  // The count shows that the search is done; an earlier Escape could close it before anything was
  // found.
  await eventually(() => search.locator('output').textContent(), '1 / 1');
  await keyboard.press('Escape');
  // The selection runs from the start of the text to the end of “and”, so “Few” replaces “First
  // and”.
  await keyboard.type('Few');
  await savedAs([':Few words']);
});

test('columns are set up where the caret is, also below a headline on the same page', { skip }, async () => {
  const { page } = running!;
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Delete');
  await page.keyboard.type('Headline');
  await page.keyboard.press('Enter');
  await page.getByRole('tab', { name: 'Layout' }).click();
  const choose = async (button: string, item: string) => {
    // Looks only within the ribbon's groups, so that a button of the same name elsewhere on the
    // page is not taken.
    await page.locator('.ribbon-groups').getByRole('button', { name: button }).click();
    await page.getByRole('menuitem', { name: item }).click();
  };
  // The continuous break starts a new section on the same page; the columns chosen next must apply
  // to that section and leave the headline's alone.
  await choose('Breaks', 'Continuous');
  await choose('Columns', 'Two');
  await page.keyboard.type('Two columns');
  await choose('Columns', 'More Columns');
  const dialog = page.getByRole('dialog');
  const ticked = () => dialog.getByRole('checkbox', { name: 'Line between' });
  await ticked().check();
  await dialog.getByRole('button', { name: 'OK' }).click();
  await page.keyboard.press('Control+s');
  // A section that says nothing about columns counts as one column without a line, so the
  // headline's section reads [1, false] either way.
  const columns = () =>
    saved().sections!.map(section => [section.columns?.count ?? 1, section.columns?.separator ?? false]);
  await eventually(columns, [
    [1, false],
    [2, true],
  ]);
});

test('a click leads out of a footnote to the very place in the text', { skip }, async () => {
  const { page } = running!;
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Delete');
  await page.keyboard.type('First');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Second');
  await page.keyboard.press('Control+Alt+f');
  await page.keyboard.type('A note');
  await page.keyboard.press('Control+s');
  // Makes sure the note really exists before the click that is to lead out of it.
  await waitFor(() => JSON.stringify(saved().notes).includes('A note'), 'the note is saved');
  const surface = page.locator('.surface');
  // What lies where is known once that has been painted.
  await surface.evaluate(element => {
    element.scrollTo(0, 0);
    // The inner callback runs in the frame after the first one, by which time the scrolled view
    // has been painted.
    return new Promise(painted => requestAnimationFrame(() => requestAnimationFrame(painted)));
  });
  const box = (await surface.boundingBox())!;
  const left = await surface.evaluate(({ clientWidth }) => (clientWidth - 816) / 2 + 96);
  // One pixel into the first line, so the caret belongs before “First”. “At ” typed there shows
  // the exact place, not just that the note was left.
  await page.mouse.click(box.x + left + 1, box.y + 24 + 96 + 10);
  // Notes take no comments; the text does from the click on.
  await page.keyboard.press('Control+Alt+m');
  // That the field for a comment appears at all proves that the caret is in the text again. Escape
  // drops the comment unwritten.
  await page.getByPlaceholder('Start a conversation').press('Escape');
  await page.keyboard.type('At ');
  await page.keyboard.press('Control+s');
  await eventually(() => lines()[0], ':At First');
});

test('a search that leads from a note to a comment leaves the keys in the find bar', { skip }, async () => {
  const { page } = running!;
  await page.keyboard.press('Control+Alt+m');
  await page.getByPlaceholder('Start a conversation').fill('Ask Ann');
  await page.keyboard.press('Control+Enter');
  await page.keyboard.press('Control+End');
  // Starts a new footnote at the end of the text, so the search sets out from inside a note.
  await page.keyboard.press('Control+Alt+f');
  await page.keyboard.press('Control+f');
  const field = page.getByRole('search').getByRole('textbox', { name: 'Find' });
  // The only “k” is the one in “Ask”, so the single match lies in the comment.
  await field.press('k');
  await eventually(() => page.getByRole('search').locator('output').textContent(), '1 / 1');
  // Typed to whatever has the focus, not to the field. Had the search moved the focus into the
  // comment, these letters would land there and the field would still read “k”.
  await page.keyboard.type(' Ann');
  await eventually(() => field.inputValue(), 'k Ann');
  await field.press('Escape');
});

/**
 * The first paragraph of each text box in the saved file, which is enough for the one-line boxes
 * here.
 */
const boxes = () => saved().textBoxes.map(box => box.paragraphs[0]!.runs.map(run => run.text).join(''));

/**
 * Leaves the command waiting for a click on the page; the caller decides where the box goes.
 */
async function chooseTextBox(): Promise<void> {
  const { page } = running!;
  await page.getByRole('tab', { name: 'Insert' }).click();
  // Where the ribbon has no room for all groups, some are menus.
  const command = page.getByRole('button', { name: 'Text Box', exact: true });
  if (!(await command.isVisible())) await page.getByRole('button', { name: 'Illustrations' }).click();
  await command.click();
}

test('one click on the frame of a text box selects it, also while its text is written', {
  skip,
}, async () => {
  const { page } = running!;
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Delete');
  await chooseTextBox();
  // A click where the text begins makes it as wide as its command says.
  const surface = (await page.locator('.surface').boundingBox())!;
  const left = await page.locator('.surface').evaluate(({ clientWidth }) => (clientWidth - 816) / 2 + 96);
  await page.mouse.click(surface.x + left, surface.y + 24 + 96);
  await page.keyboard.type('In a box!');
  // Its tab is there while its text is written, and Delete means letters.
  const format = page.getByRole('tab', { name: 'Shape Format' });
  // Several boxes are joined with commas: “In a box,In a box” means two of them.
  const isSaved = async (texts: string) => {
    await page.keyboard.press('Control+s');
    await eventually(() => boxes().join(), texts);
  };
  await format.waitFor();
  // ArrowLeft goes before the “!”, so Delete takes that letter. If Delete meant the object, the
  // box itself would be gone.
  await page.keyboard.press('ArrowLeft');
  await page.keyboard.press('Delete');
  await isSaved('In a box');
  // Hits the frame away from the letters. The handle in the corner appears once the box is
  // selected as an object.
  await page.mouse.click(surface.x + left + 240, surface.y + 24 + 96 + 48);
  await page.locator('.object-handles [data-handle="se"]').waitFor();
  // Back into the text with a click, then out with Escape, which leaves the box selected, ready to
  // be copied.
  await page.mouse.click(surface.x + left + 20, surface.y + 24 + 96 + 12);
  await page.keyboard.press('Escape');
  await format.waitFor();
  // What is pasted is selected: keys change the copy, and the box stays as it was.
  await page.keyboard.press('Control+c');
  await page.keyboard.press('Control+v');
  await isSaved('In a box,In a box');
  await page.keyboard.type('!');
  await isSaved('In a box,In a box!');
  // One click above the text leaves the box, and opens no header.
  await page.mouse.click(surface.x + left + 20, surface.y + 24 + 40);
  await page.keyboard.type('Text');
  await savedAs([':Text']);
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Delete');
  await isSaved('');
});

test('a click into a text box beside the page’s text puts the caret there, and nothing typed takes its line away', {
  skip,
}, async () => {
  const { page } = running!;
  const surface = (await page.locator('.surface').boundingBox())!;
  const left = await page.locator('.surface').evaluate(({ clientWidth }) => (clientWidth - 816) / 2 + 96);
  await chooseTextBox();
  // 90 to the left of where the text begins, so the box starts in the margin, and a click on it
  // must not be taken for one on the text beside it.
  await page.mouse.click(surface.x + left - 90, surface.y + 24 + 296);
  await page.keyboard.type('Note');
  await page.mouse.click(surface.x + left + 300, surface.y + 24 + 96);
  // 70 to the right of the box's start and behind its last letter, so “!” follows “Note”.
  await page.mouse.click(surface.x + left - 20, surface.y + 24 + 296 + 12);
  await page.keyboard.type('!');
  // With Shift as well: no selection reaches from the text into the box.
  await page.mouse.click(surface.x + left + 300, surface.y + 24 + 96);
  await page.keyboard.down('Shift');
  // A selection from the text into the box would be replaced by the “?”; the box must read
  // “Note!?” instead.
  await page.mouse.click(surface.x + left - 20, surface.y + 24 + 296 + 12);
  await page.keyboard.up('Shift');
  await page.keyboard.type('?');
  await page.keyboard.press('Control+s');
  await eventually(boxes, ['Note!?']);
  // All is more than the box that was selected.
  await page.keyboard.press('Escape');
  await page.locator('.object-handles [data-handle="se"]').waitFor();
  // The box is selected as an object here. Control+A must still take in the whole document, so
  // that “All” replaces the box too.
  await page.keyboard.press('Control+a');
  await page.keyboard.type('All');
  await savedAs([':All']);
  // Can be checked without polling, because savedAs has just seen the same save on disk.
  assert.deepEqual(boxes(), []);
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Delete');
});

test('a text box on a later page is written in at once, and the window stays there', { skip }, async () => {
  const { page } = running!;
  for (const text of ['One', 'Two', 'Three', 'Four']) {
    await page.keyboard.type(text);
    // A page break after each word but the last gives four pages.
    if (text !== 'Four') await page.keyboard.press('Control+Enter');
  }
  const surface = page.locator('.surface');
  const { x, y, width, height } = (await surface.boundingBox())!;
  const draw = async () => {
    await chooseTextBox();
    await page.mouse.click(x + width / 2, y + height / 2);
  };
  // What was taken back on the first page counts as changed when the next edit is laid out.
  await page.keyboard.press('Control+Home');
  await draw();
  // Takes the box on the first page back, which leaves an undone change there for the later edit
  // to deal with.
  await page.keyboard.press('Control+z');
  // Far below the text, on which the box is to hang.
  await surface.evaluate(element => element.scrollTo(0, element.scrollHeight));
  // Read back after scrolling, since the browser limits the position to what can be reached.
  // Typing into the new box must not move it.
  const scrolled = await surface.evaluate(({ scrollTop }) => scrollTop);
  await draw();
  await page.keyboard.type('Results');
  assert.equal(await surface.evaluate(({ scrollTop }) => scrollTop), scrolled);
  await page.keyboard.press('Control+s');
  await eventually(boxes, ['Results']);
});

/**
 * One text per table row, the runs of its cells joined without a gap; blocks that are not tables
 * are left out. Two rows of three cells read “abc” and “def”.
 */
const rows = () =>
  saved()
    .blocks.flatMap(block => (block.kind === 'table' ? block.rows : []))
    .map(row =>
      row.cells
        .flatMap(cell => cell.paragraphs)
        .flatMap(paragraph => paragraph.runs.map(run => run.text))
        .join(''),
    );

async function savesRows(wanted: string): Promise<void> {
  await running!.page.keyboard.press('Control+s');
  await eventually(() => rows().join(' '), wanted);
}

test('a column of a table is moved with Cut and Paste', { skip }, async () => {
  const { page } = running!;
  // Out of the text box, and away from it.
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Delete');
  // The semicolons divide the cells: two lines become two rows of three.
  await page.keyboard.type('a;b;c');
  await page.keyboard.press('Enter');
  await page.keyboard.type('d;e;f');
  await page.keyboard.press('Control+a');
  await page.getByRole('tab', { name: 'Insert' }).click();
  await page.getByRole('button', { name: 'Convert Text to Table' }).click();
  // Leaves the selection at its end, in the last column, so Select Column takes “c” and “f”.
  await page.keyboard.press('ArrowRight');
  await page.getByRole('tab', { name: 'Table Layout' }).click();
  await page.locator('.ribbon-groups').getByRole('button', { name: 'Select' }).click();
  await page.getByRole('menuitem', { name: 'Select Column' }).click();
  await page.keyboard.press('Control+x');
  await savesRows('ab de');
  // From the first cell the column is pasted in front, so “c” and “f” lead their rows.
  await page.keyboard.press('Control+Home');
  await page.keyboard.press('Control+v');
  await savesRows('cab fde');
});

test('what is typed behind a click on a table’s line, a bold word or a new link goes there, and leaves the rest alone', {
  skip,
}, async () => {
  const { page } = running!;
  const { keyboard, mouse } = page;
  const surface = page.locator('.surface');
  const box = (await surface.boundingBox())!;
  const x = box.x + (await surface.evaluate(({ clientWidth }) => (clientWidth - 816) / 2 + 96)) + 60;
  await keyboard.press('Control+Home');
  let y = box.y + 24 + 96;
  const isLine = () => surface.evaluate(element => element.style.cursor === 'row-resize');
  // Searches for the line between the rows instead of computing its place: the mouse goes down
  // pixel by pixel until the cursor shows that it would resize a row, then on until it no longer
  // does.
  do await mouse.move(x, ++y);
  while (!(await isLine()));
  // The lowest that still means the line lies in the second row.
  do await mouse.move(x, ++y);
  while (await isLine());
  // One pixel back, the last place that still counts as the line. A click there, without dragging,
  // must put the caret behind “f” and not change the row.
  await mouse.click(x, y - 1);
  await keyboard.type('x');
  // The “y” is bold and the two “z” are not. A single undo takes both “z” back, yet must spare the
  // “y” typed before them.
  for (const keys of ['Control+b', 'y', 'Control+b', 'z', 'z', 'Control+z']) await keyboard.press(keys);
  await savesRows('cab fxyde');
  // Selects what stands before the caret in the cell, “fxy”, which becomes the link.
  await keyboard.press('Shift+Home');
  await keyboard.press('Control+k');
  await keyboard.type('https://example.com');
  await keyboard.press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
  // Must follow the link: if the text were still selected, “!” would replace “fxy”.
  await keyboard.type('!');
  await savesRows('cab fxy!de');
});
