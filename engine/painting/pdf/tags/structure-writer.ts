// Writes the structure of a tagged PDF as its objects.
import type { PageLink } from '#painting/pdf/links.ts';
import { wideReference } from '#painting/pdf/packed-objects.ts';
import { pdfText } from '#painting/pdf/pdf-syntax.ts';
import type { StructureElement } from './tagger.ts';

export interface StructureObjects {
  /** The object of a page by its place. */
  page(place: number): number;
  /** A number for an object that is written later. */
  reserve(): number;
  /** Takes an object that isn't a stream. */
  write(number: number, body: string): void;
}

/** What a person clicks, as the file holds it. */
export interface LinkObject {
  readonly link: PageLink;
  /** The object's number, and that of the page's object. */
  readonly object: number;
  readonly page: number;
}

/** Cells stay when they are empty: the others would move to wrong columns. */
const cells = new Set(['TR', 'TH', 'TD']);

const isShown = ({ link, content, children }: StructureElement): boolean =>
  link !== undefined || content.length > 0 || children.some(isShown);

export class StructureWriter {
  readonly #objects: StructureObjects;
  /** The structure's root, and the document's element in it. */
  readonly #top: number;
  readonly #document: number;
  readonly #written = new Map<StructureElement, number>();
  /** The element of each run, by page. */
  readonly #owners: number[][] = [];
  #links: ReadonlyMap<PageLink, LinkObject> = new Map();
  readonly #linkOwners = new Map<PageLink, number>();

  constructor(objects: StructureObjects) {
    this.#objects = objects;
    this.#top = objects.reserve();
    this.#document = objects.reserve();
  }

  /** Writes a part of the document that is complete and has no links. */
  write(element: StructureElement): void {
    const [number] = this.#writeAll([element], this.#document);
    this.#written.set(element, number!);
  }

  /**
   * Writes what is left, and answers the number of the root. A page's key in the tree is its place; the keys of `links`
   * follow.
   */
  finish(root: StructureElement, pages: number, links: readonly LinkObject[]): number {
    const { reserve, write } = this.#objects;
    this.#links = new Map(links.map(each => [each.link, each]));
    const children = [...root.children, ...looseLinks(root, links)];
    this.#write({ ...root, children }, this.#top, this.#document);
    const entries = Array.from({ length: pages }, (_, page) => {
      const list = reserve();
      write(list, `[${(this.#owners[page] ?? []).map(wideReference).join('')}]`);
      return `${page} ${list} 0 R`;
    });
    entries.push(...links.map(({ link }, at) => `${pages + at} ${this.#linkOwners.get(link)} 0 R`));
    const tree = reserve();
    write(tree, `<</Nums [${entries.join('\n')}]>>`);
    write(
      this.#top,
      `<</Type /StructTreeRoot\n/K ${this.#document} 0 R\n/ParentTree ${tree} 0 R\n/ParentTreeNextKey ${pages + links.length}>>`,
    );
    return this.#top;
  }

  /** Numbers of siblings follow each other, and so do those of a table's cells: equal steps take no space in the file. */
  #writeAll(elements: readonly StructureElement[], parent: number): readonly number[] {
    const numbers = elements.map(element => this.#written.get(element) ?? this.#objects.reserve());
    for (const [at, element] of elements.entries()) {
      if (!this.#written.has(element)) this.#write(element, parent, numbers[at]!);
    }
    return numbers;
  }

  #write(element: StructureElement, parent: number, number: number): void {
    const page = element.content.find(each => 'page' in each)?.page;
    const content = element.content.map(each => {
      if ('type' in each) return wideReference(this.#writeAll([each], number)[0]!);
      (this.#owners[each.page] ??= [])[each.id] = number;
      const id = ` ${String(each.id).padStart(4)}`;
      return each.page === page ? id : `<</Type /MCR /Pg ${this.#objects.page(each.page)} 0 R /MCID${id}>>`;
    });
    const clicked = element.link && this.#links.get(element.link);
    if (clicked) {
      this.#linkOwners.set(clicked.link, number);
      content.push(`<</Type /OBJR /Pg ${clicked.page} 0 R /Obj ${clicked.object} 0 R>>`);
    }
    const shown = element.children.filter(child => cells.has(child.type) || isShown(child));
    const kids = [...content, ...this.#writeAll(shown, number).map(wideReference)];
    const place = page === undefined ? '' : ` /Pg${wideReference(this.#objects.page(page))}`;
    const alt = element.alt ? ` /Alt ${pdfText(element.alt)}` : '';
    this.#objects.write(
      number,
      `<</S /${element.type} /P${wideReference(parent)}${place}${alt}${attributesOf(element)} /K [${kids.join('')}]>>`,
    );
  }
}

/** Areas that are linked without a text of their own, such as a shape, come last. */
function looseLinks(root: StructureElement, links: readonly LinkObject[]): readonly StructureElement[] {
  if (links.length === 0) return [];
  const placed = new Set<PageLink>();
  const visit = ({ link, content, children }: StructureElement): void => {
    if (link) placed.add(link);
    for (const each of content) if ('type' in each) visit(each);
    children.forEach(visit);
  };
  visit(root);
  return links
    .filter(({ link }) => !placed.has(link))
    .map(({ link }) => ({ type: 'Link', link, children: [], content: [] }));
}

function attributesOf({ type, colSpan, rowSpan }: StructureElement): string {
  const entries = [
    type === 'TH' && '/Scope /Column',
    colSpan && `/ColSpan ${colSpan}`,
    rowSpan && `/RowSpan ${rowSpan}`,
  ].filter(Boolean);
  return entries.length ? ` /A <</O /Table ${entries.join(' ')}>>` : '';
}
