/*
 * Saves a movie of two empty slides, the second with a humming sound, and checks that the hum is
 * heard in its place. The sound is inserted and set to start automatically through the running
 * application, then the deck is saved and read back to be sure that the setting arrived. After
 * that the movie is written, and the page itself decodes it. The expected times follow from the
 * usual five seconds of a slide, so a change to that length changes the numbers below.
 */
import assert from 'node:assert/strict';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { automationChannels } from '#main/automation/install-automation.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { waitFor } from '#test-support/eventually.ts';
import { slideFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('movie');
let running: RunningApplication | undefined;

/** A WAV file that hums for a while. */
function hum(seconds: number): Buffer {
  const rate = 8000;
  // A header of 44 bytes, then two for each sample: two seconds take 44 + 2 * 8000 * 2 = 32044
  // bytes.
  const file = Buffer.alloc(44 + seconds * rate * 2);
  file.write('RIFF');
  // The size in a RIFF header leaves out the first eight bytes, which are the mark and the size
  // itself.
  file.writeUInt32LE(file.length - 8, 4);
  file.write('WAVEfmt ', 8);
  // Plain samples of two bytes, in one channel.
  for (const [place, value] of [16, 0x10001, rate, rate * 2, 0x100002].entries())
    file.writeUInt32LE(value, 16 + 4 * place);
  file.write('data', 36);
  file.writeUInt32LE(file.length - 44, 40);
  for (let at = 0; at < seconds * rate; at++)
    file.writeInt16LE(Math.round(16000 * Math.sin((at * 2 * Math.PI * 440) / rate)), 44 + 2 * at);
  return file;
}

test('a movie has the sounds of its show when they are heard there', {
  skip: !installedChromium(),
}, async () => {
  const [file, sound, movie] = ['Plan.pptx', 'Hum.wav', 'Film.mp4'].map(name => join(folder, name));
  writeFileSync(file!, slideFile(['', '']));
  writeFileSync(sound!, hum(2));
  running = await startApplication(join(folder, 'data'), [file!]);
  const { page } = running;
  await page.setViewportSize({ width: 1700, height: 900 });
  await page.locator('.slide-thumbnails > li').nth(1).click();
  await running.ask(automationChannels.answerAhead, { paths: [sound!] });
  await page.getByRole('tab', { name: 'Insert' }).click();
  await page.getByRole('button', { name: 'Audio' }).click();
  await page.getByRole('tab', { name: 'Playback' }).click();
  await page.locator('.ribbon select').first().selectOption('automatically');
  await page.keyboard.press('Control+s');
  // Reads the file anew at each call, since saving goes on after the key press; until the effect
  // is in it, this gives undefined.
  const start = () => parsePptx(readFileSync(file!)).slides[1]?.animations?.[0]?.start;
  await waitFor(() => start() === 'afterPrevious', 'the sound begins with its slide');
  await running.ask(automationChannels.answerAhead, { paths: [movie!] });
  await running.ask(automationChannels.clickMenu, { path: ['File', 'Save Slides as Movie…'] });
  await waitFor(() => existsSync(movie!), 'the movie is there');
  // The first slide takes five seconds.
  const loudness = await page.evaluate(async bytes => {
    const { buffer } = Uint8Array.from(atob(bytes), letter => letter.charCodeAt(0));
    const heard = await new OfflineAudioContext(2, 1, 48000).decodeAudioData(buffer);
    return [2, 4.8, 5.2, 6.8, 7.3].map(second => {
      const part = heard.getChannelData(0).subarray(second * 48000, second * 48000 + 4800);
      return part.reduce((most, each) => Math.max(most, Math.abs(each)), 0).toFixed(1);
    });
  }, readFileSync(movie!).toString('base64'));
  const length = await page.evaluate(async bytes => {
    // biome-ignore lint/suspicious/noExplicitAny: the page's own document
    const film = (globalThis as any).document.createElement('video');
    film.src = `data:video/mp4;base64,${bytes}`;
    // Browsers may refuse to play a film with sound that no person has started.
    film.muted = true;
    await film.play();
    return film.duration;
  }, readFileSync(movie!).toString('base64'));
  // The first slide rests for 5 seconds. On the second, the hum plays for 2 and the rest shrinks
  // to 3, so that it takes 5 as well.
  assert.equal(Math.round(length), 10, 'a sound counts in its slide’s time');
  // Each value is the peak of a tenth of a second. At 2 and 4.8 the first slide is still there;
  // the hum goes from 5 to 7, so 5.2 and 6.8 are loud, and 7.3 is silent again.
  assert.deepEqual(loudness, ['0.0', '0.0', '0.4', '0.4', '0.0']);
});
