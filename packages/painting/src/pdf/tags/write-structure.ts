// Writes the structure of a tagged PDF as its objects.
import { pdfText } from '#painting/pdf/pdf-syntax.ts';
import type { StructureElement } from './tagger.ts';

export interface ObjectWriter {
  /** A number for an object that is written later. */
  reserve(): number;
  write(number: number, body: string): void;
}

/** Cells stay when they are empty: the others would move to wrong columns. */
const cells = new Set(['TR', 'TH', 'TD']);

/** Answers the number of the structure's root. `pages` are the page objects; a page's key in the tree is its place. */
export function writeStructure(
  root: StructureElement,
  pages: readonly number[],
  objects: ObjectWriter,
): number {
  const owners = pages.map((): number[] => []);
  const top = objects.reserve();
  const isShown = (element: StructureElement): boolean =>
    element.content.length > 0 || element.children.some(isShown);

  const write = (element: StructureElement, parent: number): number => {
    const number = objects.reserve();
    const content = element.content.map(({ page, id }) => {
      owners[page]![id] = number;
      return `<</Type /MCR /Pg ${pages[page]} 0 R /MCID ${id}>>`;
    });
    const children = element.children
      .filter(child => cells.has(child.type) || isShown(child))
      .map(child => `${write(child, number)} 0 R`);
    const alt = element.alt ? `\n/Alt ${pdfText(element.alt)}` : '';
    objects.write(
      number,
      `<</Type /StructElem\n/S /${element.type}\n/P ${parent} 0 R${alt}${attributesOf(element)}\n/K [${[...content, ...children].join(' ')}]>>`,
    );
    return number;
  };

  const document = write(root, top);
  const tree = objects.reserve();
  const entries = owners.map((owner, page) => `${page} [${owner.map(number => `${number} 0 R`).join(' ')}]`);
  objects.write(tree, `<</Nums [${entries.join('\n')}]>>`);
  objects.write(
    top,
    `<</Type /StructTreeRoot\n/K ${document} 0 R\n/ParentTree ${tree} 0 R\n/ParentTreeNextKey ${pages.length}>>`,
  );
  return top;
}

function attributesOf({ type, colSpan, rowSpan }: StructureElement): string {
  const entries = [
    type === 'TH' && '/Scope /Column',
    colSpan && `/ColSpan ${colSpan}`,
    rowSpan && `/RowSpan ${rowSpan}`,
  ].filter(Boolean);
  return entries.length ? `\n/A <</O /Table ${entries.join(' ')}>>` : '';
}
