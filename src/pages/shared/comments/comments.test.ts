/*
 * Starts the application on one file of each kind and takes a comment through its whole life in a
 * real browser page: written, answered, resolved, deleted, brought back, reopened. After the steps
 * that matter the document is saved, and `said` reads the file from disk with the parser for its
 * kind, so the check is on what was stored and not on what the page shows. The tests share one
 * running application, which `before` must have started. Each brings its own tab to the front and
 * closes it at the end.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { before, test } from 'node:test';
import { commentText } from '#docx/edit/comments/change-comment.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { eventually } from '#test-support/eventually.ts';
import { sheetFile, slideFile, wordFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { answerWith, type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';
import { sheetNotes } from '#xlsx/read/notes.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

const folder = testFolder('comments');
/**
 * Both `before` and the tests go by this, which is why the tests may take `running` for granted.
 */
const skip = !installedChromium();
let running: RunningApplication | undefined;

const shape =
  '<p:sp><p:nvSpPr><p:cNvPr id="2" name="T"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="914400" cy="914400"/></a:xfrm></p:spPr><p:txBody><a:bodyPr/><a:p/></p:txBody></p:sp>';

/** Each kind of document, and what its file says: the texts of a discussion, with "!" when it is done. */
const kinds = {
  docx: {
    file: wordFile('<w:p><w:r><w:t>Some words</w:t></w:r></w:p>'),
    // Replies are in the same flat list as the comment they answer, so the mark of the first one
    // stands for the discussion. Without comments this gives an empty list and `undefined`, just
    // what `savedAs([])` waits for.
    said(bytes: Uint8Array) {
      const { comments } = parseDocx(bytes);
      return [comments.map(commentText), comments[0]?.resolved];
    },
  },
  xlsx: {
    file: sheetFile({ One: '<sheetData/>' }),
    // Only the first note of the first sheet is looked at; its entries are the question and its
    // answers.
    said(bytes: Uint8Array) {
      const book = parseXlsx(bytes);
      const [note] = sheetNotes(book, book.sheets[0]!).values();
      return [(note?.entries ?? []).map(({ text }) => text), note?.done];
    },
  },
  pptx: {
    file: slideFile([shape]),
    // Here the replies hang on the comment and are put behind it to get one list. A `false` for
    // resolved becomes `undefined`, since that is what the test expects of an open discussion.
    said(bytes: Uint8Array) {
      const [comment] = parsePptx(bytes).slides[0]!.comments ?? [];
      const texts = comment ? [comment, ...comment.replies].map(({ text }) => text) : [];
      return [texts, comment?.resolved || undefined];
    },
  },
};
const pathOf = (kind: string) => join(folder, `Plan.${kind}`);

before(async () => {
  if (skip) return;
  // The files must be on disk before the application starts, as it is given their paths to open.
  for (const [kind, { file }] of Object.entries(kinds)) writeFileSync(pathOf(kind), file);
  running = await startApplication(join(folder, 'data'), Object.keys(kinds).map(pathOf));
  // In a narrow window the ribbon's groups are folded.
  await running.page.setViewportSize({ width: 1400, height: 900 });
  running.page.setDefaultTimeout(60_000);
});
for (const [kind, { said }] of Object.entries(kinds))
  test(`a comment is written, answered, resolved and deleted, and is in the file: ${kind}`, {
    skip,
  }, async () => {
    const { page } = running!;
    // The key press returns before the file is written, so the file is read again and again until
    // it says what is expected. `done` is `true` or left out, never `false`.
    const savedAs = async (texts: readonly string[], done?: true) => {
      await page.keyboard.press('Control+s');
      await eventually(() => said(readFileSync(pathOf(kind))), [texts, done]);
    };
    await page.getByRole('tab', { name: `Plan.${kind}` }).click();
    // Documents of other tabs stay in the page, hidden, and have fields and buttons of the same
    // names.
    const front = page.locator('.document:not([hidden])');
    await front.locator('canvas').first().waitFor();
    await page.getByRole('tab', { name: 'Review' }).click();
    await page
      .getByRole('button', { name: /^New Comment/ })
      .first()
      .click();
    await front.getByPlaceholder('Start a conversation').fill('Why?');
    await page.keyboard.press('Control+Enter');
    await page.getByRole('button', { name: 'Comments', exact: true }).click();
    const pane = front.getByRole('complementary', { name: 'Comments' });
    await pane.getByPlaceholder('Reply').fill('So');
    await page.keyboard.press('Control+Enter');
    await pane.getByText('So', { exact: true }).waitFor();
    await pane.getByRole('button', { name: 'Resolve' }).click();
    await pane.getByRole('heading', { name: 'Resolved' }).waitFor();
    await savedAs(['Why?', 'So'], true);
    await pane.getByRole('button', { name: 'Delete' }).first().click();
    await pane.getByText('There are no comments yet.').waitFor();
    await savedAs([]);
    // One undo has to bring back the whole discussion: both texts and the mark that it is
    // resolved.
    await page.getByRole('button', { name: /^Undo/ }).first().click();
    await pane.getByText('Why?').waitFor();
    await savedAs(['Why?', 'So'], true);
    // What was written and never posted isn't lost with the tab.
    await pane.getByRole('button', { name: 'Reopen' }).click();
    await pane.getByPlaceholder('Reply').fill('But');
    // The wait begins before the key is pressed; begun afterwards, it could miss the window with
    // the question.
    const question = page.context().waitForEvent('page');
    await page.keyboard.press('Control+w');
    await answerWith(await question, 'Save');
    // "But" was typed and not posted. Saving from the question must store it as a second reply, in
    // a discussion that is open again.
    await eventually(() => said(readFileSync(pathOf(kind))), [['Why?', 'So', 'But'], undefined]);
  });
