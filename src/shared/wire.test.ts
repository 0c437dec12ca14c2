/*
 * Sends values through the frame encoding and back, and holds the decoder to what the encoder can
 * write. `message` wraps each value, so paths in heads and errors begin with `value`. Frames built
 * by hand then show that damaged ones throw. The last tests take errors across, whose class has to
 * survive.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ActionableError, UserFacingError } from '#types/errors.ts';
import { decodeFrame, encodeFrame, errorFromWire, type Frame, wireError } from './wire.ts';

const message = (value: unknown): Frame => ({ kind: 'message', channel: 'a:b', value });

test('a message arrives as it was sent, with its byte arrays', () => {
  const shared = new Uint8Array([9, 8, 7]);
  const values = [
    undefined,
    null,
    'ä😀',
    shared,
    Buffer.from('abc').subarray(1),
    [1, undefined, null, new Float64Array([0.5, -2])],
    { name: 'x', parts: [{ bytes: shared }, { bytes: new Uint8Array() }], more: { deep: shared } },
  ];
  for (const value of values) {
    const sent = message(value);
    const frame = encodeFrame(sent);
    // A socket hands over bytes that begin anywhere in its own buffer.
    const shifted = new Uint8Array(frame.length + 3).subarray(3);
    // These bytes begin at offset 3, so `decodeFrame` has to copy them first: a `Float64Array`
    // can't view memory off a multiple of 8.
    shifted.set(frame);
    for (const bytes of [frame, shifted]) {
      const { value: received } = decodeFrame(bytes) as { value?: unknown };
      assert.deepEqual(received, value instanceof Buffer ? new Uint8Array(value) : value);
    }
  }
});

test('the sender keeps its own value', () => {
  const value = { bytes: new Uint8Array([1]), list: [new Uint8Array([2])] };
  // Encoding puts `null` where the arrays stood, which must happen in copies of the record and its
  // list.
  encodeFrame(message(value));
  assert.deepEqual(value, { bytes: new Uint8Array([1]), list: [new Uint8Array([2])] });
});

test('what would arrive as something else is refused', () => {
  for (const value of [new Map(), new Date(), () => 0, Number.NaN, 1n, new DataView(new ArrayBuffer(1))])
    assert.throws(() => encodeFrame(message({ a: [value] })), /value\.a\.0/);
});

test('a forged head reaches nothing outside its own message', () => {
  const forged = (head: unknown) => {
    const text = new TextEncoder().encode(JSON.stringify(head));
    // Four bytes of length and the text, padded to a multiple of 8, then 8 bytes of data: a length
    // of 1 fits, 99 doesn't.
    const bytes = new Uint8Array(Math.ceil((text.length + 4) / 8) * 8 + 8);
    new DataView(bytes.buffer).setUint32(0, text.length, true);
    bytes.set(text, 4);
    return bytes;
  };
  const frame = { kind: 'message', channel: 'c', value: { a: null, b: 1 } };
  // In turn: a key that the frame doesn't own, one that is merely inherited, a place that holds 1
  // instead of `null`, a length past the end, and a kind that isn't an own key of the array table.
  for (const aside of [
    [['__proto__', 'polluted'], 'Uint8Array', 1],
    [['value', 'constructor'], 'Uint8Array', 1],
    [['value', 'b'], 'Uint8Array', 1],
    [['value', 'a'], 'Uint8Array', 99],
    [['value', 'a'], 'constructor', 1],
  ])
    assert.throws(() => decodeFrame(forged([frame, [aside]])), /Damaged message/);
  // Read little-endian, the first four bytes announce a head of 65535 bytes in a frame of five.
  assert.throws(() => decodeFrame(new Uint8Array([255, 255, 0, 0, 1])), /cut short/);
});

test('errors that a person reads arrive as what they were', () => {
  const action = { label: 'Try again', command: 'file.save' };
  const back = errorFromWire(wireError(new ActionableError('Disk full', action)));
  assert.ok(back instanceof ActionableError);
  assert.deepEqual(back.action, action);
  assert.ok(errorFromWire(wireError(new UserFacingError('No'))) instanceof UserFacingError);
  assert.equal(errorFromWire(wireError('text')).message, 'text');
});

test('a page knows errors for people that its bridge has made, with a class of its own', async () => {
  // The query makes the loader evaluate the module a second time, which gives classes of another
  // identity.
  const bridge: typeof import('#types/errors.ts') = await import(
    `${import.meta.resolve('#types/errors.ts')}?bridge`
  );
  assert.notEqual(bridge.UserFacingError, UserFacingError);
  assert.ok(new bridge.UserFacingError('Full') instanceof UserFacingError);
  assert.ok(
    new bridge.ActionableError('Full', { label: 'Save', command: 'save' }) instanceof ActionableError,
  );
  assert.ok(!(new bridge.UserFacingError('Full') instanceof ActionableError));
  assert.ok(!(new Error('raw') instanceof UserFacingError));
});
