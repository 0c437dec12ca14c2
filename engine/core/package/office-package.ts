// An Office package in memory, as the Word and workbook engines hold it.
import { sameBytes, samePartBytes } from '#core/bytes/same-bytes.ts';
import { eventLoopTurn, type SliceOptions } from '#core/bytes/slices.ts';
import { joinedBytes, type PartBytes, rangeView } from '#core/bytes/spliced-bytes.ts';
import { DamagedPartError, PartCrcError } from '#core/part/errors.ts';
import { InflationBudget, type InflationClaim } from '#core/part/inflation-budget.ts';
import { LazyPart, versionBytes } from '#core/part/lazy-part.ts';
import type { PartStream } from '#core/part/part-stream.ts';
import type { PendingPart } from '#core/part/pending-part.ts';
import { type PartVersion, zipParts, zipPartsAsync } from '#core/part/write-archive.ts';
import { MalformedXmlError } from '#core/xml/errors.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { readGappedDirectory, readZipDirectory } from '#core/zip/directory.ts';
import {
  DistantData,
  dataBytes,
  type EntryData,
  type FileWithGaps,
  wholeFile,
} from '#core/zip/distant-data.ts';
import { inputTooLarge, packageLimits } from '#core/zip/limits.ts';
import { type FileContent, PiecedFile } from '#core/zip/pieced-file.ts';
import { spelledAsListed } from './careless-names.ts';
import { DerivedValues } from './derived-values.ts';
import { PartTable } from './part-table.ts';
import { PartTrees, type XmlReadOptions } from './part-trees.ts';
import {
  knownRelationships,
  type ResolvedRelationship,
  relatedTarget,
  relationshipsPart,
} from './relationships.ts';

export interface PackageOptions {
  /** What inflating this package and those embedded in it is charged to. */
  readonly inflationBudget?: InflationBudget;
}

export interface OpenOptions extends PackageOptions {
  /** Whether reads check each part against the checksum in its entry's header. */
  readonly checkCrcs?: boolean | ((part: string) => boolean);
  /** Leaves those checks for `checkDeferredCrcs`. */
  readonly deferCrcChecks?: boolean;
  /** The file was written by this system: its checksums are taken as right. */
  readonly trustCrcs?: boolean;
  /** Nobody changes the given bytes any more, so they are kept without a copy. */
  readonly keepBytes?: boolean;
  /** Photos that lie elsewhere, by their places in the bytes. */
  readonly gaps?: ReadonlyMap<number, DistantData>;
}

export interface FromPartsOptions extends PackageOptions {
  /** An earlier version of the same document, whose trees and derived values are shared where parts are unchanged. */
  readonly template?: OfficePackage;
}

/** A version together with its tree, for a caller who has parsed it already. */
export interface ParsedVersion {
  readonly bytes: PartVersion;
  readonly tree: XmlNode;
}

/** Trees to be taken instead of the stored parts': a table, or a function that may give nothing. */
export type TreeOverrides = ReadonlyMap<string, XmlNode> | ((part: string) => XmlNode | undefined);

/** What a package and the views over it share. */
class PackageContents {
  readonly parts: PartTable;
  readonly budget: InflationBudget;
  readonly trees = new PartTrees();
  readonly derived: DerivedValues;
  /** The package's file while it is known to hold exactly its parts. */
  zipped: FileWithGaps | undefined;
  edition = 0;
  unchecked: LazyPart[] = [];
  /** Damaged parts that read as far as they can, and their versions, which no other may take the place of. */
  damaged: ReadonlyMap<string, PartVersion> = new Map();
  /** Whether a part may be damaged without keeping the document from being opened. */
  isDispensable: (part: string) => boolean = () => false;

  constructor(parts: PartTable, budget: InflationBudget, claim: InflationClaim) {
    this.parts = parts;
    this.budget = budget;
    this.derived = new DerivedValues(budget);
    budget.retain([claim]);
  }

  adopt(earlier: PackageContents): void {
    const known = new Map<string, boolean>();
    const unchanged = (part: string): boolean => {
      let same = known.get(part);
      if (same === undefined)
        known.set(part, (same = sameVersion(this.parts.get(part), earlier.parts.get(part))));
      return same;
    };
    const has = (part: string) => this.parts.get(part) !== undefined;
    this.damaged = earlier.damaged;
    this.isDispensable = earlier.isDispensable;
    for (const part of this.damaged.keys())
      this.checkReplaced(part, earlier.parts.get(part), this.parts.get(part));
    this.trees.adopt(earlier.trees, unchanged, has, part => versionBytes(earlier.parts.get(part)!));
    this.derived.adopt(earlier.derived, part => unchanged(part) && has(part));
  }

