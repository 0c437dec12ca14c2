// Reads of the little-endian records in which the 97-2003 formats keep everything.
import { UserFacingError } from '#types/errors.ts';

/** The `length` bytes from `at` on. Fails past the end, like all reads here: a damaged record never gives made-up values. */
export function stretch(data: Uint8Array, at: number, length: number): Uint8Array {
  check(data, at, length);
  return data.subarray(at, at + length);
}

export function u8(data: Uint8Array, at: number): number {
  check(data, at, 1);
  return data[at]!;
}

export function u16(data: Uint8Array, at: number): number {
  check(data, at, 2);
  return data[at]! | (data[at + 1]! << 8);
}

export function u32(data: Uint8Array, at: number): number {
  return i32(data, at) >>> 0;
}

export const i16 = (data: Uint8Array, at: number): number => (u16(data, at) << 16) >> 16;

export function i32(data: Uint8Array, at: number): number {
  check(data, at, 4);
  return data[at]! | (data[at + 1]! << 8) | (data[at + 2]! << 16) | (data[at + 3]! << 24);
}

export function f64(data: Uint8Array, at: number): number {
  check(data, at, 8);
  return new DataView(data.buffer, data.byteOffset + at, 8).getFloat64(0, true);
}

/** Text of 16-bit letters; half pairs stay as they are. */
export function utf16(data: Uint8Array, at: number, letters: number): string {
  const bytes = stretch(data, at, letters * 2);
  const pieces: string[] = [];
  for (let from = 0; from < letters; from += 4096) {
    const codes: number[] = [];
    const to = Math.min(letters, from + 4096);
    for (let index = from; index < to; index++) codes.push(bytes[index * 2]! | (bytes[index * 2 + 1]! << 8));
    pieces.push(String.fromCharCode(...codes));
  }
  return pieces.join('');
}

function check(data: Uint8Array, at: number, length: number): void {
  if (!(at >= 0 && length >= 0 && at + length <= data.length)) {
    throw new RangeError(`${length} bytes at ${at} lie outside of ${data.length}`);
  }
}

/**
 * What `read` gives; nothing when it fails, and `missed` is told: one damaged item never costs the rest of a file. A
 * refusal that the person is to read goes on.
 */
export function tried<Value>(read: () => Value, missed?: () => void): Value | undefined {
  try {
    return read();
  } catch (error) {
    if (error instanceof UserFacingError) throw error;
    missed?.();
    return undefined;
  }
}

/** Such as "{04E1BEA4-D4E9-41FC-860A-6189D984944E}". */
export function guidText(data: Uint8Array, at: number): string {
  const hex = (from: number, to: number) => {
    const step = from <= to ? 1 : -1;
    const count = Math.abs(to - from) + 1;
    const byte = (index: number) => u8(data, at + from + index * step).toString(16);
    return Array.from({ length: count }, (_, index) => byte(index).padStart(2, '0')).join('');
  };
  return `{${[hex(3, 0), hex(5, 4), hex(7, 6), hex(8, 9), hex(10, 15)].join('-').toUpperCase()}}`;
}
