// In the running application: a server of each kind is added in Settings, and its tool answers in the chat.
import assert from 'node:assert/strict';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { automationChannels } from '#main/automation/install-automation.ts';
import { startToolService } from '#test-support/agent/tool-server.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('servers');
/**
 * With `signsIn`, the service asks for a sign-in, which the two remote servers below go through.
 * The local server is a process of its own.
 */
const service = await startToolService({ signsIn: true });
let running: RunningApplication | undefined;

after(() => service.close());

test('servers are added, signed in to and allowed by the person, and answer in the chat', async () => {
  const data = join(folder, 'data');
  running = await startApplication(data, [], {
    KESTRO_FAKE_MODEL: '5',
    KESTRO_DESKTOP_WORKSPACES_DIR: join(folder, 'projects'),
  });
  const { page } = running;
  await page.keyboard.press('Control+,');
  await page.getByRole('tab', { name: 'Servers' }).click();
  // Fills in the form for one server and returns once its row is in the list, so the next call
  // starts from a closed form. `field` is the label that belongs to the kind: a command or an
  // address.
  const add = async (name: string, kind: string, field: string, value: string) => {
    await page.getByRole('button', { name: 'Add a Server…' }).click();
    await page.getByLabel('Name', { exact: true }).fill(name);
    await page.getByLabel('Connection').selectOption(kind);
    await page.getByLabel(field, { exact: true }).fill(value);
    await page.getByRole('button', { name: 'Save' }).click();
    await page.getByRole('listitem').filter({ hasText: name }).waitFor();
  };
  // Has to come before the local server is added, because saving a program asks the person, and
  // this answer is given ahead.
  await running.ask(automationChannels.answerAhead, { button: 'Allow command' });
  const program = join(import.meta.dirname, '../../../test-support/agent/tool-server.ts');
  // The quotes keep a path to Node with spaces in it together as one word of the command.
  await add('Local', 'stdio', 'Command with its arguments', `"${process.execPath}" ${program}`);
  for (const [name, kind, path] of [
    ['Web', 'http', '/mcp'],
    ['Events', 'sse', '/sse'],
  ] as const) {
    await add(name, kind, 'Address', service.address + path);
    const row = page.getByRole('listitem').filter({ hasText: name });
    await row.getByRole('button', { name: 'Sign In…' }).click();
    // Waits for the check that follows the sign-in; without it, the chat could start before the
    // tools are known.
    await row.getByText('Ready, with 4 tools').waitFor();
  }

  await page.keyboard.press('Control+Shift+I');
  const names = ['Local', 'Web', 'Events'];
  // Asks for one call per server, by names like `mcp__Local__echo`. Each text differs, so an
  // answer shows which server's call it belongs to.
  const calls = names.map(name => ({ tool: `mcp__${name}__echo`, input: { text: `hello ${name}` } }));
  await page
    .getByLabel('Message to the agent')
    .fill(`Ask. [fake-tools]${JSON.stringify(calls)}[/fake-tools]`);
  await page.getByRole('button', { name: 'Send' }).click();
  await page.getByRole('dialog').getByRole('textbox').fill('Plans');
  await page.getByRole('button', { name: 'Create' }).click();
  // Goes through the calls in the order in which they were asked for. Each has to be allowed
  // before its step can be opened to show the echoed text.
  for (const name of names) {
    await page.getByText(`“${name}” wants to use echo.`).waitFor();
    await page.getByRole('button', { name: 'Allow', exact: true }).click();
    const step = page.getByRole('button', { name: `Used ${name}: echo` });
    await step.click();
    await page.getByText(new RegExp(`hello ${name} from`)).waitFor();
  }

  // Looks through the JSON files directly in the data folder for tokens in the clear. The name is
  // passed along so that a failure tells which file it was.
  const texts = readdirSync(data).filter(name => name.endsWith('.json'));
  for (const name of texts) assert.ok(!readFileSync(join(data, name), 'utf8').includes('access_token'), name);
});
