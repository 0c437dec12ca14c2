// Objects that go to another document have ids of their own there.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { renameEnds } from '#xlsx/edit/objects/connectors/renamed-ends.ts';

/**
 * Counts the ids of the objects and their members from `free` on, and gives those of the objects themselves. Connectors stay
 * attached to what comes along.
 */
export function renumbered(objects: readonly LosslessNode[], free: number): readonly number[] {
  const renamed = new Map<string, string>();
  let next = free;
  const ids = objects.map(object => {
    const id = next;
    for (const named of walk(object, 'cNvPr')) {
      renamed.set(attribute(named, 'id') ?? '', String(next));
      setAttribute(named, 'id', next++);
    }
    return id;
  });
  for (const object of objects) renameEnds(object, id => renamed.get(id));
  return ids;
}
