/*
 * Checks how pictures are taken out of binary records, which the helpers build byte by byte.
 * `record` puts a head of eight bytes before a body, and `metafile` wraps deflated bytes in it.
 * The cases cover the size of metafiles, the shared budget for inflating, lookup by number in two
 * places and the heads of bitmaps.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { deflateSync } from 'node:zlib';
import { ArtPictures, bmpFromDib, pictureStore } from './pictures.ts';

const record = (type: number, instance: number, ...pieces: readonly Uint8Array[]) => {
  const body = Buffer.concat(pieces);
  const head = Buffer.alloc(8);
  head.writeUInt16LE(instance << 4, 0);
  head.writeUInt16LE(type, 2);
  head.writeUInt32LE(body.length, 4);
  return Buffer.concat([head, body]);
};

/** A Windows metafile of an inch by an inch, in thousandths of an inch. */
function metafile(bytes: Uint8Array, instance = 0x216) {
  const head = Buffer.alloc(34);
  head.writeInt32LE(1000, 12);
  head.writeInt32LE(1000, 16);
  head.writeInt32LE(914400, 20);
  // An odd instance has a second id, so 32 bytes stand before the head, not 16.
  return record(0xf01b, instance, Buffer.alloc(instance & 1 ? 32 : 16), head, deflateSync(bytes));
}

test('a metafile tells its size, and a second id before it changes nothing', () => {
  for (const instance of [0x216, 0x217]) {
    const picture = new ArtPictures().pictureAt(metafile(Buffer.from('drawn'), instance), 0)!;
    const file = Buffer.from(picture.bytes);
    assert.equal(picture.ext, 'wmf');
    assert.equal(file.readUInt32LE(0), 0x9ac6cdd7);
    assert.equal(file.readUInt16LE(14), 1000);
    assert.equal(file.subarray(22).toString(), 'drawn');
  }
});

test('a picture that inflates for ever ends neither the file nor smaller pictures', () => {
  // The large picture fails without using up the budget; of two with 600 bytes, the second would
  // bring the sum to 1200.
  const pictures = new ArtPictures(1000);
  assert.equal(pictures.pictureAt(metafile(Buffer.alloc(5_000_000)), 0), undefined);
  assert.ok(pictures.pictureAt(metafile(Buffer.alloc(600)), 0));
  assert.equal(pictures.pictureAt(metafile(Buffer.alloc(600)), 0), undefined, 'the budget is for all');
});

test('pictures are found in the store itself and in the stream beside it, each decoded once', () => {
  const png = record(0xf01e, 0x6e0, Buffer.alloc(17), Buffer.from('png'));
  const entry = (place: number, ...held: readonly Uint8Array[]) => {
    const head = Buffer.alloc(36);
    head.writeUInt32LE(png.length, 20);
    head.writeUInt32LE(place, 28);
    return record(0xf007, 6, head, ...held);
  };
  // Ten bytes in front, so that entries have to go by their place.
  const delayed = Buffer.concat([Buffer.alloc(10), png]);
  const picture = pictureStore(
    Buffer.concat([entry(0, png), entry(10), entry(10), png]),
    delayed,
    new ArtPictures(),
  );
  // Number 1 holds its picture, 2 and 3 point to the stream beside, 4 is a bare record. Counting
  // starts at 1, and 5 lies past the end.
  assert.deepEqual(
    [1, 2, 4, 0, 5].map(number => picture(number) && Buffer.from(picture(number)!.bytes).toString()),
    ['png', 'png', 'png', undefined, undefined],
  );
  assert.equal(picture(2)!.bytes, picture(3)!.bytes);
});

test('a bitmap of memory becomes a file that says where its points begin', () => {
  const dib = (bits: number, compression = 0) => {
    const head = Buffer.alloc(40);
    head.writeUInt32LE(40, 0);
    head.writeUInt16LE(bits, 14);
    head.writeUInt32LE(compression, 16);
    return head;
  };
  const offsets = [dib(24), dib(8), dib(16, 3)].map(each => Buffer.from(bmpFromDib(each)).readUInt32LE(10));
  // 14 and 40 bytes of heads, then 256 colors of 4 bytes, or three masks of 4.
  assert.deepEqual(offsets, [54, 54 + 1024, 54 + 12]);
});
