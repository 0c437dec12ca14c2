// Old workbooks that are encrypted with the password that the format itself names: whoever only protects a workbook gets
// such a file, and nobody ever typed a password for it.
import { createHash } from 'node:crypto';
import { stretch, u16, u32 } from '#legacy/shared/bytes.ts';
import { biffRecords } from '#legacy/workbook/records/biff-records.ts';
import { bookRecord } from '#legacy/workbook/records/record-types.ts';

const givenPassword = Buffer.from('VelvetSweatshop', 'utf16le');
const blockBytes = 1024;

/** The key for each stretch of 1024 bytes. */
type BlockKey = (block: number) => Uint8Array;

/** The stream in the clear; nothing when it has a password that somebody chose. A plain stream is returned as it is. */
export function decryptedStream(stream: Uint8Array): Uint8Array | undefined {
  // It stands at the beginning, in front of all that is encrypted.
  const info = biffRecords(stream)
    .take(8)
    .find(({ type }) => type === bookRecord.filePass)?.data;
  if (!info) return stream;
  const key = u16(info, 0) === 1 ? (u16(info, 4) === 1 ? olderKey(info) : newerKey(info)) : undefined;
  return key && decrypted(stream, key);
}

const digest = (name: 'md5' | 'sha1', ...pieces: readonly Uint8Array[]): Uint8Array => {
  const hash = createHash(name);
  for (const piece of pieces) hash.update(piece);
  return hash.digest();
};

function number(value: number): Uint8Array {
  const bytes = new Uint8Array(4);
  new DataView(bytes.buffer).setUint32(0, value, true);
  return bytes;
}

function olderKey(info: Uint8Array): BlockKey | undefined {
  const salt = stretch(info, 6, 16);
  const password = digest('md5', givenPassword).subarray(0, 5);
  const mixed = digest('md5', ...Array.from({ length: 16 }, () => [password, salt]).flat()).subarray(0, 5);
  const key: BlockKey = block => digest('md5', mixed, number(block));
  return opens(key, stretch(info, 22, 16), stretch(info, 38, 16), 'md5') ? key : undefined;
}

function newerKey(info: Uint8Array): BlockKey | undefined {
  const header = 14;
  const verifier = header + u32(info, 10);
  const bytes = Math.max(u32(info, header + 16), 40) / 8;
  const mixed = digest('sha1', stretch(info, verifier + 4, 16), givenPassword);
  const key: BlockKey = block => {
    const whole = digest('sha1', mixed, number(block)).subarray(0, bytes);
    if (bytes !== 5) return whole;
    const padded = new Uint8Array(16);
    padded.set(whole);
    return padded;
  };
  const length = Math.min(u32(info, verifier + 36), 20);
  return opens(key, stretch(info, verifier + 20, 16), stretch(info, verifier + 40, length), 'sha1')
    ? key
    : undefined;
}

function opens(key: BlockKey, test: Uint8Array, result: Uint8Array, hash: 'md5' | 'sha1'): boolean {
  const signs = keyStream(key(0), test.length + result.length);
  const plain = (bytes: Uint8Array, from: number) => bytes.map((byte, at) => byte ^ signs[from + at]!);
  return Buffer.compare(digest(hash, plain(test, 0)), plain(result, test.length)) === 0;
}

/** What RC4 lays over the bytes. */
function keyStream(key: Uint8Array, length: number): Uint8Array {
  const state = Uint8Array.from({ length: 256 }, (_, index) => index);
  for (let index = 0, other = 0; index < 256; index++) {
    other = (other + state[index]! + key[index % key.length]!) & 255;
    [state[index], state[other]] = [state[other]!, state[index]!];
  }
  const signs = new Uint8Array(length);
  for (let at = 0, one = 0, other = 0; at < length; at++) {
    one = (one + 1) & 255;
    other = (other + state[one]!) & 255;
    [state[one], state[other]] = [state[other]!, state[one]!];
    signs[at] = state[(state[one]! + state[other]!) & 255]!;
  }
  return signs;
}

/** These are needed before anybody has a key. */
const plainRecords = new Set<number>([
  bookRecord.bof,
  bookRecord.filePass,
  bookRecord.interfaceHeader,
  bookRecord.userExclusive,
  bookRecord.fileLock,
  bookRecord.fileInfo,
  bookRecord.fileInfoMore,
]);

function decrypted(stream: Uint8Array, key: BlockKey): Uint8Array {
  const plain = stream.slice();
  let block = -1;
  let signs = new Uint8Array();
  const open = (from: number, to: number) => {
    for (let at = from; at < to; at++) {
      if (Math.floor(at / blockBytes) !== block) {
        block = Math.floor(at / blockBytes);
        signs = keyStream(key(block), blockBytes) as typeof signs;
      }
      plain[at]! ^= signs[at % blockBytes]!;
    }
  };
  // Each record by itself: heads stay readable, and where a sheet begins is told in the clear.
  for (let at = 0; at + 4 <= stream.length; ) {
    const [type, length] = [u16(stream, at), u16(stream, at + 2)];
    const end = Math.min(at + 4 + length, stream.length);
    if (!plainRecords.has(type)) open(at + 4 + (type === bookRecord.boundSheet ? 4 : 0), end);
    at = end;
  }
  return plain;
}
