/*
 * Takes one deck through a full round trip in the running application: two coloured slides and an
 * empty one become a movie, the movie is put on the empty slide, and the show is watched on two
 * displays. The steps lean on each other: the movie must exist before it can be inserted, the save
 * must have landed before the file is read back, and the second window can be found only while the
 * show runs. Colours in the middle of a canvas tell which part of the film or deck is seen.
 */
import assert from 'node:assert/strict';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { automationChannels } from '#main/automation/install-automation.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { waitFor } from '#test-support/eventually.ts';
import { slideFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('clips');
const file = join(folder, 'Plan.pptx');
const film = join(folder, 'Film.mp4');
const pictures = process.env.KESTRO_PICTURES;
let running: RunningApplication | undefined;

/**
 * The rectangle starts at the corner and is 12192000 by 6858000 EMU, that is 13.33 by 7.5 inches,
 * so the middle pixel that colorOn reads lies within it.
 */
const area = (color: string) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="2" name="Area"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="12192000" cy="6858000"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom><a:solidFill><a:srgbClr val="${color}"/></a:solidFill></p:spPr></p:sp>`;

/** Which of red, green and blue is strongest in the middle of a canvas; nothing for greys. */
const colorOn = (page: Page, canvas: string) =>
  page.evaluate(selector => {
    // biome-ignore lint/suspicious/noExplicitAny: the page's own document
    const shown = (globalThis as any).document.querySelector(selector);
    // A canvas that isn't there yet gives an empty answer instead of an error, so that waitFor can
    // ask again.
    if (!shown) return '';
    const { width, height } = shown;
    const [r, g, b] = shown.getContext('2d').getImageData(width / 2, height / 2, 1, 1).data;
    // Pure red, 255, 0, 0, has a spread of 255 and more red than blue; a grey such as 120, 120,
    // 120 has a spread of 0 and counts as no colour.
    return Math.max(r, g, b) - Math.min(r, g, b) < 60 ? '' : r > b ? 'red' : 'blue';
  }, canvas);

const picture = async (name: string, page = running!.page) => {
  if (pictures) await page.screenshot({ path: join(pictures, `${name}.png`) });
};

test('a show becomes a movie, which is put on a slide, plays there, and fills another display', {
  skip: !installedChromium(),
}, async () => {
  writeFileSync(file, slideFile([area('FF0000'), area('0000FF'), '']));
  running = await startApplication(join(folder, 'data'), [file], {
    KESTRO_DESKTOP_TEST: '1',
    KESTRO_DISPLAYS: '{1600x900}{1280x720}',
  });
  const { page, browser } = running;
  await page.setViewportSize({ width: 1700, height: 900 });
  // Counted from zero: this is the empty third slide, which is to take the film.
  await page.locator('.slide-thumbnails > li').nth(2).click();

  // The answer has to lie ready before the menu asks for a path. The same path is given again
  // below, then as the film to insert.
  await running.ask(automationChannels.answerAhead, { paths: [film] });
  await running.ask(automationChannels.clickMenu, { path: ['File', 'Save Slides as Movie…'] });
  await waitFor(() => existsSync(film), 'the movie is there');

  await running.ask(automationChannels.answerAhead, { paths: [film] });
  await page.getByRole('tab', { name: 'Insert' }).click();
  await page.getByRole('button', { name: 'Video' }).click();
  await page.getByRole('tab', { name: 'Playback' }).click();
  await picture('film-inserted');
  const starts = page.locator('.ribbon select').first();
  assert.equal(await starts.inputValue(), 'inClickSequence');
  await starts.selectOption('automatically');
  await page.getByRole('button', { name: 'Loop until Stopped' }).click();
  await page.keyboard.press('Control+s');
  // Reads the file anew at each call, so that waiting on it sees the latest save.
  const slide = () => parsePptx(readFileSync(file)).slides[2];
  await waitFor(() => slide()?.clips?.[0]?.loop === true, 'the film is saved');
  assert.equal(slide()?.shapes[0]?.media?.partPath, '/ppt/media/media1.mp4');
  // It was told to begin before it was told to go on: two slides of five seconds, and an empty one.
  const [{ start, durationMs = 0 } = {}] = slide()?.animations ?? [];
  // In tenths of a second: 15000 ms gives 150, and 14950 to 15049 ms pass as well.
  assert.deepEqual([start, Math.round(durationMs / 100)], ['afterPrevious', 150]);

  await page.keyboard.press('Shift+F5');
  // Looked up at each call, as the window comes with the show and goes with it.
  const audience = () =>
    browser
      .contexts()
      .flatMap(context => context.pages())
      .find(each => each.url().includes('audience'));
  await waitFor(() => audience() !== undefined, 'the other display shows the slides');
  const seen = audience()!;
  await waitFor(async () => (await colorOn(page, '.slide-show canvas')) === 'red', 'the film plays');
  // Red and then blue in this order shows that the film moves on, not just that its first picture
  // is drawn.
  await waitFor(async () => (await colorOn(page, '.slide-show canvas')) === 'blue', 'the film goes on');
  await picture('presenter');
  await picture('audience', seen);
  // Whoever stands there leads the show, too.
  await seen.keyboard.press('Home');
  await waitFor(async () => (await colorOn(seen, 'canvas')) === 'red', 'the first slide is there');
  await waitFor(async () => (await colorOn(page, '.slide-show canvas')) === 'red', 'and here');
  await page.keyboard.press('Escape');
  await waitFor(() => audience() === undefined, 'that window is closed');
});
