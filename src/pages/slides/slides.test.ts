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

const folder = mkdtempSync(join(tmpdir(), 'kestro-slides-'));
const file = join(folder, 'Plan.pptx');
let running: RunningApplication | undefined;

after(() => {
  running?.process.kill('SIGKILL');
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
});

const title = `<p:sp><p:nvSpPr><p:cNvPr id="2" name="Title"/><p:cNvSpPr/><p:nvPr><p:ph type="title"/></p:nvPr></p:nvSpPr><p:spPr><a:xfrm><a:off x="609600" y="457200"/><a:ext cx="10972800" cy="1143000"/></a:xfrm></p:spPr><p:txBody><a:bodyPr anchor="t"/><a:lstStyle/><a:p><a:r><a:rPr lang="en-US" sz="4000"/><a:t>The plan</a:t></a:r></a:p></p:txBody></p:sp>`;

const savedTitle = () => parsePptx(readFileSync(file)).slides[0]?.shapes[0]?.textContent;

async function waitFor(holds: () => boolean | Promise<boolean>, what: string): Promise<void> {
  for (let tries = 0; !(await holds()); tries++) {
    assert.ok(tries < 100, `Waited in vain until ${what}`);
    await sleep(100);
  }
}

test('a title is typed into, taken back and saved', { skip: !installedChromium() }, async () => {
  writeFileSync(file, slideFile([title]));
  running = await startApplication(join(folder, 'data'), [file]);
  const { page } = running;
  const slide = page.locator('.slide-stage .surface');
  await slide.waitFor();
  // On the first letters of the title, wherever the slide stands in its area.
  const press = async () => {
    const box = (await slide.boundingBox())!;
    const width = Math.min(box.width - 48, ((box.height - 48) * 16) / 9);
    const scale = width / 1280;
    const left = box.x + (box.width - width) / 2;
    const top = box.y + (box.height - (width * 9) / 16) / 2;
    await page.mouse.click(left + 90 * scale, top + 75 * scale);
  };
  await press();
  await page.keyboard.press('End');
  await page.keyboard.type(' for 2027');
  await page.keyboard.press('Control+z');
  await page.keyboard.press('Control+y');
  await page.keyboard.press('Control+s');
  await waitFor(() => savedTitle() === 'The plan for 2027', 'the title is saved');
  // What was saved can still be taken back, and saved again.
  await page.keyboard.press('Control+z');
  await page.keyboard.press('Control+s');
  await waitFor(() => savedTitle() === 'The plan', 'the old title is saved');
});
