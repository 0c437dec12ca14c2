/*
 * Flips bits inside two parts of a presentation, a slide and a sound, and checks that both count
 * as damaged before the save step and none after it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { readZipDirectory } from '#core/zip/directory.ts';
import { damagedParts } from '#main/documents/opening/damaged-parts.ts';
import { newDocument } from '#main/documents/opening/new-document.ts';
import { slideFile } from '#test-support/office-file.ts';
import { withSoundParts } from './sound-parts.ts';

test('a presentation is saved with what can be read of its damaged parts', async () => {
  const slide = Array.from({ length: 300 }, (_, index) => `<p:sp id="${index ** 3}"/>`).join('');
  const bytes = slideFile([slide], { 'ppt/media/sound.wav': new Uint8Array(500).fill(7) });
  const parts = ['ppt/slides/slide1.xml', 'ppt/media/sound.wav'];
  // One bit flips at half and one at a third of each part's stored data. The change shows in
  // `bytes` itself, which the next check relies on.
  for (const { name, data } of readZipDirectory(bytes))
    if (parts.includes(name)) for (const place of [2, 3]) data[Math.floor(data.length / place)]! ^= 8;
  const doc = await newDocument('pptx', 1, () => bytes, { bytes });
  assert.deepEqual((await damagedParts(bytes)).toSorted(), parts.toSorted());
  // No repair is passed, because presentations take the path that never calls one.
  assert.deepEqual(await damagedParts(await withSoundParts(doc, bytes, undefined)), []);
});
