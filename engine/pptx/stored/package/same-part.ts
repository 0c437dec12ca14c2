// Tells whether two versions of a package hold the same part, if possible without inflating it.
import { sameBytes } from '#core/bytes/same-bytes.ts';
import { LazyPartMap } from './lazy-part-map.ts';
import type { PartMap } from './part-map.ts';

/** Whether a part is the same in both; one that is missing from both is. */
export function isSamePart(one: PartMap, other: PartMap, name: string): boolean {
  const [first, second] = [storedIn(one, name), storedIn(other, name)];
  if (first && second) {
    if (first === second) return true;
    if (first.size !== second.size || first.crc !== second.crc) return false;
    if (first.method === second.method && sameBytes(first.data, second.data)) return true;
  }
  return sameBytes(one.get(name), other.get(name));
}

/** The entry that holds the part as it is; nothing for a part that was changed or added. */
function storedIn(parts: PartMap, name: string) {
  return parts instanceof LazyPartMap && parts.isUnchanged(name) ? parts.sourceEntry(name) : undefined;
}
