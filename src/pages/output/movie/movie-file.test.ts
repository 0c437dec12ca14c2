/*
 * Builds tiny movies with `movieFile` and reads them back. Two tests join the pieces, have
 * `boxesOf` map each path to its box's content, and follow the offsets in the tables to the sample
 * bytes. The third has a browser decode the sound instead.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { joinArrays } from '#core/bytes/join-arrays.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { pageWith } from '#test-support/page-with.ts';
import { movieFile } from './movie-file.ts';

/**
 * `stsd` and `dref` hold boxes too, but behind numbers of their own, so they aren't walked
 * through.
 */
const holders = ['moov', 'trak', 'mdia', 'minf', 'stbl', 'dinf'];

/** The boxes of a file by their paths; those that hold others are walked through to their very end. */
function boxesOf(file: Uint8Array, from = 0, to = file.length, path = ''): Map<string, DataView> {
  const boxes = new Map<string, DataView>();
  let at = from;
  while (at < to) {
    const view = new DataView(file.buffer, file.byteOffset + at);
    const type = String.fromCharCode(...file.subarray(at + 4, at + 8));
    const size = view.getUint32(0);
    // The view begins behind size and type, so its first number is the version and flags. Tracks
    // share their paths: a later one replaces the earlier.
    boxes.set(path + type, new DataView(file.buffer, file.byteOffset + at + 8, size - 8));
    if (holders.includes(type)) {
      for (const inner of boxesOf(file, at + 8, at + size, `${path}${type}/`)) boxes.set(...inner);
    }
    at += size;
  }
  // A size that is too large carries `at` past `to`.
  assert.equal(at, to, `${path} ends where its last box does`);
  return boxes;
}

test('a player finds every frame of a movie, and how long it is shown', () => {
  const frames = [
    { data: Uint8Array.of(1, 2, 3), durationMs: 1000, isKey: true },
    { data: Uint8Array.of(4), durationMs: 500, isKey: false },
    { data: Uint8Array.of(5, 6), durationMs: 1000, isKey: true },
  ];
  const file = joinArrays(
    movieFile({ format: 'mp4', width: 1440, height: 1080, decoder: Uint8Array.of(1), frames }),
  );
  const boxes = boxesOf(file);
  const numbers = (name: string) => {
    const box = boxes.get(`moov/trak/mdia/minf/stbl/${name}`)!;
    return Array.from({ length: box.byteLength / 4 }, (_, index) => box.getUint32(4 * index));
  };
  // Skips the version and the common size, 0 here; the first 3 left is the count, then come the
  // three lengths.
  const [, , ...sizes] = numbers('stsz');
  const begin = numbers('stco')[2]!;
  assert.deepEqual(sizes, [3, 3, 1, 2]);
  assert.deepEqual([...file.subarray(begin, begin + 6)], [1, 2, 3, 4, 5, 6]);
  // Three entries, each a run of one frame and its duration.
  assert.deepEqual(numbers('stts').slice(1), [3, 1, 1000, 1, 500, 1, 1000]);
  // Two key frames, counted from 1: the first and the third.
  assert.deepEqual(numbers('stss').slice(1), [2, 1, 3]);
  // Version, two dates and the timescale fill 16 bytes before the duration: 1000 + 500 + 1000.
  assert.equal(boxes.get('moov/mvhd')!.getUint32(16), 2500);
});

test('the sound of a MOV file lies there as plain samples, behind the pictures', () => {
  const sound = { coding: 'plain', packets: [Uint8Array.of(1, 2, 3, 4), new Uint8Array(8).fill(9)] } as const;
  const frames = [{ data: Uint8Array.of(7), durationMs: 1000, isKey: true }];
  const picture = { format: 'mov', width: 64, height: 48, decoder: Uint8Array.of(1), frames } as const;
  const file = joinArrays(movieFile({ ...picture, sound }));
  assert.equal(String.fromCharCode(...file.subarray(8, 12)), 'qt  ');
  // The last track is the sound's.
  const boxes = boxesOf(file);
  const table = (name: string) => boxes.get(`moov/trak/mdia/minf/stbl/${name}`)!;
  // Plain samples have one common size, 4 bytes, so the packets' 4 + 8 bytes make 3 samples.
  assert.deepEqual([table('stsz').getUint32(4), table('stsz').getUint32(8)], [4, 3]);
  const begin = table('stco').getUint32(8);
  // The byte before the sound is the only one of the picture, 7.
  assert.deepEqual([...file.subarray(begin - 1, begin + 5)], [7, 1, 2, 3, 4, 9]);
});

test('a player decodes the AAC sound of an MP4 file', { skip: !installedChromium() }, () =>
  pageWith('#pages/output/movie/movie-file.ts', async page => {
    const seconds = await page.evaluate(async () => {
      // This function runs in the page, where the imports above don't reach.
      const { movieFile } = window as never as typeof import('./movie-file.ts');
      const silence = Uint8Array.of(0x21, 0x10, 0x04, 0x60, 0x8c, 0x1c);
      // An AAC-LC packet holds 1024 samples: 94 × 1024 / 48,000 is about 2.005 seconds.
      const packets = Array.from({ length: 94 }, () => silence);
      // AAC-LC in stereo, 48,000 times a second.
      const sound = { coding: 'aac', packets, decoder: Uint8Array.of(0x11, 0x90) } as const;
      const frames = [{ data: Uint8Array.of(7), durationMs: 2000, isKey: true }];
      const picture = { format: 'mp4', width: 64, height: 48, decoder: Uint8Array.of(1), frames } as const;
      const file = new Blob(movieFile({ ...picture, sound }) as Uint8Array<ArrayBuffer>[]);
      const heard = await new OfflineAudioContext(2, 1, 48_000).decodeAudioData(await file.arrayBuffer());
      return heard.duration;
    });
    assert.ok(Math.abs(seconds - 2) < 0.1, String(seconds));
  }),
);
