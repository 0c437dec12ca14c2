// The one writer of stored parts. A command reads, changes, adds, links, copies and removes parts here, in every kind of
// document; the document takes over the changes when the command is through.
import { crc32 } from '#core/bytes/codecs.ts';
import { sameBytes } from '#core/bytes/same-bytes.ts';
import { joinedBytes, type PartBytes } from '#core/bytes/spliced-bytes.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, frozenTree, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { LazyPart, versionBytes } from '#core/part/lazy-part.ts';
import type { PartVersion } from '#core/part/write-archive.ts';
import { addContentType, contentTypeIn, contentTypesPart, ownTypeEntry } from './content-types.ts';
import { inStrictEdition, isStrictEdition } from './edition.ts';
import type { PartStore } from './part-store.ts';
import {
  linkAddress,
  type ResolvedRelationship,
  relationshipsPart,
  relativeTarget,
} from './relationships.ts';
import { addLink, linksIn } from './stored-links.ts';
import { versionTree, writtenTree } from './stored-trees.ts';

const xmlHead = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\r\n';
const emptyRelationships = `${xmlHead}<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"></Relationships>`;
const relationshipsType = 'application/vnd.openxmlformats-package.relationships+xml';
const officeRelationships = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';

/** What a command has made of a part: a tree that it may still change, or a whole version. */
type Staged = { readonly tree: LosslessNode } | { readonly version: PartVersion };

/**
 * Part names go without a leading slash and are found in any letter case; "" stands for the package itself. Nothing is
 * inflated but what is asked for.
 */
export class StagedParts implements PartStore {
  readonly #store: PartStore;
  /** By stored name; nothing stands for a part that was taken out. */
  readonly #staged = new Map<string, Staged | undefined>();
  /** The names of new parts by their lower-case form. */
  readonly #added = new Map<string, string>();
  #lost: ReadonlySet<string> | undefined;

  constructor(store: PartStore) {
    this.#store = store;
  }

  /** Whether the command has changed nothing so far. */
  get isEmpty(): boolean {
    return this.#staged.size === 0;
  }

  has(part: string): boolean {
    const name = this.partName(part);
    return this.#staged.has(name) ? this.#staged.get(name) !== undefined : this.#store.has(name);
  }

  /** The spelling under which a part is stored; the name itself when there is no such part. */
  partName(part: string): string {
    const added = this.#added.size > 0 ? this.#added.get(part.toLowerCase()) : undefined;
    return added ?? this.#store.partName(part);
  }

