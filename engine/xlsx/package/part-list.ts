// The parts of a package that is being changed, with their content types and the links between them.
import { joinedBytes, type PartBytes, rangeView } from '#core/bytes/spliced-bytes.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { relationshipsPart, resolvePart } from '#core/package/relationships.ts';
import { LazyPart } from '#core/part/lazy-part.ts';
import {
  elementChildren,
  isElement,
  keepChildren,
  type RawDocument,
  type RawElement,
  rawElement,
  sameNamespace,
} from '#xlsx/raw-xml/element.ts';
import { parseRawXml } from '#xlsx/raw-xml/parse.ts';
import { serializeRawXml } from '#xlsx/raw-xml/write.ts';

type PartVersion = Versions[string];
type Versions = ReturnType<OfficePackage['partVersions']>;

const contentTypes = '[Content_Types].xml';
const officeRelationships = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const relationshipsType = 'application/vnd.openxmlformats-package.relationships+xml';
const declaration = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';
const emptyRelationships = `${declaration}<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"/>`;

/** A link from one part to another. */
export interface Link {
  readonly id: string;
  readonly type: string;
  readonly part: string;
}

/** Parts are looked up without regard to case. Nothing is inflated but what is asked for. */
export class PartList {
  readonly #versions: Versions;
  readonly #names = new Map<string, string>();
  readonly #trees = new Map<string, RawDocument>();
  /** The parts whose trees are written at the end. */
  readonly #changed = new Set<string>();

