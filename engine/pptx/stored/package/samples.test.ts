// Real presentations: each is written back with every part as it was, whether it was read lazily or whole.
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { test } from 'node:test';
import { isEncryptedPackage } from '#core/encryption/encrypted-package.ts';
import { readZipDirectory } from '#core/zip/directory.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { readPackage } from '#pptx/stored/package/read-package.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';
import { sampleFiles } from '#test-support/samples.ts';

const files = sampleFiles('pptx', 'pptm', 'potx', 'thmx');

/**
 * The entries' bytes as stored, by name without a leading slash. Entries for folders are left out,
 * as they hold no part.
 */
function contents(file: Uint8Array): Map<string, Uint8Array> {
  const entries = readZipDirectory(file).filter(entry => !entry.name.endsWith('/'));
  return new Map(entries.map(entry => [entry.name.replace(/^\//, ''), entry.data]));
}

// Skipped where no samples are at hand, since an empty loop would pass without checking anything.
test('every presentation is written back as it was', { skip: files.length === 0 }, () => {
  for (const path of files) {
    const file = new Uint8Array(readFileSync(path));
    // An encrypted presentation isn't a zip file itself, so neither reader could open it.
    if (isEncryptedPackage(file)) continue;
    const before = contents(file);
    // The lazy map can copy entries it never inflated, while `readPackage` has inflated them all;
    // both must lead to the same stored bytes.
    for (const parts of [new LazyPartMap(file), readPackage(file)]) {
      const after = contents(writePackage(parts));
      // Compares the order of the parts too, which a lookup by name would miss.
      assert.deepEqual([...after.keys()], [...before.keys()], path);
      for (const [name, data] of before)
        assert.ok(Buffer.from(data).equals(after.get(name)!), `${path} ${name}`);
    }
  }
});
