/*
 * Drives the running application through Chromium with real keys and mouse moves, then parses the
 * saved Letter.docx to see what was kept. The tests share one application, page and file, and run
 * in order: each takes up the text, caret and focus that the one before left. What is expected in
 * one therefore depends on the edits of those above it.
 */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { test } from 'node:test';
import { parseDocx } from '#docx/read/open-document.ts';
import { eventually, waitFor } from '#test-support/eventually.ts';
import { wordFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('word');
const file = join(folder, 'Letter.docx');
let running: RunningApplication | undefined;

/**
 * Bars stand between runs, not paragraphs: an empty paragraph adds nothing, a table is skipped,
 * and a paragraph split into two runs would show one bar more.
 */
const savedText = () =>
  parseDocx(readFileSync(file))
    .blocks.flatMap(block => (block.kind === 'paragraph' ? block.runs : []))
    .map(run => run.text)
    .join('|');

test('a letter is typed into, taken back and saved', { skip: !installedChromium() }, async () => {
  // The empty second paragraph is where Control+End puts the caret, so Hello becomes a paragraph
  // of its own.
  writeFileSync(file, wordFile('<w:p><w:r><w:t>Dear reader,</w:t></w:r></w:p><w:p/>'));
  // The later tests take their page from this variable, so none of them can do without this one.
  running = await startApplication(join(folder, 'data'), [file]);
  const { page } = running;
  const paper = page.locator('.surface');
  await paper.click({ position: { x: 700, y: 135 } });
  await page.keyboard.press('Control+End');
  await page.keyboard.type('Hello');
  await page.keyboard.press('Enter');
  await page.keyboard.type('wrold');
  // One undo has to take back the whole word but leave the new paragraph, or the text saved below
  // would differ.
  await page.keyboard.press('Control+z');
  await page.keyboard.type('world');
  // Up leaves what is selected at its beginning.
  await page.keyboard.press('Control+a');
  await page.keyboard.press('ArrowUp');
  await page.keyboard.press('Shift+End');
  await page.keyboard.type('Dear all,');
  await page.keyboard.press('Control+s');
  await waitFor(() => savedText() === 'Dear all,|Hello|world', 'the letter is saved');
});

test('the find bar takes letters however fast they come, and a replacement goes on to the next match', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  // Puts the caret before Hello, from where the matches are counted below.
  await page.keyboard.press('Control+Home');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Control+f');
  const bar = page.getByRole('search');
  const field = bar.getByRole('textbox', { name: 'Find' });
  await field.pressSequentially('el');
  // Whoever goes on to replace has typed the text already.
  await field.press('Control+h');
  await bar.getByRole('textbox', { name: 'Replace with' }).waitFor();
  await eventually(() => field.inputValue(), 'el');
  await field.fill('l');
  // Each text is searched from the caret, and not from what the last one led to.
  await field.fill('d');
  await field.fill('l');
  // The letter l is twice in "all", twice in "Hello" and once in "world". From the caret before
  // Hello the next is the third of five; a search going on from the d of "world" would not stop
  // there.
  await eventually(() => bar.locator('output').textContent(), '3 / 5');
  // What is typed there takes the place of the last text.
  await bar.getByRole('textbox', { name: 'Replace with' }).fill('last');
  await field.press('Tab');
  // Tab has to select what the field holds, so that "ll" replaces "last" and is not added to it.
  await page.keyboard.type('ll');
  const replace = bar.getByRole('button', { name: 'Replace', exact: true });
  await replace.click();
  await replace.click();
  // Each click makes two letters of one and passes over both: Hello, Helllo, Hellllo. That leaves
  // 2 + 4 + 1 = 7 matches, with the one in "world" current.
  await eventually(() => bar.locator('output').textContent(), '7 / 7');
  await page.keyboard.press('Control+s');
  await waitFor(() => savedText() === 'Dear all,|Hellllo|world', 'both replacements are saved');
});

test('a word is dragged to another line, and takes its blank along', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  await page.keyboard.press('Escape');
  const { x, y } = (await page.locator('.surface').boundingBox())!;
  const { mouse } = page;
  // The lines stand an inch below the first page's edge.
  const line = (number: number) => y + 26 + 96 + (number - 0.5) * 15;
  // The page is 816 pixels wide and centred, with a margin of 96. In a surface 1200 wide, the text
  // begins at 192 + 96 = 288.
  const left =
    x + (await page.locator('.surface').evaluate(({ clientWidth }) => (clientWidth - 816) / 2 + 96));
  await mouse.dblclick(left + 10, line(1));
  // The button goes down inside the word just selected, so that the move drags it and does not
  // begin a new selection.
  await mouse.move(left + 12, line(1));
  await mouse.down();
  await mouse.move(left + 100, line(2), { steps: 4 });
  await mouse.move(left + 200, line(3), { steps: 4 });
  await mouse.up();
  await page.keyboard.press('Control+s');
  // The blank that followed "Dear" now stands before it, so neither line keeps one too many.
  await waitFor(() => savedText() === 'all,|Hellllo|world Dear', 'the word is saved at its new place');
});

