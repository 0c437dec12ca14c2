/*
 * Starts the whole application on a data folder of its own and speaks to it over its channels. One
 * running instance goes through all steps in turn: its fonts are listed and fetched, a scene
 * becomes a PDF, and the quit comes last because its exit code ends the process that the earlier
 * questions need.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { automationChannels } from '#main/automation/install-automation.ts';
import { exportChannels } from '#shared/channels/export.ts';
import { fontChannels } from '#shared/channels/media/fonts.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';
import type { Scene } from '#types/scene.ts';

const folder = testFolder('pdf');
let running: RunningApplication | undefined;

test('the running application lists fonts, serves them to its page and paints a picture on its own thread', async () => {
  running = await startApplication(join(folder, 'data'));
  const { page, ask, output } = running;
  assert.ok((await ask(fontChannels.fontFamilies, undefined)).length > 0);
  const faces = await ask(fontChannels.broughtFaces, undefined);
  // As pages load them: from an address of their own, with proof of who asks.
  const sizes = await page.evaluate(
    async urls => {
      // The fetches run inside the page, so they carry its credentials, and only the byte counts
      // travel back to the test.
      const files = await Promise.all(urls.map(url => fetch(url, { credentials: 'include' })));
      return Promise.all(files.map(async file => (await file.arrayBuffer()).byteLength));
    },
    faces.map(face => face.url),
  );
  // The lower bound on each size keeps an empty or very short answer from counting as a font file.
  assert.ok(sizes.length > 100 && sizes.every(size => size > 1000));

  const font = { family: 'Calibri', size: 12, color: '#000000' };
  const scene: Scene = {
    width: 100,
    height: 50,
    diagnostics: [],
    primitives: [{ kind: 'text', x: 5, y: 20, text: 'Hello', font }],
  };
  const pdf = await ask(exportChannels.picturePdf, scene);
  assert.equal(Buffer.from(pdf.subarray(0, 5)).toString(), '%PDF-');
  // Read after the painting, so that lines logged on the way there are included.
  assert.doesNotMatch(output(), /scanning on main/);
  await ask(automationChannels.quit, undefined);
  assert.equal(await running.ended, 0);
  assert.ok(readFileSync(join(folder, 'data', 'font-scan.json')).length > 0);
});
