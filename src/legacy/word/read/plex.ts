// Tables that say something of places in the text: all places first, then a record for each.
import { u32 } from '#legacy/shared/bytes.ts';

export interface PlexEntry {
  readonly start: number;
  readonly end: number;
  readonly data: Uint8Array;
}

/** The entries of a table whose records have that size; those that its bytes hold whole. */
export function plexEntries(plc: Uint8Array, size: number): readonly PlexEntry[] {
  const count = Math.max(0, Math.floor((plc.length - 4) / (4 + size)));
  return Array.from({ length: count }, (_, index) => {
    const at = (count + 1) * 4 + index * size;
    return {
      start: u32(plc, index * 4),
      end: u32(plc, index * 4 + 4),
      data: plc.subarray(at, at + size),
    };
  });
}
