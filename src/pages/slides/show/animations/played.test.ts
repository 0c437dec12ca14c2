/*
 * Plays slides in a running application and judges them by the color of two points on the canvas
 * of the show. The tests build on each other and must run in this order: the first writes the
 * presentation and starts the application, and the later ones use both. The effects on the first
 * slide are also handed on, from the fade of the second test to the one that the third leaves and
 * the fourth waits for. Where a moment half-way counts, the clock of the page is held once the
 * show is there and then moved on in small steps.
 */
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { applyPptxEdits } from '#pptx/editor/apply-edits.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { waitFor } from '#test-support/eventually.ts';
import { slideFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('show');
const file = join(folder, 'Plan.pptx');
/**
 * Names a folder for screenshots; without it none are taken.
 */
const pictures = process.env.KESTRO_PICTURES;
/**
 * Set by the first test, and relied on by the others.
 */
let running: RunningApplication | undefined;

/** A shape over the whole slide, or its left half. */
const area = (id: number, color: string, width = 12192000) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="Area ${id}"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="${width}" cy="6858000"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom><a:solidFill><a:srgbClr val="${color}"/></a:solidFill></p:spPr></p:sp>`;

/**
 * Has the show play on bit by bit, by a clock of its own, until it is as it should be: however slow the machine is, no
 * moment passes between two looks.
 */
async function playUntil(holds: () => Promise<boolean>, what: string): Promise<void> {
  await waitFor(async () => {
    // Each look comes after exactly 100 ms of the page's time, so an effect of 4 seconds is seen
    // at about 40 moments.
    await running!.page.clock.runFor(100);
    return holds();
  }, what);
}

/** The window's clock stands still from here on. */
async function holdClock(): Promise<void> {
  const { page } = running!;
  await page.clock.install();
  // It can only be halted at a moment that is still to come.
  await page.clock.pauseAt((await page.evaluate(() => Date.now())) + 60_000);
}

/** The colors of the show near its left and right edge, as red, green and blue. */
const colors = () =>
  running!.page.evaluate(() => {
    // biome-ignore lint/suspicious/noExplicitAny: the page's own document
    const canvas = (globalThis as any).document.querySelector('.slide-show canvas');
    // Before the show is open there is no canvas, and empty texts equal no color, so whoever waits
    // goes on waiting.
    if (!canvas) return ['', ''];
    const at = (share: number) =>
      [...canvas.getContext('2d').getImageData(canvas.width * share, canvas.height / 2, 1, 1).data]
        .slice(0, 3)
        .join(' ');
    return [at(0.05), at(0.95)];
  });

/**
 * Gives a function back, as the colors must be read anew with each look.
 */
const shows = (left: string, right: string) => async () => {
  const now = await colors();
  return now[0] === left && now[1] === right;
};

const picture = async (name: string) => {
  if (pictures) await running!.page.screenshot({ path: join(pictures, `${name}.png`) });
};

const [red, blue, white] = ['255 0 0', '0 0 255', '255 255 255'];

test('a transition is chosen, seen half-way in the show, and saved', {
  skip: !installedChromium(),
}, async () => {
  // The shape has id 2 on each slide and covers it, so its color is that of the slide.
  const slides = ['FF0000', '0000FF', '00FF00', 'FF0000', '0000FF'].map(color => area(2, color));
  // Indexes count from 0: the third slide, the green one, goes on by itself after 3 seconds, and
  // the fifth, a blue one, is hidden.
  const { bytes } = await applyPptxEdits(
    slideFile(slides),
    [
      { type: 'slide.transition', slideIndex: 2, advanceAfterMs: 3000 },
      { type: 'slide.hidden', slideIndex: 4, hidden: true },
    ],
    { stamp: { at: new Date(0), by: 'test' } },
  );
  writeFileSync(file, bytes);
  running = await startApplication(join(folder, 'data'), [file]);
  const { page } = running;
  await page.locator('.slide-thumbnails > li').nth(1).click();
  await page.getByRole('tab', { name: 'Transitions' }).click();
  await picture('transitions-tab');
  await page
    .getByRole('button', { name: 'Wipe' })
    .or(page.getByRole('option', { name: 'Wipe' }))
    .first()
    .click();
  const duration = page.getByRole('combobox', { name: 'Duration' });
  // A long duration leaves many steps of 100 ms between start and end in which the half-way state
  // can be caught.
  await duration.fill('4');
  await duration.press('Enter');
  // The show must not start before the slide in the list is marked as one that moves.
  await page.locator('.slide-thumbnails > li[data-moves]').waitFor();
  await page.keyboard.press('F5');
  await waitFor(shows(red, red), 'the first slide is shown');
  // Held only now, since the show opens in real time, and before the key, so that nothing of the
  // transition is missed.
  await holdClock();
  await page.keyboard.press('ArrowRight');
  // The wipe comes from the right: the new blue is there while the left edge is still red.
  await playUntil(shows(red, blue), 'the second slide is half there');
  await picture('wipe');
  await playUntil(shows(blue, blue), 'it is there');
  // Leaving the show and saving need a clock that runs by itself again.
  await page.clock.resume();
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+s');
  // Read from the disk with each look, as the file changes some time after the keys are pressed.
  const saved = () => parsePptx(readFileSync(file)).slides[1]?.transition;
  await waitFor(() => saved()?.durationMs === 4000, 'it is saved');
  assert.equal(saved()?.kind, 'wipe');
});

test('an effect is given to a shape, seen half-way after a click, and saved', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  await page.locator('.slide-thumbnails > li').first().click();
  // The shape covers the slide, so a click in the middle of the surface selects it.
  await page.locator('.slide-stage .surface').click();
  await page.getByRole('tab', { name: 'Animations' }).click();
  await page
    .getByRole('button', { name: 'Fade In' })
    .or(page.getByRole('option', { name: 'Fade In' }))
    .first()
    .click();
  const duration = page.getByRole('combobox', { name: 'Duration' });
  await duration.fill('4');
  await duration.press('Enter');
  await picture('animations-tab');
  await page.keyboard.press('F5');
  // A shape that has yet to enter isn't drawn, and the slide behind it is white.
  await waitFor(shows(white, white), 'the slide is there without the shape');
  await holdClock();
  await page.keyboard.press('ArrowRight');
  // Red over white keeps its full red while green falls from 255 to 0, so a green between 60 and
  // 200 means that the fade is under way. The range is wide enough that steps of 100 ms out of
  // 4000 don't leap over it.
  const isPink = async () => {
    const [left = ''] = await colors();
    const [full, green] = left.split(' ').map(Number);
    return full === 255 && green! > 60 && green! < 200;
  };
  await playUntil(isPink, 'the shape is half there');
  await picture('fade');
  await playUntil(shows(red, red), 'it is there');
  await page.clock.resume();
  // A step back takes the click back, so the shape waits to enter again.
  await page.keyboard.press('ArrowLeft');
  await waitFor(shows(white, white), 'it is gone again');
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+s');
  const saved = () => parsePptx(readFileSync(file)).slides[0]?.animations?.[0];
  await waitFor(() => saved()?.durationMs === 4000, 'it is saved');
  assert.deepEqual([saved()?.presetClass, saved()?.presetId, saved()?.shapeId], ['entr', 10, 2]);
});

test('an effect chosen for a shape takes the place of all that it has, and one that is added of none', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  const names = () => page.locator('.effect-list small').allInnerTexts();
  // Selects the shape itself, so that the next choice is for the shape and not for an effect in
  // the pane.
  const select = async () => {
    await page.locator('.slide-thumbnails > li').first().click();
    await page.locator('.slide-stage .surface').click();
  };
  await page.getByRole('button', { name: 'Animation Pane' }).click();
  await select();
  await page.getByRole('button', { name: 'Add Animation' }).first().click();
  await page
    .getByRole('button', { name: 'Spin' })
    .or(page.getByRole('option', { name: 'Spin' }))
    .last()
    .click();
  // The fade is still there from the test before.
  await waitFor(async () => (await names()).join() === 'Fade In,Spin', 'the second effect is there');
  const chosen = () => page.locator('.effect-list li[data-selected="true"] small').allInnerTexts();
  await waitFor(async () => (await chosen()).join() === 'Spin', 'it alone is chosen');
  // The new effect alone is chosen after it was added; with the shape selected again, the next one
  // replaces both.
  await select();
  await page
    .getByRole('button', { name: 'Appear' })
    .or(page.getByRole('option', { name: 'Appear' }))
    .first()
    .click();
  await waitFor(async () => (await names()).join() === 'Appear', 'one effect is left');
});

test('black stops the clock of a show, a step back has it go on, and hidden slides stay hidden', {
  skip: !installedChromium(),
}, async () => {
  const { page } = running!;
  const green = '0 255 0';
  await page.locator('.slide-thumbnails > li').nth(2).click();
  // Begins with the slide that is selected, the third, and not with the first.
  await page.keyboard.press('Shift+F5');
  await waitFor(shows(green, green), 'the slide with a time is shown');
  await holdClock();
  await page.keyboard.press('b');
  // More than three times the 3 seconds of the slide, which would be long gone if its time went on
  // under the black.
  await page.clock.runFor(10_000);
  assert.equal(await page.locator('.slide-show canvas').isHidden(), true);
  await page.keyboard.press('b');
  await playUntil(shows(red, red), 'the show goes on by itself');
  await page.keyboard.press('ArrowLeft');
  await waitFor(shows(green, green), 'the slide is there again');
  // Its 3 seconds count again after the return.
  await playUntil(shows(red, red), 'the show goes on once more');
  await page.keyboard.press('Home');
  // The effect left by the test before keeps the red shape away until a click, so the slide is
  // white.
  await playUntil(shows(white, white), 'the first slide is there, whose shape waits for a click');
  await page.keyboard.press('End');
  // The fifth slide is blue and hidden, so red shows that the show ends with the fourth.
  await playUntil(shows(red, red), 'the last slide is there that isn’t hidden');
  await page.clock.resume();
  await page.keyboard.press('Escape');
});
