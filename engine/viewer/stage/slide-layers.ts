// Which shapes a slide shows: those of its layout and master, then its own.
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide, SlideLayout, SlideMaster } from '#pptx/deck-model/slide.ts';
import type { SlideTheme } from '#pptx/deck-model/theme.ts';

export interface SlideSurroundings {
  readonly layout?: SlideLayout;
  readonly master?: SlideMaster;
  readonly theme: SlideTheme;
}

/** What a slide stands on. A slide without a layout of the deck follows the first master. */
export function surroundingsOf(deck: DeckModel, slide: Slide): SlideSurroundings {
  const layout = deck.layouts.find(each => each.id === slide.layoutId);
  const master = deck.masters.find(each => each.id === layout?.masterId) ?? deck.masters[0];
  return { ...(layout && { layout }), ...(master && { master }), theme: master?.theme ?? deck.theme };
}

/** The shapes of the layout and its master that the slide shows beneath its own. */
export function shownLayoutShapes(slide: Slide, layout: SlideLayout | undefined): readonly SlideShape[] {
  if (!layout || slide.hideBackgroundGraphics) return [];
  const promoted = promotedLayoutShapeKeys(slide, layout);
  const names = Map.groupBy(slide.shapes, shape => shape.name);
  const isReplaced = (shape: SlideShape) =>
    names.get(shape.name)?.some(own => isSameNamedLayoutReplacement(own, shape)) ?? false;
  const shown = layout.shapes.filter(shape => !promoted.has(keyOf(shape)) && !isReplaced(shape));
  return shown.length === layout.shapes.length ? layout.shapes : shown;
}

const keyOf = ({ sourceLayer = 'layout', id }: Pick<SlideShape, 'sourceLayer' | 'id'>) =>
  `${sourceLayer}:${id}`;

/** The shapes of the layout that were turned into shapes of the slide, with everything in their groups. */
export function promotedLayoutShapeKeys(slide: Slide, layout: SlideLayout): ReadonlySet<string> {
  const byKey = new Map(layout.shapes.map(shape => [keyOf(shape), shape]));
  const keys = new Set(
    slide.shapes.flatMap(({ promotedFrom, shapeType }) => {
      const key = promotedFrom && `${promotedFrom.layer}:${promotedFrom.shapeId}`;
      return key && byKey.get(key)?.shapeType === shapeType ? [key] : [];
    }),
  );
  if (keys.size === 0) return keys;
  const groupOf = ({ sourceLayer = 'layout', parentGroupId }: SlideShape) =>
    parentGroupId === undefined ? undefined : byKey.get(`${sourceLayer}:${parentGroupId}`);
  const isInside = (shape: SlideShape): boolean => {
    const seen = new Set<SlideShape>();
    for (let each: SlideShape | undefined = shape; each && !seen.has(each); each = groupOf(each)) {
      if (keys.has(keyOf(each))) return true;
      seen.add(each);
    }
    return false;
  };
  return new Set(layout.shapes.filter(isInside).map(keyOf));
}

/** In points: shapes this close together stand in the same place. */
const sameSlotTolerance = 0.75;

/** Some programs copy a layout's shape onto the slide: it then stands in the place of the layout's. */
function isSameNamedLayoutReplacement(own: SlideShape, below: SlideShape): boolean {
  const isNear = (key: 'left' | 'top' | 'width' | 'height') =>
    Math.abs((own[key] ?? 0) - (below[key] ?? 0)) <= sameSlotTolerance;
  return (
    own.name === below.name &&
    isNear('left') &&
    isNear('top') &&
    isNear('width') &&
    isNear('height') &&
    Math.abs((own.rotation ?? 0) - (below.rotation ?? 0)) < 0.01 &&
    Boolean(own.flipH) === Boolean(below.flipH) &&
    Boolean(own.flipV) === Boolean(below.flipV)
  );
}
