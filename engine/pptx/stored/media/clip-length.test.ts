/*
 * Builds tiny WAVE and box-structured files byte by byte and holds the length that `clipLengthMs`
 * reads against the expected one. The helpers nest: `number` and `text` give raw fields, `box` and
 * `chunk` wrap them, and `wave` joins chunks into a file. Boxes are big-endian and count their own
 * head in their size; chunks are little-endian and count their content alone.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { clipLengthMs } from './clip-length.ts';

const text = (value: string) => Buffer.from(value, 'latin1');
const number = (value: number, bytes = 4) => {
  const written = Buffer.alloc(bytes);
  written.writeUInt32BE(value, bytes - 4);
  return written;
};
const box = (type: string, ...content: readonly Buffer[]) => {
  const inside = Buffer.concat(content);
  return Buffer.concat([number(8 + inside.length), text(type), inside]);
};
/**
 * A size field of 1 means that the real size follows the type in eight bytes, so the head takes
 * 16.
 */
const long = (type: string, content: Buffer) =>
  Buffer.concat([number(1), text(type), number(16 + content.length, 8), content]);
const header = (type: string, scale: number, duration: number) =>
  box(type, number(0), number(0), number(0), number(scale), number(duration));
/**
 * `1 << 24` sets the first byte to 1, which moves the scale to offset 20 and an eight-byte
 * duration to 24.
 */
const header64 = box('mvhd', number(1 << 24), number(0, 16), number(600), number(1500, 8));

const chunk = (name: string, content: Buffer, size = content.length) => {
  const length = Buffer.alloc(4);
  length.writeUInt32LE(size);
  return Buffer.concat([text(name), length, content, Buffer.alloc(content.length % 2)]);
};
const rate = (() => {
  const format = Buffer.alloc(16);
  format.writeUInt32LE(176400, 8);
  return chunk('fmt ', format);
})();
const wave = (...chunks: readonly Buffer[]) =>
  Buffer.concat([text('RIFF'), Buffer.alloc(4), text('WAVE'), ...chunks]);
const data = chunk('data', Buffer.alloc(176400));

/**
 * The samples must win: 88200 / 44100 gives 2000 ms, while the movie header alone would give 9999.
 */
const gapless = box(
  'moov',
  header('mvhd', 1000, 9999),
  box('trak', box('mdia', header('mdhd', 44100, 1), box('hdlr', number(0, 8), text('soun')))),
  box('udta', text(`iTunSMPB 00000000 00000840 000001CA ${(88200).toString(16).padStart(16, '0')}`)),
);

test('sounds and films tell how long they are', () => {
  const cases: readonly (readonly [string, Buffer, number | undefined])[] = [
    ['a sound', wave(rate, data), 1000],
    ['behind a chunk of odd length', wave(rate, chunk('LIST', Buffer.alloc(3)), data), 1000],
    ['written as a stream', wave(rate, chunk('data', Buffer.alloc(176400), 0xffffffff)), 1000],
    ['with its rate behind the data', wave(data, rate), undefined],
    ['a film', Buffer.concat([box('ftyp'), box('moov', header('mvhd', 600, 1500))]), 2500],
    ['with long numbers', Buffer.concat([long('free', Buffer.alloc(4)), box('moov', header64)]), 2500],
    ['a sound without gaps', gapless, 2000],
    ['cut off', box('moov', header('mvhd', 600, 1500)).subarray(0, 30), undefined],
    ['too short', Buffer.alloc(11), undefined],
  ];
  for (const [name, bytes, expected] of cases) assert.equal(clipLengthMs(bytes), expected, name);
});
