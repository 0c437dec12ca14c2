// Crops pictures so that they fill their shape.
import { attributeMatches } from '#pptx/stored/markup/attributes.ts';
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import { isElement } from '#pptx/stored/markup/vocabularies.ts';
import { transformBox } from '#pptx/stored/shape-index/mirror-fallback.ts';
import { patchNativeShape } from '#pptx/stored/shape-index/patch-shape.ts';
import { nativeShapeById } from '#pptx/stored/shape-index/shape-index.ts';
import { nativeShapeFragmentRoot } from '#pptx/stored/shape-index/slide-root.ts';

/** What is cut from each side, in thousandths of a percent of the picture's width or height. */
export interface CoverCrop {
  readonly l: number;
  readonly t: number;
  readonly r: number;
  readonly b: number;
}

const whole: CoverCrop = { l: 0, t: 0, r: 0, b: 0 };

/** The crop with which a picture covers a slot of other proportions, cut evenly on both sides. */
export function computeCoverSrcRect(
  width: number,
  height: number,
  slotWidth: number,
  slotHeight: number,
): CoverCrop {
  if (Math.min(width, height, slotWidth, slotHeight) <= 0) return whole;
  const [picture, slot] = [width / height, slotWidth / slotHeight];
  if (Math.abs(picture - slot) < 0.000001) return whole;
  const cut = (fraction: number) => Math.min(Math.round(fraction * 100_000), 49_999);
  if (picture > slot) {
    const side = cut((picture - slot) / (2 * picture));
    return { ...whole, l: side, r: side };
  }
  const side = cut((slot - picture) / (2 * slot));
  return { ...whole, t: side, b: side };
}

/** A shape's own size in EMU; nothing when it has none, as a placeholder may. */
export function readShapeExtent(
  slide: string,
  id: string | number,
): { readonly width: number; readonly height: number } | undefined {
  const shape = nativeShapeById(slide, id);
  const box = shape && transformBox(shape.frame.xml);
  return box && box.cx > 0 && box.cy > 0 ? { width: box.cx, height: box.cy } : undefined;
}

/** The slide with a crop written into a shape's picture; as it is when the shape has none. */
export function writeSrcRect(slide: string, id: string | number, crop: CoverCrop): string {
  const shape = nativeShapeById(slide, id);
  return shape === undefined ? slide : patchNativeShape(slide, shape, xml => withSrcRect(xml, crop));
}

function withSrcRect(xml: string, crop: CoverCrop): string {
  const root = nativeShapeFragmentRoot(xml);
  const blip = firstBelow(root, 'blip');
  if (blip === undefined) return xml;
  const prefix = blip.name.slice(0, blip.name.indexOf(':') + 1);
  const edges = Object.entries(crop).map(([edge, value]) => (value === 0 ? '' : ` ${edge}="${value}"`));
  const element = `<${prefix}srcRect${edges.join('')}/>`;
  const old = firstBelow(root, 'srcRect');
  return xml.slice(0, old?.start ?? blip.end) + element + xml.slice(old?.end ?? blip.end);
}

function firstBelow(element: NativeElement, localName: string): NativeElement | undefined {
  for (const child of element.children) {
    const found = isElement(child, 'a', localName) ? child : firstBelow(child, localName);
    if (found !== undefined) return found;
  }
  return undefined;
}

/** Whether a shape holds every place of its slide that shows the picture of that id, so that it may be replaced. */
export function shapeOwnsImageEmbed(slide: string, shape: string, id: string): boolean {
  return embedsOf(slide, id) <= embedsOf(shape, id);
}

function embedsOf(xml: string, id: string): number {
  const tags = xml.match(/<[^\s/>!?]+\s(?:[^>"']|"[^"]*"|'[^']*')*>/g) ?? [];
  return tags.filter(tag =>
    Array.from(attributeMatches(tag)).some(({ name, value }) => /(?:^|:)embed$/.test(name) && value === id),
  ).length;
}
