// What a step to the next slide of a long presentation takes in the window, beside painting that slide alone.
import { setTimeout as sleep } from 'node:timers/promises';
import { longSlideFile } from '#test-support/documents/large-files.ts';
import { besidePainting, type Key } from './frame-work.ts';
import { PlainWindow } from './plain-window.ts';

const pageDown: Key = ['PageDown', 34];
/** Until thumbnails and spelling are done with what just opened. */
const restMs = 3000;

export async function compareNextSlide(): Promise<void> {
  const window = await PlainWindow.start({ 'Long.pptx': longSlideFile() });
  try {
    await window.evaluate(slidesShown);
    await sleep(restMs);
    for (let step = 0; step < 5; step++) await window.press(...pageDown);
    await sleep(restMs);
    const { step, painting } = await besidePainting(window, pageDown);
    console.log(
      `the next slide: ${step.toFixed(1)} ms; painting it alone: ${painting.toFixed(1)} ms (${(step / painting).toFixed(1)} times)`,
    );
  } finally {
    await window.close();
  }
}

/** Runs in the page: waits for the thumbnails, and gives them the keys. */
async function slidesShown(): Promise<void> {
  while (!document.querySelector('.slide-thumbnails > li')) await new Promise(requestAnimationFrame);
  document.querySelector<HTMLElement>('.slide-thumbnails')!.focus();
}
