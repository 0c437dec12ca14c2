// Embedded objects and the pictures that stand for them.
import { patchXmlAttribute } from '#pptx/stored/markup/attributes.ts';
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import { type Splice, spliced } from '#pptx/stored/markup/splice.ts';
import { childIn, childrenIn, isElement } from '#pptx/stored/markup/vocabularies.ts';
import { transformBox } from '#pptx/stored/shape-index/mirror-fallback.ts';
import { nativeShapeFragmentRoot } from '#pptx/stored/shape-index/slide-root.ts';
import { nativeShapeTransformBox } from './transform.ts';

/**
 * Walks depth first in document order and leaves out the starting element. It also descends into
 * accepted elements, so nested matches are found too.
 */
function elementsBelow(element: NativeElement, accepts: (each: NativeElement) => boolean): NativeElement[] {
  return element.children.flatMap(child => [
    ...(accepts(child) ? [child] : []),
    ...elementsBelow(child, accepts),
  ]);
}

const isObject = (element: NativeElement) => isElement(element, 'p', 'oleObj');

/** A frame's text after an edit, with the preview of its object moved along where it lay exactly in the frame. */
export function syncOlePreviewTransforms(before: string, after: string): string {
  if (before === after || !/^<(?:[^\s:>]+:)?graphicFrame\b/.test(after) || !after.includes('oleObj'))
    return after;
  // Both boxes are built with their keys in the order x, y, cx, cy, which is why comparing their
  // JSON text works.
  const [old, next] = [nativeShapeTransformBox(before), nativeShapeTransformBox(after)];
  if (old === null || next === null || JSON.stringify(old) === JSON.stringify(next)) return after;
  const previews = elementsBelow(nativeShapeFragmentRoot(after), isObject).flatMap(object =>
    childrenIn(object, 'p', 'pic'),
  );
  const splices = previews.flatMap((picture): Splice[] => {
    const transform = childIn(childIn(picture, 'p', 'spPr'), 'a', 'xfrm');
    // Only a picture whose box equals the frame's old one follows. If the frame goes from x 100 to
    // 300, a picture at 100 moves to 300, while one at 120 stays.
    if (transform === undefined || JSON.stringify(transformBox(transform.xml)) !== JSON.stringify(old))
      return [];
    // Start and end come from parsing `after`, so the splices must be applied to that same text,
    // all in one go.
    return [
      ...attributeSplices(childIn(transform, 'a', 'off'), { x: next.x, y: next.y }),
      ...attributeSplices(childIn(transform, 'a', 'ext'), { cx: next.cx, cy: next.cy }),
    ];
  });
  return spliced(after, splices);
}

function attributeSplices(
  element: NativeElement | undefined,
  values: Readonly<Record<string, number>>,
): Splice[] {
  if (element === undefined) return [];
  // Each patch works on the result of the one before, and a single splice then replaces the whole
  // element.
  const text = Object.entries(values).reduce(
    (xml, [key, value]) => patchXmlAttribute(xml, key, String(value)),
    element.xml,
  );
  return [{ start: element.start, end: element.end, text }];
}