test('fonts and sizes that no list holds are typed', { skip: !installedChromium() }, async () => {
  const { page } = running!;
  await page.keyboard.press('Control+a');
  const field = (name: string) => page.getByRole('combobox', { name, exact: true });
  const shows = (name: string, value: string) =>
    waitFor(async () => (await field(name).inputValue()) === value, `${value} is the ${name}`);
  // From field to field without a click, and what stood there is replaced.
  await field('Font').click();
  // Tab has to select the old size, or 17 would be added to it.
  for (const key of [...'Garamond', 'Tab', '1', '7', 'Enter']) await page.keyboard.press(key);
  await shows('Font', 'Garamond');
  await shows('Font Size', '17');
  await field('Font Size').click();
  // The list marks an entry, too.
  for (const key of ['1', '3', 'Tab']) await page.keyboard.press(key);
  await shows('Font Size', '13');
  await page.keyboard.press('Control+s');
  // Looks at the first run alone, and searches the whole font as text, whichever property holds
  // the name.
  const font = () => {
    const [block] = parseDocx(readFileSync(file)).blocks;
    return block?.kind === 'paragraph' ? block.runs[0]?.font : undefined;
  };
  await waitFor(() => font()?.size === 13 && /Garamond/.test(JSON.stringify(font())), 'both are saved');
});

test('text of a web page comes with its looks and links, and nothing of it runs', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  const fetched: string[] = [];
  // Notes each request that gets through; the list has to be empty at the end.
  const stranger = createServer((request, response) => {
    fetched.push(request.url!);
    response.end();
  });
  stranger.listen(0, '127.0.0.1');
  await once(stranger, 'listening');
  const address = `http://x.kestro.localhost:${(stranger.address() as AddressInfo).port}`;
  // The escapes in the CSS are read by a browser as plain letters, so looking for the usual
  // spelling would not find these addresses. Each has its own path, which tells which one was
  // fetched.
  const html =
    `<style>@\\69mport "${address}/a"; .warm { color: #c00000; background: u\\72l(${address}/b) }</style><p style="background-image:u\\72l(${address}/c)">` +
    '<p class="warm">red <a href="https://example.org/">link</a></p><img src="x" onerror="document.title = 1"><ol><li>one</ol>' +
    '<table><td style="border-top: 2px solid #00aa00">framed</table>';
  await page.keyboard.press('Control+a');
  // As another program hands it over: a page could only copy what the browser has cleaned.
  await page.evaluate(text => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/html', text);
    const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
    // An event made by a script inserts nothing by itself, so what arrives in the document was put
    // there by the editor's own handling.
    document.activeElement?.dispatchEvent(paste);
  }, html);
  await page.keyboard.press('Control+s');
  const saved = () =>
    parseDocx(readFileSync(file)).blocks.flatMap(block => (block.kind === 'paragraph' ? block.runs : []));
  await waitFor(() => saved().some(run => run.hyperlink), 'the link is saved');
  const [red] = saved();
  // The colour comes from a class in the style sheet, and the blank before the link has to
  // survive.
  assert.deepEqual([red!.text, red!.font.color], ['red ', '#c00000']);
  assert.ok(saved().some(run => run.numberingMarker));
  const table = parseDocx(readFileSync(file)).blocks.find(block => block.kind === 'table');
  assert.match(JSON.stringify(table?.rows[0]?.cells[0]?.borders.top), /#00AA00/i);
  // The image cannot load, so its handler would have set this title had it been kept.
  assert.notEqual(await page.title(), '1');
  // Also what no filter stands before leads nowhere.
  const asks = (url: string) => fetch(url, { mode: 'no-cors' }).then(String, String);
  // With no-cors, missing headers on the answer cannot cause the failure: a TypeError means that
  // the request itself failed.
  assert.match(await page.evaluate(asks, address), /TypeError/);
  stranger.close();
  assert.deepEqual(fetched, []);
});

test('a dialog hears Escape also after a click beside it', { skip: !installedChromium() }, async () => {
  const { page } = running!;
  await page.keyboard.press('Control+Shift+g');
  const dialog = page.getByRole('alertdialog', { name: 'Word Count' });
  await dialog.waitFor();
  // The click lands outside the dialog and may take the focus from it, yet Escape still has to
  // close it.
  await page.mouse.click(20, 400);
  await page.keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });
});
