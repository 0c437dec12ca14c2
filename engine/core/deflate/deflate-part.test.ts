/*
 * Checks that large parts, compressed in chunks, inflate back to the same bytes, and that chunks
 * are compressed again no more than needed. The tests share one large array, and since chunks are
 * held by array, what one test compresses is already there for the next; a copy made with `slice`
 * starts with none. The later tests install a helper, and one also swaps the codecs, for the whole
 * thread, so they put them back in `finally`.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { inflateSync } from 'fflate';
import { type Codecs, codecs, setCodecs } from '#core/bytes/codecs.ts';
import { joinedBytes, type PartBytes, rangeView, SplicedBytes } from '#core/bytes/spliced-bytes.ts';
import { type ChunkJob, setChunkHelper } from '#core/deflate/chunk-helper.ts';
import { ArrayAhead, compressedChunk, deflatePart, deflateSteps } from '#core/deflate/deflate-part.ts';
import { deflateAhead } from '#core/zip/deflate-ahead.ts';
import { dataBytes } from '#core/zip/distant-data.ts';
import { entryFor, hasEntry } from '#core/zip/entries.ts';

/**
 * The text comes to 3,715,690 bytes, well above the 1 MiB from which parts are cut into chunks,
 * and makes 15 of them.
 */
const text = Array.from(
  { length: 120_000 },
  (_, row) => `<row r="${row}"><v>${(row * 7919) % 1000}</v></row>`,
).join('');
const sheet = new TextEncoder().encode(text);

/**
 * The steps yield once for each chunk that wasn't held, and spreading leaves out the returned
 * stream. Counting also compresses, so whole chunks are held afterwards.
 */
function chunksCompressed(bytes: PartBytes): number {
  return [...deflateSteps(bytes)].length;
}

test('a large part is one stream, and an edit compresses what it touched', () => {
  const first = deflatePart(sheet);
  assert.deepEqual(inflateSync(first), sheet);
  assert.equal(chunksCompressed(sheet), 0);
  // The cut falls into the chunk from 1,835,008 to 2,097,152. What is left of it and the new
  // element are compressed together, while the chunks on both sides are taken again.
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
  // The fixed seed makes each run repeat the same edits. The shift keeps the state from being
  // negative, so the remainder can serve as a position.
  const random = (below: number) => (state = (Math.imul(state, 48271) + 11) >>> 1) % below;
  let part: PartBytes = sheet;
  for (let edit = 0; edit < 12; edit++) {
    const [a, b] = [random(part.length), random(part.length)].sort((x, y) => x - y) as [number, number];
    const added = new Uint8Array(random(3) * random(200_000)).fill(edit);
    // The second piece either goes on at `a` or leaves out what lies up to `b`; the third repeats
    // a stretch that ends at `a`.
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
    // Repeated stretches can make the part grow, so past this size it starts over.
    if (part.length > 20_000_000) part = sheet;
  }
});

test('a helper compresses all that is new, each chunk once, and the thread never goes through the part', async () => {
  // The first range can use chunks held for `sheet`; the copy in the last range has none yet.
  const part = new SplicedBytes([
    { source: sheet, start: 0, end: 1_500_000 },
    { source: new TextEncoder().encode('<edited/>'), start: 0, end: 9 },
    { source: sheet.slice(), start: 1_500_100, end: sheet.length },
  ]);
  const own = codecs();
  let asked = 0;
  let bytesHere = 0;
  const counted = (bytes: Uint8Array) => {
    bytesHere += bytes.length;
    return bytes;
  };
  const helper = {
    lanes: 2,
    async compress(job: ChunkJob) {
      asked += job.content.length;
      // Waiting keeps the chunk under way, so that the other save can ask for it meanwhile.
      await new Promise(later => setTimeout(later));
      // This helper runs on the same thread, so its own work must not count. `compressedChunk`
      // doesn't wait, so nothing else runs between the two switches.
      setCodecs(own);
      const result = compressedChunk(job);
      setCodecs(counting);
      return result;
    },
  };
  const counting: Codecs = {
    ...own,
    crc32: (bytes, previous) => own.crc32(counted(bytes), previous),
    deflateChunk: (bytes, before) => own.deflateChunk(counted(bytes), before),
  };
  setCodecs(counting);
  setChunkHelper(helper);
  try {
    // Another part over the same arrays, so both saves meet at the same whole chunks.
    const again = new SplicedBytes(part.pieces);
    await Promise.all([deflateAhead(part), deflateAhead(again)]);
    const { data, crc } = entryFor(part);
    assert.ok(Buffer.from(inflateSync(dataBytes(data))).equals(joinedBytes(part)));
    // Uses the codecs that don't count, so that this check leaves `bytesHere` alone.
    assert.equal(crc, own.crc32(joinedBytes(part), 0));
    assert.equal(bytesHere, 0);
    assert.ok(asked < part.length * 1.5, `${asked} of ${part.length} bytes for two saves`);

    const rows = sheet.slice();
    const ahead = new ArrayAhead();
    asked = 0;
    // No chunk is whole at 100,000 bytes, seven are at 1,900,000, and 2,000,000 completes no
    // eighth. That asks for 1,835,008 bytes.
    for (const written of [100_000, 1_900_000, 2_000_000]) ahead.follow(rows.subarray(0, written));
    assert.ok(asked > 1_500_000, 'what is written is compressed while more comes');
    ahead.finish(rows);
    const around = new TextEncoder().encode('<rows></rows>');
    // The rows begin at byte 6 of this part, yet their chunks are found, because they go by the
    // place in `rows`.
    const whole = new SplicedBytes([
      { source: around, start: 0, end: 6 },
      { source: rows, start: 0, end: rows.length },
      { source: around, start: 6, end: around.length },
    ]);
    await deflateAhead(whole);
    assert.ok(Buffer.from(inflateSync(dataBytes(entryFor(whole).data))).equals(joinedBytes(whole)));
    assert.ok(asked < whole.length * 1.1, `${asked} of ${whole.length} bytes, each once`);
  } finally {
    setChunkHelper(undefined);
    setCodecs(own);
  }
});

test('where the helper fails, the part is compressed here', async () => {
  // A fresh copy holds no chunks, so the helper has to be asked.
  const part = new SplicedBytes([{ source: sheet.slice(), start: 1, end: sheet.length }]);
  setChunkHelper({ lanes: 2, compress: () => Promise.reject(new Error('No worker')) });
  try {
    await deflateAhead(part);
    // Asked before `entryFor`, so that the entry has to come from `deflateAhead`.
    assert.ok(hasEntry(part));
    assert.ok(Buffer.from(inflateSync(dataBytes(entryFor(part).data))).equals(joinedBytes(part)));
  } finally {
    setChunkHelper(undefined);
  }
});
