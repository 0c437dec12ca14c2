// The other parts of a package while a command changes them: styles, numbering, settings, headers.
import type { PartBytes } from '#core/bytes/spliced-bytes.ts';
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { relationshipsPart, resolvePart } from '#core/package/relationships.ts';
import type { PartVersion } from '#core/zip/write-archive.ts';
import { storedTree, writtenTree } from '#docx/edit/tree/stored-trees.ts';
import { declarePrefix } from './word-prefix.ts';

const CONTENT_TYPES = '[Content_Types].xml';
const xmlHead = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\r\n';
const relationshipsNamespace = 'http://schemas.openxmlformats.org/package/2006/relationships';

export class StagedParts {
  readonly #package: OfficePackage;
  readonly #trees = new Map<string, LosslessNode>();
  readonly #bytes = new Map<string, PartBytes>();
  readonly #removed = new Set<string>();

  constructor(pkg: OfficePackage) {
    this.#package = pkg;
  }

  get isEmpty(): boolean {
    return this.#trees.size + this.#bytes.size + this.#removed.size === 0;
  }

  has(part: string): boolean {
    if (this.#removed.has(part)) return false;
    return this.#trees.has(part) || this.#bytes.has(part) || this.#package.has(part);
  }

  /** The part's tree as the command has it so far, to be read. */
  read(part: string): LosslessNode {
    return this.#trees.get(part) ?? storedTree(this.#package, part);
  }

  /** The part's tree, to be changed; the command's package gets it as it then is. */
  write(part: string): LosslessNode {
    let tree = this.#trees.get(part);
    if (tree === undefined) this.#trees.set(part, (tree = cloneTree(storedTree(this.#package, part))));
    return tree;
  }

  /** Takes another tree for a part that is there. */
  take(part: string, tree: LosslessNode): void {
    this.#bytes.delete(part);
    this.#trees.set(part, tree);
  }

  /** Adds an XML part with this root, written as a whole. */
  add(part: string, xml: string, contentType: string): LosslessNode {
    const tree = parseLossless(xmlHead + xml);
    this.#trees.set(part, tree);
    this.#removed.delete(part);
    this.#listContentType(part, contentType);
    return tree;
  }

  addBytes(part: string, bytes: PartBytes, contentType: string): void {
    this.#bytes.set(part, bytes);
    this.#removed.delete(part);
    this.#listContentType(part, contentType);
  }

  /** Takes a part out, with what the main part's relationships and the content types say of it. */
  remove(part: string, from: string): void {
    this.#trees.delete(part);
    this.#bytes.delete(part);
    this.#removed.add(part);
    const links = relationshipsPart(from);
    if (this.has(links)) {
      const root = first(this.write(links))!;
      for (const each of elements(root)) {
        if (attribute(each, 'TargetMode') === 'External') continue;
        if (resolvePart(from, attribute(each, 'Target') ?? '') === part) remove(root, each);
      }
    }
    const types = first(this.write(CONTENT_TYPES))!;
    for (const each of elements(types, 'Override'))
      if (attribute(each, 'PartName') === `/${part}`) remove(types, each);
  }

  /** Whether any part names this one. */
  isRelated(target: string): boolean {
    const links = this.#package.partNames().filter(name => name.endsWith('.rels') && this.has(name));
    return links.some(name => {
      const from = name.replace(/_rels\/([^/]*)\.rels$/, '$1');
      return elements(first(this.read(name))!).some(
        each =>
          attribute(each, 'TargetMode') !== 'External' &&
          resolvePart(from, attribute(each, 'Target') ?? '') === target,
      );
    });
  }

  /** The id of a part's relationship to a target, made when there is none. Types are full addresses. */
  relate(from: string, type: string, target: string, external = false): string {
    const name = relationshipsPart(from);
    if (!this.has(name)) {
      const empty = `${xmlHead}<Relationships xmlns="${relationshipsNamespace}"></Relationships>`;
      this.#trees.set(name, parseLossless(empty));
    }
    const written = external ? target : relativeTarget(from, target);
    const links = elements(first(this.read(name))!);
    const same = links.find(each => {
      const isExternal = attribute(each, 'TargetMode') === 'External';
      const to = attribute(each, 'Target') ?? '';
      if (attribute(each, 'Type') !== type || isExternal !== external) return false;
      return external ? to === target : resolvePart(from, to) === target;
    });
    if (same) return attribute(same, 'Id')!;
    const used = new Set(links.map(each => attribute(each, 'Id')));
    let number = links.length + 1;
    while (used.has(`rId${number}`)) number++;
    const link = create('Relationship', {
      Id: `rId${number}`,
      Type: type,
      Target: written,
      ...(external && { TargetMode: 'External' }),
    });
    opened(first(this.write(name))!).children.push(link);
    return `rId${number}`;
  }

  /** Gives a part relationships like those of another one, whose targets have the names in `targets` here. */
  copyRelationships(part: string, links: LosslessNode, targets: ReadonlyMap<string, string>): void {
    const copy = cloneTree(links);
    for (const each of elements(first(copy)!)) {
      const target = targets.get(attribute(each, 'Id') ?? '');
      if (target !== undefined) setAttribute(each, 'Target', relativeTarget(part, target));
    }
    this.#trees.set(relationshipsPart(part), copy);
  }

  /** Every part's version after the command. */
  versions(): Record<string, PartVersion> {
    const versions = this.#package.partVersions();
    for (const [part, tree] of this.#trees) {
      declarePrefix(first(tree)!);
      const previous = this.#package.has(part) ? this.#package.partData(part) : undefined;
      versions[this.#package.partName(part)] = writtenTree(tree, previous);
    }
    for (const [part, bytes] of this.#bytes) versions[part] = bytes;
    for (const part of this.#removed) delete versions[this.#package.partName(part)];
    return versions;
  }

  /** A part whose extension stands for another type gets an entry of its own. */
  #listContentType(part: string, type: string): void {
    const types = first(this.read(CONTENT_TYPES))!;
    const extension = part.slice(part.lastIndexOf('.') + 1).toLowerCase();
    const own = elements(types, 'Override').find(each => attribute(each, 'PartName') === `/${part}`);
    const usual = elements(types, 'Default').find(
      each => attribute(each, 'Extension')?.toLowerCase() === extension,
    );
    const listed = own ?? usual;
    if (listed && attribute(listed, 'ContentType') === type) return;
    const writable = opened(first(this.write(CONTENT_TYPES))!);
    const entry =
      usual || extension === 'xml'
        ? create('Override', { PartName: `/${part}`, ContentType: type })
        : create('Default', { Extension: extension, ContentType: type });
    const at = entry.name === 'Default' ? 0 : writable.children.length;
    writable.children.splice(at, 0, entry);
  }
}

/** The target as the relationships of a part write it. */
function relativeTarget(from: string, target: string): string {
  const folder = from.split('/').slice(0, -1);
  const to = target.split('/');
  let shared = 0;
  while (shared < folder.length && shared < to.length - 1 && folder[shared] === to[shared]) shared++;
  return [...folder.slice(shared).map(() => '..'), ...to.slice(shared)].join('/');
}
