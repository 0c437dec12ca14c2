/*
 * Drives the running application in a browser and judges the edits to the text by the file on
 * disk, parsed afresh at each look. The steps build on one another: a line gets a level, the text
 * shrinks as its box is pulled to half its height and grows back with it, then the wheel leads to
 * the second slide.
 */
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { onSlide, pullOnSlide } from '#test-support/slide-stage.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('slide-text');
const file = join(folder, 'Text.pptx');
let running: RunningApplication | undefined;

const line = '<a:p><a:r><a:rPr lang="en-US" sz="2800"/><a:t>One more line</a:t></a:r></a:p>';
/** At 150, 75 with a size of 600 by 375 points. */
const body = `<p:sp><p:nvSpPr><p:cNvPr id="2" name="Text"/><p:cNvSpPr/><p:nvPr><p:ph idx="1"/></p:nvPr></p:nvSpPr><p:spPr><a:xfrm><a:off x="1905000" y="952500"/><a:ext cx="7620000" cy="4762500"/></a:xfrm></p:spPr><p:txBody><a:bodyPr><a:normAutofit/></a:bodyPr><a:lstStyle/>${line.repeat(8)}</p:txBody></p:sp>`;

const shape = () => parsePptx(readFileSync(file)).slides[0]!.shapes[0]!;

/**
 * Looks before it saves, and saves again after each miss, since an edit may not be in the file at
 * once. With 150 ms between tries, it gives up after 45 seconds at the earliest.
 */
async function saved(holds: () => boolean, what: string): Promise<void> {
  for (let tries = 0; !holds(); tries++) {
    assert.ok(tries < 300, `Waited in vain until ${what}`);
    await running!.page.keyboard.press('Control+s');
    await sleep(150);
  }
}

test('text fits its placeholder while that is resized, takes levels by Tab, and the wheel turns slides', {
  skip: !installedChromium(),
}, async () => {
  writeFileSync(file, slideFile([body, body]));
  running = await startApplication(join(folder, 'data'), [file]);
  const { page } = running;
  await page.locator('.slide-stage .surface').waitFor();
  await page.mouse.click(...(await onSlide(page, 225, 93.75)));
  await page.keyboard.press('Home');
  await page.keyboard.press('Tab');
  await saved(() => shape().textLines![0]!.level === 1, 'the first line has a level');
  await page.keyboard.press('Escape');
  // The lower edge is at 75 + 375 = 450; pulled up to 262.5 it leaves a height of 187.5. Eight
  // lines of 28 points need 224 even without spacing, so the text has to shrink.
  await pullOnSlide(page, [450, 450], [450, 262.5]);
  await saved(() => (shape().autoFitFontScale ?? 1) < 0.8, 'the text is smaller');
  await pullOnSlide(page, [450, 262.5], [450, 450]);
  // A file that states no scale counts as full size.
  await saved(() => (shape().autoFitFontScale ?? 1) === 1, 'the text has its size again');
  // Above the shape, whose top is at 75.
  await page.mouse.move(...(await onSlide(page, 450, 37.5)));
  await page.mouse.wheel(0, 120);
  await page.getByText('Slide 2 of 2').waitFor();
});
