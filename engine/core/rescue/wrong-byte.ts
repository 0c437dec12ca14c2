// Finds the one wrong byte in stored data, by the checksum that was saved with it.
import { crc32 } from '#core/bytes/codecs.ts';

/** The one byte whose change gives the bytes the expected checksum; nothing when none or several do. */
export function wrongByte(
  data: Uint8Array,
  crc: number,
): { readonly offset: number; readonly value: number } | undefined {
  let syndrome = (crc32(data) ^ crc) >>> 0;
  if (syndrome === 0) return undefined;
  const { steps, byteOfTop } = crcSteps();
  let fix: { offset: number; value: number } | undefined;
  // What a wrong byte leaves in the checksum is carried on by every byte after it; this walks it back.
  for (let offset = data.length - 1; offset >= 0; offset--) {
    const error = byteOfTop[syndrome >>> 24]!;
    if (error !== 0 && steps[error] === syndrome) {
      if (fix !== undefined) return undefined;
      fix = { offset, value: data[offset]! ^ error };
    }
    syndrome = (((syndrome ^ steps[error]!) << 8) | error) >>> 0;
  }
  return fix !== undefined && crc32(data.with(fix.offset, fix.value)) === crc ? fix : undefined;
}

let made: { readonly steps: Uint32Array; readonly byteOfTop: Uint8Array } | undefined;

/** The checksum's step for each byte, and which byte's step has a given top byte. */
export function crcSteps() {
  if (made === undefined) {
    const steps = Uint32Array.from({ length: 256 }, (_, byte) => {
      let step = byte;
      for (let bit = 0; bit < 8; bit++) step = step & 1 ? 0xedb88320 ^ (step >>> 1) : step >>> 1;
      return step >>> 0;
    });
    const byteOfTop = new Uint8Array(256);
    steps.forEach((step, byte) => {
      byteOfTop[step >>> 24] = byte;
    });
    made = { steps, byteOfTop };
  }
  return made;
}
