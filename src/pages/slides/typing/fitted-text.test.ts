import assert from 'node:assert/strict';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';

const folder = mkdtempSync(join(tmpdir(), 'kestro-slide-text-'));
const file = join(folder, 'Text.pptx');
let running: RunningApplication | undefined;

after(async () => {
  running?.process.kill('SIGKILL');
  await running?.ended;
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
});

const line = '<a:p><a:r><a:rPr lang="en-US" sz="2800"/><a:t>One more line</a:t></a:r></a:p>';
/** At 200, 100 with a size of 800 by 500 pixels. */
const body = `<p:sp><p:nvSpPr><p:cNvPr id="2" name="Text"/><p:cNvSpPr/><p:nvPr><p:ph idx="1"/></p:nvPr></p:nvSpPr><p:spPr><a:xfrm><a:off x="1905000" y="952500"/><a:ext cx="7620000" cy="4762500"/></a:xfrm></p:spPr><p:txBody><a:bodyPr><a:normAutofit/></a:bodyPr><a:lstStyle/>${line.repeat(8)}</p:txBody></p:sp>`;

async function onSlide(x: number, y: number): Promise<readonly [number, number]> {
  const box = (await running!.page.locator('.slide-stage .surface').boundingBox())!;
  const width = Math.min(box.width - 48, ((box.height - 48) * 16) / 9);
  const scale = width / 1280;
  return [
    box.x + (box.width - width) / 2 + x * scale,
    box.y + (box.height - (width * 9) / 16) / 2 + y * scale,
  ];
}

const shape = () => parsePptx(readFileSync(file)).slides[0]!.shapes[0]!;

async function saved(holds: () => boolean, what: string): Promise<void> {
  for (let tries = 0; !holds(); tries++) {
    assert.ok(tries < 300, `Waited in vain until ${what}`);
    await running!.page.keyboard.press('Control+s');
    await sleep(150);
  }
}

async function pull(from: readonly [number, number], to: readonly [number, number]): Promise<void> {
  const { mouse } = running!.page;
  await mouse.move(...(await onSlide(...from)));
  await mouse.down();
  await mouse.move(...(await onSlide(...to)), { steps: 4 });
  await mouse.up();
}

test('text fits its placeholder while that is resized, takes levels by Tab, and the wheel turns slides', {
  skip: !installedChromium(),
}, async () => {
  writeFileSync(file, slideFile([body, body]));
  running = await startApplication(join(folder, 'data'), [file]);
  const { page } = running;
  await page.locator('.slide-stage .surface').waitFor();
  await page.mouse.click(...(await onSlide(300, 125)));
  await page.keyboard.press('Home');
  await page.keyboard.press('Tab');
  await saved(() => shape().textLines![0]!.level === 1, 'the first line has a level');
  await page.keyboard.press('Escape');
  await pull([600, 600], [600, 350]);
  await saved(() => (shape().autoFitFontScale ?? 1) < 0.8, 'the text is smaller');
  await pull([600, 350], [600, 600]);
  await saved(() => (shape().autoFitFontScale ?? 1) === 1, 'the text has its size again');
  await page.mouse.move(...(await onSlide(600, 50)));
  await page.mouse.wheel(0, 120);
  await page.getByText('Slide 2 of 2').waitFor();
});
