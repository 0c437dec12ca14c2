// A presentation's parts, each inflated when it is first read.
import type { ZipEntry } from '#core/zip/directory.ts';
import { entryFor, type StoredData } from '#core/zip/entries.ts';
import type { FileContent } from '#core/zip/pieced-file.ts';
import { StoredNames } from './careless-links.ts';
import { damageOfPart } from './damage-marks.ts';
import { mendedPart } from './mended-part.ts';
import type { PartMap } from './part-map.ts';
import { newRepairBudget } from './repair-entry.ts';
import { inUsualEdition, isTranslated, leadsToStrict } from './usual-edition.ts';
import { partEntries, readEntry } from './zip-entries.ts';

/** What a part's bytes are, compared with what was saved. */
export type Integrity = 'intact' | 'recovered' | 'damaged';

/** The bytes of a part for who needs them once, such as a picture's: what nobody has read isn't kept inflated. */
export function peekPart(parts: PartMap, name: string): Uint8Array | undefined {
  const isUnread = parts instanceof LazyPartMap && parts.isUnread(name);
  const bytes = parts.get(name);
  if (isUnread) parts.releaseRead(name);
  return bytes;
}

/** Whether the part holds anything; one that can't be read counts as long as nobody has tried. */
export function holdsPart(parts: PartMap, name: string): boolean {
  const isUnread = parts instanceof LazyPartMap && parts.isUnread(name);
  return ((isUnread ? parts.sourceEntry(name)?.size : parts.get(name)?.length) ?? 0) > 0;
}

/** Stands in the map for a part that nobody has read. */
const pending = new Uint8Array();

/**
 * A `PartMap` over the entries of a file. A part that nobody changes is copied on saving as it lies in the file. A copy
 * shares what was read, and what neither map has read stays unread. Presentations of the strict edition are read and
 * saved in the usual one.
 */
export class LazyPartMap extends Map<string, Uint8Array> {
  readonly #entries: ReadonlyMap<string, ZipEntry>;
  readonly #originals: Map<string, Uint8Array>;
  readonly #budget = newRepairBudget();
  readonly #isStrict: boolean;
  readonly #names: StoredNames;
  /** Parts that aren't read as they lie in the file; they are saved mended. */
  readonly #mended: Set<string>;

  /** From the content of a file, which must be a zip file, or as a copy of another map. */
  constructor(source: FileContent | LazyPartMap) {
    super();
    const isCopy = source instanceof LazyPartMap;
    this.#entries = isCopy ? source.#entries : partEntries(source);
    this.#originals = new Map(isCopy ? source.#originals : []);
    if (isCopy) for (const name of source.keys()) super.set(name, source.#held(name)!);
    else for (const name of this.#entries.keys()) super.set(name, pending);
    this.#isStrict = isCopy ? source.#isStrict : this.#leadsToStrict();
    this.#names = isCopy ? source.#names : new StoredNames(this.#entries.keys());
    this.#mended = isCopy ? source.#mended : new Set();
  }

  #leadsToStrict(): boolean {
    const relationships = this.#entries.get('/_rels/.rels');
    return relationships !== undefined && leadsToStrict(readEntry(relationships, this.#budget)!);
  }

  /** What the map holds, without reading anything. */
  #held(name: string): Uint8Array | undefined {
    return super.get(name);
  }

  /** The part's bytes, inflated on the first call. Fails when they can't be read and the deck needs them. */
  override get(name: string): Uint8Array | undefined {
    const held = super.get(name);
    if (held !== pending) return held;
    const bytes = readEntry(this.#entries.get(name)!, this.#budget);
    const read = bytes ?? new Uint8Array();
    const translated = this.#isStrict ? inUsualEdition(name, read) : read;
    const kept = mendedPart(this.#names, name, translated);
    if (kept !== translated) this.#mended.add(name);
    this.#originals.set(name, kept);
    super.set(name, kept);
    return kept;
  }

  override *entries(): MapIterator<[string, Uint8Array]> {
    for (const name of this.keys()) yield [name, this.get(name)!];
  }

  override *values(): MapIterator<Uint8Array> {
    for (const name of this.keys()) yield this.get(name)!;
  }

  override [Symbol.iterator](): MapIterator<[string, Uint8Array]> {
    return this.entries();
  }

  override forEach(visit: (bytes: Uint8Array, name: string, map: PartMap) => void): void {
    for (const [name, bytes] of this) visit(bytes, name, this);
  }

  /** The entry that the part came from; nothing for a part that was added. */
  sourceEntry(name: string): ZipEntry | undefined {
    return this.#entries.get(name);
  }

  /** Whether nobody has read the part yet. */
  isUnread(name: string): boolean {
    return super.get(name) === pending;
  }

  /** Whether the part still holds what its entry holds; unread parts do. */
  isUnchanged(name: string): boolean {
    const held = super.get(name);
    return held !== undefined && (held === pending || held === this.#originals.get(name));
  }

  /** What the part's entry was found to hold; reads the part. */
  sourceIntegrity(name: string): Integrity | undefined {
    const entry = this.#entries.get(name);
    if (entry === undefined) return undefined;
    if (this.isUnread(name)) this.get(name);
    const original = this.#originals.get(name);
    return (
      (original && damageOfPart(original)) ??
      (original?.length === 0 && entry.size > 0 ? 'damaged' : 'intact')
    );
  }

  /** The parts read so far whose entries were damaged, in the file's order. */
  damagedSourceEntries(): { readonly part: string; readonly integrity: Exclude<Integrity, 'intact'> }[] {
    return [...this.#originals.keys()].flatMap(part => {
      const integrity = this.sourceIntegrity(part);
      return integrity === undefined || integrity === 'intact' ? [] : [{ part, integrity }];
    });
  }

  /** Forgets the inflated bytes of an unchanged part; the next `get` inflates it again. */
  releaseRead(name: string): void {
    if (!this.#originals.has(name) || !this.isUnchanged(name)) return;
    this.#originals.delete(name);
    super.set(name, pending);
  }

  /** What a save stores for a part that nobody has changed, copied from the file; nothing for any other. */
  storedEntry(name: string): StoredData | undefined {
    const entry = this.#entries.get(name);
    if (entry === undefined || !this.isUnchanged(name)) return undefined;
    if (this.#mended.has(name) || (this.#isStrict && isTranslated(name))) return entryFor(this.get(name)!);
    const { method, data, size, crc } = entry;
    const original = this.#originals.get(name);
    // A mended part is saved mended; one that can't be read stays as it is.
    if (original !== undefined && damageOfPart(original) === 'recovered') return entryFor(original);
    return { method, data, size, crc };
  }
}
