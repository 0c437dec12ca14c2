import assert from 'node:assert/strict';
import { createHash } from 'node:crypto';
import { test } from 'node:test';
import { iteratedPasswordHashAsync } from '#core/password-hash/iterated.ts';
import { legacyPasswordHash, legacyPasswordKey } from '#core/password-hash/legacy.ts';
import { passwordMatches, wordPasswordHash } from '#core/password-hash/word.ts';

const salt = Uint8Array.from({ length: 16 }, (_, index) => index);

test('the repeated hash is the digest of each hash with its number', async () => {
  const counter = (value: number) => Buffer.from([value, 0, 0, 0]);
  const digest = (...parts: Uint8Array[]) => createHash('sha512').update(Buffer.concat(parts)).digest();
  const start = digest(salt, Buffer.from('pä', 'utf16le'));
  const hashFirst = digest(digest(start, counter(0)), counter(1));
  const counterFirst = digest(counter(1), digest(counter(0), start));
  assert.deepEqual(Buffer.from(await iteratedPasswordHashAsync('pä', salt, 2, 'SHA512')), hashFirst);
  assert.deepEqual(
    Buffer.from(await iteratedPasswordHashAsync('pä', salt, 2, 'SHA-512', 'iterator-first')),
    counterFirst,
  );
});

test('the short hashes of old', () => {
  assert.equal(legacyPasswordHash(''), 'CE4B');
  assert.equal(legacyPasswordHash('password'), '83AF');
  assert.equal(legacyPasswordHash('a'.repeat(20)), legacyPasswordHash('a'.repeat(15)));
  assert.equal(legacyPasswordKey('Example'), 0x64ceed7e);
  assert.equal(legacyPasswordKey(''), 0);
});

test('a document is unprotected by its own password only', () => {
  const stored = wordPasswordHash('secret', salt, 100);
  assert.equal(passwordMatches('secret', stored), true);
  assert.equal(passwordMatches('other', stored), false);
  const unsalted = {
    ...wordPasswordHash('secret', new Uint8Array(), 100, 'SHA-1'),
    salt: undefined,
    algorithmSid: 4,
  };
  assert.equal(passwordMatches('secret', unsalted), true);
  assert.equal(passwordMatches('other', unsalted), false);
  assert.equal(passwordMatches('any', {}), true);
  assert.throws(() => passwordMatches('a', { hash: 'x', algorithmSid: 1 }), /can't check/);
  assert.throws(() => wordPasswordHash('a', salt, 500_001), /can't be checked here/);
});
