/*
 * Sends JPEG XR bytes through `drawablePicture` and reads the PNG it answers back into points.
 * Each base64 picture stands beside the first two points expected of it, for opacity, linear light
 * and inks. The second test spoils copies of the ink picture and asks for all of them at once, so
 * it also covers the queue in front of the decoding threads.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import sharp from 'sharp';
import { drawablePicture } from '#render/pictures/drawable-picture.ts';

/** Two points beside each other, in two rows. */
const pictures = {
  'see-through': {
    data: 'SUm8ASAAAAAtrcf1jWrdQ6eoopk1JhrpAAAAAAAAAAAKAAG8AQAQAAAACAAAAAK8BAABAAAAAAAAAIC8BAABAAAAAgAAAIG8BAABAAAAAgAAAIK8CwABAAAAAADAQoO8CwABAAAAAADAQsC8BAABAAAAngAAAMG8BAABAAAAVgAAAMK8BAABAAAA9AAAAMO8BAABAAAAKQEAAAAAAABXTVBIT1RPABEAwHEAAQABYADAAAAMAAAAwAAAAAAEb/8AAQAAAQB8AnAIDyQAAAAAAAAAAAAAAAAAAAAMIlphDSCEBAAYADgAPAARhJwqdDCn4hCh6FdNUEhPVE8AEQDAAQABAAEAgCAIAAAEb/8AAQAAAQA/oR6RSBgANAA8ADwAELgmbIJeoAka',
    colors: [
      [255, 0, 0, 255],
      [0, 0, 255, 128],
    ],
  },
  'in measured light': {
    data: 'SUm8ASAAAAAkw91vA07+S7GFPXd2jck7AAAAAAAAAAAIAAG8AQAQAAAACAAAAAK8BAABAAAAAAAAAIC8BAABAAAAAgAAAIG8BAABAAAAAgAAAIK8CwABAAAAAADAQoO8CwABAAAAAADAQsC8BAABAAAAhgAAAMG8BAABAAAAigAAAAAAAABXTVBIT1RPABEAwHQAAQABYADAAAAMAAAAwAAAAAAEb/8AAQAAAQBhWE04IaAQjsA8MKsOmFR4QQoygAGABIABAIAwqTqYU3iCFCoACAAAAAAAAMLE/TCu+IIVKwAAAAAAAAACMWThliiYZHzphhnAUIOIOIN4ZKDGGN/kIYK+4aKDjDO/5CGSvwA=',
    colors: [
      [255, 0, 0, 255],
      [128, 128, 128, 255],
    ],
  },
  'in inks': {
    data: 'SUm8ASAAAAAkw91vA07+S7GFPXd2jckcAAAAAAAAAAAIAAG8AQAQAAAACAAAAAK8BAABAAAAAAAAAIC8BAABAAAAAgAAAIG8BAABAAAAAgAAAIK8CwABAAAAAADAQoO8CwABAAAAAADAQsC8BAABAAAAhgAAAMG8BAABAAAAiQAAAAAAAABXTVBIT1RPABEAwEEAAQABgMAAAAAMAAAAAMAAAAAAAARv/wABAAABAIHBH+//kDwwg1MICQRgAJAA8ABwEAZ6ZSDgANAA8ADwAAwgNMCQTgAWAB4AHgAUpJIACAAAAAQABKhUiThSHMKHqYTiihBxBxBvCZswl6hCRvChyYT+oQmdwRMQQ6AIEA==',
    colors: [
      [255, 0, 0, 255],
      [127, 127, 127, 255],
    ],
  },
};

/**
 * `drawable` doesn't hold this type, so the bytes are converted instead of coming back as they
 * are.
 */
const shown = (data: Uint8Array) => drawablePicture({ bytes: data, mime: 'image/vnd.ms-photo' });

test('a JPEG XR picture becomes one that pages draw, with its colors and what is see-through', async () => {
  for (const [name, { data, colors }] of Object.entries(pictures)) {
    const picture = await shown(Buffer.from(data, 'base64'));
    const pixels = await sharp(picture!.bytes).ensureAlpha().raw().toBuffer();
    // Four bytes to a point, which `ensureAlpha` guarantees: the second point of the upper row
    // begins at 4.
    const first = [0, 4].map(at => [...pixels.subarray(at, at + 4)]);
    const differences = first.flat().map((value, at) => Math.abs(value - colors.flat()[at]!));
    assert.ok(Math.max(...differences) <= 2, `${name}: ${JSON.stringify(first)}`);
  }
});

test('a damaged or a huge JPEG XR picture isn’t drawn, and the next one is', async () => {
  const whole = Buffer.from(pictures['in inks'].data, 'base64');
  // Zeros from the start of the coded points to the end. `Buffer.from` copies, so `whole` stays
  // intact for the last request.
  const damaged = Buffer.from(whole).fill(0, whole.indexOf('WMPHOTO'));
  const huge = Buffer.from(whole);
  // Width and height are the entries 0xbc80 and 0xbc81, low byte first, with their value 8 bytes
  // in. 30,000 × 30,000 is 900 million points, above `mostPoints`, so no thread is started.
  for (const side of [0x80, 0x81]) huge.writeUInt32LE(30_000, huge.indexOf(Buffer.of(side, 0xbc)) + 8);
  // The whole picture waits behind the damaged one: a failed decoding must not block the queue.
  const answers = await Promise.all([damaged, huge, whole].map(shown));
  assert.deepEqual(
    answers.map(answer => answer?.mime),
    [undefined, undefined, 'image/png'],
  );
});