  /** A person may take a damaged part out, but no edit may write over what it holds behind the damage. */
  checkReplaced(part: string, before: PartVersion | undefined, version: PartVersion | undefined): void {
    const isDamaged = before !== undefined && this.damaged.get(part) === before;
    if (isDamaged && version !== undefined && version !== before) throw new DamagedPartError(part);
  }
}

function claimOf(parts: readonly { readonly length: number }[]): InflationClaim {
  return { entries: parts.length, bytes: parts.reduce((sum, part) => sum + part.length, 0) };
}

function sameData(a: EntryData, b: EntryData): boolean {
  if (a === b || a.length !== b.length) return a === b;
  if (a instanceof DistantData && b instanceof DistantData && a.address === b.address) return true;
  return sameBytes(dataBytes(a), dataBytes(b));
}

function sameVersion(a: PartVersion | undefined, b: PartVersion | undefined): boolean {
  if (a === b) return true;
  if (a === undefined || b === undefined || a.length !== b.length) return false;
  if (a instanceof LazyPart && b instanceof LazyPart) {
    if (a.entry.crc !== b.entry.crc) return false;
    if (a.entry.method === b.entry.method && sameData(a.entry.data, b.entry.data)) return true;
  }
  return samePartBytes(a instanceof LazyPart ? a.peek() : a, b instanceof LazyPart ? b.peek() : b);
}

/**
 * The parts of a package by name (no leading slash; looked up without regard to case). A part is never changed in
 * place: an edit stores another version, and packages made from another's versions share all that stayed.
 */
export class OfficePackage {
  readonly #contents: PackageContents;
  #overrides: ((part: string) => XmlNode | undefined) | undefined;
  #overridden: ((part: string) => boolean) | undefined;

  /**
   * A package from the bytes of its file; `template` is an earlier version of the same document. Fails on what is no
   * Office package, and on one over the limits.
   */
  constructor(source: FileContent | PackageContents, template?: OfficePackage, options: OpenOptions = {}) {
    this.#contents =
      source instanceof PackageContents ? source : openedContents(source, template?.inflationBudget, options);
    if (template !== undefined) this.#contents.adopt(template.#contents);
  }

  /** A package from versions of parts, in the order of the record; nothing is copied or inflated. */
  static fromParts(
    parts: Readonly<Record<string, PartVersion | ParsedVersion>>,
    options: FromPartsOptions = {},
  ): OfficePackage {
    const { template } = options;
    const budget = options.inflationBudget ?? template?.inflationBudget.fork() ?? new InflationBudget();
    const versions = Object.fromEntries(
      Object.entries(parts).map(([name, part]) => [name, 'tree' in part ? part.bytes : part]),
    );
    const table = PartTable.ofVersions(versions);
    const contents = new PackageContents(table, budget, claimOf(Object.values(versions)));
    const made = new OfficePackage(contents, template);
    for (const [name, part] of Object.entries(parts)) {
      if ('tree' in part) contents.trees.hold(made.partName(name), part.tree);
    }
    return made;
  }

  /** What inflating this package, and packages opened inside its derived values, is charged to. */
  get inflationBudget(): InflationBudget {
    return this.#contents.budget;
  }

  /** Another number after each change: what was read of the package as a whole may then be out of date. */
  get edition(): number {
    return this.#contents.edition;
  }

  /** The spelling under which a part is stored; the name itself when there is no such part. */
  partName(name: string): string {
    return this.#contents.parts.spelling(name);
  }

  has(name: string): boolean {
    return this.#contents.parts.get(name) !== undefined;
  }

  /** Every part's name, in stored order. */
  partNames(): string[] {
    return this.#contents.parts.names();
  }

