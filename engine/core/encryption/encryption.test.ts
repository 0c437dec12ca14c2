/*
 * Tests password encryption from whole file to whole file, and the compound files that carry it.
 * Files of the present form are made by the code under test and then changed to see what is
 * refused. The earlier form is only read by that code, so its file is put together by hand with
 * Node's own cipher. The last case checks the container alone, with streams of many sizes.
 */
import assert from 'node:assert/strict';
import { createCipheriv, createHash } from 'node:crypto';
import { test } from 'node:test';
import { CompoundFile } from '#core/compound-file/read.ts';
import { writeCompoundFile } from '#core/compound-file/write.ts';
import { dataSpacesStreams } from '#core/encryption/data-spaces.ts';
import {
  decryptPackageWithPassword,
  encryptPackageWithPassword,
  isEncryptedPackage,
} from '#core/encryption/encrypted-package.ts';
import { standardKey } from '#core/encryption/standard.ts';
import { wordFile } from '#test-support/office-file.ts';

/**
 * One byte more than 4096, so the last block is never full; the values wrap at 256.
 */
const plain = Uint8Array.from({ length: 4097 }, (_, index) => index * 7);
const decode = (bytes: Uint8Array) => new TextDecoder().decode(bytes);

test('an encrypted package opens with its password, and with no other', async () => {
  const file = await encryptPackageWithPassword(plain, 'pässword');
  assert.equal(isEncryptedPackage(file), true);
  // Eight bytes of length come before the data, and 4097 bytes are filled up to 257 blocks of 16,
  // which is 4112.
  assert.equal(new CompoundFile(file).stream('EncryptedPackage')!.length, 8 + 4112);
  assert.deepEqual(await decryptPackageWithPassword(file, 'pässword'), plain);
  await assert.rejects(decryptPackageWithPassword(file, 'password'), { name: 'IncorrectPasswordError' });
});

test('other files are not taken for encrypted packages', () => {
  assert.equal(isEncryptedPackage(wordFile('')), false);
  assert.equal(isEncryptedPackage(writeCompoundFile({ WordDocument: plain })), false);
  // The cut file still begins like a compound file but lacks the rest, and the answer must be
  // false, not an exception.
  assert.equal(isEncryptedPackage(writeCompoundFile({ WordDocument: plain }).subarray(0, 600)), false);
});

test('what the header says is checked before it is believed', async () => {
  const file = new CompoundFile(await encryptPackageWithPassword(plain, 'a'));
  const info = decode(file.stream('EncryptionInfo')!);
  const stream = file.stream('EncryptedPackage')!;
  const tooLong = stream.slice();
  // Raises the third byte of the little-endian length: 4097 becomes 4097 + 65536 = 69633, more
  // than the stream holds.
  tooLong[2] = 1;
  // The text replacements change the first match, which for the key size, hash size and salt is in
  // keyData. Changing the first character turns version 4.4 into 1.4. Where no stream is given,
  // the intact one is used.
  const refused: [RegExp, string, Uint8Array?][] = [
    [/AES ChainingModeCFB/, info.replace('ChainingModeCBC', 'ChainingModeCFB')],
    [/is damaged/, info.replace('keyBits="256"', 'keyBits="512"')],
    [/is damaged/, info.replace('hashSize="64"', 'hashSize="65"')],
    [/is damaged/, info.replace(/saltValue="[^"]+"/, 'saltValue=""')],
    [/is damaged/, info.replace('spinCount="100000"', 'spinCount="900000000"')],
    [/with a certificate/, info.replaceAll('p:encryptedKey', 'c:other')],
    [/older kind of encryption/, info.replace('\u0004', '\u0001')],
    [/The encrypted package is damaged/, info, tooLong],
  ];
  for (const [message, text, data = stream] of refused) {
    const changed = writeCompoundFile({
      EncryptionInfo: new TextEncoder().encode(text),
      EncryptedPackage: data,
    });
    await assert.rejects(decryptPackageWithPassword(changed, 'a'), { message });
  }
});

test('a package in the earlier form opens too', async () => {
  const salt = plain.slice(0, 16);
  // The verifier fields are just filled with the salt here; the header below carries other ones
  // and still opens with this key.
  const key = await standardKey(
    { keyBits: 128, salt, encryptedVerifier: salt, encryptedVerifierHash: salt },
    'b',
  );
  const encrypt = (data: Uint8Array) => {
    const cipher = createCipheriv('aes-128-ecb', key, null).setAutoPadding(false);
    // Automatic padding is off, so the data is filled with zeros to whole blocks by hand: the
    // 20-byte digest becomes 32.
    const padded = Buffer.alloc(Math.ceil(data.length / 16) * 16);
    padded.set(data);
    return Buffer.concat([cipher.update(padded), cipher.final()]);
  };
  const numbers = (...values: number[]) => Buffer.from(Uint32Array.from(values).buffer);
  const verifier = plain.slice(40, 56);
  // The first number is stored as the bytes 4, 0, 2, 0, which is version 4.2 and leads to
  // `decryptStandard`. The 32 is the size of the eight numbers after it, and 16 and 20 are the
  // lengths of the salt and of the digest before filling.
  const info = Buffer.concat([
    numbers(0x0002_0004, 0x24, 32, 0x24, 0, 0, 0x8004, 128, 0, 0, 0),
    numbers(16),
    salt,
    encrypt(verifier),
    numbers(20),
    encrypt(createHash('sha1').update(verifier).digest()),
  ]);
  const stream = Buffer.concat([numbers(plain.length, 0), encrypt(plain)]);
  const file = writeCompoundFile({ EncryptionInfo: info, EncryptedPackage: stream });
  assert.deepEqual(await decryptPackageWithPassword(file, 'b'), plain);
  await assert.rejects(decryptPackageWithPassword(file, 'c'), { name: 'IncorrectPasswordError' });
});

test('compound files keep streams of every size, in storages of any depth', () => {
  // Compound files keep streams below 4096 bytes in small sectors of 64, so the sizes lie on both
  // sides of each limit. With sectors of 512 bytes, the largest needs more allocation tables than
  // the 109 that the header lists, which reach 109 × 128 × 512 = 7143424 bytes.
  const sizes = [0, 1, 63, 64, 4095, 4096, 70_000, 8_000_000];
  const streams = Object.fromEntries(
    sizes.map(size => [`a${size % 3}/Folder/${size}`, new Uint8Array(size).fill(size % 251)]),
  );
  const file = new CompoundFile(writeCompoundFile({ ...streams, ...dataSpacesStreams() }));
  for (const [path, data] of Object.entries(streams)) assert.deepEqual(file.stream(path), data, path);
  // The text has 30 characters: 4 bytes of length, 60 of UTF-16 and three numbers of 4 make 76.
  assert.equal(file.stream('\u0006DataSpaces/Version')!.length, 76);
  // `a0` is a storage that holds streams, not a stream itself.
  assert.equal(file.stream('a0'), undefined);
});
