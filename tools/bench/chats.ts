// What a letter in a Word document costs while eight chats work, one of them in view, beside one without them: from the
// key to the end of painting, in the running application. Run: node tools/bench/chats.ts
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { automationChannels } from '#main/automation/install-automation.ts';
import { IPC } from '#shared/channels.ts';
import { wordFile } from '#test-support/office-file.ts';
import { startApplication } from '#test-support/running-application.ts';

/**
 * Starts the application on a document of 300 words and types into it, first with no chat
 * answering and then while eight answer at once. The page itself times each letter, and `typed`
 * fetches the times and gives their median. Every round yields one ratio of the two medians, so a
 * machine that is slow for a while weighs on both sides. If the median of the ratios is above the
 * limit, the process ends with code 1. The application and its folder go away in any case once it
 * has started.
 */
const mostRatio = 1.3;
const rounds = 5;
const letters = 40;
const chats = 8;
/** Pieces of each answer: they go on for longer than the letters take. */
const deltas = 8000;

/**
 * Of an even count it takes the upper of the middle two: for 40 letters, the 21st in order.
 */
const median = (times: readonly number[]) => times.toSorted((one, other) => one - other)[times.length >> 1]!;

/** Has the page take the time of each letter. */
const watchLetters = (page: Page) =>
  page.evaluate(() => {
    const times: number[] = [];
    const painted = new MessageChannel();
    // Keys wait here in order, and each painting takes the oldest, so the two lists must stay in
    // step.
    const began: number[] = [];
    painted.port1.onmessage = () => times.push(performance.now() - began.shift()!);
    addEventListener(
      'keydown',
      ({ timeStamp }) => {
        began.push(timeStamp);
        // A frame callback runs before the browser paints. The message sent from it is handled as
        // a task of its own afterwards, so the time taken there includes the painting.
        requestAnimationFrame(() => painted.port2.postMessage(0));
      },
      true,
    );
    // Hands the times over and empties the list, so that each call gets only what came since the
    // last.
    Object.assign(globalThis, { letterTimes: () => times.splice(0) });
  });

async function typed(page: Page): Promise<number> {
  for (let letter = 0; letter < letters; letter++) {
    await page.keyboard.press('m');
    await sleep(35);
  }
  return median(
    await page.evaluate(() => (globalThis as unknown as { letterTimes(): number[] }).letterTimes()),
  );
}

const folder = mkdtempSync(join(tmpdir(), 'kestro-chats-'));
const work = join(folder, 'Work');
mkdirSync(work);
/**
 * Five words in each of 60 paragraphs make the 300 that the status is awaited with below.
 */
const paragraphs = Array.from({ length: 60 }, () => '<w:p><w:r><w:t>some words in a line</w:t></w:r></w:p>');
writeFileSync(join(work, 'a.docx'), wordFile(paragraphs.join('')));
const running = await startApplication(join(folder, 'data'), [join(work, 'a.docx')], {
  KESTRO_FAKE_MODEL: String(deltas),
});
try {
  const { page, ask } = running;
  await page.getByText('300 words', { exact: true }).waitFor();
  // Has to come before the folder is added, as that request carries no path itself.
  await ask(automationChannels.answerAhead, { paths: [work] });
  const { id: workspaceId } = (await ask(IPC.addProjectFolder, undefined))!;
  // Lets all the chats answer at the same time instead of waiting for one another.
  await ask(IPC.changeModelSettings, { maxConcurrent: chats });
  await page.keyboard.press('Control+Shift+I');
  await watchLetters(page);
  const ratios: number[] = [];
  for (let round = 0; round < rounds; round++) {
    await page.getByRole('button', { name: 'New Chat', exact: true }).last().click();
    await page.keyboard.press('Escape');
    // Not counted: it warms things up, and its fetch also clears away the time of the Escape key
    // and any letters painted late in the round before.
    await typed(page);
    const alone = await typed(page);
    const places = [];
    for (let chat = 0; chat < chats; chat++) {
      const place = await ask(IPC.newChat, { workspaceId });
      const { defaultModel: model, defaultEffort: effort } = await ask(IPC.modelSettings, undefined);
      await ask(IPC.sendMessage, { ...place, text: `Tell story ${chat}`, model, effort });
      places.push(place);
    }
    const beside = await typed(page);
    ratios.push(beside / alone);
    console.log(
      `a letter takes ${alone.toFixed(1)} ms, and ${beside.toFixed(1)} ms beside ${chats} chats: ${(beside / alone).toFixed(2)} times`,
    );
    for (const place of places) await ask(IPC.stopTurn, place);
    // Gives the stopped chats time to settle, or their last work would slow the next round's
    // letters alone and flatter the ratio.
    await sleep(1500);
  }
  console.log(`in the median ${median(ratios).toFixed(2)} times; at most ${mostRatio} is good`);
  if (median(ratios) > mostRatio) process.exitCode = 1;
} finally {
  // The process has to be gone before its folder is removed, and closing the browser may then
  // fail, which doesn't matter any more.
  running.process.kill('SIGKILL');
  await running.ended;
  await running.browser.close().catch(() => {});
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
}
