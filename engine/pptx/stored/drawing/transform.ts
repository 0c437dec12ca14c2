// Where a stored shape lies: read from its markup and set there.
import { decodeSlideXmlEntities } from '#core/xml/entities.ts';
import { storedAttribute } from '#pptx/stored/markup/attributes.ts';
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import { childIn, childrenIn } from '#pptx/stored/markup/vocabularies.ts';
import type { TransformBox } from '#pptx/stored/shape-index/mirror-fallback.ts';
import { nativeShapeFragmentRoot } from '#pptx/stored/shape-index/slide-root.ts';

/** A shape's element with the one that holds its place; `transform` is missing for a shape that inherits its place. */
export interface TransformContext {
  readonly root: NativeElement;
  readonly owner: NativeElement;
  readonly transform: NativeElement | undefined;
}

/** The transform of a shape's text; nothing when it is no shape that has one. Fails when it has two. */
function transformContext(xml: string): TransformContext | undefined {
  const root = nativeShapeFragmentRoot(xml);
  if (!/^(?:sp|pic|cxnSp|grpSp|graphicFrame)$/.test(root.localName)) return undefined;
  const isFrame = root.localName === 'graphicFrame';
  const owners = isFrame ? [root] : childrenIn(root, 'p', root.localName === 'grpSp' ? 'grpSpPr' : 'spPr');
  if (owners.length > 1) throw new Error('Ambiguous native transform owner');
  const [owner] = owners;
  if (owner === undefined) return undefined;
  const transforms = childrenIn(owner, isFrame ? 'p' : 'a', 'xfrm');
  if (transforms.length > 1) throw new Error('Ambiguous native shape transform');
  return { root, owner, transform: transforms[0] };
}

/** The transform element of a shape's text. */
function nativeShapeTransform(xml: string): NativeElement | undefined {
  return transformContext(xml)?.transform;
}

/** A child of a transform, such as `off` or `ext`. */
function nativeTransformChild(
  transform: NativeElement | undefined,
  name: TransformChild,
): NativeElement | undefined {
  return childIn(transform, 'a', name);
}

/** A whole number that an attribute holds. */
function nativeTransformNumber(element: NativeElement | undefined, name: string): number | undefined {
  const text = decodeSlideXmlEntities((element && storedAttribute(element.xml, name)) ?? '').trim();
  return /^[+-]?\d+$/.test(text) ? Number(text) : undefined;
}

/** A shape's own place and size in EMU; null when one of the four numbers is missing. */
export function nativeShapeTransformBox(xml: string): TransformBox | null {
  const transform = nativeShapeTransform(xml);
  const [offset, extent] = [nativeTransformChild(transform, 'off'), nativeTransformChild(transform, 'ext')];
  const [x, y] = [nativeTransformNumber(offset, 'x'), nativeTransformNumber(offset, 'y')];
  const [cx, cy] = [nativeTransformNumber(extent, 'cx'), nativeTransformNumber(extent, 'cy')];
  return x === undefined || y === undefined || cx === undefined || cy === undefined ? null : { x, y, cx, cy };
}

const order = ['off', 'ext', 'chOff', 'chExt'] as const;
export type TransformChild = (typeof order)[number];
