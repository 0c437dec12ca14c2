// Where a layout wants content, and how content comes to lie there: shrunk where it has to, never stretched.
import { areaOf, type Bounds, boundsAround } from './bounds.ts';

export interface PlacedPlaceholder extends Bounds {
  readonly type: string;
}

export interface LayoutContentGeometry {
  readonly slideBounds: Bounds;
  /** The box round the placeholders that take content. */
  readonly preferredBounds?: Bounds;
  readonly preferredBoundsSource?: 'layout-content-placeholder' | 'master-content-placeholder';
}

/** What a layout's guides, or its other shapes, say of its content. */
export interface GuideGeometry {
  readonly contentArea?: Bounds;
  readonly contentAreaSource?: string;
}

export interface FitTarget {
  readonly bounds: Bounds;
  readonly target: 'guide-content-area' | 'preferred-content' | 'slide-canvas';
}

/** A position is scaled, then moved; a size is only scaled. */
export interface FitTransform {
  readonly scale: number;
  readonly offsetLeft: number;
  readonly offsetTop: number;
  readonly fitted: boolean;
}

const unchanged: FitTransform = { scale: 1, offsetLeft: 0, offsetTop: 0, fitted: false };

/** Footers stand below it. */
const footerZoneTop = 0.88;
/** An area that covers less of the placeholders than this belongs to something else. */
const guideMinCoverage = 0.5;

const plain = (type: string) => type.replace(/[^A-Za-z]/g, '').toLowerCase();
const titleTypes = new Set(['title', 'centertitle', 'ctrtitle', 'verticaltitle']);
const contentTypes = new Set(
  'body obj object content tbl table chart dgm pic picture media clipart verticalbody'.split(' '),
);

export interface LayoutContent {
  readonly slideWidth: number;
  readonly slideHeight: number;
  readonly placeholders: readonly PlacedPlaceholder[];
  readonly masterPlaceholders?: readonly PlacedPlaceholder[];
}

export function deriveLayoutContentGeometry(input: LayoutContent): LayoutContentGeometry {
  const { slideWidth: width, slideHeight, placeholders, masterPlaceholders = [] } = input;
  const slideBounds = { left: 0, top: 0, width, height: slideHeight };
  const own = deriveContentPlaceholderBounds(placeholders, { slideHeight });
  const masters = own ?? deriveContentPlaceholderBounds(masterPlaceholders, { slideHeight });
  if (!masters) return { slideBounds };
  const preferredBoundsSource = own ? 'layout-content-placeholder' : 'master-content-placeholder';
  return { slideBounds, preferredBounds: masters, preferredBoundsSource };
}

/** The box round the placeholders that take content: neither footers nor what stands above the title. */
function deriveContentPlaceholderBounds(
  placeholders: readonly PlacedPlaceholder[],
  { slideHeight = 0 }: { readonly slideHeight?: number } = {},
): Bounds | undefined {
  const footerTop = slideHeight > 0 ? slideHeight * footerZoneTop : Number.POSITIVE_INFINITY;
  const [title] = placeholders
    .filter(({ type }) => titleTypes.has(plain(type)))
    .toSorted((one, other) => one.top - other.top);
  const content = placeholders.filter(
    each =>
      contentTypes.has(plain(each.type)) &&
      (!title || each.top + each.height > title.top || each.height > title.height) &&
      each.top < footerTop,
  );
  return boundsAround(content);
}

export function resolveLayoutContentFitTarget(
  { slideBounds, preferredBounds }: LayoutContentGeometry,
  guides: GuideGeometry = {},
): FitTarget {
  const { contentArea: area, contentAreaSource } = guides;
  if (!preferredBounds) return { bounds: slideBounds, target: 'slide-canvas' };
  const isUsable =
    area &&
    contentAreaSource === 'preferred-content' &&
    area.width > 0 &&
    area.height > 0 &&
    areaOf(area) >= guideMinCoverage * areaOf(preferredBounds);
  return isUsable
    ? { bounds: area, target: 'guide-content-area' }
    : { bounds: preferredBounds, target: 'preferred-content' };
}

/** What brings frames into an area. Content that lies within it, up to the tolerance, stays where it is. */
export function calculateLayoutContentFit(
  frames: readonly Bounds[],
  bounds: Bounds,
  tolerance = 1,
): FitTransform {
  const content = boundsAround(frames);
  if (!content) return unchanged;
  if (bounds.width <= 0 || bounds.height <= 0)
    throw new Error('Layout content bounds must have positive width and height.');
  const isInside =
    content.left >= bounds.left - tolerance &&
    content.top >= bounds.top - tolerance &&
    content.left + content.width <= bounds.left + bounds.width + tolerance &&
    content.top + content.height <= bounds.top + bounds.height + tolerance;
  if (isInside) return unchanged;
  const [width, height] = [Math.max(1, content.width), Math.max(1, content.height)];
  const scale = Math.min(1, bounds.width / width, bounds.height / height);
  return {
    scale,
    offsetLeft: bounds.left + (bounds.width - width * scale) / 2 - content.left * scale,
    offsetTop: bounds.top + (bounds.height - height * scale) / 2 - content.top * scale,
    fitted: true,
  };
}
