/*
 * Builds tiny GIF, PNG and WebP samples byte by byte and checks which ones count as moving. They
 * hold only the structure the check walks through, so checksums can stay zero.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { isMovingPicture } from './moving-picture.ts';

const bytesOf = (...parts: readonly (string | readonly number[])[]) =>
  Uint8Array.from(
    parts.flatMap(part => (typeof part === 'string' ? [...part].map(c => c.charCodeAt(0)) : part)),
  );

test('pictures with several frames are told from stills', () => {
  // Flag 0x80 announces a color table of 3 * 2 = 6 bytes, so blocks start at 13 + 6 = 19.
  const gif = ['GIF89a', [1, 0, 1, 0, 0x80, 0, 0], [0, 0, 0, 255, 255, 255]] as const;
  const extension = [0x21, 0xf9, 4, 0, 0, 0, 0, 0];
  const frame = [0x2c, 0, 0, 0, 0, 1, 0, 1, 0, 0, 2, 2, 0x44, 1, 0];
  // The length is written into one byte, so data must stay below 256 bytes.
  const chunk = (name: string, ...data: readonly number[]) =>
    bytesOf([0, 0, 0, data.length], name, data, [0, 0, 0, 0]);
  const png = (...chunks: readonly Uint8Array[]) =>
    bytesOf([0x89], 'PNG\r\n\x1a\n', ...chunks.map(each => [...each]));
  // The flags land at byte 20, where bit 0x02 decides: 0x12 has it, 0x10 doesn't.
  const webp = (flags: number) => bytesOf('RIFF', [0, 0, 0, 0], 'WEBPVP8X', [10, 0, 0, 0, flags]);
  const cases: readonly (readonly [string, Uint8Array, boolean])[] = [
    ['one frame', bytesOf(...gif, extension, frame, [0x3b]), false],
    ['two frames', bytesOf(...gif, extension, frame, extension, frame, [0x3b]), true],
    ['a cut file', bytesOf(...gif, extension, frame.slice(0, 5)), false],
    ['PNG', png(chunk('IHDR', 1), chunk('IDAT', 1), chunk('acTL', 1)), false],
    ['moving PNG', png(chunk('IHDR', 1), chunk('acTL', 1), chunk('IDAT', 1)), true],
    ['WebP', webp(0x10), false],
    ['moving WebP', webp(0x12), true],
  ];
  for (const [what, bytes, moves] of cases) assert.equal(isMovingPicture(bytes), moves, what);
});
