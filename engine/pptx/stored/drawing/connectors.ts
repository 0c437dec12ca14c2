// Connectors keep their place when a shape that they were glued to is removed.
import { decodeSlideXmlEntities } from '#core/xml/entities.ts';
import { storedAttribute } from '#pptx/stored/markup/attributes.ts';
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import { type Splice, spliced } from '#pptx/stored/markup/splice.ts';
import { childrenIn, isElement } from '#pptx/stored/markup/vocabularies.ts';
import { nativeShapeTree } from '#pptx/stored/shape-index/slide-root.ts';

/** The slide without the ends of connectors that were glued to these shapes. */
export function detachShapeConnections(slide: string, removed: ReadonlySet<string>): string {
  if (removed.size === 0) return slide;
  const splices: Splice[] = [];
  const visit = (element: NativeElement) => {
    if (isElement(element, 'p', 'cxnSp')) {
      const links = childrenIn(element, 'p', 'nvCxnSpPr')
        .flatMap(each => childrenIn(each, 'p', 'cNvCxnSpPr'))
        .flatMap(each => [...childrenIn(each, 'a', 'stCxn'), ...childrenIn(each, 'a', 'endCxn')]);
      for (const { xml, start, end } of links) {
        if (removed.has(decodeSlideXmlEntities(storedAttribute(xml, 'id') ?? ''))) {
          splices.push({ start, end, text: '' });
        }
      }
    } else if (isElement(element, 'p') || isElement(element, 'mc')) element.children.forEach(visit);
  };
  const tree = nativeShapeTree(slide);
  if (tree !== undefined) visit(tree);
  return spliced(slide, splices);
}