  partNames(): string[] {
    const isGone = (name: string) => this.#staged.has(name) && this.#staged.get(name) === undefined;
    return [...this.#store.partNames(), ...this.#added.values()].filter(name => !isGone(name));
  }

  /** What stands for the part's content; nothing when there is no such part. */
  partVersion(part: string): PartVersion | undefined {
    const name = this.partName(part);
    if (!this.#staged.has(name)) return this.#store.partVersion(name);
    const staged = this.#staged.get(name);
    if (staged === undefined) return undefined;
    return 'tree' in staged ? new TextEncoder().encode(serialize(staged.tree)) : staged.version;
  }

  #version(part: string): PartVersion {
    const version = this.partVersion(part);
    if (version === undefined) throw new Error(`The package has no part ${part}`);
    return version;
  }

  /** The part's bytes; one that wasn't read yet isn't kept inflated. */
  bytes(part: string): PartBytes {
    const version = this.#version(part);
    return version instanceof LazyPart ? version.peek() : version;
  }

  /** The part's tree as the command has it so far, to be read; its root element is `first(tree)`. */
  read(part: string): LosslessNode {
    const staged = this.#staged.get(this.partName(part));
    return staged !== undefined && 'tree' in staged ? staged.tree : versionTree(this.#version(part));
  }

  /** The part's tree, to be changed: the document gets it as it is when the command is through. */
  write(part: string): LosslessNode {
    const tree = this.read(part);
    if (!frozenTree(tree)) return tree;
    const copy = cloneTree(tree);
    this.take(part, copy);
    return copy;
  }

  /** The root element of the part's tree, to be changed. */
  root(part: string): LosslessNode {
    return first(this.write(part))!;
  }

  /** Takes other content for a part: a tree, or bytes that nobody changes any more. */
  take(part: string, content: LosslessNode | PartVersion): void {
    const name = this.partName(part);
    const isNew = !this.has(name);
    if (!this.#store.has(name)) this.#added.set(name.toLowerCase(), name);
    this.#staged.set(name, 'children' in content ? { tree: content } : { version: content });
    // Nearly all files tell it for all parts of the kind at once.
    if (isNew && name.endsWith('.rels')) this.setContentType(name, relationshipsType);
  }

  /**
   * Adds a part under the name, or under the next one with a number that is free, and gives that name. XML may go
   * without its declaration, and names the usual namespaces: in a strict document the part gets that edition's.
   */
  add(wanted: string, content: string | LosslessNode | PartVersion, contentType: string): string {
    const name = this.freeName(wanted);
    this.take(name, typeof content === 'string' ? parsed(this.#inEdition(content)) : content);
    this.setContentType(name, contentType);
    return name;
  }

  /** As `add`, for bytes: a part of that folder and kind that holds the same is taken. */
  addOnce(wanted: string, bytes: Uint8Array, contentType: string): string {
    const [, folder = '', ending = ''] = /^(.*\/)?[^/]*?(\.[^./]*)?$/.exec(wanted.toLowerCase())!;
    const same = this.partNames().find(name => {
      const lower = name.toLowerCase();
      const isAlike = lower.startsWith(folder) && lower.endsWith(ending);
      return isAlike && holdsBytes(this.#version(name), bytes);
    });
    return same ?? this.add(wanted, bytes, contentType);
  }

  /** The name, or the next one with a number that no part has and that no link of a lost part leads to. */
  freeName(wanted: string): string {
    const lost = (this.#lost ??= this.#lostTargets());
    const isTaken = (name: string) => this.has(name) || lost.has(name.toLowerCase());
    if (!isTaken(wanted)) return wanted;
    const [, stem, extension = ''] = /^(.*?)\d*(\.[^./]*)?$/.exec(wanted)!;
    let number = 1;
    while (isTaken(`${stem}${number}${extension}`)) number++;
    return `${stem}${number}${extension}`;
  }

  #lostTargets(): ReadonlySet<string> {
    const targets = [...(this.#allLinks()?.values() ?? [])].flat();
    return new Set(targets.filter(target => !this.has(target)).map(target => target.toLowerCase()));
  }

  /** The type that the package tells of a part. */
  contentType(part: string): string | undefined {
    return contentTypeIn(this.read(contentTypesPart), this.partName(part));
  }

  /** Tells the type of a part; `add` does so by itself. */
  setContentType(part: string, type: string): void {
    const name = this.partName(part);
    if (this.contentType(name) === type) return;
    this.#dropContentType(name);
    addContentType(this.write(contentTypesPart), name, type);
  }

  #dropContentType(part: string): void {
    if (ownTypeEntry(this.read(contentTypesPart), part) === undefined) return;
    const types = this.write(contentTypesPart);
    remove(first(types)!, ownTypeEntry(types, part)!);
  }

  /** The part's relationships; one whose target names no place in a package is left out. */
  relationships(part: string): readonly ResolvedRelationship[] {
    const name = this.partName(part);
    const links = relationshipsPart(name);
    return this.has(links) ? linksIn(this.read(links), name) : [];
  }

  /** The part that the first relationship of that kind leads to, such as `related(part, 'drawing')`. */
  related(part: string, kind: string): string | undefined {
    const isIt = ({ type, target, external }: ResolvedRelationship) =>
      !external && type.endsWith(`/${kind}`) && this.has(target);
    const found = this.relationships(part).find(isIt);
    return found && this.partName(found.target);
  }

  /**
   * The id of a part's relationship to another part, made when there is none. The kind is a word such as "image", or
   * the full address of a type that isn't among the standard's own.
   */
  relate(from: string, kind: string, target: string): string {
    return this.#relate(from, kind, this.partName(target), false);
  }

  /** The id of a part's relationship to an address outside the package, made when there is none. */
  relateOutside(from: string, kind: string, address: string): string {
    return this.#relate(from, kind, /(?:^|\/)hyperlink$/.test(kind) ? linkAddress(address) : address, true);
  }

  #relate(from: string, kind: string, target: string, external: boolean): string {
    const source = this.partName(from);
    const type = this.#relationshipType(kind);
    const same = this.relationships(source).find(
      each =>
        each.type === type &&
        each.external === external &&
        (external ? each.target : this.partName(each.target)) === target,
    );
    if (same !== undefined) return same.id;
    const links = relationshipsPart(source);
    if (!this.has(links)) this.add(links, emptyRelationships, relationshipsType);
    return addLink(this.write(links), type, external ? target : relativeTarget(source, target), external);
  }

  /** A word such as "image" stands for a type of the standard's own. */
  #relationshipType(kind: string): string {
    return kind.includes('/') ? this.#inEdition(kind) : this.#inEdition(`${officeRelationships}/${kind}`);
  }

  /** Documents of the strict edition have other addresses for the standard's namespaces and relationships. */
  #inEdition(text: string): string {
    return isStrictEdition(this.relationships('')) ? inStrictEdition(text) : text;
  }

  /**
   * Takes relationships of a part away, by their ids. What they led to goes too, with all that only it led to, unless
   * something else in the package leads there.
   */
  unlink(from: string, ids: ReadonlySet<string>): void {
    const source = this.partName(from);
    const gone = this.relationships(source).filter(({ id }) => ids.has(id));
    if (gone.length === 0) return;
    const links = relationshipsPart(source);
    const root = first(this.write(links))!;
    for (const each of elements(root)) if (ids.has(attribute(each, 'Id') ?? '')) remove(root, each);
    if (elements(root).length === 0) this.#drop(links);
    this.#release(
      gone.flatMap(({ target, external }) => (external ? [] : [this.partName(target)])),
      source,
    );
  }

  /** Takes a part away, with every relationship to it and with all that only it led to. */
  remove(part: string): void {
    const name = this.partName(part);
    for (const [from, targets] of this.#allLinks() ?? []) {
      if (!targets.includes(name)) continue;
      const links = this.relationships(from).filter(each => !each.external);
      const ids = links.flatMap(({ id, target }) => (this.partName(target) === name ? [id] : []));
      this.unlink(from, new Set(ids));
    }
    if (this.has(name)) this.#release([name]);
  }

  /** Takes out those of the parts, and of all that they lead to, to which nothing else leads. */
  #release(parts: readonly string[], owner?: string): void {
    const links = this.#allLinks();
    if (links === undefined) return;
    const candidates = reached(links, parts);
    const kept = reached(
      links,
      [...links.keys()].filter(name => name === '' || name === owner || !candidates.has(name)),
    );
    for (const name of candidates.difference(kept)) {
      this.#drop(name);
      this.#drop(relationshipsPart(name));
    }
  }

  /** The parts that each part leads to; "" stands for the package. Nothing when a relationships part can't be read. */
  #allLinks(): ReadonlyMap<string, readonly string[]> | undefined {
    const links = new Map<string, readonly string[]>();
    for (const name of this.partNames()) {
      const [, folder, file] = /^(.*\/|)_rels\/([^/]*)\.rels$/.exec(name) ?? [];
      if (folder === undefined || file === undefined) continue;
      const from = this.partName(folder + file);
      try {
        const targets = linksIn(this.read(name), from).filter(each => !each.external);
        links.set(
          from,
          targets.map(({ target }) => this.partName(target)),
        );
      } catch {
        return undefined;
      }
    }
    return links;
  }

  #drop(part: string): void {
    const name = this.partName(part);
    if (!this.has(name)) return;
    if (this.#store.has(name)) this.#staged.set(name, undefined);
    else this.#staged.delete(name);
    this.#added.delete(name.toLowerCase());
    this.#dropContentType(name);
  }

  /** The trees that the command has changed so far. */
  changedTrees(): readonly LosslessNode[] {
    return [...this.#staged.values()].flatMap(each => (each && 'tree' in each ? [each.tree] : []));
  }

  /** The new version of every part that the command changed or added; nothing for those that it took out. */
  changes(): ReadonlyMap<string, PartVersion | undefined> {
    const changes = new Map<string, PartVersion | undefined>();
    for (const [name, staged] of this.#staged) {
      if (staged === undefined || 'version' in staged) {
        changes.set(name, staged?.version);
        continue;
      }
      const stored = this.#store.partVersion(name);
      const previous = stored && versionBytes(stored);
      const written = writtenTree(staged.tree, previous);
      if (written !== previous) changes.set(name, written);
    }
    return changes;
  }
}

/** What the file says of an unread part rules most of them out without inflating them. */
function holdsBytes(version: PartVersion, bytes: Uint8Array): boolean {
  if (version.length !== bytes.length) return false;
  if (!(version instanceof LazyPart)) return sameBytes(joinedBytes(version), bytes);
  const isOther = !version.isRead && version.entry.crc !== crc32(bytes);
  return !isOther && sameBytes(version.peek(), bytes);
}

function parsed(xml: string): LosslessNode {
  return parseLossless(xml.startsWith('<?xml') ? xml : xmlHead + xml);
}

/** These parts and all that they lead to. */
function reached(
  links: ReadonlyMap<string, readonly string[]>,
  start: readonly string[],
): ReadonlySet<string> {
  const found = new Set(start);
  for (const part of found) for (const target of links.get(part) ?? []) found.add(target);
  return found;
}
