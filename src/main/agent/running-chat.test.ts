// The whole way in the running application: a message, a tool, the window that follows, and Undo.
import assert from 'node:assert/strict';
import { globSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { eventually } from '#test-support/eventually.ts';
import { wordFile } from '#test-support/office-file.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

/**
 * Both tests work on the one application started below, and the second goes on from the document
 * as the first left it, so their order matters.
 */
const folder = testFolder('chat');
let running: RunningApplication | undefined;

/**
 * The message itself carries the tool calls, as JSON between two markers, so each test can set
 * which tool is called and with what input.
 */
const script = (calls: readonly object[]) => `[fake-tools]${JSON.stringify(calls)}[/fake-tools]`;

test('an agent edits the open document while the person writes on, and Undo brings the old file back', async () => {
  const reports = join(folder, 'Reports');
  const file = join(reports, 'report.docx');
  mkdirSync(reports);
  writeFileSync(file, wordFile('<w:p><w:r><w:t>one two three</w:t></w:r></w:p>'));
  // Read before the application starts, so that Undo is measured against the very bytes of the
  // file and not just its words.
  const before = readFileSync(file);
  running = await startApplication(join(folder, 'data'), [file], { KESTRO_FAKE_MODEL: '60' });
  const { page } = running;
  const words = (count: number) => page.getByText(`${count} words`, { exact: true }).waitFor();
  await words(3);

  // The typing follows the shortcut with no wait between them: all of its letters have to arrive
  // in the message box, the first ones included.
  await page.keyboard.press('Control+Shift+I');
  await page.keyboard.type('at once');
  const box = page.getByLabel('Message to the agent');
  await eventually(() => box.inputValue(), 'at once');
  const edits = [{ op: 'replace_text', find: 'two', text: 'two and a half' }];
  // The text typed meanwhile has 45 characters at 40 ms each, about 1.8 s, which is a little under
  // this delay of 2000 ms.
  const call = { tool: 'edit_word_document', input: { path: 'report.docx', edits }, delayMs: 2000 };
  await box.fill(`Correct the count. ${script([call])}`);
  await box.press('Enter');
  await page.getByRole('button', { name: 'Use This Folder' }).click();
  await page.getByText('Working…').waitFor();
  const next = 'and then look at the last paragraph once more';
  await box.pressSequentially(next, { delay: 40 });
  // "one two three" has become "one two and a half three", which makes six words.
  await words(6);
  assert.equal(await box.inputValue(), next);

  // Without `exact`, the name would also match a button called "Undone".
  await page.getByRole('button', { name: 'Undo', exact: true }).last().click();
  await words(3);
  await page.getByRole('button', { name: 'Undone' }).waitFor();
  assert.deepEqual(readFileSync(file), before);
  assert.equal(await box.inputValue(), next);
  // By a whole path it would lie outside of the project, which was only just made.
  const [chat] = globSync(join(folder, 'data/workspaces/*/chats/*.json'), { exclude: ['**/*.model.json'] });
  // The chat is kept as JSON, where the quotes around the name are escaped; hence the backslashes
  // in the pattern.
  assert.match(readFileSync(chat!, 'utf8'), /Open document: \\"report\.docx\\"/);
});

test('a question of the agent takes no key from who writes in the document', async () => {
  const { page } = running!;
  const box = page.getByLabel('Message to the agent');
  const call = { tool: 'web_fetch', input: { urls: ['https://example.com/?one-two-three'] }, delayMs: 300 };
  await box.fill(`Look it up. ${script([call])}`);
  await box.press('Enter');
  const document = (await page.locator('.document-host').first().boundingBox())!;
  // The click moves the focus into the document during the 300 ms of the call, before the question
  // shows up.
  await page.mouse.click(document.x + document.width / 2, document.y + document.height / 2);
  await page.getByText('It may carry text of your files there.').waitFor();
  // Undo left three words, and these two make five. Had the question taken the focus, the count
  // would stay at three.
  await page.keyboard.type(' four five');
  await page.getByText('5 words', { exact: true }).waitFor();
  await page.getByRole('button', { name: 'Don’t Allow' }).click();
  await page.getByText('You didn’t allow this:').waitFor();
});
