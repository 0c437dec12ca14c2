/*
 * Holds back the workbench's script so that the picture of the Start screen stays, acts in it,
 * then lets the script through and checks what came of it. The three rounds share one application
 * and build on each other: typing into a new document, a mouse press that ends after the workbench
 * has come, and a menu walked by keyboard. Before the second and third, the open document is
 * closed and a newer picture file awaited, because the reload that follows shows that picture.
 */
import assert from 'node:assert/strict';
import { statSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { automationChannels } from '#main/automation/install-automation.ts';
import { eventually, waitFor } from '#test-support/eventually.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const data = testFolder('early');
let running: RunningApplication | undefined;

/**
 * Zero stands for a missing file, so `pictureAfter(0)` waits for the very first picture.
 */
const picturedAt = () => statSync(join(data, 'start-picture.json'), { throwIfNoEntry: false })?.mtimeMs ?? 0;

const pictureAfter = (time: number) =>
  waitFor(() => picturedAt() > time, 'the window keeps a picture of its Start screen');

/** Loads the page anew up to its picture; answers what lets the workbench come. */
async function openPicture(page: Page): Promise<() => Promise<void>> {
  const { promise: mayLoad, resolve: load } = Promise.withResolvers<void>();
  const code = '**/workbench.js*';
  // The request hangs until `load` is called; meanwhile the page can't get beyond its picture.
  await page.route(code, async route => {
    await mayLoad;
    await route.continue();
  });
  await page.reload({ waitUntil: 'commit' });
  await page.locator('body[aria-busy] .start').waitFor();
  return async () => {
    load();
    await page.locator('body:not([aria-busy]) .workbench').waitFor();
    await page.unroute(code);
  };
}

test('what is chosen in the picture of the Start screen is carried out once, when the workbench stands', async () => {
  running = await startApplication(data);
  const { page } = running;
  // The application answers the browser's question whether the page may go.
  page.on('dialog', () => undefined);
  const documents = page.getByRole('tablist', { name: 'Documents' }).getByRole('tab');
  const newText = page.locator('[data-choice="file.newText"]');
  const opensOne = async () => {
    await documents.first().waitFor();
    // The pause gives a second document time to appear, should the choice be carried out twice.
    await sleep(300);
    assert.equal(await documents.count(), 1);
  };

  await pictureAfter(0);
  const load = await openPicture(page);
  await newText.click();
  await page.keyboard.type('Dear');
  // Still no tab, although New was clicked and `Dear` typed: both have to be kept until the
  // workbench can take them.
  assert.equal(await documents.count(), 0);
  await load();
  await page.keyboard.type(' all');
  await opensOne();
  await eventually(() => page.locator('.text-document').textContent(), 'Dear all\n');

  const before = picturedAt();
  // Given before the key is pressed, since closing the changed text asks whether to save it.
  await running.ask(automationChannels.answerAhead, { button: "Don't Save" });
  await page.keyboard.press('Control+w');
  await pictureAfter(before);
  const loadAgain = await openPicture(page);
  await newText.hover();
  // Pressed in the picture and released in the workbench: the two halves of one click meet
  // different pages.
  await page.mouse.down();
  await loadAgain();
  await page.mouse.up();
  await opensOne();

  const earlier = picturedAt();
  await page.keyboard.press('Control+w');
  await pictureAfter(earlier);
  const loadOnceMore = await openPicture(page);
  await page.getByRole('menuitem', { name: 'View' }).click();
  await page.keyboard.press('ArrowDown');
  await loadOnceMore();
  // The focus has to be on the second item (`nth(1)` counts from zero), so the arrow key pressed
  // in the picture has counted.
  await page.locator('.fui-MenuPopover [role=menuitem]').nth(1).and(page.locator(':focus')).waitFor();
});
