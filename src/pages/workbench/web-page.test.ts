// A page of the internet in a tab of the running application.
import assert from 'node:assert/strict';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('web-page');
const asked: string[] = [];
/**
 * Every path gets the same page, whose title names the tab and whose link is fixed over the whole
 * viewport, so a click anywhere in the picture lands on it.
 */
const server = createServer((request, response) => {
  asked.push(request.url!);
  response.setHeader('content-type', 'text/html');
  response.end('<title>Shop</title><a href="/next" style="position:fixed;inset:0;background:#cfc">Next</a>');
});
let running: RunningApplication | undefined;

// close() stops new connections but waits for open requests; closing the connections as well keeps
// the browser from holding the test process.
after(() => {
  server.close();
  server.closeAllConnections();
});

test('a web page is opened in a tab, clicked and closed', async () => {
  // Port 0 lets the system choose a free port, so the server must be listening before its address
  // is read.
  await new Promise<void>(listening => server.listen(0, '127.0.0.1', listening));
  running = await startApplication(join(folder, 'data'), []);
  const { page } = running;
  await page.getByRole('button', { name: 'New or open' }).click();
  await page.getByRole('menuitem', { name: 'Web Page…' }).click();
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  await page.getByRole('dialog').getByRole('textbox').fill(address);
  await page.getByRole('dialog').getByRole('button', { name: 'Open' }).click();
  await page.getByRole('tab', { name: 'Shop' }).waitFor();
  const picture = page.locator('.web-picture');
  await picture.locator('img').waitFor();
  await picture.click();
  // The address field is waited for first, because the list of requests below is read once,
  // without retrying.
  await page.waitForFunction(() =>
    document.querySelector<HTMLInputElement>('.web-address input')?.value.endsWith('/next'),
  );
  assert.ok(asked.includes('/next'));
  // A path in KESTRO_SHOT keeps a picture of the window, taken while the tab is still open.
  if (process.env.KESTRO_SHOT) await page.screenshot({ path: process.env.KESTRO_SHOT });
  await page.getByRole('button', { name: 'Close Shop' }).click();
  await picture.waitFor({ state: 'detached' });
});
