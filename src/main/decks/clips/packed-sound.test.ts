/*
 * Builds tiny packed WAV files in memory, unpacks them and compares the result with fixed lists of
 * samples. `wave` writes a file with a single block, `cases` pairs such files with their samples,
 * and the first of them is then asked for through `partAnswer`, which must cut its stretch from
 * the unpacked sound.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { isPackedSound, unpackedSound } from './packed-sound.ts';
import { partAnswer } from './part-answer.ts';

/** A WAV file whose `format` begins with its kind and number of channels. */
function wave(format: readonly number[], block: readonly number[], samples: number): Uint8Array {
  const words = (...values: readonly number[]) =>
    values.flatMap(value => [value & 255, (value >> 8) & 255, (value >> 16) & 255, value >>> 24]);
  const chunk = (name: string, content: readonly number[]) => [
    ...Buffer.from(name),
    ...words(content.length),
    ...content,
  ];
  const pair = (value: number) => [value & 255, value >> 8];
  const [kind = 0, channels = 1] = format;
  const about = [
    ...pair(kind),
    ...pair(channels),
    ...words(11025, 0),
    ...pair(block.length),
    ...pair(4),
    2,
    0,
  ];
  // The format chunk comes to 20 bytes, the least that `readWave` takes and too few to bring
  // coefficients along, so the adaptive cases run on `usualCoefficients`.
  const content = [
    ...chunk('fmt ', [...about, 0, 0]),
    ...chunk('fact', words(samples)),
    ...chunk('data', block),
  ];
  return Uint8Array.from([
    ...Buffer.from('RIFF'),
    ...words(content.length + 4),
    ...Buffer.from('WAVE'),
    ...content,
  ]);
}

/**
 * `slice` copies, so the new buffer begins with the first sample; that of a `subarray` would still
 * hold the 44 bytes of header.
 */
const samplesOf = (file: Uint8Array) => [...new Int16Array(file.slice(44).buffer)];

const cases: readonly (readonly [string, Uint8Array, readonly number[]])[] = [
  // The first guess rule, a difference of 16, then 100 and 50 as the samples so far.
  ['adaptive', wave([2, 1], [0, 16, 0, 100, 0, 50, 0, 0x1f], 4), [50, 100, 116, 100]],
  [
    'adaptive, two channels',
    wave([2, 2], [0, 0, 16, 0, 16, 0, 100, 0, 9, 0, 50, 0, 9, 0, 0x10, 0x0f], 4),
    [50, 9, 100, 9, 116, 9, 116, -7],
  ],
  ['stepped', wave([0x11, 1], [0, 0, 0, 0, 0xf7, 0, 0, 0], 3), [0, 11, -19]],
];

test('packed sounds play as plain ones, and players get stretches of these', async () => {
  for (const [name, packed, samples] of cases) {
    assert.ok(isPackedSound(packed.subarray(0, 64)), name);
    assert.deepEqual(samplesOf(unpackedSound(packed)!), samples, name);
  }
  const [, packed] = cases[0]!;
  const read = async (start: number, end: number) => ({
    bytes: packed.slice(start, end),
    size: packed.length,
  });
  const request = { url: '', method: 'GET', headers: { range: 'bytes=44-47' } };
  const answer = await partAnswer('/ppt/media/a.wav', read, request as never);
  // Four samples make 44 + 8 = 52 bytes, while the packed file has 68. Bytes 44 to 47 are the
  // samples 50 and 100.
  assert.equal(answer.headers?.['Content-Range'], 'bytes 44-47/52');
  const bytes = await new Response(answer.body as ReadableStream<Uint8Array<ArrayBuffer>>).bytes();
  assert.deepEqual([...bytes], [50, 0, 100, 0]);
});
