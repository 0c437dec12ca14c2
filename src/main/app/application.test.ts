/*
 * Starts the whole application as a process of its own and drives its windows through Playwright,
 * as a person would. The first test follows files through opening, saving, a second start, closing
 * and the next start; the second crashes the page and then the browser and expects the tabs back.
 * Both use the same data folder, so what the first leaves is there for the second. What a page
 * can't do, such as quitting or answering a question ahead, goes through the automation channels.
 */
import assert from 'node:assert/strict';
import { readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { automationChannels } from '#main/automation/install-automation.ts';
import { waitFor } from '#test-support/eventually.ts';
import {
  answerWith,
  connectApplication,
  launch,
  type RunningApplication,
  startApplication,
} from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

/**
 * Both tests write their files here.
 */
const folder = testFolder('app');
const data = join(folder, 'data');
const file = join(folder, 'note.txt');
let running: RunningApplication | undefined;

/**
 * Keeps only tabs named like the test's text files, so others in the window don't upset the
 * counts.
 */
const shownTabs = async ({ page }: RunningApplication) =>
  (await page.getByRole('tab').allTextContents()).filter(name => name.endsWith('.txt'));

test('a text is opened, typed into, saved, closed with a question, and there again at the next start', async () => {
  writeFileSync(file, 'Dear diary\n');
  running = await startApplication(data, [file]);
  const first = running;
  const { page } = first;
  assert.match(first.output(), /There is no display/);

  const editor = page.getByRole('textbox').last();
  await editor.click();
  // The click leaves the caret wherever it hit, so it is moved to the start before typing.
  await page.keyboard.press('Control+Home');
  await page.keyboard.type('Oh, ');
  await page.keyboard.press('Control+s');
  await waitFor(() => readFileSync(file, 'utf8') === 'Oh, Dear diary\n', 'the file is saved');

  // A second start hands its files over and ends. What is open already, under another name, gets no second editor.
  const other = join(folder, 'other.txt');
  writeFileSync(other, 'Other');
  const link = join(folder, 'link.txt');
  symlinkSync(file, link);
  // Uses the same data folder as the running one, so it finds that one and can exit with 0.
  const second = launch(data, [link, other]);
  assert.equal(await new Promise(ended => second.child.once('exit', ended)), 0, second.output());
  const names = [file, other].map(path => basename(path)).join();
  // The exact list proves that the link added no tab: "note.txt,other.txt" has no "link.txt".
  await waitFor(async () => (await shownTabs(first)).join() === names, 'both tabs stand');

  await page.getByRole('textbox').last().click();
  await page.keyboard.type('unsaved ');
  await waitFor(async () => /^•/.test(await page.title()), 'the title tells of unsaved work');

  // A file's name is typed before the window that asks for it is there.
  await page.keyboard.press('F12');
  // Sent without waiting for the dialog. The keys have to be kept and land in its name field,
  // which then reads "mine.txt".
  await page.keyboard.type('mine');
  const chooser = await windowShowing(first, 'dialog.html');
  const name = chooser.getByRole('textbox', { name: 'Name' });
  await waitFor(async () => (await name.inputValue()) === 'mine.txt', 'the name stands in its field');
  await answerWith(chooser, 'Cancel');
  // After Cancel the keyboard has to be back in the visible text, not just anywhere in the window.
  await page.locator('.document:not([hidden]) .text-document:focus').waitFor();

  // Nobody but the application answers the browser's own question.
  page.on('dialog', () => undefined);
  // With this option the page's leaving handlers run and the call doesn't wait for the page to
  // close, so the question can be answered next.
  await page.close({ runBeforeUnload: true });
  const question = await windowShowing(first, 'dialog.html');
  await answerWith(question, 'Cancel');
  assert.equal((await shownTabs(first)).length, 2, 'after Cancel the window stays');

  // The answer is laid ready before closing, since the application ends with the window and leaves
  // little time to find a dialog.
  await first.ask(automationChannels.answerAhead, { button: "Don't Save" });
  await page.close({ runBeforeUnload: true });
  assert.equal(await first.ended, 0);
  // "unsaved " was typed into this text, and Don't Save must keep it off the disk.
  assert.equal(readFileSync(other, 'utf8'), 'Other');

  running = await startApplication(data);
  const again = running;
  await waitFor(async () => (await shownTabs(again)).length === 2, 'the same tabs are back');
  await again.ask(automationChannels.quit, undefined);
  assert.equal(await again.ended, 0);
});

test('a page or a browser that dies comes back with its tabs', async () => {
  writeFileSync(file, 'Dear diary');
  running = await startApplication(data, [file]);
  const first = running;
  await waitFor(async () => (await shownTabs(first)).includes('note.txt'), 'the text is open');
  const session = await first.page.context().newCDPSession(first.page);
  await session.send('Inspector.enable');
  // Listens before the crash, as the event is told once and could otherwise pass unheard.
  const isBack = new Promise<void>(back => session.once('Inspector.targetReloadedAfterCrash', () => back()));
  // Not awaited: a page that has crashed may never reply, and a failed reply is expected here.
  void session.send('Page.crash').catch(() => undefined);
  await first.page.waitForEvent('crash');
  const question = await windowShowing(first, 'dialog.html');
  await answerWith(question, 'Reload');
  // Whoever connects to a page that is dead never hears of it again.
  await isBack;

  const reloaded = await connectApplication(first);
  await waitFor(async () => (await shownTabs(reloaded)).includes('note.txt'), 'the page is back');
  // Readies the answer before the browser crashes, when there is no window left in which to press
  // a button.
  await reloaded.ask(automationChannels.answerAhead, { button: 'OK' });
  const engine = await reloaded.browser.newBrowserCDPSession();
  const gone = new Promise(lost => reloaded.browser.once('disconnected', lost));
  void engine.send('Browser.crash').catch(() => undefined);
  await gone;

  // Connects to the same application process, which has outlived its browser; that it ends with 0
  // below shows that neither crash took it down.
  const again = await connectApplication(first);
  await waitFor(async () => (await shownTabs(again)).includes('note.txt'), 'the window is back');
  await again.ask(automationChannels.quit, undefined);
  assert.equal(await first.ended, 0);
});

/**
 * Looks through all contexts for a page whose address ends with the name, and waits until there is
 * one, as windows open some time after what causes them. With several it takes the first.
 */
async function windowShowing({ browser }: RunningApplication, name: string): Promise<Page> {
  const found = () =>
    browser.contexts().flatMap(context => context.pages().filter(page => page.url().endsWith(name)));
  await waitFor(() => found().length > 0, `${name} shows`);
  return found()[0];
}
