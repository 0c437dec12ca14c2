/*
 * Checks that `termsOf` finds a text of some length for each needed package, and that it fails for
 * one whose terms nobody knows.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { termsOf } from './licences.ts';
import { neededPackages } from './needed-packages.ts';

test('nothing ships without its terms', t => {
  for (const folder of neededPackages()) assert.ok(termsOf(folder).length > 200, folder);

  const folder = mkdtempSync(join(tmpdir(), 'kestro-terms-'));
  t.after(() => rmSync(folder, { recursive: true, force: true }));
  // No file with terms, no scope that could lead to a sibling, and a licence without a stored
  // text: every way out but the error is closed.
  writeFileSync(join(folder, 'package.json'), JSON.stringify({ name: 'borrowed', license: 'Odd-1.0' }));
  assert.throws(() => termsOf(folder), /borrowed/);
});
