import assert from 'node:assert/strict';
import { test } from 'node:test';
import { metafileSvg } from '#painting/metafiles/convert.ts';
import { readPixels } from './pixels.ts';
import { macPicture } from './read-picture.ts';
import { Reader } from './reader.ts';

/** Numbers of two bytes, the higher one first, and texts. */
const stored = (...values: readonly (number | string)[]) =>
  Uint8Array.from(
    values.flatMap(value =>
      typeof value === 'string' ? [...Buffer.from(value, 'latin1')] : [(value >> 8) & 255, value & 255],
    ),
  );
const picture = (...steps: readonly (number | string)[]) =>
  macPicture(stored(0, 0, 0, 100, 200, 0x11, 0x2ff, 0xc00, -1, ...Array(11).fill(0), ...steps, 0xff));
const red = [0x1a, 0xffff, 0, 0];
const svgOf = (...steps: readonly (number | string)[]) => metafileSvg(picture(...steps)!.bytes)!;

test('steps of drawing become an enhanced metafile that shows the same', () => {
  // Above, left, below and right of a box that is painted.
  const box = [0x31, 10, 20, 30, 40];
  assert.match(svgOf(...red, ...box), /d="M20,10 L40,10 40,30 20,30 Z" fill="#ff0000"/);
  // A line without length is a dot.
  assert.match(svgOf(0x20, 5, 6, 5, 6), /d="M6,5 L7,5 7,6 6,6 Z" fill="#000000"/);
  assert.match(svgOf(0x0d, 24, 0x28, 50, 60, '\x05Caf\x8e?'), /x="60" y="50" .*font-size="24".*>Café\?</);
  assert.match(svgOf(0x60, 0, 0, 100, 100, 0, 90), /<path d="M99,49\.\d+ C.* 49\.\d+,0" fill="none"/);
  // What lies within an empty box is hidden.
  assert.equal(picture(0x01, 10, 0, 0, 0, 0, ...box), undefined);
});

test('pixels have the colors of their table, however they are packed, and only the wanted part shows', () => {
  const bounds = [0, 0, 2, 12];
  const head = [0x800c, ...bounds, 0, 0, 0, 0, 72, 0, 72, 0, 0, 8, 1, 8, 0, 0, 0, 0, 0, 0];
  const colors = [0, 0, 0, 1, 0, 0xffff, 0xffff, 0xffff, 1, 0xffff, 0, 0];
  // Twelve of one color; then eleven of the other and one as it is.
  const rows = '\x02\xf5\x01\x04\xf6\x00\x00\x01';
  const reader = new Reader(stored(...head, ...colors, 0, 10, 2, 12, ...bounds, 0, rows));
  const kind = { isDirect: false, isPacked: true, hasMask: false };
  const { pixels } = readPixels(reader, kind, [
    [0, 0, 0],
    [255, 255, 255],
  ]);
  assert.deepEqual([pixels.width, pixels.height], [2, 2]);
  assert.deepEqual([...pixels.rgb], [255, 0, 0, 255, 0, 0, 255, 255, 255, 255, 0, 0]);
});
