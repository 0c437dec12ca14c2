import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { codecs, setCodecs } from '#core/bytes/codecs.ts';
import { runStreamJob, setStreamWorkers } from '#core/stream-workers/pool.ts';
import { registerNativeCodecs } from '#main/device/native-codecs.ts';

const library = codecs();
const bytes = Uint8Array.from({ length: 300_000 }, (_, index) => (index * index) >> 5);

after(() => {
  setCodecs(library);
  setStreamWorkers(undefined);
});

test('native codecs and workers give what the library gives', async () => {
  registerNativeCodecs();
  const native = codecs();
  const deflated = native.deflate(bytes);
  for (const codec of [library, native]) {
    assert.deepEqual(codec.inflate(deflated, bytes.length), bytes);
    assert.deepEqual(codec.inflate(deflated, 1000), bytes.subarray(0, 1000), 'data beyond the declared size');
    assert.throws(() => codec.inflate(deflated.subarray(0, 900), bytes.length));
    assert.equal(
      codec.crc32(bytes.subarray(7), codec.crc32(bytes.subarray(0, 7), 0)),
      library.crc32(bytes, 0),
    );
  }
  const crc = library.crc32(bytes, 0);
  const made = await runStreamJob({ kind: 'deflate', data: bytes.slice() });
  assert.deepEqual(library.inflate(made!.data!, bytes.length), bytes);
  assert.deepEqual(await runStreamJob({ kind: 'inflate', data: deflated.slice(), size: bytes.length }), {
    data: bytes,
    crc,
  });
  assert.equal(await runStreamJob({ kind: 'inflate', data: deflated.slice(), size: 1000 }), undefined);
});
