// Zooms into other slides, which bring their slide's picture. They name it by ids that hold for one deck.
import {
  attributeSplice,
  childNamed,
  elementsNamed,
  plainAttribute,
  removalOf,
} from '#pptx/building/find-elements.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { creationIdOf } from '#pptx/stored/copied-parts/slide-links.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { type Splice, spliced } from '#pptx/stored/markup/splice.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';

const zoomData = /\/powerpoint\/2016\/(?:slide|section|summary)zoom$/;

/** Each zoom alone, with what older programs show in its place. */
function zoomFrames(element: NativeElement | undefined): NativeElement[] {
  return (element?.children ?? []).flatMap(each => {
    const holdsOne = ['graphicFrame', 'AlternateContent'].includes(each.localName);
    const isZoom =
      holdsOne &&
      elementsNamed(each, 'graphicData').some(data => zoomData.test(plainAttribute(data, 'uri') ?? ''));
    return isZoom ? [each] : zoomFrames(each);
  });
}

/**
 * Leaves of zooms only the picture that the file keeps for older programs, unless they lead to one of the slides with
 * these ids.
 */
export function flattenZooms(builder: PptxBuilder, slide: string, coming: ReadonlySet<string>): void {
  const text = builder.getPartXml(slide)!;
  const root = rootElement(text);
  const splices = zoomFrames(childNamed(childNamed(root, 'cSld'), 'spTree')).flatMap((zoom): Splice[] => {
    const targets = elementsNamed(zoom, 'sldZmObj').map(each => plainAttribute(each, 'sldId') ?? '');
    if (targets.length > 0 && targets.every(id => coming.has(id))) return [];
    const pictures = childNamed(zoom, 'Fallback')?.children ?? [];
    const kept = pictures.map(each => scopeNativeFragment(each.xml, root.namespaces, each.namespaces));
    return [{ ...removalOf(zoom), text: kept.join('') }];
  });
  if (splices.length > 0) builder.setPartXml(slide, spliced(text, splices));
}

/** Has the zooms of a copied slide lead to copies. `copies` gives the part and id of each by its id before. */
export function leadZooms(
  builder: PptxBuilder,
  slide: string,
  copies: ReadonlyMap<string, { readonly path: string; readonly id: number }>,
): void {
  const text = builder.getPartXml(slide)!;
  if (!text.includes('sldZmObj')) return;
  const splices = elementsNamed(rootElement(text), 'sldZmObj').flatMap(zoom => {
    const copy = copies.get(plainAttribute(zoom, 'sldId') ?? '');
    if (copy === undefined) return [];
    const created = creationIdOf(builder.getPartXml(copy.path));
    return [
      attributeSplice(zoom, 'sldId', String(copy.id)),
      ...(created ? [attributeSplice(zoom, 'cId', created)] : []),
    ];
  });
  builder.setPartXml(slide, spliced(text, splices));
}
