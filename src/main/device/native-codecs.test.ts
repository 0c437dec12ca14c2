/*
 * Holds the native codecs and worker threads against the library's own codecs, first on raw bytes
 * and then through a package whose part is inflated ahead. Registering replaces codecs that the
 * whole thread shares, so the library's are taken before any test runs and put back at the end.
 */
import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { codecs, setCodecs } from '#core/bytes/codecs.ts';
import { joinArrays } from '#core/bytes/join-arrays.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { PartCrcError } from '#core/part/errors.ts';
import { runStreamJob, setStreamWorkers } from '#core/stream-workers/pool.ts';
import { registerNativeCodecs } from '#main/device/native-codecs.ts';
import { contentTypes, packageOf } from '#test-support/office-file.ts';

const library = codecs();
/**
 * The shift wraps to 32 bits and the array keeps the low 8, so the data is varied but the same on
 * each run.
 */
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
    // The native inflate stops with an error when its output limit is passed; only its fallback to
    // fflate gives the first 1000 bytes.
    assert.deepEqual(codec.inflate(deflated, 1000), bytes.subarray(0, 1000), 'data beyond the declared size');
    assert.throws(() => codec.inflate(deflated.subarray(0, 900), bytes.length));
    // A checksum can be carried on: the sum of the first 7 bytes seeds that of the rest.
    assert.equal(
      codec.crc32(bytes.subarray(7), codec.crc32(bytes.subarray(0, 7), 0)),
      library.crc32(bytes, 0),
    );
  }
  const crc = library.crc32(bytes, 0);
  // Copies go to the jobs, so the arrays compared later stay whole even if a buffer is transferred
  // to the worker.
  const made = await runStreamJob({ kind: 'deflate', data: bytes.slice() });
  assert.deepEqual(library.inflate(made!.data!, bytes.length), bytes);
  const inflated: Uint8Array[] = [];
  const job = { kind: 'inflate', data: deflated.slice(), size: bytes.length } as const;
  assert.deepEqual(await runStreamJob(job, piece => inflated.push(piece)), { crc });
  assert.deepEqual(joinArrays(inflated), bytes);
  // Unlike the codecs, a job doesn't cut data that exceeds its size: it gives no result.
  assert.equal(await runStreamJob({ kind: 'inflate', data: deflated.slice(), size: 1000 }), undefined);
});

test('a part can be read while a worker inflates it', async () => {
  registerNativeCodecs();
  const text = Array.from({ length: 300_000 }, (_, index) => `<v>${(index * 7919) % 100_003}</v>`).join('');
  const content = new TextEncoder().encode(text);
  const open = (damage = 0) => {
    const file = packageOf({ '[Content_Types].xml': contentTypes({}), 'sheet.xml': text });
    if (damage > 0) file.fill(255, damage, damage + 4000);
    return new OfficePackage(file, undefined, { checkCrcs: true });
  };
  const pkg = open();
  const whole = pkg.inflateAhead('sheet.xml');
  // Taken before anything is awaited, while the part is still growing.
  const pending = pkg.partPending('sheet.xml')!;
  const lengths = [pending.head.length];
  while (!pending.ready) {
    await pending.grown();
    lengths.push(pending.head.length);
  }
  await whole;
  assert.ok(lengths[0]! > 0 && lengths.length > 3, `came in pieces: ${lengths}`);
  assert.deepEqual(pending.head, content);
  assert.equal(pkg.partPeek('sheet.xml').buffer, pending.head.buffer, 'a read takes what has come');

  const early = open();
  const late = early.inflateAhead('sheet.xml');
  // No await comes between the two calls, so no message from the worker can be handled before this
  // read.
  assert.deepEqual(early.bytes('sheet.xml'), content, 'a read that comes first does the work itself');
  await late;
  assert.equal(early.partPending('sheet.xml'), undefined);

  const damaged = open(300_000);
  // Inflating ahead doesn't reject on damaged data; the error comes out at the read.
  await damaged.inflateAhead('sheet.xml');
  assert.ok(damaged.partPending('sheet.xml')!.ready);
  assert.throws(() => damaged.bytes('sheet.xml'), PartCrcError);
});
