// A model connected by its key in the running application, and what becomes of the key.
import assert from 'node:assert/strict';
import { readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { IPC } from '#shared/channels.ts';
import { type ModelService, startModelService } from '#test-support/agent/model-service.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('models');
/**
 * Set by the first test and used by the two after it, which need its connected model and its open
 * project; they can't run alone.
 */
let running: RunningApplication | undefined;
let service: ModelService | undefined;

after(() => service?.close());

/** Files of the running application come and go. */
function holds(path: string, text: string): boolean {
  // A file that is gone or can't be read counts as not holding the text, so the search over the
  // whole folder goes on.
  try {
    // The search runs over raw bytes, so binary files need no decoding.
    return readFileSync(path).includes(text);
  } catch {
    return false;
  }
}

test('a key that works connects a model, and stays in the one file for it', async () => {
  // Both providers are pointed at this one service, so its list of requests shows a call to either
  // of them.
  service = await startModelService();
  const data = join(folder, 'data');
  running = await startApplication(data, [], {
    KESTRO_ANTHROPIC_ADDRESS: service.address,
    KESTRO_OPENAI_ADDRESS: service.address,
    KESTRO_DESKTOP_WORKSPACES_DIR: join(folder, 'projects'),
  });
  const { page } = running;
  await page.getByRole('main', { name: 'Start' }).waitFor();
  // Nothing may be sent before there is a key: neither at the start nor, as checked again below,
  // when the chat opens.
  assert.equal(service.requests.length, 0);
  await page.getByRole('button', { name: 'Chat', exact: true }).click();
  await page.getByText('Connect a model').waitFor();
  assert.equal(service.requests.length, 0);

  const key = 'sk-very-secret-1234';
  const field = page.getByLabel('Anthropic API key');
  // The first try is refused with 401. The second presses Enter without filling the field again,
  // so the key must still stand in it after a refusal.
  service.failure = { status: 401 };
  await field.fill(key);
  await field.press('Enter');
  await page.getByText('was refused').waitFor();
  service.failure = undefined;
  await field.press('Enter');
  const box = page.getByLabel('Message to the agent');
  await box.fill('Hello');
  await box.press('Enter');
  await page.getByRole('dialog').getByRole('textbox').fill('Plans');
  await page.getByRole('button', { name: 'Create' }).click();
  await page.getByText(service.answer).waitFor();
  // The last request is the one that brought the answer, and it has to carry the key exactly as
  // typed.
  assert.equal(service.requests.at(-1)!.headers['x-api-key'], key);

  assert.ok(!running.output().includes(key));
  assert.ok(!(await page.content()).includes(key));
  // The search covers the whole test folder, projects included, and not just the data folder;
  // paths with "dist" in them are left out.
  const holding = readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile() && !entry.parentPath.includes('dist'))
    .map(entry => join(entry.parentPath, entry.name))
    .filter(path => holds(path, key));
  // None is fine too: then the key stands in plain text in no file that could be read.
  assert.ok(holding.length <= 1, holding.join('\n'));
  for (const path of holding) {
    assert.equal(path, join(data, 'secrets.bin'));
    // The mask keeps the rights of the group and of others: 0o600 gives 0 and passes, 0o644 gives
    // 0o044 and fails.
    assert.equal(statSync(path).mode & 0o077, 0);
  }
});

test('a chat that was made for another model gets one that can run', async () => {
  const { page, ask } = running!;
  await page.getByRole('button', { name: 'New Chat' }).click();
  const model = page.getByRole('combobox', { name: 'Model' });
  await page.getByText('You see each change, and can undo it.').waitFor();
  assert.match(await model.inputValue(), /^claude/);
  // The other provider is connected before Claude is taken away, so there is a model left for the
  // chat to change to.
  await ask(IPC.setApiKey, { provider: 'openai', key: 'sk-other' });
  await ask(IPC.setApiKey, { provider: 'claude', key: '' });
  // The list follows the keys with some delay; read before the Claude options are gone, the box
  // could still show the old model.
  await model.locator('option', { hasText: 'Claude' }).first().waitFor({ state: 'detached' });
  assert.match(await model.inputValue(), /^gpt/);
  const box = page.getByLabel('Message to the agent');
  await box.fill('Hello');
  await box.press('Enter');
  await page.getByText(service!.answer).waitFor();
});

test('what is copied from a reply has its lists and tables, but not the looks of the window', async () => {
  const { page } = running!;
  // A nested list, a line break written as a tag, and a link within a table cell: the expected
  // HTML below is made of the same parts.
  service!.answer = '1. one\n   - two<br>more\n\n|a|\n|-|\n|[b](http://c/)|';
  const box = page.getByLabel('Message to the agent');
  await box.fill('Tell');
  await box.press('Enter');
  // Only this reply has a link in a table cell. As that link ends the answer, waiting for it also
  // means that the list and table are there.
  const reply = page.locator('.chat-reply', { has: page.locator('td .chat-link') });
  await reply.waitFor();
  const copied = await reply.evaluate(element => {
    // The copy event is made by hand with its own DataTransfer, so what the page puts on it can be
    // read without the clipboard of the system.
    getSelection()!.selectAllChildren(element);
    const clipboardData = new DataTransfer();
    element.dispatchEvent(new ClipboardEvent('copy', { clipboardData, bubbles: true, cancelable: true }));
    // Inline styles are cut out before comparing; a class or any other attribute that came along
    // would still make the test fail.
    return clipboardData.getData('text/html').replace(/ style="[^"]*"/g, '');
  });
  const list = '<ol start="1"><li>one<ul><li>two<br>more</li></ul></li></ol>';
  const rows = '<tr><th>a</th></tr><tr><td><a href="http://c/">b</a></td></tr>';
  assert.equal(copied, `${list}<div><table border="1"><tbody>${rows}</tbody></table></div>`);
});
