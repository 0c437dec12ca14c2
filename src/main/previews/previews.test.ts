/*
 * Runs the keeping and the clearing of slide pictures against a real temporary folder. A drawing
 * function made for the test notes each call in `drawn`, so its length tells how often the disk
 * had no answer. The second test sets folder times by hand, because `prunePictures` judges by them
 * alone. Both tests work below the one `root`, which is removed after the last of them.
 */
import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, readdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { prunePictures } from './prune-pictures.ts';
import { SlidePictures } from './slide-pictures.ts';

const root = mkdtempSync(join(tmpdir(), 'previews-'));
after(() => rmSync(root, { recursive: true, force: true }));

test('slides are drawn once for each version of their file, and those with a password never kept', async () => {
  const deck = join(root, 'deck.pptx');
  writeFileSync(deck, 'PK one');
  const drawn: (readonly number[])[] = [];
  const pictures = new SlidePictures(join(root, 'kept'), async (_bytes, slides) => {
    drawn.push(slides);
    const there = slides.filter(index => index < 2);
    return { total: 2, pictures: there.map(index => ({ index, png: Uint8Array.of(index) })) };
  });
  const [first, second] = await Promise.all([pictures.file(deck), pictures.file(deck)]);
  assert.ok(first && first === second);
  const both = await pictures.slides(deck, [0, 1, 40]);
  assert.deepEqual([both.total, both.pictures.map(({ index }) => index)], [2, [0, 1]]);
  assert.deepEqual(await pictures.slides(deck, [0, 1, 40]), both);
  // The two calls at once cost one drawing, as the second waits its turn and finds the first one's
  // picture. Slide 1 costs another. The repeat costs none: 40 is past the kept total of 2 and
  // isn't looked for.
  assert.equal(drawn.length, 2);
  writeFileSync(deck, 'PK another');
  assert.notEqual(await pictures.file(deck), first);
  const locked = join(root, 'locked.pptx');
  writeFileSync(locked, 'secret');
  await pictures.slides(locked, [0]);
  await pictures.slides(locked, [0]);
  // One more for the changed deck, and two for the locked one: its file doesn't begin with `PK`,
  // so nothing was kept in between.
  assert.equal(drawn.length, 5);
});

test('old pictures go: earlier versions, presentations long unseen, and what doesn’t belong there', async () => {
  const kept = join(root, 'pruned');
  const day = 24 * 60 * 60;
  for (const [deck, version, age] of [
    ['new', 'a', 2],
    ['new', 'b', 1],
    ['old', 'a', 90],
    ['middle', 'a', 5],
  ] as const) {
    const folder = join(kept, deck, version);
    mkdirSync(folder, { recursive: true });
    const time = Date.now() / 1000 - age * day;
    utimesSync(folder, time, time);
    // Comes after the version's folder is made, since making it sets the parent's time to now.
    utimesSync(join(kept, deck), time, time);
  }
  writeFileSync(join(kept, 'stray'), '');
  await prunePictures(kept, { maxDecks: 10, maxAgeMs: 60 * day * 1000 });
  assert.deepEqual(readdirSync(kept).sort(), ['middle', 'new']);
  assert.deepEqual(readdirSync(join(kept, 'new')), ['b']);
  await prunePictures(kept, { maxDecks: 1, maxAgeMs: 60 * day * 1000 });
  assert.deepEqual(readdirSync(kept), ['new']);
});
