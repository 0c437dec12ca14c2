// The mark of a shape that was brought from its layout or master onto a slide.
import { decodeSlideXmlEntities, escapeXml } from '#core/xml/entities.ts';
import { storedAttribute } from '#pptx/stored/markup/attributes.ts';
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import { type Splice, spliced } from '#pptx/stored/markup/splice.ts';
import { childrenIn, isElement } from '#pptx/stored/markup/vocabularies.ts';
import { identityElement, isShapeElement } from '#pptx/stored/shape-index/identity.ts';
import { nativeShapeTree } from '#pptx/stored/shape-index/slide-root.ts';

const promotionUri = '{3F9C0B7E-5D21-4A8E-B6C4-0E7F2D9A41C3}';
const promotionNamespace = 'urn:kestro:presentation:promoted';

export type PromotionLayer = 'layout' | 'master';

export interface PromotionMarker {
  readonly layer: PromotionLayer;
  /** The id of the shape in its layout or master. */
  readonly shapeId: string;
}

/** The extension that marks a shape, for its identity's list of extensions. */
export function promotionExtension({ layer, shapeId }: PromotionMarker): string {
  return `<a:ext uri="${promotionUri}"><k:promotedFrom xmlns:k="${promotionNamespace}" layer="${layer}" spid="${escapeXml(shapeId)}"/></a:ext>`;
}

function isPromotion(extension: NativeElement): boolean {
  return storedAttribute(extension.xml, 'uri')?.toUpperCase() === promotionUri;
}

/** Where a shape came from, by its identity element. */
function promotionMarkerOf(identity: NativeElement): PromotionMarker | undefined {
  const marks = childrenIn(identity, 'a', 'extLst')
    .flatMap(list => childrenIn(list, 'a', 'ext').filter(isPromotion))
    .flatMap(extension => extension.children.filter(each => each.namespace === promotionNamespace));
  for (const mark of marks) {
    const layer = storedAttribute(mark.xml, 'layer');
    const shapeId = decodeSlideXmlEntities(storedAttribute(mark.xml, 'spid') ?? '');
    if ((layer === 'layout' || layer === 'master') && /^\d+$/.test(shapeId)) return { layer, shapeId };
  }
  return undefined;
}

/** An identity element's text without the mark, and without the list that held nothing else. */
function withoutPromotionMarker(identity: NativeElement): string {
  const removed = childrenIn(identity, 'a', 'extLst').flatMap((list): readonly NativeElement[] => {
    const marks = childrenIn(list, 'a', 'ext').filter(isPromotion);
    return marks.length > 0 && marks.length === list.children.length ? [list] : marks;
  });
  if (removed.length === 0) return identity.xml;
  const left = spliced(
    identity.xml,
    removed.map(each => cut(each, identity.start)),
  );
  return left.replace(/\s*>\s*<\/[^<>]*>$/, (end, at: number) => (left.indexOf('>') >= at ? '/>' : end));
}

function cut({ start, end }: NativeElement, offset = 0): Splice {
  return { start: start - offset, end: end - offset, text: '' };
}

/** The slide without the marks of shapes that came from these layers. */
export function withoutSlidePromotionMarkers(slide: string, layers: ReadonlySet<PromotionLayer>): string {
  if (layers.size === 0 || !slide.includes(promotionNamespace)) return slide;
  const splices: Splice[] = [];
  const visit = (element: NativeElement) => {
    const identity = isShapeElement(element) ? identityElement(element) : undefined;
    const marker = identity && promotionMarkerOf(identity);
    if (identity !== undefined && marker !== undefined && layers.has(marker.layer)) {
      splices.push({ ...cut(identity), text: withoutPromotionMarker(identity) });
    }
    if (isElement(element, 'p', 'spTree') || isElement(element, 'p', 'grpSp') || isElement(element, 'mc')) {
      element.children.forEach(visit);
    }
  };
  const tree = nativeShapeTree(slide);
  if (tree !== undefined) visit(tree);
  return spliced(slide, splices);
}
