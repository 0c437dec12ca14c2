// Finds the area that a layout leaves to content where it has no placeholder for it: below its title, within its
// margins, above its footers. Lengths are points.
import { attribute } from '#core/lossless/attributes.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { placeholderOf } from '#pptx/edit/shapes/edit-shape.ts';
import { transformOf } from '#shapes/place/write-box.ts';
import { emuPerPoint } from '#types/units.ts';
import { areaOf, type Bounds, boundsAround, sharedBounds } from './bounds.ts';

export interface LayoutShape extends Bounds {
  /** Of placeholders; `body` where the mark names none. */
  readonly phType?: string;
}

const kinds = ['sp', 'graphicFrame', 'pic', 'grpSp', 'cxnSp'] as const;

/** The shapes of a layout or slide that have a place of their own, kind by kind. */
export function extractLayoutShapes(xml: string): LayoutShape[] {
  const root = parseElement(xml);
  return kinds.flatMap(kind =>
    walk(root, kind).flatMap(shape => {
      const frame = frameOf(shape);
      const ph = kind === 'sp' || kind === 'graphicFrame' ? placeholderOf(shape) : undefined;
      return frame ? [{ ...frame, ...(ph && { phType: attribute(ph, 'type') ?? 'body' }) }] : [];
    }),
  );
}

/** Where a stored shape stands; nothing when it takes its place from a layout. */
export function frameOf(shape: LosslessNode): Bounds | undefined {
  const transform = transformOf(shape);
  const read = (name: string, side: string) => Number(attribute(first(transform, name), side) ?? Number.NaN);
  const [left, top, width, height] = [
    read('off', 'x'),
    read('off', 'y'),
    read('ext', 'cx'),
    read('ext', 'cy'),
  ].map(emu => emu / emuPerPoint) as [number, number, number, number];
  return [left, top, width, height].every(Number.isFinite) ? { left, top, width, height } : undefined;
}

const sideMargin = 36;
/** Shares of the slide's height. */
const compactTitle = 0.12;
const titleSafety = 0.03;
const minBodyHeight = 0.25;
const footerZone = 0.88;
/** What a header may reach down to: a lower title belongs to a cover. */
const headerZone = 0.5;
const maxFooterHeight = 40;
const maxFooterWidth = 0.5;

const titleTypes = new Set(['title', 'ctrTitle']);
const bodyTypes = new Set(['body', 'obj', 'tbl', 'chart', 'dgm', 'pic', 'media', 'clipArt']);
const footerTypes = new Set(['dt', 'ftr', 'sldNum', 'hdr']);

/** `masterBodies` and `siblings` tell how far down the other layouts of a design reach. */
export function detectContentAreaFromShapes(
  shapes: readonly LayoutShape[],
  slideWidth: number,
  slideHeight: number,
  masterBodies: readonly Bounds[] = [],
  siblings: readonly Bounds[] = [],
): Bounds {
  const titles = shapes.filter(shape => titleTypes.has(shape.phType ?? ''));
  const header = boundsAround(titles.filter(({ top, height }) => top + height <= slideHeight * headerZone));
  const { left, right } = sidesOf(header, masterBodies, slideWidth);
  const headerBottom = header ? header.top + header.height : 0;
  const hasBody = shapes.some(shape => bodyTypes.has(shape.phType ?? ''));
  const top = contentTop(headerBottom, hasBody ? [] : titles, shapes, slideHeight);
  const footers = shapes.filter(
    shape => footerTypes.has(shape.phType ?? '') || isDetectorFooterLike(shape, slideWidth, slideHeight),
  );
  const limits = footers.map(footer => footer.top).filter(each => each > slideHeight / 2);
  const reached = [
    ...masterBodies.map(body => body.top + body.height),
    ...pickValidSiblingBottoms(siblings, headerBottom, slideWidth, slideHeight),
  ].filter(each => each > top);
  const usual = reached.length > 0 ? Math.max(...reached) : slideHeight - sideMargin;
  const area = { left, top, width: right - left, height: Math.max(0, Math.min(usual, ...limits) - top) };
  return titles.reduce<Bounds>(besideTitle, area);
}

