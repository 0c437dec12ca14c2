// Finds the parts of a document's structure on its pages while they are painted. A canvas knows no tags, so a tiny
// square is painted wherever another part begins; `marked-content.ts` puts the tags in their place.
import type { PaintMarks } from '#painting/painter/paint-scene.ts';
import type { PageLink } from '#painting/pdf/links.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { Primitive, Scene } from '#types/scene.ts';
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

export class PdfTagger {
  readonly root: StructureElement;
  readonly #figures: ReadonlyMap<string, PdfFigure>;
  readonly #content = new Map<string, StructureElement>();
  readonly #labels = new Map<string, StructureElement>();

  constructor({ children, figures = {} }: PdfStructure) {
    this.#figures = new Map(Object.entries(figures));
    this.root = { type: 'Document', children: children.map(node => this.#element(node)), content: [] };
  }

  /** Marks for painting the page with this number, counted from 0, and the tags that they stand for. */
  page(
    { primitives }: Pick<Scene, 'primitives'>,
    page: number,
    context: PaintContext,
    links: readonly PageLink[] = [],
  ): PaintMarks & { readonly tags: PageTags } {
    const linked = new Map(links.flatMap(link => (link.texts ?? []).map(text => [text, link] as const)));
    const known = new Map<PageLink, StructureElement>();
    const linkIn = (around: StructureElement, link: PageLink): StructureElement => {
      let element = known.get(link);
      if (!element) {
        known.set(link, (element = { type: 'Link', link, children: [], content: [] }));
        around.content.push(element);
      }
      return element;
    };
    const tags: (string | undefined)[] = [];
    let current: StructureElement | undefined;
    let next = 0;
    return {
      tags,
      begins: index => {
        const around = this.#target(primitives[index]!);
        const link = linked.get(index);
        const target = around && link ? linkIn(around, link) : around;
        if (tags.length > 0 && target === current) return false;
        current = target;
        if (tags.length > 0 || target) return true;
        tags.push(undefined);
        return false;
      },
      begin: () => {
        tags.push(current?.type);
        current?.content.push({ page, id: next++ });
        // Whoever paints next sets a color of its own; a saved state for each cell would take as long as its text.
        context.fillStyle = '#000000';
        context.fillRect(0, 0, markerSize, markerSize);
      },
    };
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
    if (address !== undefined && !known.has(address)) known.set(address, element);
    return element;
  }

  /** Texts belong to the nearest part around them, drawings to their figure; lines and fills to nothing. */
  #target({ kind, source }: Primitive): StructureElement | undefined {
    if (!source?.address || (kind !== 'text' && !source.objectId)) return undefined;
    const label = kind === 'text' && this.#labels.get(source.address);
    if (label) return label;
    const figure = this.#figures.get(source.objectId ?? '');
    if (figure?.decorative) return undefined;
    const element = this.#around(source.address);
    if (element?.type !== 'Figure') return kind === 'text' ? element : undefined;
    if (figure?.alt) element.alt ??= figure.alt;
    return element;
  }

  #around(address: string): StructureElement | undefined {
    for (let at = address; at !== ''; at = at.slice(0, Math.max(0, at.lastIndexOf('/')))) {
      const element = this.#content.get(at);
      if (element) return element;
    }
    return undefined;
  }
}
