// Embedded objects that lost a part: their picture is what people saw of them, and it stays.
import { first, walk } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { childNamed, elementsNamed, relationshipReferences } from '#pptx/building/find-elements.ts';
import { pictureOf } from '#pptx/edit/worksheets/leave-picture.ts';
import { rootElement } from '#pptx/stored/markup/element.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { getPartXml, type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { nativeShapes, spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { nativeShapeTree } from '#pptx/stored/shape-index/slide-root.ts';

/** An object whose file one of the `missing` relationships names becomes its picture; one without a picture, as a chart, goes. */
export function keepPictures(parts: PartMap, slide: string, missing: ReadonlySet<string>): void {
  const text = getPartXml(parts, slide)!;
  const changes = nativeShapes(text).flatMap(owner => {
    if (owner.frame.localName !== 'graphicFrame') return [];
    const objects = ['oleObj', 'chart'].flatMap(name => elementsNamed(owner.frame, name));
    if (!objects.flatMap(relationshipReferences).some(({ id }) => missing.has(id))) return [];
    const frame = parseElement(owner.frame.xml);
    const [image] = walk(frame, 'blipFill');
    const picture = image && first(frame, 'xfrm') ? serialize(pictureOf(frame, image)) : '';
    const { namespaces } = nativeShapeTree(text)!;
    return [{ ...spanOf(owner), text: picture && scopeNativeFragment(picture, namespaces) }];
  });
  if (changes.length > 0) setPartXml(parts, slide, spliced(text, changes));
}

/** Objects that ask for the slide's older drawing, which is missing, are shown by the picture stored beside them. */
export function doWithoutOlderDrawing(parts: PartMap, slide: string): void {
  const text = getPartXml(parts, slide)!;
  const changes = elementsNamed(rootElement(text), 'graphicFrame').flatMap(frame => {
    const [alternatives] = elementsNamed(frame, 'AlternateContent');
    const [shown] = childNamed(alternatives, 'Fallback')?.children ?? [];
    const hasPicture = elementsNamed(shown, 'pic').length > 0;
    return alternatives && hasPicture
      ? [{ start: alternatives.start, end: alternatives.end, text: shown!.xml }]
      : [];
  });
  if (changes.length > 0) setPartXml(parts, slide, spliced(text, changes));
}
