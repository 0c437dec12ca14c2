/*
 * Runs the application on one text file and follows AutoSave through a plain save, a clash with
 * another writer and its settlement. The test itself plays the other program by writing to the
 * file directly. Each step waits for the file or the page to show the outcome of the one before,
 * as the clash arises only if typed text is still unsaved when the foreign write comes.
 */
import assert from 'node:assert/strict';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { waitFor } from '#test-support/eventually.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('autosave');
const file = join(folder, 'notes.txt');
let running: RunningApplication | undefined;

const versions = join(folder, 'data', 'versions');
/**
 * The texts of all kept versions, read anew at each call so that it can be polled.
 */
const kept = () =>
  readdirSync(versions, { recursive: true, encoding: 'utf8' })
    .filter(name => name.endsWith('.txt'))
    .map(name => readFileSync(join(versions, name), 'utf8'));

test('AutoSave writes a document after a pause, and never over what another program saved', {
  skip: !installedChromium(),
}, async () => {
  writeFileSync(file, 'one');
  running = await startApplication(join(folder, 'data'), [file]);
  const { page } = running;
  const autoSave = page.getByRole('button', { name: 'AutoSave' });
  await autoSave.click();
  // The pressed state shows that AutoSave is on before anything is typed.
  await page.locator('.ribbon-button[aria-pressed="true"]').first().waitFor();
  await page.getByRole('textbox').first().click();
  await page.keyboard.press('Control+End');
  await page.keyboard.type(' two');
  await waitFor(() => readFileSync(file, 'utf8') === 'one two', 'the text is in the file');
  await page.keyboard.type(' three');
  // Comes right after the typing, within the pause that AutoSave waits for, so both sides have
  // changes.
  writeFileSync(file, 'theirs');
  await page.getByRole('button', { name: 'Keep Mine' }).waitFor();
  // Nothing can be awaited when the point is that nothing is written, so the test gives AutoSave
  // ample time to do so.
  await sleep(5000);
  assert.equal(readFileSync(file, 'utf8'), 'theirs');
  await page.getByRole('button', { name: 'Keep Mine' }).click();
  await waitFor(() => readFileSync(file, 'utf8') === 'one two three', 'the person’s own text is in the file');
  // Keeping one's own text overwrites the file, so the other text must have been put among the
  // versions.
  await waitFor(() => kept().includes('theirs'), 'what the other program wrote is among the versions');
});
