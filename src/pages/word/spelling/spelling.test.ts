/*
 * Starts the application on a Word file with mistakes in its text and in a footnote, corrects them
 * from the menu and the pane, then saves and reads the file back. The steps build on each other:
 * each one settles a word so that the pane moves on to the next.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { parseDocx } from '#docx/read/open-document.ts';
import { eventually } from '#test-support/eventually.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('spelling');
const file = join(folder, 'Letter.docx');
let running: RunningApplication | undefined;

/**
 * The text goes into the XML as it is, so it must not contain characters such as & or <.
 */
const run = (text: string, language: string) =>
  `<w:r><w:rPr><w:lang w:val="${language}"/></w:rPr><w:t>${text}</w:t></w:r>`;

test('misspelt words are corrected from their menu and from the pane, each in its language', {
  skip: !installedChromium(),
}, async () => {
  // "colour" is a mistake only in American English, and "Huas" is to be checked as German.
  // "Kestro" comes again in the note, where it must be known once it is in the dictionary.
  const paragraphs = [
    run('Mistke', 'en-US'),
    run('Das Haus, das Huas', 'de-DE'),
    run('Kestro colour', 'en-US'),
  ];
  const mark = '<w:r><w:footnoteReference w:id="1"/></w:r>';
  const note = `<w:p>${run('Kestro nott', 'en-US')}</w:p>`;
  const parts = {
    'word/_rels/document.xml.rels': relationships({ rId1: ['footnotes', 'footnotes.xml'] }),
    'word/footnotes.xml': `<w:footnotes ${wordNamespaces}><w:footnote w:id="1">${note}</w:footnote></w:footnotes>`,
  };
  writeFileSync(
    file,
    wordFile(`${paragraphs.map(each => `<w:p>${each}</w:p>`).join('')}<w:p>${mark}</w:p>`, parts),
  );
  running = await startApplication(join(folder, 'data'), [file]);
  const { page } = running;
  const { x, y } = (await page.locator('.caret').boundingBox())!;
  // The right click waits for the first answer of the dictionary.
  const correction = page.getByRole('menuitem', { name: 'Mistake' });
  // A menu opened too early lacks the correction and doesn't gain it here by waiting, so it is
  // closed and opened again.
  while (!(await correction.isVisible())) {
    await page.keyboard.press('Escape');
    // The caret stands at the start of the text, so a click just beside it hits the first word.
    await page.mouse.click(x + 8, y + 8, { button: 'right' });
    await page.waitForTimeout(300);
  }
  if (process.env.KESTRO_PICTURES)
    await page.screenshot({ path: join(process.env.KESTRO_PICTURES, 'menu.png') });
  await correction.click();
  await page.keyboard.press('F7');
  const pane = page.locator('.spelling-pane');
  await pane.getByText('Huas', { exact: true }).waitFor();
  // This passes over one place only until the walk ends: the word is needed again after Check
  // Again.
  await pane.getByRole('button', { name: 'Ignore Once' }).click();
  await pane.getByText('Kestro', { exact: true }).waitFor();
  await pane.getByRole('button', { name: 'Add to Dictionary' }).click();
  await pane.getByText('colour', { exact: true }).first().waitFor();
  if (process.env.KESTRO_PICTURES)
    await page.screenshot({ path: join(process.env.KESTRO_PICTURES, 'pane.png') });
  await pane.getByRole('button', { name: 'Ignore All' }).click();
  // Notes come behind the text, which is gone through once.
  await pane.getByText('nott', { exact: true }).waitFor();
  await pane.getByRole('textbox').fill('note');
  // Without `exact`, any button whose name contains the word would match too.
  await pane.getByRole('button', { name: 'Change', exact: true }).click();
  await pane.getByText('No misspelt word is left.').waitFor();
  // The caret is in the note now.
  await pane.getByRole('button', { name: 'Check Again' }).click();
  // The walk forgets its skipped places once no word is left, so "Huas" turns up again, while
  // "colour" and "Kestro" stay settled.
  await pane.getByText('Huas', { exact: true }).waitFor();
  await pane.getByRole('button', { name: 'Change', exact: true }).click();
  await pane.getByText('No misspelt word is left.').waitFor();
  await page.keyboard.press('Control+s');
  // The file is read only after the tab has lost its unsaved mark.
  await page.waitForFunction(() => !document.querySelector('.tab .unsaved'));
  const text = () =>
    parseDocx(readFileSync(file)).blocks.map(block =>
      block.kind === 'paragraph' ? block.runs.map(each => each.text).join('') : '',
    );
  await eventually(text, ['Mistake', 'Das Haus, das Haus', 'Kestro colour', '\uFFFC']);
});
