// Real documents: each is read whole and written back with every part as it was, or refused with a reason.
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { test } from 'node:test';
import { isEncryptedPackage } from '#core/encryption/encrypted-package.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { readZipDirectory } from '#core/zip/directory.ts';
import { registerNativeCodecs } from '#main/device/native-codecs.ts';
import { sampleFiles } from '#test-support/samples.ts';

const mostMs = 10_000;

/** What a reader may say to a file that it doesn't open. */
const reasons = /Invalid ZIP|Not an OOXML package|is damaged: |can't be (?:opened|read)|too large to open/;

/** Of two entries with one name the later one counts. A careless writer's small letters aren't kept. */
function entriesOf(file: Uint8Array) {
  return new Map(readZipDirectory(file).map(entry => [entry.name.toLowerCase(), entry]));
}

function roundTrip(file: Uint8Array): void {
  const opened = new OfficePackage(file);
  for (const part of opened.partNames()) if (/\.(?:xml|rels)$/i.test(part)) opened.xml(part);
  // As after an edit: the file can't simply be given back.
  opened.adoptPart('kestro/note.txt', new Uint8Array(10));
  const written = entriesOf(opened.toBytesView());
  for (const { name, method, data, size } of entriesOf(file).values()) {
    if (name.endsWith('/')) continue;
    const copy = written.get(name.toLowerCase());
    assert.deepEqual([copy?.method, copy?.size], [method, size], name);
    assert.ok(Buffer.from(copy!.data).equals(data), name);
  }
}

test('every sample is written back as it was, or refused with a reason', {
  skip: sampleFiles().length === 0,
}, () => {
  registerNativeCodecs();
  for (const path of sampleFiles()) {
    const file = new Uint8Array(readFileSync(path));
    const began = performance.now();
    try {
      if (!isEncryptedPackage(file)) roundTrip(file);
    } catch (error) {
      if (error instanceof assert.AssertionError) throw error;
      assert.match(String(error), reasons, path);
    }
    assert.ok(performance.now() - began < mostMs, `${path} took too long`);
  }
});
