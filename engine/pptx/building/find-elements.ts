// Finds elements and attributes in stored markup by their local names, whatever prefixes a file uses.
import { escapeXml } from '#core/xml/entities.ts';
import { attributeMatches } from '#pptx/stored/markup/attributes.ts';
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import type { Splice } from '#pptx/stored/markup/splice.ts';

/** The index of a placeholder that belongs to no slot of its layout. */
export const noSlot = '4294967295';

/** The first child of that name. */
export function childNamed(element: NativeElement | undefined, localName: string): NativeElement | undefined {
  return element?.children.find(each => each.localName === localName);
}

/** Every element of that name below the given one, in document order. */
export function elementsNamed(element: NativeElement | undefined, localName: string): NativeElement[] {
  if (element === undefined) return [];
  return element.children.flatMap(each => [
    ...(each.localName === localName ? [each] : []),
    ...elementsNamed(each, localName),
  ]);
}

/** The value of an attribute without a prefix, as written. */
export function plainAttribute(element: NativeElement | undefined, name: string): string | undefined {
  if (element === undefined) return undefined;
  for (const match of attributeMatches(element.xml)) if (match.name === name) return match.value;
  return undefined;
}

/** An attribute by which an element names a relationship, such as `r:id` or `r:embed`. */
export interface RelationshipReference {
  readonly name: string;
  readonly id: string;
  /** Where it stands in the text that was read, with the space before it. */
  readonly start: number;
  readonly end: number;
}

/** The relationships that an element's own tag names. */
export function relationshipReferences(element: NativeElement): RelationshipReference[] {
  return [...attributeMatches(element.xml)].flatMap(({ name, value, start, end }) => {
    const [prefix = '', local] = name.split(':');
    const isReference = local !== undefined && element.namespaces[prefix]?.endsWith('/relationships');
    return isReference ? [{ name, id: value, start: element.start + start, end: element.start + end }] : [];
  });
}

/** The change that gives an element's attribute another value, or adds it. */
export function attributeSplice(element: NativeElement, name: string, value: string): Splice {
  const written = ` ${name}="${escapeXml(value)}"`;
  for (const match of attributeMatches(element.xml)) {
    if (match.name === name)
      return { start: element.start + match.start, end: element.start + match.end, text: written };
  }
  const place = element.start + 1 + element.name.length;
  return { start: place, end: place, text: written };
}

/** The change that takes an element out, with all that is in it. */
export function removalOf({ start, end }: NativeElement): Splice {
  return { start, end, text: '' };
}
