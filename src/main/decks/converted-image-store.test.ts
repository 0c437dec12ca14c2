/*
 * Runs the store of converted pictures on a temporary folder and counts conversions: the second
 * byte of each result is the number of the conversion it came from, so a repeated number shows
 * that the file on disk was used.
 */
import assert from 'node:assert/strict';
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { ConvertedImageStore } from './converted-image-store.ts';

const folder = await mkdtemp(join(tmpdir(), 'kestro-images-'));
after(() => rm(folder, { recursive: true }));

test('a picture is converted once for each build of the code, and again when its file is damaged', async () => {
  const [root, code] = [join(folder, 'images'), join(folder, 'code')];
  await mkdir(code);
  const picture = { mime: 'image/x-emf', bytes: new Uint8Array([1, 2, 3]) };
  let conversions = 0;
  const convert = async () => ({ mime: 'image/png', bytes: new Uint8Array([9, ++conversions]) });
  const opened = async (given = picture) => {
    // A new store for each call remembers nothing and prepares its folder again.
    const made = await new ConvertedImageStore(root, code).converted(given, convert);
    return [made?.mime, ...made!.bytes];
  };
  assert.deepEqual(await opened(), ['image/png', 9, 1]);
  assert.deepEqual(await opened(), ['image/png', 9, 1]);
  assert.deepEqual(await opened({ ...picture, mime: 'image/tiff' }), ['image/png', 9, 2]);
  // Without its last character, an entry no longer has the length written in it. Reading a folder
  // fails, which passes it over.
  for (const name of await readdir(root, { recursive: true })) {
    const text = await readFile(join(root, name), 'latin1').catch(() => undefined);
    if (text) await writeFile(join(root, name), text.slice(0, -1));
  }
  assert.deepEqual(await opened(), ['image/png', 9, 3]);
  // One more script changes the fingerprint, so the folder of the earlier build goes.
  await writeFile(join(code, 'converter.js'), 'new');
  assert.deepEqual(await opened(), ['image/png', 9, 4]);
  assert.equal((await readdir(root)).length, 1);
});
