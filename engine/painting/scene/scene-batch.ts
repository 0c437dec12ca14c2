// Pages on their way from where they were laid out to where they are painted: a few at a time, as bytes that whoever
// hands them on needn't read. A page is JSON in which fonts and other shared records stand once; its pictures lie beside
// it. Records that were one are one again afterwards, since effects join neighbors that share theirs.
import { joinArrays } from '#core/bytes/join-arrays.ts';
import type { Primitive, Scene, SceneFont } from '#types/scene.ts';
import { isScene } from './scene-check.ts';

export const mostBatchPages = 4;

/** What is known of a batch without reading its pages. */
export interface SceneBatch {
  /** Every family that a text asks for, also as a fallback. */
  readonly families: readonly string[];
  readonly pages: readonly PackedPage[];
}

export interface PackedPage {
  readonly scene: Uint8Array;
  /** Addresses as texts; one that several pages show is the same array. */
  readonly pictures: readonly Uint8Array[];
}

/** The head of a batch. The pictures follow it, then the pages. */
interface Head {
  readonly families: readonly string[];
  /** How long each is. */
  readonly pictures: readonly number[];
  /** How long each is, and the places of its pictures. */
  readonly pages: readonly (readonly [length: number, pictures: readonly number[]])[];
}

/** Where shared records stand in a primitive. A `shapeReflection` holds its own one level deeper. */
const references = [
  ['font', 'fonts'],
  ['clip', 'clips'],
  ['rasterGroup', 'groups'],
  ['innerShadow', 'effects'],
  ['reflection', 'effects'],
] as const;

type Fields = Record<string, unknown>;

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Each value once, at the place where it was first asked for. */
class Places<Value> {
  readonly values: Value[] = [];
  readonly #places = new Map<Value, number>();

  of(value: Value): number {
    let place = this.#places.get(value);
    if (place === undefined) {
      place = this.values.push(value) - 1;
      this.#places.set(value, place);
    }
    return place;
  }
}

/** One to four scenes. */
export function encodePdfSceneBatch(scenes: readonly Scene[]): Uint8Array {
  const encoder = new TextEncoder();
  const families = new Set<string>();
  const pictures = new Places<string>();
  const pages = scenes.map(scene => {
    const own = new Places<string>();
    const bytes = encoder.encode(packedScene(scene, own, families));
    return { bytes, pictures: own.values.map(picture => pictures.of(picture)) };
  });
  const files = pictures.values.map(picture => encoder.encode(picture));
  const head: Head = {
    families: [...families],
    pictures: files.map(({ length }) => length),
    pages: pages.map(page => [page.bytes.length, page.pictures]),
  };
  const text = encoder.encode(JSON.stringify(head));
  const length = new Uint8Array(4);
  new DataView(length.buffer).setUint32(0, text.length);
  return joinArrays([length, text, ...files, ...pages.map(({ bytes }) => bytes)]);
}

function packedScene(scene: Scene, pictures: Places<string>, families: Set<string>): string {
  const pools = {
    fonts: new Places<unknown>(),
    clips: new Places<unknown>(),
    groups: new Places<unknown>(),
    effects: new Places<unknown>(),
  };
  const packed = (primitive: Primitive): Fields => {
    const copy: Fields = { ...primitive };
    for (const [field, pool] of references) {
      if (copy[field] !== undefined) copy[field] = pools[pool].of(copy[field]);
    }
    if (primitive.kind === 'image') copy.dataUri = pictures.of(primitive.dataUri);
    if (isRecord(copy.shapeReflection)) {
      const { reflection } = copy.shapeReflection;
      copy.shapeReflection = { ...copy.shapeReflection, reflection: pools.effects.of(reflection) };
    }
    return copy;
  };
  const page = { ...scene, primitives: scene.primitives.map(packed) };
  for (const font of pools.fonts.values) addFamilies(font as SceneFont, families);
  const { fonts, clips, groups, effects } = pools;
  return JSON.stringify({
    fonts: fonts.values,
    clips: clips.values,
    groups: groups.values,
    effects: effects.values,
    page,
  });
}

function addFamilies(font: SceneFont, families: Set<string>): void {
  for (const family of [font.family, font.alternativeFamily, ...(font.fallbackFamilies ?? [])]) {
    if (family) families.add(family);
  }
}

/** Every family that a text of these scenes asks for. */
export function familiesOf(scenes: readonly Scene[]): string[] {
  const families = new Set<string>();
  for (const { primitives } of scenes) {
    for (const item of primitives) if (item.kind === 'text') addFamilies(item.font, families);
  }
  return [...families];
}

/** Takes a batch apart without reading its pages. Throws when it isn't one. */
export function readPdfSceneBatch(batch: Uint8Array): SceneBatch {
  const view = new DataView(batch.buffer, batch.byteOffset, batch.length);
  let at = 4 + (batch.length < 4 ? batch.length : view.getUint32(0));
  const head: unknown =
    at > batch.length ? undefined : JSON.parse(new TextDecoder().decode(batch.subarray(4, at)));
  if (!isHead(head)) throw new Error('Invalid PDF scene batch.');
  const next = (length: number) => batch.subarray(at, (at += length));
  const pictures = head.pictures.map(next);
  const pages = head.pages.map(([length, own]) => ({
    scene: next(length),
    pictures: own.map(place => pictures[place]!),
  }));
  if (at !== batch.length) throw new Error('A PDF scene batch is cut short.');
  return { families: head.families, pages };
}

function isHead(value: unknown): value is Head {
  if (!isRecord(value)) return false;
  const { families, pictures, pages } = value;
  const isList = (list: unknown, is: (each: unknown) => boolean): list is unknown[] =>
    Array.isArray(list) && list.every(is);
  const isLength = (length: unknown) => Number.isSafeInteger(length) && Number(length) >= 0;
  return (
    isList(families, family => typeof family === 'string') &&
    isList(pictures, isLength) &&
    isList(
      pages,
      page =>
        Array.isArray(page) &&
        isLength(page[0]) &&
        isList(page[1], place => isLength(place) && Number(place) < pictures.length),
    ) &&
    pages.length >= 1 &&
    pages.length <= mostBatchPages
  );
}

/** The scene of a packed page. Throws for one that can't be painted. */
export function unpackedScene(scene: Uint8Array, pictures: readonly string[]): Scene {
  const packed: unknown = JSON.parse(new TextDecoder().decode(scene));
  if (!isRecord(packed) || !isRecord(packed.page) || !Array.isArray(packed.page.primitives))
    throw notPaintable();
  const resolve = (record: Fields, field: string, pool: unknown) => {
    const place = record[field];
    if (place === undefined) return;
    if (!Array.isArray(pool) || !Object.hasOwn(pool, place as number)) throw notPaintable();
    record[field] = pool[place as number];
  };
  for (const primitive of packed.page.primitives) {
    if (!isRecord(primitive)) throw notPaintable();
    for (const [field, pool] of references) resolve(primitive, field, packed[pool]);
    if (primitive.kind === 'image') resolve(primitive, 'dataUri', pictures);
    if (isRecord(primitive.shapeReflection)) resolve(primitive.shapeReflection, 'reflection', packed.effects);
  }
  if (!isScene(packed.page)) throw notPaintable();
  return packed.page;
}

const notPaintable = () => new Error('A page of the PDF can’t be painted.');
