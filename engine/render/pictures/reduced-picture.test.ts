/*
 * Builds pictures whose size is large but whose bytes are few, and checks which of them
 * `reducedPicture` shrinks, hands back untouched or refuses. PNGs go through sharp, while bitmaps
 * are judged by their head alone.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { crc32, deflateSync } from 'node:zlib';
import sharp from 'sharp';
import { reducedPicture } from './reduced-picture.ts';

/** Black, with a bit for each point: a few kilobytes however large it is. */
function blackPng(side: number): Uint8Array {
  const chunk = (type: string, data: Uint8Array) => {
    // The checksum covers type and data, but the length counts only the data.
    const body = Buffer.concat([Buffer.from(type), data]);
    const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)];
    length.writeUInt32BE(data.length);
    sum.writeUInt32BE(crc32(body));
    return Buffer.concat([length, body, sum]);
  };
  const header = Buffer.alloc(13);
  header.writeUInt32BE(side);
  header.writeUInt32BE(side, 4);
  // One bit for a point; the zeros after it mean gray, without interlacing.
  header[8] = 1;
  // Each row is a filter byte and its packed bits: 1501 bytes for 12,000 points.
  const rows = deflateSync(Buffer.alloc(side * (1 + Math.ceil(side / 8))));
  const signature = Buffer.from([137, 80, 78, 71, 13, 10, 26, 10]);
  return Buffer.concat([
    signature,
    chunk('IHDR', header),
    chunk('IDAT', rows),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

test('a picture comes as small as a screen shows it, and not at all when nobody could hold it', async () => {
  const png = (side: number) => ({ bytes: blackPng(side), mime: 'image/png' });
  // 144 million points are allowed; the scale is √(4/144), a sixth, hence 2000.
  const large = await reducedPicture(png(12_000), 4_000_000);
  const { width, height } = await sharp(large!.bytes).metadata();
  assert.deepEqual([width, height], [2000, 2000]);
  const small = png(1000);
  // The very same object, not an equal copy.
  assert.equal(await reducedPicture(small, 4_000_000), small);
  assert.equal(await reducedPicture(png(20_000), 4_000_000), undefined);

  const bitmap = (side: number) => {
    const bytes = Buffer.from('BM'.padEnd(54, '\0'));
    bytes.writeInt32LE(side, 18);
    // A negative height means rows from the top down; the product must be taken without its sign.
    bytes.writeInt32LE(-side, 22);
    return { bytes, mime: 'image/bmp' };
  };
  const photo = bitmap(4000);
  assert.equal(await reducedPicture(photo, 4_000_000), photo);
  assert.equal(await reducedPicture(bitmap(20_000), 4_000_000), undefined);
});
