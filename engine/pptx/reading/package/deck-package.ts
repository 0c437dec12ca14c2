// A presentation's package as the deck readers see it: parts, their trees, and how they lead to each other.
import { remembered } from '#core/lists/remembered.ts';
import { readRelationship } from '#core/package/relationships.ts';
import { attr, child, children, descendants, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { DamagedPart } from '#pptx/deck-model/deck.ts';
import { relsPathFor } from '#pptx/stored/links/part-paths.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { canonicalPartPath, getPartXml, type PartMap } from '#pptx/stored/package/part-map.ts';
import { type PartTree, parsePartTree, relationshipIdOf } from './part-tree.ts';

/** A relationship with its target looked up: a part's path, or an address outside the package. */
export interface PartLink {
  readonly id: string;
  /** The last segment of the relationship's type, such as `slideLayout`. */
  readonly kind: string;
  readonly target: string;
  readonly external: boolean;
}

/** A slide, layout or master as a list names it. */
export interface ListedPart {
  /** The number of the entry in its list. */
  readonly number?: number;
  readonly path: string;
}

/** Trees that every version of a deck asks for, by the bytes of their parts, which never change. */
const treeOf = remembered(
  (_bytes: Uint8Array, parts: PartMap, path: string): PartTree => parsePartTree(getPartXml(parts, path)!),
);

/** The tree of a part that other versions of the deck will ask for too. */
function keptTree(parts: PartMap, path: string): PartTree | undefined {
  const bytes = parts.get(path);
  return bytes && treeOf(bytes, parts, path);
}

/** The package holds no presentation. */
class PresentationError extends Error {
  override name = 'PresentationError';
}

/**
 * Reads one package; nothing in it changes while it is read. Trees of parts that many slides share are kept, and a
 * part that is missing has no tree.
 */
export class DeckPackage {
  readonly parts: PartMap;
  /** The path of the presentation part. */
  readonly mainPath: string;
  readonly #trees = new Map<string, PartTree | undefined>();
  readonly #links = new Map<string, readonly PartLink[]>();
  readonly #malformed = new Set<string>();
  #types: { readonly defaults: Map<string, string>; readonly overrides: Map<string, string> } | undefined;

  /** Fails when the package holds no presentation. */
  constructor(parts: PartMap) {
    this.parts = parts;
    if (!parts.has('/_rels/.rels')) {
      throw new PresentationError('Invalid .pptx: missing /_rels/.rels — not an OPC package');
    }
    const main = this.links('/').find(link => link.kind === 'officeDocument' && !link.external);
    if (main === undefined) {
      throw new PresentationError('Invalid .pptx: no officeDocument relationship in /_rels/.rels');
    }
    this.mainPath = main.target;
  }

  /** The presentation part's tree. Fails when it is missing or no presentation. */
  get presentation(): XmlNode {
    const root = this.tree(this.mainPath);
    if (root?.name !== 'presentation') {
      throw new PresentationError(`Invalid .pptx: ${this.mainPath} is missing or holds no presentation`);
    }
    return root;
  }

  /** A part's document element, read once and kept. */
  tree(path: string): XmlNode | undefined {
    if (!this.#trees.has(path)) this.#trees.set(path, this.#noted(path, keptTree(this.parts, path)));
    return this.#trees.get(path)?.root;
  }

  /** As `tree`, for a part that nobody asks for twice. */
  treeOnce(path: string): XmlNode | undefined {
    if (this.#trees.has(path)) return this.tree(path);
    const text = getPartXml(this.parts, path);
    return this.#noted(path, text === undefined ? undefined : parsePartTree(text))?.root;
  }

  #noted(path: string, tree: PartTree | undefined): PartTree | undefined {
    if (tree?.malformed) this.#malformed.add(path);
    return tree;
  }

  /** The relationships of a part ("/" for the package itself); none when it has none. */
  links(path: string): readonly PartLink[] {
    const known = this.#links.get(path);
    if (known !== undefined) return known;
    const root = keptTree(this.parts, relsPathFor(path))?.root;
    const folder = path.slice(0, path.lastIndexOf('/') + 1);
    const links = children(root, 'Relationship').map((node): PartLink => {
      const { id, type, target, external } = readRelationship(name => attr(node, name));
      return {
        id,
        kind: type.slice(type.lastIndexOf('/') + 1),
        external,
        target: external
          ? target
          : this.#stored(canonicalPartPath(target.startsWith('/') ? target : folder + target)),
      };
    });
    this.#links.set(path, links);
    return links;
  }

  /** Some writers spell a target in another case, or with escapes, than the part it means. */
  #stored(path: string): string {
    if (this.parts.has(path)) return path;
    const folded = path.toLowerCase();
    for (const name of this.parts.keys()) {
      if (name.length === path.length && name.toLowerCase() === folded) return name;
    }
    return path;
  }

  /** The relationship of a part with that id. */
  link(path: string, id: string | undefined): PartLink | undefined {
    return id === undefined ? undefined : this.links(path).find(link => link.id === id);
  }

  /** The part that the first relationship of that kind leads to, when there is such a part. */
  related(path: string, kind: string): string | undefined {
    const link = this.links(path).find(each => each.kind === kind && !each.external);
    return link && this.parts.has(link.target) ? link.target : undefined;
  }

  /** The slides in the order of the presentation, also those whose part is missing. */
  slides(): ListedPart[] {
    return this.#listed(this.mainPath, 'sldIdLst', 'sldId');
  }

  masters(): ListedPart[] {
    const listed = this.#listed(this.mainPath, 'sldMasterIdLst', 'sldMasterId');
    return listed.filter(each => this.parts.has(each.path));
  }

  /** The layouts of a master in its order. */
  layouts(masterPath: string): ListedPart[] {
    const listed = this.#listed(masterPath, 'sldLayoutIdLst', 'sldLayoutId');
    return listed.filter(each => this.parts.has(each.path));
  }

  #listed(owner: string, list: string, entry: string): ListedPart[] {
    return children(child(this.tree(owner), list), entry).flatMap(node => {
      const link = this.link(owner, relationshipIdOf(node));
      if (link === undefined || link.external) return [];
      const number = numberAttr(node, 'id');
      return [{ ...(number !== undefined && { number }), path: link.target }];
    });
  }

  /** The content type that the package declares for a part. */
  contentType(path: string): string | undefined {
    this.#types ??= readContentTypes(keptTree(this.parts, '/[Content_Types].xml')?.root);
    const extension = path.slice(path.lastIndexOf('.') + 1).toLowerCase();
    return this.#types.overrides.get(path.toLowerCase()) ?? this.#types.defaults.get(extension);
  }

  /** The parts read so far that could not be read as they stand. */
  damagedParts(): DamagedPart[] {
    const entries = this.parts instanceof LazyPartMap ? this.parts.damagedSourceEntries() : [];
    const inFile = entries.map(({ part, integrity }): DamagedPart => {
      const isMissing = this.parts.get(part)?.length === 0;
      return { path: part, recovered: integrity === 'recovered', ...(isMissing && { leftOut: true }) };
    });
    const known = new Set(inFile.map(each => each.path));
    const malformed = [...this.#malformed].filter(path => !known.has(path));
    return [...inFile, ...malformed.map(path => ({ path, recovered: false, malformedXml: true as const }))];
  }
}

function readContentTypes(root: XmlNode | undefined) {
  const pairs = (name: string, key: string) =>
    new Map(descendants(root, name).map(node => [attr(node, key).toLowerCase(), attr(node, 'ContentType')]));
  return { defaults: pairs('Default', 'Extension'), overrides: pairs('Override', 'PartName') };
}
