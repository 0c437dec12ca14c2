// How a shape looks: its outline's form, fill, line and effects, from its own properties, the placeholders it
// inherits from, and the theme's styles that it refers to.

import { attr, booleanAttr, child, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { type ColorContext, readColor } from '#drawing/colors/read-color.ts';
import { readEffects } from '#drawing/effects/read-effects.ts';
import { readThreeD } from '#drawing/effects/read-three-d.ts';
import { fillElementOf, readFill } from '#drawing/fills/read-fill.ts';
import { outlineOver, outlineWith, readOutline } from '#drawing/fills/read-outline.ts';
import { readAdjustments, readGeometry, unitPaths } from '#drawing/geometry/custom-geometry.ts';
import type { Effects, ThreeD } from '#drawing/model/effects.ts';
import type { Fill, Outline } from '#drawing/model/paint.ts';
import { readLineSketch } from '#drawing/sketch/read-line-sketch.ts';
import { styleEffects, styleFill, styleOutline } from '#drawing/theme/format-scheme.ts';
import type { SlideShape, StyleRef, StyleRefs } from '#pptx/deck-model/shape.ts';
import type { PartContext } from '#pptx/reading/part-context.ts';
import { inherited, type PlaceholderSource } from '#pptx/reading/placeholders/placeholder-source.ts';
import { emuPerPoint } from '#types/units.ts';
import type { PlacedBox } from './placement.ts';

const propertyNames = ['spPr', 'grpSpPr'];

/** The shape properties of a shape element. */
export function shapeProperties(shape: XmlNode): XmlNode | undefined {
  // Shapes and pictures keep their properties in `spPr`, groups in `grpSpPr`; nothing comes back
  // for an element with neither.
  return shape.children.find(each => propertyNames.includes(each.name));
}

export type GeometryLook = Pick<
  SlideShape,
  'autoShapeType' | 'shapeAdjustments' | 'geometryPaths' | 'connectionGeometry'
>;

/** The form of a shape whose box (in EMU) is known. A placeholder without its own takes the one below. */
export function readForm(
  shape: XmlNode,
  source: PlaceholderSource | undefined,
  box: Pick<PlacedBox, 'width' | 'height'>,
  _context: PartContext,
): GeometryLook {
  // Gives the whole properties element, but only if it names a form. A placeholder that merely
  // states a position or a fill therefore doesn't end the search.
  const states = (node: XmlNode) => {
    const properties = shapeProperties(node);
    return child(properties, 'prstGeom') || child(properties, 'custGeom') ? properties : undefined;
  };
  // The shape itself is read first, so the search goes on from `below`; starting at `source` would
  // read the same layer twice.
  const properties = states(shape) ?? inherited(source?.below, states);
  // The box is that of the shape itself, also when the form comes from a layout or master, so an
  // inherited form is read at the size used here.
  const geometry = readGeometry(properties, box.width, box.height, emuPerPoint);
  if (geometry.kind === 'none') return {};
  if (geometry.kind === 'custom') {
    return {
      geometryPaths: unitPaths(geometry, box.width, box.height),
      connectionGeometry: geometry,
    };
  }
  const adjustments = readAdjustments(child(properties, 'prstGeom'));
  return {
    autoShapeType: geometry.preset,
    connectionGeometry: geometry,
    ...(adjustments && { shapeAdjustments: adjustments }),
  };
}

/** The fill of a group, for members that ask for it, with the group's box. */
export interface GroupFill {
  readonly fill: Fill;
  readonly box: PlacedBox;
}

export type PaintLook = Pick<
  SlideShape,
  | 'fill'
  | 'useBackgroundFill'
  | 'outline'
  | 'shadow'
  | 'innerShadow'
  | 'presetShadow'
  | 'glow'
  | 'reflection'
  | 'softEdgeRadiusPt'
  | 'fillOverlay'
  | 'threeD'
  | 'lineSketch'
  | 'styleRefs'
>;

/** Fill, line and effects of a shape. */
export function readPaint(
  shape: XmlNode,
  source: PlaceholderSource | undefined,
  box: PlacedBox,
  group: GroupFill | undefined,
  context: PartContext,
): PaintLook {
  /** The first that the shape, or a placeholder below it, states or takes from its own style. */
  const stated = <Found>(read: (node: XmlNode, from: PartContext) => Found | undefined) =>
    read(shape, context) ?? inherited(source?.below, read);
  // Only the shape's own properties can ask for the group's fill. If they do and the group has
  // none, the shape stays without a fill: neither placeholders nor the style step in.
  const asksForGroup = fillElementOf(shapeProperties(shape))?.name === 'grpFill';
  const fill = asksForGroup ? group && spreadOverGroup(group, box) : stated(readOwnFill);
  const outline = readShapeOutline(shape, source, context);
  // Effects come as a set from the first layer that has any, and are not mixed between layers.
  // `blurRadiusPt` is taken out because it is no field of the look returned here.
  const { blurRadiusPt: _, ...effects } = stated(readOwnEffects) ?? {};
  const threeD = stated(readOwnThreeD);
  // Read from the shape's own line only; a sketched line of a placeholder below is not taken over.
  const sketch = readLineSketch(child(shapeProperties(shape), 'ln'));
  const style = stated(node => child(node, 'style'));
  return {
    ...(fill && { fill }),
    ...(booleanAttr(shape, 'useBgFill') && { useBackgroundFill: true }),
    ...(Object.keys(outline).length > 0 && { outline }),
    ...effects,
    ...(threeD && { threeD }),
    ...(sketch && { lineSketch: sketch }),
    ...(style && { styleRefs: readStyleRefs(style, context.colors) }),
  };
}

const styleReference = (node: XmlNode, name: string) => child(child(node, 'style'), name);

/**
 * The context has to be that of the part in which `node` stands: colors and the ids of pictures
 * are looked up through it. This is why `inherited` passes each layer's own context along.
 */
function readOwnFill(node: XmlNode, context: PartContext): Fill | undefined {
  const own = readFill(shapeProperties(node), context.colors);
  const { format } = context.theme;
  return withPicture(own ?? styleFill(styleReference(node, 'fillRef'), format, context.colors), context);
}

function readOwnEffects(node: XmlNode, context: PartContext): Effects | undefined {
  const own = readEffects(shapeProperties(node), context.colors);
  // Effects that the shape states replace those of the theme's style as a whole.
  return own ?? styleEffects(styleReference(node, 'effectRef'), context.theme.format, context.colors).effects;
}

/**
 * Kept apart from the other effects, so that a shape can state a shadow and still take its depth
 * from a layer below.
 */
function readOwnThreeD(node: XmlNode, context: PartContext): ThreeD | undefined {
  const own = readThreeD(shapeProperties(node), context.colors);
  return own ?? styleEffects(styleReference(node, 'effectRef'), context.theme.format, context.colors).threeD;
}

/** Lines are stated piece by piece: a placeholder may change the color of a line that its layout drew. */
function readShapeOutline(
  shape: XmlNode,
  source: PlaceholderSource | undefined,
  context: PartContext,
): Outline {
  const own = readOutline(child(shapeProperties(shape), 'ln'), context.colors);
  const reference = styleReference(shape, 'lnRef');
  // A style reference ends the descent: what the shape leaves open comes from the theme's line,
  // and placeholders below are not asked. Without one, each layer is combined with the result of
  // the layer below it.
  if (reference !== undefined) {
    return outlineOver(own, styleOutline(reference, context.theme.format, context.colors));
  }
  return source?.below
    ? outlineWith(own, readShapeOutline(source.below.node, source.below, source.below.context))
    : own;
}

/** The fill with its picture looked up. */
export function withPicture(fill: Fill | undefined, context: PartContext): Fill | undefined {
  if (fill?.type !== 'picture') return fill;
  // The ids mean something only within one part, so they are replaced by the pictures found and
  // don't reach the result.
  const { imageRelationshipId, svgRelationshipId, ...rest } = fill;
  // A fill from the theme's style names relationships of the theme part, not of the slide that
  // uses it.
  const part = (fill.source === 'style' && context.theme.path) || context.path;
  const picture = context.pictures.embedded(part, imageRelationshipId);
  const drawing = context.pictures.embedded(part, svgRelationshipId);
  // With only the SVG at hand, it takes the place of the picture itself instead of standing beside
  // one.
  if (picture === undefined && drawing !== undefined) return { ...rest, ...drawing };
  // The picture's own size is only looked up for tiles, whose number depends on it.
  const size = fill.imageTileMode === 'tile' && context.pictures.shownSize(part, imageRelationshipId);
  return {
    ...rest,
    ...picture,
    ...(size && { imageSize: size }),
    ...(drawing && { svgImageData: drawing.imageData }),
  };
}

/** A gradient of a group runs over the whole group, also where only a member shows it. */
function spreadOverGroup({ fill, box: group }: GroupFill, shape: PlacedBox): Fill {
  // Turned and mirrored with the group and not by itself.
  const isLevel =
    Math.abs(shape.rotation - group.rotation) < 0.01 &&
    shape.flipH === group.flipH &&
    shape.flipV === group.flipV;
  // These lengths are divided by below.
  const hasRoom = shape.width > 0 && shape.height > 0 && group.height > 0;
  if (!isLevel || !hasRoom || fill.type !== 'gradient') return fill;
  const angle = (group.rotation * Math.PI) / 180;
  // The sums below take `x` and `y` as the distance between the two centers. It is turned back
  // into the group's own axes: with a group turned by 90 degrees, a shape 100 straight below its
  // center gets 100 for `across` and 0 for `down`.
  const [x, y] = [shape.x - group.x, shape.y - group.y];
  const across = (x * Math.cos(angle) + y * Math.sin(angle)) * (group.flipH ? -1 : 1);
  const down = (y * Math.cos(angle) - x * Math.sin(angle)) * (group.flipV ? -1 : 1);
  // The group's box in units of the shape's box, from the shape's top left corner. For a group 400
  // wide and a shape 100 wide whose center lies 100 to the right, `left` is (50 - 200 - 100) / 100
  // = -2.5 and `width` is 4, so the gradient runs from -2.5 to 1.5 shape widths.
  return {
    ...fill,
    gradientCoordinateSpace: {
      left: (shape.width / 2 - group.width / 2 - across) / shape.width,
      top: (shape.height / 2 - group.height / 2 - down) / shape.height,
      width: group.width / shape.width,
      height: group.height / shape.height,
      aspectRatio: group.width / group.height,
    },
  };
}

function readStyleRefs(style: XmlNode, colors: ColorContext): StyleRefs {
  const reference = (name: string): StyleRef => {
    const element = child(style, name);
    // A reference that is missing counts as index 0 with the theme's dark color, so line, fill and
    // effect are present in the result.
    return { idx: numberAttr(element, 'idx', 0), color: readColor(element, colors) ?? 'theme:dk1' };
  };
  const font = child(style, 'fontRef');
  const idx = attr(font, 'idx');
  const color = readColor(font, colors);
  // Fonts are referred to by name and not by number. Whatever is neither `major` nor `none` counts
  // as `minor`, and a color appears only if one is stated.
  return {
    line: reference('lnRef'),
    fill: reference('fillRef'),
    effect: reference('effectRef'),
    font: { idx: idx === 'major' || idx === 'none' ? idx : 'minor', ...(color && { color }) },
  };
}
