// Objects that other programs made, which slides show as pictures: the files in which these programs keep them.
import { tried, u32 } from '#legacy/shared/bytes.ts';
import type { OldObject } from '#legacy/shared/embedded-files.ts';
import type { PartsByNumber } from './edits.ts';
import { child, inside, type PptRecord, RT, records } from './records.ts';
import { stringOf } from './text.ts';

const icon = 4;
const isPacked = 1;
const programName = 2;

/** By the numbers that shapes have for them. */
export function readObjects(
  document: readonly PptRecord[],
  parts: PartsByNumber,
  inflated: (data: Uint8Array) => Uint8Array,
): ReadonlyMap<number, OldObject> {
  const objects = new Map<number, OldObject>();
  for (const { type, data } of inside(document, RT.externalObjects)) {
    // The same list holds links too, which readLinks takes.
    if (type !== RT.embeddedObject) continue;
    const held = records(data);
    const atom = child(held, RT.externalObjectAtom)?.data;
    // Each is undefined when the atom is missing or ends too early.
    const [aspect, id, part] = [0, 8, 16].map(at => atom && tried(() => u32(atom, at)));
    if (id === undefined || part === undefined) continue;
    // Where two objects have one number, the later replaces the earlier.
    objects.set(id, {
      program: stringOf(child(held, RT.cString, programName)),
      isIcon: aspect === icon,
      // The part is looked up and inflated only on this call, so a missing one throws here and
      // leaves the other objects readable.
      file() {
        const stored = parts.get(part);
        if (stored?.type !== RT.objectStorage) throw new Error('The object is gone');
        // Packed data begins behind four bytes, which must not reach the inflater; other data is
        // given as it is stored.
        return stored.instance === isPacked ? inflated(stored.data.subarray(4)) : stored.data;
      },
    });
  }
  return objects;
}
