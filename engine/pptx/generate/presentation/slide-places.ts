// Where the layout of a slide has its slots, and where it wants content.
import { parseXmlText } from '#core/xml/parse.ts';
import { linkedPart } from '#pptx/building/package-links.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { Bounds } from '#pptx/generate/layout-fit/bounds.ts';
import {
  computeSiblingBodyEnvelopes,
  detectContentAreaFromShapes,
  extractLayoutShapes,
} from '#pptx/generate/layout-fit/content-area.ts';
import {
  deriveLayoutContentGeometry,
  type PlacedPlaceholder,
  resolveLayoutContentFitTarget,
} from '#pptx/generate/layout-fit/content-fit.ts';
import { withinGuides } from '#pptx/generate/layout-fit/guide-area.ts';
import { type LayoutPlaceholder, parsePlaceholders } from '#pptx/generate/layouts/analyze-layouts.ts';
import type { TransformSpec } from '#pptx/generate/markup/lengths.ts';
import { readGuides } from '#pptx/reading/slides/guides.ts';
import { emuPerPoint } from '#types/units.ts';

/**
 * `xEmu` and `wEmu` stand for all four lengths here. The comparison is with undefined, so a slot
 * at 0 counts as placed.
 */
const hasPlace = (
  placeholder: LayoutPlaceholder | undefined,
): placeholder is LayoutPlaceholder & TransformSpec =>
  placeholder?.xEmu !== undefined && placeholder.wEmu !== undefined;

/** A slot without a place of its own has that of the master's placeholder for the same. */
function placed(
  placeholder: LayoutPlaceholder,
  master: readonly LayoutPlaceholder[],
): TransformSpec | undefined {
  // The same type wins over the same role. A picture slot looks for the master's body, since it
  // takes the place of content.
  const counterpart =
    master.find(each => each.type === placeholder.type) ??
    master.find(each => each.role === (placeholder.role === 'image' ? 'body' : placeholder.role));
  // The slot's own place comes first. All four lengths are taken from one source and never mixed;
  // if neither has a place, the result is undefined.
  const found = [placeholder, counterpart].find(hasPlace);
  return found && { xEmu: found.xEmu, yEmu: found.yEmu, wEmu: found.wEmu, hEmu: found.hEmu };
}

/**
 * Follows the links from slide to layout to master. A link or part that isn't there becomes empty
 * text instead of an error, which `areaOfLayout` checks for.
 */
function designOf(builder: PptxBuilder, slidePath: string) {
  const layout = linkedPart(builder.parts, slidePath, 'slideLayout');
  const master = layout && linkedPart(builder.parts, layout, 'slideMaster');
  const text = (path: string | undefined) => (path && builder.getPartXml(path)) ?? '';
  return { layoutXml: text(layout), masterPath: master, master: parsePlaceholders(text(master)) };
}

/**
 * Undefined when neither layout nor master places the slot; `placeOf` of the presentation then
 * takes the whole slide.
 */
export function placeOfPlaceholder(
  builder: PptxBuilder,
  slidePath: string,
  placeholder: LayoutPlaceholder,
): TransformSpec | undefined {
  return placed(placeholder, designOf(builder, slidePath).master);
}

/** In points: the layout's slots for content, or what it leaves free where it has none, within the margins that guides mark. */
export function contentAreaOfSlide(
  builder: PptxBuilder,
  slidePath: string,
  slide: { readonly widthEmu: number; readonly heightEmu: number },
): Bounds {
  const layout = linkedPart(builder.parts, slidePath, 'slideLayout');
  const master = layout && linkedPart(builder.parts, layout, 'slideMaster');
  // Guides are gathered from the layout, its master and the presentation. A part that is absent or
  // has none adds nothing to the list.
  const guides = [layout, master, builder.presentationPartPath].flatMap(part => {
    const xml = part && builder.getPartXml(part);
    return (xml && readGuides(parseXmlText(xml))) || [];
  });
  // The guides narrow an area that is already in points, so the slide's size is converted too:
  // 12,192,000 by 6,858,000 EMU is 960 by 540 points.
  return withinGuides(areaOfLayout(builder, slidePath, slide), guides, {
    width: slide.widthEmu / emuPerPoint,
    height: slide.heightEmu / emuPerPoint,
  });
}

/**
 * Tries three answers in turn: the layout's own slot for content, then the space that its shapes
 * leave free, and last the fit target that weighs this space against the geometry of the
 * placeholders.
 */
function areaOfLayout(
  builder: PptxBuilder,
  slidePath: string,
  slide: { readonly widthEmu: number; readonly heightEmu: number },
): Bounds {
  const { layoutXml, masterPath, master } = designOf(builder, slidePath);
  const [slideWidth, slideHeight] = [slide.widthEmu / emuPerPoint, slide.heightEmu / emuPerPoint];
  // Slots that have no place even through the master are dropped, because they can't bound
  // anything.
  const inPoints = (all: readonly LayoutPlaceholder[]) =>
    all.flatMap((each): PlacedPlaceholder[] => {
      const place = placed(each, master);
      return place ? [{ type: each.type, ...boundsInPoints(place) }] : [];
    });
  const placeholders = inPoints(parsePlaceholders(layoutXml));
  const masterPlaceholders = inPoints(master);
  const geometry = deriveLayoutContentGeometry({
    slideWidth,
    slideHeight,
    placeholders,
    masterPlaceholders,
  });
  // A content slot in the layout settles the area, and without layout text there are no shapes to
  // examine, so the search for free space is skipped in both cases.
  if (geometry.preferredBoundsSource === 'layout-content-placeholder' || layoutXml === '')
    return resolveLayoutContentFitTarget(geometry).bounds;
  // The shapes of the layouts on the same master, one list per layout, from which the usual extent
  // of their bodies is computed.
  const siblings = builder
    .getSlideMasterCatalog()
    .filter(({ partPath }) => partPath === masterPath)
    .flatMap(({ layouts }) => layouts)
    .map(({ partPath }) => extractLayoutShapes(builder.getPartXml(partPath) ?? ''));
  // Placeholders are taken out here because they join the list below from `placeholders`, where
  // places inherited from the master are filled in.
  const decorations = extractLayoutShapes(layoutXml).filter(({ phType }) => phType === undefined);
  // Most titles and footers stand where the master has them, and the layout's own text doesn't tell where.
  const contentArea = detectContentAreaFromShapes(
    [...decorations, ...placeholders.map(({ type, ...place }) => ({ ...place, phType: type }))],
    slideWidth,
    slideHeight,
    masterPlaceholders.filter(({ type }) => type === 'body'),
    computeSiblingBodyEnvelopes(siblings, slideHeight),
  );
  // A master without a place for content says nothing against what the layout leaves free.
  if (!geometry.preferredBounds && contentArea.height > 0) return contentArea;
  // Reached when the geometry has preferred bounds of its own, or when the free area has no
  // height.
  return resolveLayoutContentFitTarget(geometry, { contentArea, contentAreaSource: 'preferred-content' })
    .bounds;
}

/**
 * Divides by 12,700 EMU to the point, so 914,400 EMU, an inch, becomes 72.
 */
const boundsInPoints = ({ xEmu, yEmu, wEmu, hEmu }: TransformSpec): Bounds => ({
  left: xEmu / emuPerPoint,
  top: yEmu / emuPerPoint,
  width: wEmu / emuPerPoint,
  height: hEmu / emuPerPoint,
});
