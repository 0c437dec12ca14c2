// Where a stored shape lies: read from its markup and set there.
import { decodeSlideXmlEntities } from '#core/xml/entities.ts';
import { chartObjectAttribute, patchXmlAttribute } from '#pptx/stored/markup/attributes.ts';
import { appendWorkbookElement } from '#pptx/stored/markup/children.ts';
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import { childIn, childrenIn, isElement, namespaceOf } from '#pptx/stored/markup/vocabularies.ts';
import type { TransformBox } from '#pptx/stored/shape-index/mirror-fallback.ts';
import { nativeShapeFragmentRoot } from '#pptx/stored/shape-index/slide-root.ts';

/** A shape's element with the one that holds its place; `transform` is missing for a shape that inherits its place. */
export interface TransformContext {
  readonly root: NativeElement;
  readonly owner: NativeElement;
  readonly transform: NativeElement | undefined;
}

/** The transform of a shape's text; nothing when it is no shape that has one. Fails when it has two. */
export function transformContext(xml: string): TransformContext | undefined {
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
export function nativeShapeTransform(xml: string): NativeElement | undefined {
  return transformContext(xml)?.transform;
}

/** A child of a transform, such as `off` or `ext`. */
export function nativeTransformChild(
  transform: NativeElement | undefined,
  name: TransformChild,
): NativeElement | undefined {
  return childIn(transform, 'a', name);
}

/** A whole number that an attribute holds. */
export function nativeTransformNumber(element: NativeElement | undefined, name: string): number | undefined {
  const text = decodeSlideXmlEntities((element && chartObjectAttribute(element.xml, name)) ?? '').trim();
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

/** EMU; with a tolerance a stored value that near stays, so that a round trip through a screen's pixels moves nothing. */
export type TransformValue = number | { readonly emu: number; readonly tolerance: number };

const pointEmu = 12_700;

/** A whole number of EMU: the nearest whole point where that lies within the tolerance. */
export function snapToWholePoint(emu: number, tolerance: number): number {
  const point = Math.round(emu / pointEmu) * pointEmu;
  return Math.abs(point - emu) <= tolerance ? point : Math.round(emu);
}

/** A shape's text with one child of its transform set; a missing child is made in its place. */
export function setTransformChild(
  xml: string,
  name: TransformChild,
  values: Readonly<Record<string, TransformValue>>,
): string {
  const transform = transformContext(xml)?.transform;
  if (transform === undefined) return xml;
  const found = childrenIn(transform, 'a', name);
  if (found.length > 1) throw new Error(`Ambiguous native transform ${name}`);
  const [old] = found;
  if (old !== undefined) return xml.slice(0, old.start) + withValues(old, values) + xml.slice(old.end);
  const written = Object.entries(values).map(([key, value]) => ` ${key}="${emuOf(value).emu}"`);
  const element = `<${drawingPrefix(transform)}${name}${declaration(transform)}${written.join('')}/>`;
  const next = transform.children.find(
    child => isElement(child, 'a') && order.indexOf(child.localName as TransformChild) > order.indexOf(name),
  );
  return next === undefined
    ? appendWorkbookElement(xml, transform, element)
    : xml.slice(0, next.start) + element + xml.slice(next.start);
}

function emuOf(value: TransformValue) {
  return typeof value === 'number' ? { emu: value, tolerance: 0 } : value;
}

function withValues(element: NativeElement, values: Readonly<Record<string, TransformValue>>): string {
  return Object.entries(values).reduce((xml, [key, value]) => {
    const { emu, tolerance } = emuOf(value);
    const stored = nativeTransformNumber(element, key);
    if (stored !== undefined && Math.abs(stored - emu) <= tolerance) return xml;
    return patchXmlAttribute(xml, key, String(snapToWholePoint(emu, tolerance)));
  }, element.xml);
}

/** The prefix of drawing elements at a transform, with its colon. */
function drawingPrefix(transform: NativeElement): string {
  const bound = Object.entries(transform.namespaces).find(([, namespace]) => namespace === namespaceOf('a'));
  const prefix = isElement(transform, 'a')
    ? transform.name.slice(0, -'xfrm'.length)
    : `${bound?.[0] ?? 'a'}:`;
  return prefix === ':' ? '' : prefix;
}

function declaration(transform: NativeElement): string {
  const isBound = isElement(transform, 'a') || Object.values(transform.namespaces).includes(namespaceOf('a'));
  return isBound ? '' : ` xmlns:a="${namespaceOf('a')}"`;
}
