// The encrypted package: its length, and its bytes in segments that are encrypted each for itself.
import { concatBytes } from '@noble/hashes/utils.js';
import { digestFor } from '#core/password-hash/digests.ts';
import { blockEncrypter, decryptBlocks } from './aes.ts';
import type { KeyData } from './key-data.ts';

const segmentBytes = 4096;
const blockBytes = 16;
const lengthBytes = 8;

/** The length that a package's stream states for it. Fails when there aren't that many bytes. */
export function statedLength(stream: Uint8Array): number {
  if (stream.length < lengthBytes) throw new Error('The encrypted package is damaged.');
  const length = Number(new DataView(stream.buffer, stream.byteOffset).getBigUint64(0, true));
  if (length > stream.length - lengthBytes) throw new Error('The encrypted package is damaged.');
  return length;
}

/** The first block is mixed with this: the key data's salt and a number or name, digested. */
export function derivedIv({ salt, hashAlgorithm }: KeyData, block: Uint8Array): Uint8Array {
  const digest = digestFor(hashAlgorithm)!(concatBytes(salt, block));
  const iv = new Uint8Array(blockBytes).fill(0x36);
  iv.set(digest.subarray(0, blockBytes));
  return iv;
}

function segmentIv(keyData: KeyData, index: number): Uint8Array {
  return derivedIv(keyData, new Uint8Array(Uint32Array.of(index).buffer));
}

/** The plain package of a stream. */
export async function decryptPackage(
  keyData: KeyData,
  key: Uint8Array,
  stream: Uint8Array,
): Promise<Uint8Array> {
  const length = statedLength(stream);
  if (length === 0) return new Uint8Array();
  const whole = stream.length - lengthBytes - ((stream.length - lengthBytes) % blockBytes);
  const data = stream.subarray(lengthBytes, lengthBytes + Math.min(whole, roundUp(length)));
  if (data.length < length) throw new Error('The encrypted package is damaged.');
  // One chain through everything is decrypted at once; only the first block of each segment then needs its own vector
  // in place of the block before it.
  const plain = await decryptBlocks(key, segmentIv(keyData, 0), data);
  for (let start = segmentBytes; start < length; start += segmentBytes) {
    const iv = segmentIv(keyData, start / segmentBytes);
    for (let at = 0; at < blockBytes; at++) plain[start + at]! ^= data[start + at - blockBytes]! ^ iv[at]!;
  }
  return plain.subarray(0, length);
}

/** The stream of a plain package. */
export async function encryptPackage(
  keyData: KeyData,
  key: Uint8Array,
  bytes: Uint8Array,
): Promise<Uint8Array> {
  const stream = new Uint8Array(lengthBytes + roundUp(bytes.length));
  new DataView(stream.buffer).setBigUint64(0, BigInt(bytes.length), true);
  const encrypt = await blockEncrypter(key);
  const together = 64 * segmentBytes;
  for (let from = 0; from < bytes.length; from += together) {
    const starts = [];
    for (let start = from; start < Math.min(from + together, bytes.length); start += segmentBytes)
      starts.push(start);
    await Promise.all(
      starts.map(async start => {
        const segment = bytes.subarray(start, start + segmentBytes);
        const padded = new Uint8Array(roundUp(segment.length));
        padded.set(segment);
        stream.set(await encrypt(segmentIv(keyData, start / segmentBytes), padded), lengthBytes + start);
      }),
    );
  }
  return stream;
}

function roundUp(length: number): number {
  return Math.ceil(length / blockBytes) * blockBytes;
}
