// Embedded objects and the pictures that stand for them.

import { patchXmlAttribute } from '#pptx/stored/markup/attributes.ts';
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import { type Splice, spliced } from '#pptx/stored/markup/splice.ts';
import { childIn, childrenIn, isElement, namespaceOf } from '#pptx/stored/markup/vocabularies.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { getPartXml, type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';
import { transformBox } from '#pptx/stored/shape-index/mirror-fallback.ts';
import { nativePresentationRoot, nativeShapeFragmentRoot } from '#pptx/stored/shape-index/slide-root.ts';
import { nativeShapeTransformBox } from './transform.ts';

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
  const [old, next] = [nativeShapeTransformBox(before), nativeShapeTransformBox(after)];
  if (old === null || next === null || JSON.stringify(old) === JSON.stringify(next)) return after;
  const previews = elementsBelow(nativeShapeFragmentRoot(after), isObject).flatMap(object =>
    childrenIn(object, 'p', 'pic'),
  );
  const splices = previews.flatMap((picture): Splice[] => {
    const transform = childIn(childIn(picture, 'p', 'spPr'), 'a', 'xfrm');
    if (transform === undefined || JSON.stringify(transformBox(transform.xml)) !== JSON.stringify(old))
      return [];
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
  const text = Object.entries(values).reduce(
    (xml, [key, value]) => patchXmlAttribute(xml, key, String(value)),
    element.xml,
  );
  return [{ start: element.start, end: element.end, text }];
}

/**
 * The text with every bare object that has a preview written twice, as presentation programs save it: for those that
 * draw it by its old drawing, and with its picture for all others.
 */
export function wrapOleObjectsAsSaved(text: string): string {
  const root = text.includes('2006/ole') ? nativePresentationRoot(text) : undefined;
  if (root === undefined) return text;
  const data = elementsBelow(root, element => isElement(element, 'a', 'graphicData'));
  const splices = data.flatMap((each): Splice[] => {
    const [object] = each.children;
    const preview =
      object && isObject(object) && each.children.length === 1 ? childIn(object, 'p', 'pic') : undefined;
    if (object === undefined || preview === undefined) return [];
    const { start, end, xml } = object;
    const bare = xml.slice(0, preview.start - start) + xml.slice(preview.end - start);
    const wrapped = `<mc:AlternateContent xmlns:mc="${namespaceOf('mc')}"><mc:Choice xmlns:v="${namespaceOf('v')}" Requires="v">${bare}</mc:Choice><mc:Fallback>${patchXmlAttribute(xml, 'spid', null)}</mc:Fallback></mc:AlternateContent>`;
    return [{ start, end, text: wrapped }];
  });
  return spliced(text, splices);
}

/** Writes the objects of these parts as they are saved; parts that nobody has changed stay untouched. */
export function wrapPackageOleObjectsAsSaved(parts: PartMap, paths: Iterable<string>): void {
  for (const path of paths) {
    if (parts instanceof LazyPartMap && parts.isUnchanged(path)) continue;
    const text = getPartXml(parts, path);
    const wrapped = text === undefined ? undefined : wrapOleObjectsAsSaved(text);
    if (wrapped !== undefined && wrapped !== text) setPartXml(parts, path, wrapped);
  }
}