  #version(name: string): PartVersion {
    const version = this.#contents.parts.get(name);
    if (version === undefined) throw new Error(`The package has no part ${name}`);
    return version;
  }

  /** The part's bytes as one array, the same on every call; nobody may change it. Fails when there is no such part. */
  bytes(name: string): Uint8Array {
    return joinedBytes(this.partData(name));
  }

  /** The stored bytes as they are: an array, or a piece table that stays unjoined. */
  partData(name: string): PartBytes {
    return versionBytes(this.#version(name));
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
    if (!(version instanceof LazyPart)) return version;
    try {
      return version.peek();
    } catch (error) {
      if (!this.#readsAround(this.partName(name), error)) throw error;
      return version.peek();
    }
  }

  /** The first bytes of the part, inflating no more than needed. */
  partHead(name: string, length: number): Uint8Array {
    const version = this.#version(name);
    if (version instanceof LazyPart) return version.head(length);
    return rangeView(version, 0, Math.min(length, version.length));
  }

  /**
   * Has a worker inflate the part, so that the next read finds it ready; `partPending` gives it as it comes. Settles
   * once that is done, at once where there is nothing to gain. Never rejects.
   */
  async inflateAhead(name: string): Promise<void> {
    const version = this.partVersion(name);
    if (version instanceof LazyPart) await version.inflateAhead();
  }

  /** The part as far as a worker has inflated it, until somebody reads it whole. */
  partPending(name: string): PendingPart | undefined {
    const version = this.partVersion(name);
    return version instanceof LazyPart ? version.pending : undefined;
  }

  /** The part's bytes in slices, for who never needs them all; nothing when a whole read costs no more. */
  partStream(name: string): PartStream | undefined {
    const version = this.partVersion(name);
    return version instanceof LazyPart ? version.stream() : undefined;
  }

  /** The part's length (the declared one while it is unread); nothing when there is no such part. */
  partLength(name: string): number | undefined {
    return this.partVersion(name)?.length;
  }

  /** The current version of a part, to be compared by identity. */
  partVersion(name: string): PartVersion | undefined {
    return this.#contents.parts.get(name);
  }

  /** Every part's version, in stored order, as `fromParts` takes them. */
  partVersions(): Record<string, PartVersion> {
    return this.#contents.parts.all();
  }

  /**
   * Checks, while `more()` is true, the parts whose check was left for later; true once all are done. Fails with
   * `PartCrcError`.
   */
  checkDeferredCrcs(more: () => boolean): boolean {
    const { unchecked } = this.#contents;
    while (unchecked.length > 0) {
      if (!more()) return false;
      unchecked.at(-1)!.checkDeferredCrc();
      unchecked.pop();
    }
    return true;
  }

  /** The part's tree, parsed once. Fails with `MalformedXmlError`, which names the part. */
  xml(name: string): XmlNode {
    const stored = this.partName(name);
    const tree = () => this.#contents.trees.get(stored, () => this.partData(stored));
    try {
      return this.#overrides?.(stored) ?? tree();
    } catch (error) {
      if (!this.#readsAround(stored, error)) throw error;
      return tree();
    }
  }

  /** As `xml`, in slices that leave the event loop its turns. A part replaced meanwhile keeps no tree of this read. */
  async xmlAsync(name: string, options: XmlReadOptions = {}): Promise<XmlNode> {
    const stored = this.partName(name);
    if (this.isParsed(stored)) return this.xml(stored);
    const version = this.#version(stored);
    const isCurrent = () => this.partVersion(stored) === version;
    try {
      const bytes = version instanceof LazyPart ? await version.bytesAsync(options) : version;
      // Both are done in slices of their own.
      await (options.yield ?? eventLoopTurn)();
      return await this.#contents.trees.read(stored, bytes, isCurrent, options);
    } catch (error) {
      if (!this.#readsAround(stored, error)) throw error;
      return this.xml(stored);
    }
  }

  /**
   * People want their text, even where its styles are lost: from now on a damaged part of which `isDispensable` says so
   * reads as far as it can be, here and in later versions of the document. All keep what is stored; an edit that would
   * write over it fails with `DamagedPartError`.
   */
  readAroundDamage(isDispensable: (part: string) => boolean): void {
    this.#contents.isDispensable = isDispensable;
  }

  /** Whether the part that couldn't be read can be now. */
  #readsAround(stored: string, error: unknown): boolean {
    const contents = this.#contents;
    const version = contents.parts.get(stored);
    const isDamage = error instanceof MalformedXmlError || error instanceof PartCrcError;
    if (!isDamage || !(version instanceof LazyPart) || contents.damaged.has(stored)) return false;
    if (!contents.isDispensable(stored)) return false;
    version.readDamaged();
    contents.damaged = new Map([...contents.damaged, [stored, version]]);
    return true;
  }

  /** The damaged parts of the file that read only as far as they can. */
  damagedParts(): readonly string[] {
    return [...this.#contents.damaged.keys()].filter(part => this.has(part));
  }

  /** Whether the part's tree is held already. */
  isParsed(name: string): boolean {
    const stored = this.partName(name);
    return this.#overridden?.(stored) === true || this.#contents.trees.has(stored);
  }

  /** This package with other trees for some parts. Views can lie over views, and share all else with the package. */
  withXml(trees: TreeOverrides): OfficePackage {
    const view = new OfficePackage(this.#contents);
    const [below, belowHas] = [this.#overrides, this.#overridden];
    const lookup = typeof trees === 'function' ? trees : (part: string) => trees.get(part);
    const has = typeof trees === 'function' ? () => false : (part: string) => trees.has(part);
    view.#overrides = part => lookup(part) ?? below?.(part);
    view.#overridden = part => has(part) || belowHas?.(part) === true;
    return view;
  }

  /**
   * A value computed from one part and kept until that part, or one of `reads`, is replaced. `compute` may depend
   * on those parts only, and nobody may change its value: later versions of the package share it.
   */
  derived<T>(name: string, key: string, compute: () => T, reads: readonly string[] = []): T {
    const others = reads.map(read => this.partName(read));
    return this.#contents.derived.get(this.partName(name), key, compute, others);
  }

  /** Stores a private copy of the bytes as the part's new version; no bytes remove the part. */
  replacePart(name: string, bytes: PartBytes | undefined): void {
    this.adoptPart(name, bytes === undefined ? undefined : joinedBytes(bytes).slice());
  }

  /**
   * As `replacePart` without a copy: for bytes that nobody changes afterwards, or a version that the package held
   * before. `tree` is their tree, where the caller has it; the tree of the part as it was can't be.
   */
  adoptPart(name: string, version: PartVersion | undefined, tree?: XmlNode): void {
    const { parts, trees, derived } = this.#contents;
    const stored = this.partName(name);
    const before = parts.get(stored);
    this.#contents.checkReplaced(stored, before, version);
    parts.set(stored, version);
    if (version === undefined) trees.drop(stored);
    else if (tree !== undefined && tree !== trees.held(stored)) trees.hold(stored, tree);
    else trees.change(stored, before && trees.has(stored) ? versionBytes(before) : undefined);
    derived.drop(stored);
    this.#contents.zipped = undefined;
    this.#contents.edition++;
  }

  /** The part's relationships; "" gives the package's own, a part without any an empty list. */
  relationships(part: string): readonly ResolvedRelationship[] {
    const stored = this.partName(part);
    const rels = relationshipsPart(stored);
    return this.has(rels) ? knownRelationships(this.xml(rels), stored) : [];
  }

  /** The part that the first internal relationship of that kind names, such as `related(part, 'styles')`. */
  related(part: string, kind: string): string | undefined {
    const stored = this.partName(part);
    const rels = relationshipsPart(stored);
    const target = this.has(rels) ? relatedTarget(this.xml(rels), stored, kind) : undefined;
    return target === undefined ? undefined : this.partName(target);
  }

  /** The bytes of the package's file, all at once; the file itself while nothing has changed. */
  toBytesView(): Uint8Array {
    this.#contents.zipped ??= { bytes: zipParts(this.partVersions()), gaps: new Map() };
    return wholeFile(this.#contents.zipped);
  }

  /** As `toBytesView`, in slices between which the event loop gets its turns. */
  async toBytesViewAsync(options?: SliceOptions): Promise<Uint8Array> {
    return wholeFile(await this.toFile(options));
  }

  /** As `toBytesViewAsync`, for who can do without the photos that lie elsewhere. */
  async toFile(options?: SliceOptions): Promise<FileWithGaps> {
    const { zipped } = this.#contents;
    if (zipped !== undefined) return zipped;
    const parts = this.partVersions();
    const file = await zipPartsAsync(parts, undefined, options);
    const unchanged = Object.entries(parts).every(([name, version]) => this.partVersion(name) === version);
    if (unchanged && this.partNames().length === Object.keys(parts).length) this.#contents.zipped = file;
    return file;
  }
}

/** Whether a part's stored bytes contain any of the texts; nothing is parsed. */
export function partIncludesAny(pkg: OfficePackage, part: string, texts: readonly string[]): boolean {
  const stored = new TextDecoder().decode(pkg.partPeek(part));
  return texts.some(text => stored.includes(text));
}

function openedContents(
  source: FileContent,
  earlierBudget: InflationBudget | undefined,
  options: OpenOptions,
): PackageContents {
  if (source.length > packageLimits().maxInputBytes) throw inputTooLarge(source.length);
  const { checkCrcs = false, deferCrcChecks = false, trustCrcs: trusted = false } = options;
  const file =
    source instanceof PiecedFile
      ? undefined
      : { bytes: options.keepBytes ? source : source.slice(), gaps: options.gaps ?? new Map() };
  const entries = spelledAsListed(file ? readGappedDirectory(file) : readZipDirectory(source));
  const checked = typeof checkCrcs === 'function' ? checkCrcs : () => checkCrcs;
  const parts = PartTable.ofEntries(entries, name => ({
    check: !checked(name) ? 'never' : deferCrcChecks ? 'later' : 'on read',
    trusted,
  }));
  const budget = options.inflationBudget ?? earlierBudget?.fork() ?? new InflationBudget();
  const contents = new PackageContents(
    parts,
    budget,
    claimOf(entries.map(entry => ({ length: entry.size }))),
  );
  if (!entries.some(({ isMisnamed }) => isMisnamed)) contents.zipped = file;
  if (deferCrcChecks) {
    contents.unchecked = Object.values(parts.all()).filter(version => version instanceof LazyPart);
  }
  return contents;
}
