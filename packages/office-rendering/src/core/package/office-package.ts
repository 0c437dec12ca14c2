// An Office package in memory, as the Word and workbook engines hold it.
import { type Zippable, zipSync } from 'fflate';
import { joinedBytes, type PartBytes, rangeView } from '#core/bytes/spliced-bytes.ts';
import { LazyPart } from '#core/part/lazy-part.ts';
import { MalformedXmlError } from '#core/xml/errors.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { parseXml } from '#core/xml/parse.ts';
import { readZipDirectory } from '#core/zip/directory.ts';
import { inflatedTooLarge, inputTooLarge, packageLimits, tooManyParts } from '#core/zip/limits.ts';
import { type ResolvedRelationship, relationshipsIn, relationshipsPart } from './relationships.ts';

/** One version of a part. Replacing a part stores another object, so identity tells what changed. */
export type PartVersion = LazyPart | PartBytes;

export interface OpenOptions {
  /** Whether reads check each part against the checksum in its entry's header. */
  readonly checkCrcs?: boolean | ((part: string) => boolean);
}

export interface FromPartsOptions {
  /** An earlier version of the same document, whose trees and derived values are shared where parts are unchanged. */
  readonly template?: OfficePackage;
}

export interface XmlReadOptions {
  readonly signal?: AbortSignal;
  /** Milliseconds of work between two turns of the event loop. */
  readonly budgetMs?: number;
  readonly yield?: () => Promise<void>;
}

const contentTypesPart = '[Content_Types].xml';

/**
 * The parts of a package by name (no leading slash; looked up without regard to case). A part is never changed in
 * place: an edit stores another version, and packages made from another's versions share all that stayed.
 */
export class OfficePackage {
  readonly #parts = new Map<string, PartVersion>();
  readonly #xml = new Map<string, XmlNode>();
  readonly #derived = new Map<string, Map<string, { value: unknown; reads: readonly string[] }>>();
  #names: Map<string, string> | undefined;
  #zipped: Uint8Array | undefined;

