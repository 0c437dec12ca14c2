// Which shared strings the cells of a stored sheet show.
import type { PartBytes } from '#core/bytes/spliced-bytes.ts';
import { joinedBytes } from '#core/bytes/spliced-bytes.ts';

const known = new WeakMap<object, ReadonlySet<number>>();
const decoder = new TextDecoder();
const stringCells =
  /<(?:[\w.-]+:)?c\s[^<>]*?\bt=["']s["'][^<>]*>(?:\s*<(?:[\w.-]+:)?f[^<>]*(?:\/>|>[^<]*<\/(?:[\w.-]+:)?f\s*>))?\s*<(?:[\w.-]+:)?v[^<>]*>\s*(\d+)/g;
const slice = 4 * 1024 * 1024;

/** The indexes, found once for each version of a part. `version` is what the bytes belong to. */
export function* usedStrings(
  version: object,
  read: () => PartBytes,
): Generator<undefined, ReadonlySet<number>> {
  const held = known.get(version);
  if (held) return held;
  const bytes = joinedBytes(read());
  const used = new Set<number>();
  for (let from = 0; from < bytes.length; ) {
    const to = rowEndAfter(bytes, from + slice);
    for (const [, index] of decoder.decode(bytes.subarray(from, to)).matchAll(stringCells))
      used.add(Number(index));
    from = to;
    yield;
  }
  known.set(version, used);
  return used;
}

/** Where the next row ends, so that no cell is cut. */
function rowEndAfter(bytes: Uint8Array, from: number): number {
  for (let at = bytes.indexOf(119, from); at >= 0; at = bytes.indexOf(119, at + 1)) {
    if (bytes[at + 1] === 62 && bytes[at - 1] === 111 && bytes[at - 2] === 114) return at + 2;
  }
  return bytes.length;
}
