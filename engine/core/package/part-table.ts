// The parts of a package by name.
import { LazyPart, type LazyPartOptions } from '#core/part/lazy-part.ts';
import type { PartVersion, PartVersions } from '#core/part/write-archive.ts';
import type { ZipEntry } from '#core/zip/directory.ts';
import type { EntryData } from '#core/zip/distant-data.ts';
import { inflatedTooLarge, packageLimits, tooManyParts } from '#core/zip/limits.ts';
import { foldedName } from './folded-name.ts';

/** Part names to versions in stored order. A name is found in any letter case, and with or without escapes; an
 * exact match comes first. */
export class PartTable {
  readonly #versions: Map<string, PartVersion>;
  #folded: Map<string, string> | undefined;

  private constructor(versions: Map<string, PartVersion>) {
    this.#versions = versions;
    if (this.get('[Content_Types].xml') === undefined) throw new Error('Not an OOXML package');
  }

  /** The parts that a file's directory lists; `options` tells how each is read. */
  static ofEntries(
    entries: readonly ZipEntry<EntryData>[],
    options: (name: string) => LazyPartOptions,
  ): PartTable {
    const versions = new Map<string, PartVersion>();
    for (const entry of entries) {
      checkPartName(entry.name);
      if (!isFolder(entry.name)) versions.set(entry.name, new LazyPart(entry, options(entry.name)));
    }
    return new PartTable(versions);
  }

  /** These versions. Fails when they are too many or too large. */
  static ofVersions(parts: PartVersions): PartTable {
    const { maxParts, maxInflatedBytes } = packageLimits();
    const versions = new Map<string, PartVersion>();
    let count = 0;
    let total = 0;
    for (const [name, version] of Object.entries(parts)) {
      if (++count > maxParts) throw tooManyParts(count);
      total += version.length;
      if (total > maxInflatedBytes) throw inflatedTooLarge(total);
      checkPartName(name);
      if (!isFolder(name)) versions.set(name, version);
    }
    return new PartTable(versions);
  }

  /** The spelling under which a part is stored; the name itself when there is no such part. */
  spelling(name: string): string {
    if (this.#versions.has(name)) return name;
    if (this.#folded === undefined) {
      this.#folded = new Map();
      for (const stored of this.#versions.keys()) {
        const folded = foldedName(stored);
        if (!this.#folded.has(folded)) this.#folded.set(folded, stored);
      }
    }
    return this.#folded.get(foldedName(name)) ?? name;
  }

  get(name: string): PartVersion | undefined {
    return this.#versions.get(this.spelling(name));
  }

  /** Stores a version under a stored spelling; nothing removes the part. */
  set(stored: string, version: PartVersion | undefined): void {
    if (version === undefined) this.#versions.delete(stored);
    else if (this.#versions.has(stored)) {
      this.#versions.set(stored, version);
      return;
    } else {
      checkPartName(stored);
      this.#versions.set(stored, version);
    }
    this.#folded = undefined;
  }

  names(): string[] {
    return [...this.#versions.keys()];
  }

  all(): Record<string, PartVersion> {
    return Object.fromEntries(this.#versions);
  }
}

function isFolder(name: string): boolean {
  return name.endsWith('/');
}

function checkPartName(name: string): void {
  if (name.startsWith('/') || name.includes('\\') || name.split('/').includes('..')) {
    throw new Error('Invalid ZIP part path');
  }
}