  /** A package from the bytes of its file. Fails on what is no Office package, and on one over the limits. */
  constructor(bytes: Uint8Array, template?: OfficePackage, options: OpenOptions = {}) {
    const { maxInputBytes } = packageLimits();
    if (bytes.length > maxInputBytes) throw inputTooLarge(bytes.length);
    if (bytes.length === 0) return;
    this.#zipped = bytes.slice();
    const { checkCrcs = false } = options;
    for (const entry of readZipDirectory(this.#zipped)) {
      checkPartName(entry.name);
      if (entry.name.endsWith('/')) continue;
      const check = typeof checkCrcs === 'boolean' ? checkCrcs : checkCrcs(entry.name);
      this.#parts.set(entry.name, new LazyPart(entry, check));
    }
    this.#checkKind();
    if (template !== undefined) this.#adopt(template);
  }

  /** A package from versions of parts; nothing is copied. */
  static fromParts(
    parts: Readonly<Record<string, PartVersion>>,
    options: FromPartsOptions = {},
  ): OfficePackage {
    const made = new OfficePackage(new Uint8Array());
    const limits = packageLimits();
    let count = 0;
    let total = 0;
    for (const [name, version] of Object.entries(parts)) {
      if (++count > limits.maxParts) throw tooManyParts(count);
      total += version.length;
      if (total > limits.maxInflatedBytes) throw inflatedTooLarge(total);
      checkPartName(name);
      if (!name.endsWith('/')) made.#parts.set(name, version);
    }
    made.#checkKind();
    if (options.template !== undefined) made.#adopt(options.template);
    return made;
  }

  #checkKind(): void {
    if (!this.#parts.has(contentTypesPart)) throw new Error('Not an OOXML package');
  }

  #adopt(template: OfficePackage): void {
    const same = (name: string) => this.#parts.get(name) === template.#parts.get(name);
    for (const [name, tree] of template.#xml)
      if (this.#parts.has(name) && same(name)) this.#xml.set(name, tree);
    for (const [name, values] of template.#derived) {
      if (!this.#parts.has(name) || !same(name)) continue;
      const kept = [...values].filter(([, value]) => value.reads.every(same));
      if (kept.length > 0) this.#derived.set(name, new Map(kept));
    }
  }

  /** The spelling under which a part is stored; the name itself when there is no such part. */
  partName(name: string): string {
    if (this.#parts.has(name)) return name;
    if (this.#names === undefined) {
      this.#names = new Map();
      for (const stored of this.#parts.keys()) {
        const folded = stored.toLowerCase();
        if (!this.#names.has(folded)) this.#names.set(folded, stored);
      }
    }
    return this.#names.get(name.toLowerCase()) ?? name;
  }

  has(name: string): boolean {
    return this.#parts.has(this.partName(name));
  }

  /** Every part's name, in stored order. */
  partNames(): string[] {
    return [...this.#parts.keys()];
  }

  #version(name: string): PartVersion {
    const version = this.#parts.get(this.partName(name));
    if (version === undefined) throw new Error(`The package has no part ${name}`);
    return version;
  }

  /** The part's bytes as one array, the same on every call; nobody may change it. Fails when there is no such part. */
  bytes(name: string): Uint8Array {
    return joinedBytes(this.partData(name));
  }

  /** The stored bytes as they are: an array, or a piece table that stays unjoined. */
  partData(name: string): PartBytes {
    const version = this.#version(name);
    return version instanceof LazyPart ? version.bytes() : version;
  }

  /** An array to decode or scan the part from. */
  partView(name: string): Uint8Array {
    return this.bytes(name);
  }

  /** The part's bytes for a reader who needs them once: an unread part is not kept inflated. */
  partPeek(name: string): Uint8Array {
    return joinedBytes(this.partPeekBytes(name));
  }

  /** As `partPeek`, without joining a piece table. */
  partPeekBytes(name: string): PartBytes {
    const version = this.#version(name);
    return version instanceof LazyPart ? version.peek() : version;
  }

  /** The first bytes of the part, inflating no more than needed. */
  partHead(name: string, length: number): Uint8Array {
    const version = this.#version(name);
    return version instanceof LazyPart
      ? version.head(length)
      : rangeView(version, 0, Math.min(length, version.length));
  }

  /** The part's length (the declared one while it is unread); nothing when there is no such part. */
  partLength(name: string): number | undefined {
    return this.#parts.get(this.partName(name))?.length;
  }

  /** The current version of a part, to be compared by identity. */
  partVersion(name: string): PartVersion | undefined {
    return this.#parts.get(this.partName(name));
  }

  /** Every part's version, in stored order, as `fromParts` takes them. */
  partVersions(): Record<string, PartVersion> {
    return Object.fromEntries(this.#parts);
  }

  /** The part's tree, parsed once. Fails with `MalformedXmlError`, which names the part. */
  xml(name: string): XmlNode {
    const stored = this.partName(name);
    let tree = this.#xml.get(stored);
    if (tree === undefined) {
      const bytes = this.partData(stored);
      try {
        tree = parseXml(bytes);
      } catch (error) {
        throw partXmlError(error, stored);
      }
      this.#xml.set(stored, tree);
    }
    return tree;
  }

  /** As `xml`, in slices that leave the event loop its turns. */
  async xmlAsync(name: string, options: XmlReadOptions = {}): Promise<XmlNode> {
    options.signal?.throwIfAborted();
    return this.xml(name);
  }

  /** Whether the part's tree is held already. */
  isParsed(name: string): boolean {
    return this.#xml.has(this.partName(name));
  }

  /**
   * A value computed from one part and kept until that part, or one of `reads`, is replaced. `compute` may depend
   * on those parts only, and nobody may change its value: later versions of the package share it.
   */
  derived<T>(name: string, key: string, compute: () => T, reads: readonly string[] = []): T {
    const stored = this.partName(name);
    const held = this.#derived.get(stored)?.get(key);
    if (held !== undefined) return held.value as T;
    const value = compute();
    let values = this.#derived.get(stored);
    if (values === undefined) this.#derived.set(stored, (values = new Map()));
    values.set(key, { value, reads: reads.map(read => this.partName(read)) });
    return value;
  }

  /** Stores a private copy of the bytes as the part's new version; no bytes remove the part. */
  replacePart(name: string, bytes: PartBytes | undefined): void {
    this.adoptPart(name, bytes === undefined ? undefined : joinedBytes(bytes).slice());
  }

  /**
   * As `replacePart` without a copy: for bytes that nobody changes afterwards. `tree` is their tree, where the
   * caller has it.
   */
  adoptPart(name: string, bytes: PartVersion | undefined, tree?: XmlNode): void {
    const stored = this.partName(name);
    if (bytes === undefined || !this.#parts.has(stored)) this.#names = undefined;
    if (bytes === undefined) this.#parts.delete(stored);
    else this.#parts.set(stored, bytes);
    this.#xml.delete(stored);
    if (bytes !== undefined && tree !== undefined) this.#xml.set(stored, tree);
    this.#derived.delete(stored);
    const folded = stored.toLowerCase();
    for (const values of this.#derived.values()) {
      for (const [key, { reads }] of values) {
        if (reads.some(read => read.toLowerCase() === folded)) values.delete(key);
      }
    }
    this.#zipped = undefined;
  }

  /** The part's relationships; "" gives the package's own, a part without any an empty list. */
  relationships(part: string): readonly ResolvedRelationship[] {
    const stored = this.partName(part);
    const rels = relationshipsPart(stored);
    return this.has(rels) ? relationshipsIn(this.xml(rels), stored) : [];
  }

  /** The part that the first internal relationship of that kind names, such as `related(part, 'styles')`. */
  related(part: string, kind: string): string | undefined {
    const found = this.relationships(part).find(each => !each.external && each.type.endsWith(`/${kind}`));
    return found && this.partName(found.target);
  }

  /** The bytes of the package's file, for a save; `pause` gives the event loop its turns. */
  async toBytesViewAsync(pause?: () => Promise<void>): Promise<Uint8Array> {
    await pause?.();
    return this.toBytesView();
  }

  /** As `toBytesViewAsync`, all at once. */
  toBytesView(): Uint8Array {
    if (this.#zipped === undefined) {
      const entries: Zippable = {};
      for (const name of this.#parts.keys()) entries[name] = this.bytes(name);
      this.#zipped = zipSync(entries, { mtime: new Date(1980, 0, 1) });
    }
    return this.#zipped;
  }
}

function checkPartName(name: string): void {
  if (name.startsWith('/') || name.includes('\\') || name.split('/').includes('..')) {
    throw new Error('Invalid ZIP part path');
  }
}

/** The error to report for a part whose tree could not be read: damage names the part, all else passes unchanged. */
export function partXmlError(error: unknown, name: string): unknown {
  if (error instanceof MalformedXmlError) {
    return error.part === undefined ? new MalformedXmlError(error.reason, name, { cause: error }) : error;
  }
  if (!(error instanceof Error)) return new MalformedXmlError(String(error), name);
  const passes =
    error instanceof RangeError ||
    error.name === 'AbortError' ||
    /out of memory|allocation failed/i.test(error.message);
  return passes ? error : new MalformedXmlError(error.message, name, { cause: error });
}
