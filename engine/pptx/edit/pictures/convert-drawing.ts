// Convert to Shape: the lines and areas of a drawing (SVG) as shapes that can be changed one by one.
import { attribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { usualColors } from '#drawing/colors/color-names.ts';
import { readRecolor } from '#drawing/fills/read-recolor.ts';
import { readRelativeRect } from '#drawing/model/attribute-values.ts';
import type { RelativeRect } from '#drawing/model/paint.ts';
import { type EmuBox, pathsBounds } from '#drawing/outlines/bounds.ts';
import type { FreeformPath } from '#drawing/outlines/outline.ts';
import { pictureGeometry, placedPaths } from '#drawing/outlines/write-outline.ts';
import { readSvg, type SvgDocument, type SvgGraphic, type SvgPaint } from '#drawing/svg/read-svg.ts';
import { fillElement } from '#drawing/write/fill.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { identityOf, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { makeInsertedShapeIdAllocator } from '#pptx/edit/shapes/insert/free-ids.ts';
import { newGroup, nonVisual } from '#pptx/edit/shapes/insert/new-shape.ts';
import { resolveRelationshipTarget } from '#pptx/stored/links/part-paths.ts';
import { partRelationships } from '#pptx/stored/links/relationships.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';
import { boxOf, orientationOf, type PlacedBox } from '#shapes/place/group-transform.ts';
import { transformOf, writeBox } from '#shapes/place/write-box.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** One graphic in EMU, where the picture shows it before it is turned. */
interface LayoutItem {
  /**
   * Read from the SVG, in the drawing's own units; paint, stroke width and dashes are taken from
   * here later.
   */
  readonly graphic: SvgGraphic;
  /**
   * Already in EMU on the slide, but before the picture is mirrored or turned.
   */
  readonly paths: readonly FreeformPath[];
  /**
   * Whole EMU around the paths, rounded outward by wholeBox.
   */
  readonly box: EmuBox;
}

/**
 * Used when the picture has no a:srcRect, so that the drawing fills its frame exactly.
 */
const uncropped: RelativeRect = { left: 0, top: 0, right: 0, bottom: 0 };

/** Stretches a drawing over the frame of its picture. */
function svgConvertLayout(
  { viewBox, graphics }: SvgDocument,
  frame: EmuBox,
  crop: RelativeRect = uncropped,
): { readonly items: readonly LayoutItem[]; readonly emuPerUnit: number } {
  // The frame shows only what the crop leaves, so the whole drawing is larger. A frame 800 wide
  // with 0.1 cropped left and right gives 800 / 0.8 = 1000. A negative crop makes it smaller than
  // the frame. The floor of 1e-6 keeps the divisor above zero when the crops add up to 1 or more.
  const width = frame.cx / Math.max(1e-6, 1 - crop.left - crop.right);
  const height = frame.cy / Math.max(1e-6, 1 - crop.top - crop.bottom);
  const [sx, sy] = [width / viewBox.width, height / viewBox.height];
  // The corner of the whole drawing, not of the frame: in the example of 800 with a left crop of
  // 0.1 it lies 100 to the left of the frame.
  const [ox, oy] = [frame.x - crop.left * width, frame.y - crop.top * height];
  const items = graphics.map((graphic): LayoutItem => {
    // The origin of the viewBox is taken off before scaling, because a viewBox needn't start at
    // 0,0.
    const paths = placedPaths(graphic.paths, ({ x, y }) => ({
      x: ox + (x - viewBox.x) * sx,
      y: oy + (y - viewBox.y) * sy,
    }));
    return { graphic, paths, box: wholeBox(pathsBounds(paths)) };
  });
  // A line has one width even where the two directions scale differently, so it takes their
  // geometric mean: sx 4 and sy 1 give 2.
  return { items, emuPerUnit: Math.sqrt(Math.abs(sx * sy)) };
}

/**
 * Rounds both edges outward rather than the size. From x 10.4 and cx 5.2 the right edge is 15.6,
 * so the box runs from 10 to 16 with cx 6. Rounding cx alone would give 5 and cut the graphic off.
 */
function wholeBox({ x, y, cx, cy }: EmuBox): EmuBox {
  const [left, top] = [Math.floor(x), Math.floor(y)];
  return { x: left, y: top, cx: Math.ceil(x + cx) - left, cy: Math.ceil(y + cy) - top };
}

/**
 * Needs at least one box, since Math.min of nothing is Infinity. The caller uses it for several
 * graphics, after refuseUnknown has turned away a drawing without any.
 */
function unionOf(boxes: readonly EmuBox[]): EmuBox {
  const [x, y] = [Math.min(...boxes.map(box => box.x)), Math.min(...boxes.map(box => box.y))];
  const right = Math.max(...boxes.map(box => box.x + box.cx));
  const bottom = Math.max(...boxes.map(box => box.y + box.cy));
  return { x, y, cx: right - x, cy: bottom - y };
}

/** Where a part of a picture lies once the picture is mirrored and turned around its middle. */
function placedOffset(box: EmuBox, frame: PlacedBox): { readonly x: number; readonly y: number } {
  // Works on middles, because a shape turns around its own middle and its stored offset is that of
  // the box before turning. With a frame of 100 by 100 at 0,0 turned by 90 degrees, a box of 20 by
  // 10 at 0,0 has dx -40 and dy -45. Its middle moves to 95,10, so the offset becomes 85,5.
  const [middleX, middleY] = [frame.x + frame.cx / 2, frame.y + frame.cy / 2];
  // Mirroring comes before turning; the other way round, a picture that is both mirrored and
  // turned would have its parts in other places.
  const dx = (box.x + box.cx / 2 - middleX) * (frame.flipH ? -1 : 1);
  const dy = (box.y + box.cy / 2 - middleY) * (frame.flipV ? -1 : 1);
  // The rotation is in degrees, while Math.cos and Math.sin take radians.
  const turn = (frame.rotation * Math.PI) / 180;
  return {
    x: Math.round(middleX + dx * Math.cos(turn) - dy * Math.sin(turn) - box.cx / 2),
    y: Math.round(middleY + dx * Math.sin(turn) + dy * Math.cos(turn) - box.cy / 2),
  };
}

/** Gives the ids of the new shapes; several stand in a group, whose id comes first. */
export function convertDrawing(
  scope: EditScope,
  part: string,
  shapeId: string,
  resultIds: readonly string[] = [],
): readonly string[] {
  // All offsets used below refer to this text, so the part mustn't be written between here and the
  // splice.
  const text = scope.text(part);
  const owner = shapeWithId(text, scope.shapeId(part, shapeId));
  const picture = parseElement(owner.frame.xml);
  const transform = transformOf(picture);
  const box = boxOf(transform);
  // The graphics are laid out over this frame, so a picture that stores none can't be converted.
  if (!box) throw new Error("Convert to Shape needs the picture's own frame");
  const frame: PlacedBox = { ...box, ...orientationOf(transform) };
  const blip = first(first(picture, 'blipFill'), 'blip');
  // The opacity set on the picture itself isn't in the SVG; it goes to readSvg so that the shapes
  // keep it.
  const { imageOpacity } = readRecolor(blip && parseXmlText(serialize(blip)), usualColors);
  const drawing = readSvg(drawingOf(scope, part, picture), imageOpacity);
  // Comes before ids are given out and before the part is written, so a refused drawing leaves the
  // slide as it was.
  refuseUnknown(drawing);
  const stored = first(first(picture, 'blipFill'), 'srcRect');
  const crop = stored && readRelativeRect(parseXmlText(serialize(stored)));
  const { items, emuPerUnit } = svgConvertLayout(drawing, frame, crop);
  // One allocator serves all new shapes, the group included.
  const allocate = makeInsertedShapeIdAllocator(text);
  const name = attribute(identityOf(picture), 'name') || 'Graphic';
  const ids: string[] = [];
  // The count of ids given so far picks the next wanted id, so the order of calls decides who gets
  // which. With 10, 11 and 12 wanted and two graphics, the group asks for 10 and the shapes for 11
  // and 12. Past the end of the list nothing is asked for.
  const newId = () => {
    const asked = resultIds[ids.length];
    const id = allocate(asked);
    // The id given may differ from the one asked for, so the scope learns both.
    scope.nameShape(part, asked, id);
    ids.push(id);
    return id;
  };
  const isAlone = items.length === 1;
  // Must run before the shapes are made, because callers expect the group's id first. A single
  // graphic needs no group and takes no id for one.
  const groupId = isAlone ? '' : newId();
  const shapes = items.map((item, at) => {
    const shape = shapeOf(item, newId(), isAlone ? name : `${name} ${at + 1}`, emuPerUnit);
    // Members stand as in the upright picture: the group turns them.
    const turn = isAlone ? frame : orientationOf(undefined);
    // A single shape carries the picture's turn itself, so its place must be worked out with it.
    // Members of a group keep their upright place.
    const place = isAlone ? placedOffset(item.box, frame) : item.box;
    writeBox(shape, { ...item.box, ...pick(turn), x: place.x, y: place.y });
    return shape;
  });
  // There is at least one shape here, as refuseUnknown throws on a drawing without graphics.
  const made = isAlone
    ? shapes[0]!
    : groupOf(groupId, name, shapes, unionOf(items.map(({ box }) => box)), frame);
  // The new markup goes exactly where the picture stood, so the order of shapes on the slide,
  // front to back, stays.
  const { start, end } = spanOf(owner);
  const written = scopeNativeFragment(serialize(made), owner.frame.namespaces);
  const after = text.slice(0, start) + written + text.slice(end);
  scope.write(part, text, after);
  // Runs after the write and gets both the markup taken out and the text that remains, as another
  // shape may still use the same relationship.
  releaseDeletedShapeRelationships(scope.parts, part, text.slice(start, end), after);
  return ids;
}

/**
 * Leaves out the frame's own box: spreading the whole frame after a shape's box would overwrite cx
 * and cy with the size of the picture.
 */
const pick = ({ rotation, flipH, flipV }: Pick<PlacedBox, 'rotation' | 'flipH' | 'flipV'>) => ({
  rotation,
  flipH,
  flipV,
});

/**
 * A drawing is converted whole or not at all. Unknown parts are checked first, so that a drawing
 * made only of them gets the message that names them.
 */
function refuseUnknown({ unknown, graphics }: SvgDocument): void {
  if (unknown.length > 0)
    throw new UserFacingError(
      tr('This picture holds what no shape can show ({parts}), so it stays a picture.', {
        parts: unknown.join(', '),
      }),
    );
  if (graphics.length === 0)
    throw new UserFacingError(tr('This picture holds nothing that could become a shape.'));
}

function drawingOf(scope: EditScope, part: string, picture: LosslessNode): string {
  // A picture without an asvg:svgBlip is no drawing, and ends at the check below.
  const id = attribute(walk(picture, 'svgBlip')[0], 'embed');
  if (!id) throw new Error('Convert to Shape applies to SVG pictures (asvg:svgBlip)');
  const link = partRelationships(scope.parts, part).find(each => each.id === id);
  // An external link points outside the package, where there is no part to read.
  if (!link || link.external) throw new Error(`SVG relationship ${id} missing`);
  const path = resolveRelationshipTarget(part, link.target);
  const drawing = getPartXml(scope.parts, path);
  if (drawing === undefined) throw new Error(`SVG part not found: ${path}`);
  return drawing;
}

function shapeOf(
  { graphic, paths, box }: LayoutItem,
  id: string,
  name: string,
  emuPerUnit: number,
): LosslessNode {
  const properties = create('p:spPr');
  // Takes the same box that convertDrawing writes as the size of the shape; outline and size must
  // stay in step.
  setChild(properties, pictureGeometry(paths, box));
  setChild(properties, paintElement(graphic.fill));
  setChild(properties, lineElement(graphic, emuPerUnit));
  return create('p:sp', {}, [nonVisual('Sp', id, name), properties]);
}

/**
 * A gradient wins over a color. With neither, the absence of paint is written out as a:noFill.
 */
const paintElement = ({ color, gradient }: SvgPaint): LosslessNode =>
  gradient
    ? fillElement({ type: 'gradient', gradientStops: gradient.stops, gradientAngle: gradient.angle })
    : color
      ? fillElement({ type: 'solid', color })
      : create('a:noFill');

/**
 * From SVG's words for line ends to those of DrawingML.
 */
const caps = { butt: 'flat', round: 'rnd', square: 'sq' } as const;

function lineElement(
  { stroke, strokeWidth, dashes, lineCap, lineJoin }: SvgGraphic,
  emuPerUnit: number,
): LosslessNode {
  // Without paint, width, dashes and joins don't matter and are left out.
  if (!stroke.color && !stroke.gradient) return create('a:ln', {}, [create('a:noFill')]);
  // DrawingML counts percentages in thousandths, so the limit is 800 percent. SVG's round and
  // bevel are element names in DrawingML too.
  const join = lineJoin === 'miter' ? create('a:miter', { lim: 800_000 }) : create(`a:${lineJoin}`);
  // From drawing units to whole EMU: a width of 2 at 9525 EMU per unit gives 19050, which is 1.5
  // points.
  const w = Math.max(0, Math.round(strokeWidth * emuPerUnit));
  // Dashes are counted in line widths, and 100,000 stands for one of them.
  const thousandths = (widths: number) => Math.round(widths * 100_000);
  // The list alternates dash and gap, so each even place starts a pair and the list must have an
  // even length. The dashes 3, 1 become one stop with d 300000 and sp 100000.
  const stops = dashes.flatMap((dash, at) =>
    at % 2 ? [] : [create('a:ds', { d: thousandths(dash), sp: thousandths(dashes[at + 1]!) })],
  );
  const dashed = stops.length > 0 ? [create('a:custDash', {}, stops)] : [];
  // The schema wants paint, then dashes, then join.
  return create('a:ln', { w, cap: caps[lineCap] }, [paintElement(stroke), ...dashed, join]);
}

function groupOf(
  id: string,
  name: string,
  members: readonly LosslessNode[],
  box: EmuBox,
  frame: PlacedBox,
): LosslessNode {
  const group = newGroup(id, name, members);
  // Its members count as the upright picture does.
  writeBox(group, { ...box, ...orientationOf(undefined) });
  // The size is that of the call before, so the members aren't scaled; only turn, mirroring and
  // place change. placedOffset is spread last, because its x and y must win over those of the box.
  writeBox(group, { ...box, ...pick(frame), ...placedOffset(box, frame) });
  return group;
}
