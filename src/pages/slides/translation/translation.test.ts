/*
 * Runs a whole translation in the started application, from the ribbon to the saved file. A deck
 * of two slides with one box each is opened, and a model service of the test's own gives a fixed
 * answer in place of a real model. One translation is short and one is far too long for its low
 * box, so a single run covers both outcomes. The steps depend on their order: the key is entered
 * before translating, and the deck is saved before the file is read.
 */
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { type ModelService, startModelService } from '#test-support/agent/model-service.ts';
import { eventually } from '#test-support/eventually.ts';
import { slideFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('translation');
const file = join(folder, 'Plan.pptx');
let running: RunningApplication | undefined;
let service: ModelService | undefined;

// The service is unset if the test is skipped, hence the `?.`.
after(() => service?.close());

/**
 * Only the height differs in kind between the boxes, and it decides whether a translation fits.
 * The text goes into the XML unescaped, so it can't hold `<` or `&`.
 */
const box = (id: number, height: number, text: string) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="Box ${id}"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="0" y="${id * 900_000}"/><a:ext cx="2400000" cy="${height}"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr><p:txBody><a:bodyPr/><a:lstStyle/><a:p><a:r><a:rPr lang="en-US"/><a:t>${text}</a:t></a:r></a:p></p:txBody></p:sp>`;

test('all slides are translated in one step, and a text that no longer fits is named', {
  skip: !installedChromium(),
}, async () => {
  writeFileSync(file, slideFile([box(2, 800_000, 'Plan'), box(3, 400_000, 'Growth')]));
  service = await startModelService();
  // Both providers' addresses lead to the same service, so the answer set below is used whichever
  // of them is asked.
  const address = service.address;
  running = await startApplication(join(folder, 'data'), [file], {
    KESTRO_ANTHROPIC_ADDRESS: address,
    KESTRO_OPENAI_ADDRESS: address,
    KESTRO_DESKTOP_WORKSPACES_DIR: join(folder, 'projects'),
  });
  const { page } = running;
  await page.getByRole('button', { name: 'Chat', exact: true }).click();
  const key = page.getByLabel('Anthropic API key');
  await key.fill('sk-1');
  await key.press('Enter');
  await page.getByLabel('Message to the agent').waitFor();
  await page.getByRole('button', { name: 'Chat', exact: true }).click();

  const long = 'Wachstum über alle Erwartungen hinaus, in jedem Land und in jedem Jahr';
  // The answers stand in the order of the slides: the first for `Plan`, the second for `Growth`.
  service.answer = JSON.stringify(['Vorhaben', long]);
  await page.getByRole('tab', { name: 'Review', exact: true }).click();
  await page.getByRole('button', { name: /^Translate/ }).click();
  const dialog = page.getByRole('dialog', { name: 'Translate' });
  await dialog.getByLabel('Into').selectOption('de-DE');
  await dialog.getByLabel('What').selectOption('all');
  await dialog.getByRole('button', { name: 'OK' }).click();
  // Slides are counted from 1 in the message, so the second slide's box with the id 3 is named
  // here.
  await page.getByText('Slide 2: Box 3').waitFor();
  await page.getByRole('button', { name: 'OK' }).click();
  await page.keyboard.press('Control+s');
  // Saving goes on after the keys are pressed, so the file is read and parsed anew at each try.
  const texts = () => parsePptx(readFileSync(file)).slides.map(({ shapes }) => shapes[0]!.textContent);
  await eventually(texts, ['Vorhaben', long]);
  const marks = parsePptx(readFileSync(file)).slides.map(({ shapes }) => shapes[0]!.translatedLength);
  // The first box fits and has no mark. The second carries the length of its translation in the
  // file itself.
  assert.deepEqual(marks, [undefined, long.length], 'whoever opens the file finds the crowded text');
  // The form hands over `de-DE`, while the request has to name the language in words.
  assert.match(JSON.stringify(service.requests.at(-1)!.body), /German/);
});
