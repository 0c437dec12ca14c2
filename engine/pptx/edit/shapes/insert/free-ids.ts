// Ids for new shapes.
import { usedShapeIds } from '#pptx/stored/shape-index/shape-index.ts';

/** Gives each new shape an id of its own: the one asked for when it is free, else the lowest from 2. */
export function makeInsertedShapeIdAllocator(
  text: string,
  retired: Iterable<string> = [],
): (requested?: string | null) => string {
  const used = new Set([...usedShapeIds(text), ...retired, '1']);
  return requested => {
    let id = requested && /^[1-9]\d{0,9}$/.test(requested) && Number(requested) < 2 ** 31 ? requested : '';
    if (id === '' || used.has(id)) {
      let next = 2;
      while (used.has(String(next))) next++;
      id = String(next);
    }
    used.add(id);
    return id;
  };
}
