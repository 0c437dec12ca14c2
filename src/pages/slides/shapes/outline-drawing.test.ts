/*
 * Runs the application on a deck of two overlapping squares and works it through a real browser
 * page, then checks the slide XML inside the saved file. The steps build on each other: the place
 * of the first outline point, taken before it is dragged, is the origin for every later click and
 * stroke. Nothing is asserted about the drawn shapes until the file on disk holds both the curve
 * and the ink.
 */
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { strFromU8, unzipSync } from 'fflate';
import { slideFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('outlines');
const file = join(folder, 'Deck.pptx');
let running: RunningApplication | undefined;

/**
 * The offset serves for x and y alike, so squares lie on the slide's diagonal. With a side of
 * 1,905,000, those at 952,500 and 1,905,000 overlap by half a side.
 */
const square = (id: number, at: number) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="S${id}"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="${at}" y="${at}"/><a:ext cx="1905000" cy="1905000"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr></p:sp>`;

test('two squares become one shape, whose corner is pulled, and a curve and ink are drawn beside it', {
  skip: !installedChromium(),
}, async () => {
  writeFileSync(file, slideFile([square(2, 952_500) + square(3, 1_905_000)]));
  running = await startApplication(join(folder, 'data'), [file]);
  const { page } = running;
  const { keyboard, mouse } = page;
  await page.setViewportSize({ width: 1700, height: 900 });
  await page.locator('[data-document] .surface').first().waitFor();
  // Ctrl+A reaches the shapes only once the keyboard focus is inside the document.
  await page.waitForFunction(() => document.activeElement?.closest('[data-document]'));
  await keyboard.press('Control+a');
  await page.getByRole('tab', { name: 'Shape Format' }).click();
  await page.getByRole('button', { name: 'Merge Shapes' }).click();
  await page.getByRole('menuitem', { name: 'Union' }).click();
  await page.getByRole('button', { name: 'Edit Points' }).click();
  const corner = page.locator('.outline-point').first();
  const { x, y } = (await corner.boundingBox())!;
  await mouse.move(x, y);
  await mouse.down();
  await mouse.move(x - 30, y - 20, { steps: 4 });
  await mouse.up();
  // Keys belong to the field or menu that has the keyboard: the point stays.
  await keyboard.press('Control+f');
  await keyboard.type('cub');
  await keyboard.press('Backspace');
  await keyboard.press('Escape');
  // A point has no size of its own.
  await mouse.click(x - 30, y - 20, { button: 'right' });
  await page.getByRole('menu').waitFor();
  await keyboard.press('Escape');
  await page.getByRole('menu').waitFor({ state: 'detached' });
  const points = page.locator('.outline-point:not([hidden])');
  // The union of two squares overlapping at a corner has eight corners; a Backspace that reached
  // the selected point would leave fewer.
  assert.equal((await points.count()) >= 8, true);
  // A press elsewhere ends it, also for whoever selects the shape again.
  const shapeTab = page.getByRole('tab', { name: 'Shape Format' });
  await mouse.click(x + 500, y + 300);
  await shapeTab.waitFor({ state: 'detached' });
  await keyboard.press('Control+a');
  await shapeTab.waitFor();
  assert.equal(await points.count(), 0);
  await keyboard.press('Escape');
  await page.getByRole('tab', { name: 'Insert' }).click();
  await page.getByRole('button', { name: 'Draw' }).click();
  await page.getByRole('menuitem', { name: 'Curve' }).click();
  // Neighbouring clicks lie about 113 pixels apart, too far to count as a double click or as one
  // that closes the outline.
  for (const [dx, dy] of [
    [400, 0],
    [480, 80],
    [560, 0],
  ] as const)
    await mouse.click(x + dx, y + dy);
  await keyboard.press('Escape');
  // What was drawn is formatted next.
  await page.getByRole('tab', { name: 'Shape Format', selected: true }).waitFor();
  await page.getByRole('tab', { name: 'Draw' }).click();
  // The eraser crosses the highlighter's stroke halfway, at 425 across and 330 down, and stays
  // clear of the pen's, which ends at 260.
  for (const [pen, top, bottom] of [
    ['Pen', 200, 260],
    ['Highlighter', 300, 360],
    ['Eraser', 360, 300],
  ] as const) {
    await page.getByRole('button', { name: pen, exact: true }).click();
    await mouse.move(x + 400, y + top);
    await mouse.down();
    await mouse.move(x + 450, y + bottom, { steps: 4 });
    await mouse.up();
  }
  await keyboard.press('Escape');
  const stored = () => strFromU8(unzipSync(readFileSync(file))['ppt/slides/slide1.xml']!);
  // Saving is repeated every half second, up to 120 times, because edits may reach the file late;
  // on giving up, the slide's XML is the message.
  for (let tries = 0; !/name="Curve \d+".*<p:contentPart/s.test(stored()); tries++) {
    assert.ok(tries < 120, stored());
    await keyboard.press('Control+s');
    await sleep(500);
  }
  const [merged = '', curve = ''] = stored().match(/<p:sp>.*?<\/p:sp>/gs) ?? [];
  const corners = (shape: string) => shape.match(/<a:cxn /g)?.length;
  // One connection site is written per point: eight for the union, three for the clicks of the
  // curve.
  assert.deepEqual([corners(merged), corners(curve)], [8, 3]);
  // The corner that was pulled stands beyond where the squares began.
  assert.ok(Number(/<a:off x="(\d+)"/.exec(merged)![1]) < 900_000, merged);
  assert.match(curve, /<a:cubicBezTo>/);
  assert.equal(stored().match(/<p:contentPart/g)?.length, 1);
});