/** A title at the side, in the middle or at the bottom leaves the largest part around it. */
function besideTitle(area: Bounds, title: Bounds): Bounds {
  if (!sharedBounds(area, title)) return area;
  const [right, bottom] = [area.left + area.width, area.top + area.height];
  const [titleRight, titleBottom] = [title.left + title.width, title.top + title.height];
  const parts: readonly Bounds[] = [
    { ...area, height: title.top - area.top },
    { ...area, top: titleBottom, height: bottom - titleBottom },
    { ...area, width: title.left - area.left },
    { ...area, left: titleRight, width: right - titleRight },
  ];
  const [largest] = parts
    .filter(({ width, height }) => width > 0 && height > 0)
    .toSorted((one, other) => areaOf(other) - areaOf(one));
  return largest ?? area;
}

/** Content begins and ends where a wide header does, or the text of the master. */
function sidesOf(
  header: Bounds | undefined,
  masterBodies: readonly Bounds[],
  slideWidth: number,
): { readonly left: number; readonly right: number } {
  const isWide = header && (header.width === 0 || header.width >= slideWidth - 2 * sideMargin);
  const body = boundsAround(masterBodies.filter(({ width }) => width > slideWidth / 2));
  const guide = isWide ? header : body;
  if (guide) {
    const left = Math.min(slideWidth, Math.max(0, guide.left));
    return { left, right: Math.max(left, Math.min(slideWidth, guide.left + guide.width)) };
  }
  const left = Math.min(sideMargin, slideWidth / 2);
  return { left, right: Math.max(left, slideWidth - sideMargin) };
}

/** Below a title that is only as high as its line, text needs some room; `titles` are those without a body. */
function contentTop(
  headerBottom: number,
  titles: readonly Bounds[],
  shapes: readonly LayoutShape[],
  slideHeight: number,
): number {
  const isCompact = titles.length > 0 && titles.every(title => title.height < compactTitle * slideHeight);
  if (headerBottom === 0 || !isCompact) return headerBottom;
  const safety = titleSafety * slideHeight;
  const decorations = shapes.filter(
    shape => shape.phType === undefined && Math.abs(shape.top - headerBottom) <= safety,
  );
  const room =
    decorations.length === 0 ? safety : decorations.every(each => each.height < safety) ? safety / 2 : 0;
  return Math.min(slideHeight, headerBottom + room);
}

/** For each layout with placeholders for content, the box round them. */
export function computeSiblingBodyEnvelopes(
  layouts: readonly (readonly LayoutShape[])[],
  slideHeight: number,
): Bounds[] {
  return layouts.flatMap(shapes => {
    const bodies = shapes.filter(
      ({ phType = '', width, height }) =>
        bodyTypes.has(phType) && width > 0 && height >= minBodyHeight * slideHeight,
    );
    return boundsAround(bodies) ?? [];
  });
}

/** The bottoms of wide boxes that begin between the header and the middle of the slide. */
const pickValidSiblingBottoms = (
  envelopes: readonly Bounds[],
  headerBottom: number,
  slideWidth: number,
  slideHeight: number,
): number[] =>
  envelopes
    .filter(
      ({ top, width, height }) =>
        width >= 0.85 * slideWidth &&
        height >= minBodyHeight * slideHeight &&
        top >= headerBottom &&
        top <= slideHeight / 2,
    )
    .map(({ top, height }) => top + height);

/** Whether a shape is a small decoration at the bottom, such as a logo. */
function isDetectorFooterLike(shape: LayoutShape, slideWidth: number, slideHeight: number): boolean {
  const isBackground = shape.width >= 0.95 * slideWidth && shape.height >= 0.95 * slideHeight;
  return (
    shape.phType === undefined &&
    !isBackground &&
    shape.top >= footerZone * slideHeight &&
    shape.height <= maxFooterHeight &&
    shape.width <= maxFooterWidth * slideWidth
  );
}
