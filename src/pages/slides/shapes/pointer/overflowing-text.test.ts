/*
 * Edits a title's second line, which hangs below the frame, first by a double click and then by
 * dragging across it. After each edit the saved file has to hold the new text at the old position,
 * since a press taken for a move would shift the shape instead.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { eventually } from '#test-support/eventually.ts';
import { slideFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { startApplication } from '#test-support/running-application.ts';
import { onSlide, pullOnSlide } from '#test-support/slide-stage.ts';
import { testFolder } from '#test-support/test-folder.ts';

/** One line high, with two lines in it: the second stands below the frame. */
const title = `<p:sp><p:nvSpPr><p:cNvPr id="2" name="Title"/><p:cNvSpPr/><p:nvPr><p:ph type="title"/></p:nvPr></p:nvSpPr><p:spPr><a:xfrm><a:off x="1270000" y="1270000"/><a:ext cx="6350000" cy="635000"/></a:xfrm></p:spPr><p:txBody><a:bodyPr lIns="0" tIns="0" anchor="t"/><a:lstStyle/><a:p><a:r><a:rPr lang="en-US" sz="4000"/><a:t>Above</a:t></a:r></a:p><a:p><a:r><a:rPr lang="en-US" sz="4000"/><a:t>Below it</a:t></a:r></a:p></p:txBody></p:sp>`;

test('text that runs out of its frame is selected by the pointer, and its shape stays where it is', {
  skip: !installedChromium(),
}, async () => {
  const folder = testFolder('overflowing-text');
  const file = join(folder, 'Plan.pptx');
  writeFileSync(file, slideFile([title]));
  const { page } = await startApplication(join(folder, 'data'), [file]);
  const saved = () => {
    const { textContent, left, top } = parsePptx(readFileSync(file)).slides[0]!.shapes[0]!;
    return [textContent, left, top];
  };
  // Read before the application starts editing, as the position that both later checks compare
  // with.
  const [, left, top] = saved();
  await page.locator('.slide-stage .surface').waitFor();
  // The frame ends at 150 points (1270000 + 635000 EMU), so 175 lies 25 below it. The double click
  // selects the word "Below", which typing then replaces.
  await page.mouse.dblclick(...(await onSlide(page, 130, 175)));
  await page.keyboard.type('Under');
  await page.keyboard.press('Control+s');
  await eventually(saved, ['Above\nUnder it', left, top]);
  // Starts one point right of the frame's left edge, where the line begins, and ends past its last
  // letter, so the whole of "Under it" is replaced.
  await pullOnSlide(page, [101, 175], [400, 175]);
  await page.keyboard.type('Last');
  await page.keyboard.press('Control+s');
  await eventually(saved, ['Above\nLast', left, top]);
});
