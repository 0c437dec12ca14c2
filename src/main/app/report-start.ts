// For `npm run bench:start`: tells when the window could be used, and proves that its first picture can be.
import { setTimeout as sleep } from 'node:timers/promises';
import type { WorkbenchWindows } from '#main/windows/workbench-windows.ts';
import type { WindowId, Windows } from '#shell/shell.ts';

/** The picture marks the frame that showed it; without one, the workbench's own first frame counts. */
const readyAt = `new Promise(drawn => {
  const [picture] = performance.getEntriesByName('start-picture');
  if (picture) drawn(performance.timeOrigin + picture.startTime);
  else requestAnimationFrame(() => setTimeout(() => drawn(performance.timeOrigin + performance.now())));
})`;

/** Answers whether it was still the picture that was clicked. */
const chooseNew = `(() => {
  const isPicture = document.body.ariaBusy === 'true';
  if (isPicture) document.querySelector('[data-choice="file.newText"]').click();
  return isPicture;
})()`;

const openTabs = `document.querySelectorAll('.tab-strip [role=tab]').length`;

export async function reportStart(
  pages: Windows,
  first: WindowId,
  windows: Pick<WorkbenchWindows, 'gate'>,
): Promise<void> {
  const chooses = process.env.KESTRO_MEASURE_START === 'choose';
  const isChosen = chooses && (await pages.run(first, chooseNew));
  await new Promise<void>(ready => windows.gate(first).whenReady(ready));
  console.log(`The window was ready at ${await pages.run(first, readyAt)}.`);
  if (chooses && !isChosen) console.log('The picture was gone before New could be chosen.');
  if (!isChosen) return;
  while ((await pages.run(first, openTabs)) === 0) await sleep(20);
  console.log('New was chosen in the picture, and its document is open.');
}
