/*
 * Drives the running application through one long story: two files are dropped on the Start
 * screen, one is edited, and its tab is dragged outside the window. The window that then opens
 * must hold the unsaved text and its undo history. Each step builds on the state that the one
 * before left.
 */
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { eventually } from '#test-support/eventually.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('tabs');
const files = ['one.txt', 'two.txt'].map(name => join(folder, name));
let running: RunningApplication | undefined;

const tab = (page: Page, name: string) => page.getByRole('tab', { name });

test('dropped files open, and a tab pulled out of its window takes its unsaved work along', async () => {
  for (const file of files) writeFileSync(file, 'text');
  running = await startApplication(join(folder, 'data'));
  const { page, browser } = running;
  await page.getByRole('main', { name: 'Start' }).waitFor();

  const devtools = await page.context().newCDPSession(page);
  const data = { items: [], files, dragOperationsMask: 1 };
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
    await devtools.send('Input.dispatchDragEvent', { type, x: 300, y: 300, data });
  await tab(page, 'one.txt').waitFor();
  await tab(page, 'two.txt').click();
  await page.getByRole('main', { name: 'two.txt' }).getByRole('textbox').click();
  // With the caret at the very start, the typed words stand before the file's own: "text" becomes
  // "more text".
  await page.keyboard.press('Control+Home');
  await page.keyboard.type('more ');

  const place = await tab(page, 'two.txt').boundingBox();
  await page.mouse.move(place!.x + 40, place!.y + 10);
  await page.mouse.down();
  // A negative x lies left of the page, so the button is released outside the window.
  await page.mouse.move(-200, 300, { steps: 3 });
  await page.mouse.up();
  await tab(page, 'two.txt').waitFor({ state: 'detached' });

  // Both windows load the same address, so the new one is told apart by being another page.
  const newWindow = () =>
    browser
      .contexts()[0]
      .pages()
      .find(other => other !== page && other.url() === page.url());
  await eventually(() => newWindow() !== undefined, true);
  const second = newWindow()!;
  await second.getByRole('textbox').click();
  await second.keyboard.press('Control+s');
  // The mark goes once the text is saved; reading the file sooner could find the old text.
  await second.getByRole('img', { name: 'Unsaved changes' }).waitFor({ state: 'detached' });
  assert.equal(readFileSync(files[1], 'utf8'), 'more text');
  // The typing happened in the first window, so undo works here only if the history moved with the
  // tab.
  await second.keyboard.press('Control+z');
  const shows = (text: string) =>
    second.waitForFunction(wanted => document.querySelector('[role=textbox]')?.textContent === wanted, text);
  await shows('text\n');
  await second.keyboard.press('Control+y');
  await shows('more text\n');
  assert.equal(await tab(page, 'one.txt').count(), 1);
});
