// Writes the structure of a tagged PDF as its objects.
import type { PageLink } from '#painting/pdf/links.ts';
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

  const write = (element: StructureElement, parent: number): number => {
    const number = objects.reserve();
    const content = element.content.map(each => {
      if ('type' in each) return `${write(each, number)} 0 R`;
      owners[each.page]![each.id] = number;
      return `<</Type /MCR /Pg ${pages[each.page]} 0 R /MCID ${each.id}>>`;
    });
    const children = element.children
      .filter(child => cells.has(child.type) || isShown(child))
      .map(child => `${write(child, number)} 0 R`);
    const clicked = element.link && linkObjects.get(element.link);
    if (clicked) {
      linkOwners.set(clicked.link, number);
      content.push(`<</Type /OBJR /Pg ${clicked.page} 0 R /Obj ${clicked.object} 0 R>>`);
    }
    const alt = element.alt ? `\n/Alt ${pdfText(element.alt)}` : '';
    objects.write(
      number,
      `<</Type /StructElem\n/S /${element.type}\n/P ${parent} 0 R${alt}${attributesOf(element)}\n/K [${[...content, ...children].join(' ')}]>>`,
    );
    return number;
  };

  const document = write({ ...root, children: [...root.children, ...looseLinks(root, links)] }, top);
  const tree = objects.reserve();
  const entries = owners.map((owner, page) => `${page} [${owner.map(number => `${number} 0 R`).join(' ')}]`);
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
  return entries.length ? `\n/A <</O /Table ${entries.join(' ')}>>` : '';
}
