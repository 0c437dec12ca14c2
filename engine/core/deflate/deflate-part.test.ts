import assert from 'node:assert/strict';
import { test } from 'node:test';
import { inflateSync } from 'fflate';
import { joinedBytes, type PartBytes, rangeView, SplicedBytes } from '#core/bytes/spliced-bytes.ts';
import { deflatePart, deflateSteps } from '#core/deflate/deflate-part.ts';

const text = Array.from(
  { length: 120_000 },
  (_, row) => `<row r="${row}"><v>${(row * 7919) % 1000}</v></row>`,
).join('');
const sheet = new TextEncoder().encode(text);

function chunksCompressed(bytes: PartBytes): number {
  return [...deflateSteps(bytes)].length;
}

test('a large part is one stream, and an edit compresses what it touched', () => {
  const first = deflatePart(sheet);
  assert.deepEqual(inflateSync(first), sheet);
  assert.equal(chunksCompressed(sheet), 0);
  const edited = new SplicedBytes([
    { source: sheet, start: 0, end: 2_000_000 },
    { source: new TextEncoder().encode('<new/>'), start: 0, end: 6 },
    { source: sheet, start: 2_000_100, end: sheet.length },
  ]);
  assert.equal(chunksCompressed(edited), 1);
  assert.deepEqual(inflateSync(deflatePart(edited)), edited.joined());
});

test('whatever is cut and joined, the stream holds the part', () => {
  let state = 5;
  const random = (below: number) => (state = (Math.imul(state, 48271) + 11) >>> 1) % below;
  let part: PartBytes = sheet;
  for (let edit = 0; edit < 12; edit++) {
    const [a, b] = [random(part.length), random(part.length)].sort((x, y) => x - y) as [number, number];
    const added = new Uint8Array(random(3) * random(200_000)).fill(edit);
    const pieces = [
      [0, a],
      [random(2) ? a : b, part.length],
      [random(a + 1), a],
    ] as const;
    const current: PartBytes = part;
    const kept = pieces.map(([start, end]) => rangeView(current, start, end));
    part = new SplicedBytes(
      [kept[0]!, added, kept[1]!, kept[2]!].map(source => ({ source, start: 0, end: source.length })),
    );
    assert.ok(Buffer.from(inflateSync(deflatePart(part))).equals(joinedBytes(part)), `edit ${edit}`);
    if (part.length > 20_000_000) part = sheet;
  }
});
