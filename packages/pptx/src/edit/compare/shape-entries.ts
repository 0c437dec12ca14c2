// The shapes of a slide as comparisons know them.
import { readAttributes } from '#pptx/stored/markup/attributes.ts';
import { isElement } from '#pptx/stored/markup/vocabularies.ts';
import { isShapeElement } from '#pptx/stored/shape-index/identity.ts';
import { nativeShapeTree } from '#pptx/stored/shape-index/slide-root.ts';

export interface ShapeEntry {
  readonly id: string;
  readonly name: string;
  readonly xml: string;
  /** Kept by copies of the deck, also when the shape's number changes. */
  readonly creationId?: string;
}

/** The entry of a shape's text; nothing for an element without a number. */
export function shapeEntry(xml: string): ShapeEntry | undefined {
  const tag = /<(?:\w+:)?cNvPr\b[^>]*>/.exec(xml);
  if (!tag) return undefined;
  const { id = '', name = '' } = readAttributes(tag[0]);
  if (!/^\d+$/.test(id)) return undefined;
  const end = tag[0].endsWith('/>') ? tag.index : xml.indexOf('cNvPr>', tag.index + tag[0].length);
  const creation = /<(?:\w+:)?creationId\b[^>]*>/.exec(xml.slice(tag.index, Math.max(tag.index, end)));
  const creationId = creation && readAttributes(creation[0]).id;
  return { id, name, xml, ...(creationId && { creationId }) };
}

/** The shapes that stand in a slide's tree itself; groups count as one. */
export function slideShapes(slide: string): ShapeEntry[] {
  return (nativeShapeTree(slide)?.children ?? [])
    .filter(each => isShapeElement(each) || isElement(each, 'mc', 'AlternateContent'))
    .flatMap(each => shapeEntry(each.xml) ?? []);
}

/** Whether two entries are one shape in two versions of a deck. */
export function isSameShape(a: ShapeEntry, b: ShapeEntry): boolean {
  if (a.creationId && b.creationId) return a.creationId === b.creationId;
  return a.id === b.id;
}
