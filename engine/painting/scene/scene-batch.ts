// Pages on their way from the page that laid them out to the process that prints them: a few scenes as one
// text, in which fonts, pictures and other shared records stand once. Records that were one are one again
// afterwards, since effects join neighbors that share theirs.
import type { Primitive, Scene } from '#types/scene.ts';

export const mostBatchPages = 4;

interface Pools {
  readonly fonts: unknown[];
  readonly groups: unknown[];
  readonly images: unknown[];
  readonly effects: unknown[];
}

/** Where shared records stand in a primitive. A `shapeReflection` holds its own one level deeper. */
const references = [
  ['rasterGroup', 'groups'],
  ['font', 'fonts'],
  ['dataUri', 'images'],
  ['innerShadow', 'effects'],
  ['reflection', 'effects'],
] as const;

type Fields = Record<string, unknown>;

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** One to four scenes as a text. */
export function encodePdfSceneBatch(scenes: readonly Scene[]): string {
  const pools: Pools = { fonts: [], groups: [], images: [], effects: [] };
  const places = new Map<unknown, number>();
  const pooled = (value: unknown, pool: unknown[]) => {
    let place = places.get(value);
    if (place === undefined) {
      place = pool.push(value) - 1;
      places.set(value, place);
    }
    return place;
  };
  const packed = (primitive: Primitive): Fields => {
    const copy: Fields = { ...primitive };
    for (const [field, pool] of references) {
      if (copy[field] !== undefined) copy[field] = pooled(copy[field], pools[pool]);
    }
    if (isRecord(copy.shapeReflection)) {
      const { reflection } = copy.shapeReflection;
      copy.shapeReflection = { ...copy.shapeReflection, reflection: pooled(reflection, pools.effects) };
    }
    return copy;
  };
  const pages = scenes.map(scene => ({ ...scene, primitives: scene.primitives.map(packed) }));
  return JSON.stringify({ ...pools, pages });
}

/** The scenes of a batch. Throws when it isn't one; whether each scene can be painted is checked elsewhere. */
export function decodePdfSceneBatch(text: string): unknown[] {
  const batch: unknown = JSON.parse(text);
  if (!isBatch(batch)) throw new Error('Invalid PDF scene batch.');
  const resolve = (record: Fields, field: string, pool: readonly unknown[]) => {
    const place = record[field];
    if (place === undefined) return;
    if (!Number.isSafeInteger(place) || !Object.hasOwn(pool, place as number)) {
      throw new Error('Invalid PDF scene resource.');
    }
    record[field] = pool[place as number];
  };
  for (const page of batch.pages) {
    if (!isRecord(page) || !Array.isArray(page.primitives)) throw new Error('Invalid PDF scene batch.');
    for (const primitive of page.primitives) {
      if (!isRecord(primitive)) throw new Error('Invalid PDF scene primitive.');
      for (const [field, pool] of references) resolve(primitive, field, batch[pool]);
      if (isRecord(primitive.shapeReflection))
        resolve(primitive.shapeReflection, 'reflection', batch.effects);
    }
  }
  return batch.pages;
}

function isBatch(value: unknown): value is Pools & { readonly pages: unknown[] } {
  if (!isRecord(value)) return false;
  const { fonts, groups, images, effects, pages } = value;
  return (
    [fonts, groups, effects].every(pool => Array.isArray(pool) && pool.every(isRecord)) &&
    Array.isArray(images) &&
    images.every(image => typeof image === 'string') &&
    Array.isArray(pages) &&
    pages.length >= 1 &&
    pages.length <= mostBatchPages
  );
}