  constructor(source: OfficePackage) {
    this.#versions = source.partVersions();
    for (const name of Object.keys(this.#versions)) this.#names.set(name.toLowerCase(), name);
  }

  has(name: string): boolean {
    return this.#names.has(name.toLowerCase());
  }

  names(): readonly string[] {
    return [...this.#names.values()];
  }

  /** The version that stands for the part's content, to be compared by identity. */
  version(name: string): PartVersion | undefined {
    return this.#versions[this.#stored(name)];
  }

  /** The part's bytes; one that wasn't read yet isn't kept inflated. */
  bytes(name: string): PartBytes {
    const version = this.version(name);
    if (version === undefined) throw new Error(`The package has no part ${name}`);
    return version instanceof LazyPart ? version.peek() : version;
  }

  /** The first bytes of the part, inflating no more than needed. */
  head(name: string, length: number): Uint8Array {
    const version = this.version(name);
    if (version instanceof LazyPart) return version.head(length);
    return rangeView(this.bytes(name), 0, Math.min(length, version?.length ?? 0));
  }

  text(name: string): string {
    return new TextDecoder().decode(joinedBytes(this.bytes(name)));
  }

  set(name: string, bytes: PartVersion): void {
    const stored = this.#stored(name);
    this.#names.set(stored.toLowerCase(), stored);
    this.#trees.delete(stored);
    this.#changed.delete(stored);
    this.#versions[stored] = bytes;
  }

  setText(name: string, text: string): void {
    this.set(name, new TextEncoder().encode(text));
  }

  /** The part's tree, to be changed: it is written at the end. */
  tree(name: string): RawDocument {
    this.#changed.add(this.#stored(name));
    return this.read(name);
  }

  /** The part's tree, only to be looked at. */
  read(name: string): RawDocument {
    const stored = this.#stored(name);
    let tree = this.#trees.get(stored);
    if (!tree) this.#trees.set(stored, (tree = parseRawXml(joinedBytes(this.bytes(stored)))));
    return tree;
  }

  /** The name, or the next one with a number that no part has. */
  freeName(wanted: string): string {
    if (!this.has(wanted)) return wanted;
    const [, stem, extension] = /^(.*?)\d*(\.[^./]*)?$/.exec(wanted)!;
    let number = 1;
    while (this.has(`${stem}${number}${extension ?? ''}`)) number++;
    return `${stem}${number}${extension ?? ''}`;
  }

  /** Stores a new part under the name, or under the next one that is free, with its type; gives the name. */
  add(wanted: string, type: string, markup: string): string {
    const name = this.freeName(wanted);
    this.setText(name, declaration + markup);
    this.declare(name, type);
    return name;
  }

  /** The type that the package tells of a part. */
  contentType(name: string): string | undefined {
    const types = elementChildren(this.read(contentTypes).root);
    const own = types.find(each => each.attrs.get('PartName')?.toLowerCase() === `/${name}`.toLowerCase());
    const extension = name.slice(name.lastIndexOf('.') + 1).toLowerCase();
    const usual = types.find(each => each.attrs.get('Extension')?.toLowerCase() === extension);
    return (own ?? usual)?.attrs.get('ContentType');
  }

  /** Tells the type of a part, unless its extension tells it already. */
  declare(name: string, type: string): void {
    if (this.contentType(name) === type) return;
    const { root } = this.tree(contentTypes);
    root.children.push(
      rawElement(sameNamespace(root, 'Override'), { PartName: `/${name}`, ContentType: type }),
    );
  }

  /** Tells the type of all parts with that extension that don't tell their own. */
  declareExtension(extension: string, type: string): void {
    const { root } = this.read(contentTypes);
    const isKnown = elementChildren(root).some(
      ({ attrs }) => attrs.get('Extension')?.toLowerCase() === extension,
    );
    if (isKnown) return;
    const made = rawElement(sameNamespace(root, 'Default'), { Extension: extension, ContentType: type });
    const { children } = this.tree(contentTypes).root;
    const first = children.findIndex(node => isElement(node) && node.attrs.has('PartName'));
    children.splice(first < 0 ? children.length : first, 0, made);
  }

  /** The links from a part to other parts of the package. */
  links(from: string): readonly Link[] {
    const rels = relationshipsPart(this.#stored(from));
    if (!this.has(rels)) return [];
    return elementChildren(this.read(rels).root).flatMap(({ attrs }): Link[] => {
      if (attrs.get('TargetMode') === 'External') return [];
      const part = resolvePart(from, attrs.get('Target') ?? '');
      // A target that names no place in the package stays as it is written.
      if (part === '') return [];
      return [{ id: attrs.get('Id') ?? '', type: attrs.get('Type') ?? '', part: this.#stored(part) }];
    });
  }

  /** The part that the first link of that kind names. */
  related(from: string, kind: string): string | undefined {
    return this.links(from).find(each => each.type.endsWith(`/${kind}`) && this.has(each.part))?.part;
  }

  /** Links a part to another one; gives the link's id. */
  relate(from: string, kind: string, target: string): string {
    return this.#link(from, kind, { Target: `/${target}` });
  }

  /** Links a part to an address outside the package, by the link that leads there already if there is one. */
  relateOutside(from: string, kind: string, address: string): string {
    const known = elementChildren(this.#relationships(from).root).find(
      ({ attrs }) =>
        attrs.get('TargetMode') === 'External' &&
        attrs.get('Target') === address &&
        attrs.get('Type')?.endsWith(`/${kind}`),
    );
    return known?.attrs.get('Id') ?? this.#link(from, kind, { Target: address, TargetMode: 'External' });
  }

  /** Takes away the links with these ids. */
  unlinkIds(from: string, ids: ReadonlySet<string>): void {
    if (ids.size === 0) return;
    keepChildren(this.#relationships(from).root, each => !ids.has(each.attrs.get('Id') ?? ''));
  }

  #link(from: string, kind: string, target: Readonly<Record<string, string>>): string {
    const { root } = this.#relationships(from);
    const taken = new Set(elementChildren(root).map(each => each.attrs.get('Id')));
    let number = taken.size + 1;
    while (taken.has(`rId${number}`)) number++;
    // Strict documents have types of their own.
    const known = elementChildren(root).map(each => each.attrs.get('Type') ?? '');
    const base = known.find(each => /\/officeDocument\/(?:\d+\/)?relationships\//.test(each));
    const types = base?.slice(0, base.lastIndexOf('/')) ?? officeRelationships;
    const type = kind.includes('/') ? kind : `${types}/${kind}`;
    const id = `rId${number}`;
    root.children.push(rawElement(sameNamespace(root, 'Relationship'), { Id: id, Type: type, ...target }));
    return id;
  }

  /** Takes away the links from one part to another. */
  unlink(from: string, part: string): void {
    const gone = new Set(
      this.links(from).flatMap(each => (each.part === this.#stored(part) ? [each.id] : [])),
    );
    if (gone.size === 0) return;
    const { root } = this.#relationships(from);
    keepChildren(root, each => !gone.has(each.attrs.get('Id') ?? ''));
  }

  /** Takes a part away, with its links and its type. */
  remove(name: string): void {
    const stored = this.#stored(name);
    for (const each of [stored, this.#stored(relationshipsPart(stored))]) {
      delete this.#versions[each];
      this.#trees.delete(each);
      this.#changed.delete(each);
      this.#names.delete(each.toLowerCase());
    }
    const partName = `/${stored}`.toLowerCase();
    const isItsType = (each: RawElement) => each.attrs.get('PartName')?.toLowerCase() === partName;
    if (!elementChildren(this.read(contentTypes).root).some(isItsType)) return;
    keepChildren(this.tree(contentTypes).root, each => !isItsType(each));
  }

  /** Takes a part away, and with it the parts that only it led to. */
  removeTree(name: string): void {
    const below = this.#reachedFrom(this.#stored(name));
    this.remove(name);
    const others = this.#reachedFrom('');
    for (const part of below) if (!others.has(part) && this.has(part)) this.remove(part);
  }

  /** All versions, with what was changed in trees. */
  finish(): Versions {
    for (const name of [...this.#changed]) this.setText(name, serializeRawXml(this.read(name)));
    return this.#versions;
  }

  #stored(name: string): string {
    return name in this.#versions ? name : (this.#names.get(name.toLowerCase()) ?? name);
  }

  #reachedFrom(start: string): ReadonlySet<string> {
    const reached = new Set([start]);
    for (const part of reached) for (const link of this.links(part)) reached.add(link.part);
    return reached;
  }

  #relationships(from: string): RawDocument {
    const rels = relationshipsPart(this.#stored(from));
    if (!this.has(rels)) {
      this.setText(rels, emptyRelationships);
      this.declare(rels, relationshipsType);
    }
    return this.tree(rels);
  }
}
