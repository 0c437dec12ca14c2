// Writes the structure of a tagged PDF as its objects.
import type { PageLink } from '#painting/pdf/links.ts';
import { wideReference } from '#painting/pdf/packed-objects.ts';
import { pdfText } from '#painting/pdf/pdf-syntax.ts';
import type { StructureElement } from './tagger.ts';

export interface ObjectWriter {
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

/**
 * Answers the number of the structure's root. `pages` are the page objects; a page's key in the tree is its place, and
 * the keys of `links` follow those of the pages.
 */
export function writeStructure(
  root: StructureElement,
  pages: readonly number[],
  links: readonly LinkObject[],
  objects: ObjectWriter,
): number {
  const owners = pages.map((): number[] => []);
  const linkOwners = new Map<PageLink, number>();
  const linkObjects = new Map(links.map(each => [each.link, each]));
  const top = objects.reserve();
  const isShown = ({ link, content, children }: StructureElement): boolean =>
    link !== undefined || content.length > 0 || children.some(isShown);

  /** Numbers of siblings follow each other, and so do those of a table's cells: equal steps take no space in the file. */
  const writeAll = (elements: readonly StructureElement[], parent: number): readonly number[] => {
    const numbers = elements.map(() => objects.reserve());
    for (const [at, element] of elements.entries()) write(element, parent, numbers[at]!);
    return numbers;
  };
  const write = (element: StructureElement, parent: number, number: number): void => {
    const page = element.content.find(each => 'page' in each)?.page;
    const content = element.content.map(each => {
      if ('type' in each) return wideReference(writeAll([each], number)[0]!);
      owners[each.page]![each.id] = number;
      const id = ` ${String(each.id).padStart(4)}`;
      return each.page === page ? id : `<</Type /MCR /Pg ${pages[each.page]} 0 R /MCID${id}>>`;
    });
    const clicked = element.link && linkObjects.get(element.link);
    if (clicked) {
      linkOwners.set(clicked.link, number);
      content.push(`<</Type /OBJR /Pg ${clicked.page} 0 R /Obj ${clicked.object} 0 R>>`);
    }
    const shown = element.children.filter(child => cells.has(child.type) || isShown(child));
    const kids = [...content, ...writeAll(shown, number).map(wideReference)];
    const place = page === undefined ? '' : ` /Pg${wideReference(pages[page]!)}`;
    const alt = element.alt ? ` /Alt ${pdfText(element.alt)}` : '';
    objects.write(
      number,
      `<</S /${element.type} /P${wideReference(parent)}${place}${alt}${attributesOf(element)} /K [${kids.join('')}]>>`,
    );
  };

  const [document] = writeAll([{ ...root, children: [...root.children, ...looseLinks(root, links)] }], top);
  const tree = objects.reserve();
  const entries = owners.map((owner, page) => {
    const list = objects.reserve();
    objects.write(list, `[${owner.map(wideReference).join('')}]`);
    return `${page} ${list} 0 R`;
  });
  entries.push(...links.map(({ link }, at) => `${pages.length + at} ${linkOwners.get(link)} 0 R`));
  objects.write(tree, `<</Nums [${entries.join('\n')}]>>`);
  objects.write(
    top,
    `<</Type /StructTreeRoot\n/K ${document} 0 R\n/ParentTree ${tree} 0 R\n/ParentTreeNextKey ${pages.length + links.length}>>`,
  );
  return top;
}

/** Areas that are linked without a text of their own, such as a shape, come last. */
function looseLinks(root: StructureElement, links: readonly LinkObject[]): readonly StructureElement[] {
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
