// Finds the parts of a document's structure on its pages while they are painted. A canvas knows no tags, so a tiny
// square is painted wherever another part begins; `marked-content.ts` puts the tags in their place. Several threads may
// paint, each with a tagger of the same structure: what one found on its pages, another adds to the whole.
import type { PaintMarks } from '#painting/painter/paint-scene.ts';
import type { PageLink } from '#painting/pdf/links.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { Primitive, Scene } from '#types/scene.ts';
import { cellTable } from './cell-table.ts';
import { markerSize, type PageTags } from './marked-content.ts';
import type { PdfFigure, PdfStructure, PdfStructureNode } from './structure.ts';

/** A run of painted content on one page. */
export interface MarkedContent {
  readonly page: number;
  readonly id: number;
}

export interface StructureElement {
  readonly type: string;
  /** Of a link: what can be clicked. */
  readonly link?: PageLink;
  readonly colSpan?: number;
  readonly rowSpan?: number;
  readonly children: readonly StructureElement[];
  /** What was painted, and the links in it, in the order of the pages. */
  readonly content: (MarkedContent | StructureElement)[];
  alt?: string;
}

/** What was found on a painted page; parts are told by their numbers in the structure, links by theirs on the page. */
export interface FoundParts {
  /** The page's own structure, whose parts are meant then. */
  readonly table?: PdfStructureNode;
  /** What each run of painted content belongs to: a part, or below 0 a link; nothing for what isn't read. */
  readonly runs: readonly (number | undefined)[];
  /** The part around each link. */
  readonly links: ReadonlyMap<number, number>;
  /** What figures show. */
  readonly alts: ReadonlyMap<number, string>;
}

/** A link as the target of a run; turned again, the link. */
const linkTarget = (link: number): number => -1 - link;

/** The parts of a structure by their numbers. */
class Parts {
  readonly elements: readonly StructureElement[];
  readonly #parts: StructureElement[] = [];
  readonly #content = new Map<string, number>();
  readonly #labels = new Map<string, number>();

  constructor(nodes: readonly PdfStructureNode[]) {
    this.elements = nodes.map(node => this.#element(node));
  }

  at(part: number): StructureElement {
    return this.#parts[part]!;
  }

  label(address: string): number | undefined {
    return this.#labels.get(address);
  }

  /** The nearest one around an address. */
  around(address: string): number | undefined {
    for (let at = address; at !== ''; at = at.slice(0, Math.max(0, at.lastIndexOf('/')))) {
      const part = this.#content.get(at);
      if (part !== undefined) return part;
    }
    return undefined;
  }

  #element({ type, address, colSpan = 1, rowSpan = 1, children = [] }: PdfStructureNode): StructureElement {
    const element: StructureElement = {
      type,
      children: children.map(node => this.#element(node)),
      content: [],
      ...(colSpan > 1 && { colSpan }),
      ...(rowSpan > 1 && { rowSpan }),
    };
    const known = type === 'Lbl' ? this.#labels : this.#content;
    if (address !== undefined && !known.has(address)) known.set(address, this.#parts.push(element) - 1);
    return element;
  }
}

export class PdfTagger {
  readonly root: StructureElement & { readonly children: StructureElement[] };
  readonly #figures: ReadonlyMap<string, PdfFigure>;
  readonly #parts: Parts;
  readonly #hasCells: boolean;

  constructor({ children, cells = false, figures = {} }: PdfStructure) {
    this.#figures = new Map(Object.entries(figures));
    this.#hasCells = cells;
    this.#parts = new Parts(children);
    this.root = { type: 'Document', children: [...this.#parts.elements], content: [] };
  }

  /** Marks for painting a page, and what they find there; `found` and `tags` are complete when the page is painted. */
  find(
    { primitives }: Pick<Scene, 'primitives'>,
    context: PaintContext,
    pageLinks: readonly PageLink[] = [],
  ): PaintMarks & { readonly found: FoundParts; tags(): PageTags } {
    const linked = new Map(
      pageLinks.flatMap(({ texts = [] }, link) => texts.map(text => [text, link] as const)),
    );
    const table = this.#hasCells ? cellTable(primitives) : undefined;
    const parts = table ? new Parts([table]) : this.#parts;
    const runs: (number | undefined)[] = [];
    const links = new Map<number, number>();
    const alts = new Map<number, string>();
    let current: number | undefined;
    return {
      found: { runs, links, alts, ...(table && { table }) },
      tags: () =>
        runs.map(target => (target === undefined ? target : target < 0 ? 'Link' : parts.at(target).type)),
      begins: index => {
        const part = this.#target(parts, primitives[index]!, alts);
        const link = part === undefined ? undefined : linked.get(index);
        if (link !== undefined && !links.has(link)) links.set(link, part!);
        const target = link === undefined ? part : linkTarget(link);
        if (runs.length > 0 && target === current) return false;
        current = target;
        if (runs.length > 0 || target !== undefined) return true;
        runs.push(undefined);
        return false;
      },
      begin: () => {
        runs.push(current);
        // Whoever paints next sets a color of its own; a saved state for each cell would take as long as its text.
        context.fillStyle = '#000000';
        context.fillRect(0, 0, markerSize, markerSize);
      },
    };
  }

  /** Adds what was found on the page with this number, counted from 0. Answers the page's own structure, which is complete. */
  add(
    page: number,
    { table, runs, links, alts }: FoundParts,
    pageLinks: readonly PageLink[] = [],
  ): readonly StructureElement[] {
    const parts = table ? new Parts([table]) : this.#parts;
    if (table) this.root.children.push(...parts.elements);
    for (const [part, alt] of alts) parts.at(part).alt ??= alt;
    const known = new Map<number, StructureElement>();
    const linkElement = (link: number): StructureElement => {
      let element = known.get(link);
      if (!element) {
        element = { type: 'Link', link: pageLinks[link]!, children: [], content: [] };
        known.set(link, element);
        parts.at(links.get(link)!).content.push(element);
      }
      return element;
    };
    let id = 0;
    for (const target of runs) {
      if (target === undefined) continue;
      const element = target < 0 ? linkElement(linkTarget(target)) : parts.at(target);
      element.content.push({ page, id: id++ });
    }
    return table ? parts.elements : [];
  }

  /** Texts belong to the nearest part around them, drawings to their figure; lines and fills to nothing. */
  #target(parts: Parts, { kind, source }: Primitive, alts: Map<number, string>): number | undefined {
    if (!source?.address || (kind !== 'text' && !source.objectId)) return undefined;
    const label = kind === 'text' ? parts.label(source.address) : undefined;
    if (label !== undefined) return label;
    const figure = this.#figures.get(source.objectId ?? '');
    if (figure?.decorative) return undefined;
    const part = parts.around(source.address);
    if (part === undefined || parts.at(part).type !== 'Figure') return kind === 'text' ? part : undefined;
    if (figure?.alt && !alts.has(part)) alts.set(part, figure.alt);
    return part;
  }
}
