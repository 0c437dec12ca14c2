// Compressed streams as PDFs hold them: deflate data between two bytes that say so and a checksum.
import { deflate } from '#core/bytes/codecs.ts';
import { joinArrays } from '#core/bytes/join-arrays.ts';

const head = Uint8Array.of(0x78, 0x9c);

export function flateData(bytes: Uint8Array): Uint8Array {
  const sum = new Uint8Array(4);
  new DataView(sum.buffer).setUint32(0, adler32(bytes));
  return joinArrays([head, deflate(bytes), sum]);
}

const modulus = 65_521;
/** So many bytes can be added before the sums outgrow 32 bits. */
const bytesAtOnce = 5_552;

function adler32(bytes: Uint8Array): number {
  let [low, high] = [1, 0];
  for (let start = 0; start < bytes.length; start += bytesAtOnce) {
    const end = Math.min(start + bytesAtOnce, bytes.length);
    for (let at = start; at < end; at++) {
      low += bytes[at]!;
      high += low;
    }
    low %= modulus;
    high %= modulus;
  }
  return high * 65_536 + low;
}
