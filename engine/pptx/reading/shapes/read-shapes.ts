// Turns the shape tree of a slide, layout or master into records, in painting order.

import { attr, attrIfAny, child, childElements, type XmlNode } from '#core/xml/node.ts';
import { themeSlot } from '#drawing/colors/color-text.ts';
import { readColor } from '#drawing/colors/read-color.ts';
import { readFill } from '#drawing/fills/read-fill.ts';
import { turnByFrame } from '#painting/pictures/photo-turn.ts';
import { wholePicture } from '#painting/shapes/picture-fill.ts';
import { memberIds } from '#pptx/deck-model/diagram-members.ts';
import type { ShapeKind, SlideShape } from '#pptx/deck-model/shape.ts';
import { readLinks } from '#pptx/reading/links/read-links.ts';
import type { PartContext } from '#pptx/reading/part-context.ts';
import { type PictureLook, readPicture } from '#pptx/reading/pictures/blip-look.ts';
import {
  inherited,
  type MasterTextStyles,
  type PlaceholderSource,
  placeholderSource,
} from '#pptx/reading/placeholders/placeholder-source.ts';
import { chosenContent, frameBehind } from '#pptx/stored/markup/chosen-content.ts';
import { type LevelSource, LevelStyles, LookOverLevels } from '#text/reading/level-styles.ts';
import { emuPerPoint } from '#types/units.ts';
import { type GroupFill, readForm, readPaint, shapeProperties } from './appearance.ts';
import { type DiagramTree, diagramTree } from './diagram-tree.ts';
import { readFrame } from './frames.ts';
import { type PlaceholderInfo, placeholderTypeName, readIdentity, readPlaceholder } from './identity.ts';
import { inkIn, shownInk } from './ink.ts';
import { readMedia } from './media.ts';
import { insideGroup, onSlide, type PlacedBox, type Placement, readBox, turnedAs } from './placement.ts';
import { readText } from './shape-text.ts';

/** What shapes of one part inherit. */
export interface ShapeSurroundings {
  /**
   * Readers below resolve colors, fonts and pictures through this. A diagram's members get a copy
   * whose `path` names the part of their drawing, when there is one.
   */
  readonly context: PartContext;
  readonly master: MasterTextStyles;
  /** How text outside placeholders looks. */
  readonly textBox: LevelSource;
  /** The placeholder of the layer below that a placeholder follows. */
  readonly below: (info: PlaceholderInfo) => PlaceholderSource | undefined;
}

/**
 * What a group hands down to its members. At the top of the tree only `placement` is set, so such
 * shapes get no group fill and no `parentGroupId`.
 */
interface GroupScope {
  readonly placement: Placement;
  readonly fill?: GroupFill;
  readonly parentGroupId?: number;
}

/** The shapes of a part's `spTree`; a group comes before its members. */
export function readShapes(tree: XmlNode | undefined, surroundings: ShapeSurroundings): SlideShape[] {
  return readMembers(childElements(tree), { placement: onSlide }, surroundings);
}

/**
 * One element may yield no record, one or several, and flattening keeps document order, which is
 * the painting order. Groups, alternates and diagrams call back into this with a changed scope or
 * other elements.
 */
function readMembers(
  elements: readonly XmlNode[],
  scope: GroupScope,
  surroundings: ShapeSurroundings,
): SlideShape[] {
  return elements.flatMap(element => {
    switch (element.name) {
      // The chosen content goes through the same switch with the scope unchanged, so a group or
      // frame inside an alternate is read like one outside.
      case 'AlternateContent':
        return inkIn(element)
          ? readInk(element, scope, surroundings)
          : readMembers(chosenContent(element), scope, surroundings);
      case 'grpSp':
        return readGroup(element, scope, surroundings);
      case 'graphicFrame': {
        const frame = readShape(element, scope, surroundings);
        // `diagram` comes from `readFrame` by way of `readShape`. Other frames stay a single
        // record.
        return frame.diagram ? readDiagram(frame, element, scope, surroundings) : [frame];
      }
      case 'sp':
      case 'cxnSp':
      case 'pic':
        return [readShape(element, scope, surroundings)];
      // Callers pass all children of a tree or group, so its property nodes arrive here too and
      // are dropped.
      default:
        return [];
    }
  });
}

/** What stands for ink. */
function readInk(alternate: XmlNode, scope: GroupScope, surroundings: ShapeSurroundings): SlideShape[] {
  return chosenContent(alternate).flatMap(standIn => {
    const { element, pens } = shownInk(alternate, standIn, surroundings.context);
    const shapes = readMembers([element], scope, surroundings);
    return shapes.map(shape => ({ ...shape, isInk: true as const, ...(pens && { inkPens: pens }) }));
  });
}

/**
 * The placement for members ends by calling that of the surrounding group, so nested groups apply
 * from the inside out. With a group at 100, 200 wide, whose inner coordinates start at 0 and span
 * 100, a member centered at 10 lands at 10 * 2 - 100 + 200 = 120.
 */
function readGroup(group: XmlNode, scope: GroupScope, surroundings: ShapeSurroundings): SlideShape[] {
  const transform = child(shapeProperties(group), 'xfrm');
  const record = readShape(group, scope, surroundings);
  // The group's box on the slide travels with its fill, since a member painted with that fill
  // needs to know the area it belongs to.
  const box = scope.placement(readBox(transform) ?? nowhere);
  const own = readFill(shapeProperties(group), surroundings.context.colors);
  // Three cases: a fill of its own goes to the members with this group's box; an explicit `none`
  // stops inheritance, so they get nothing; with no fill stated, the outer group's fill passes
  // through with the outer box.
  const fill = own && own.type !== 'none' ? { fill: own, box } : own ? undefined : scope.fill;
  const members = readMembers(
    childElements(group),
    {
      placement: insideGroup(transform, scope.placement),
      parentGroupId: record.id,
      ...(fill && { fill }),
    },
    surroundings,
  );
  return [record, ...members];
}

/** A diagram's frame, and as its members the shapes as they were last drawn or as the layout draws them. */
function readDiagram(
  frame: SlideShape,
  element: XmlNode,
  scope: GroupScope,
  surroundings: ShapeSurroundings,
): SlideShape[] {
  // `box` is in the coordinates of the surrounding group and `shown` in those of the slide. Both
  // are needed to undo the group's scale further down.
  const box = readBox(transformOf(element));
  if (frame.diagram === undefined || box === undefined) return [frame];
  const shown = scope.placement(box);
  const drawn = diagramTree(frame.diagram, shown, surroundings.context);
  if (drawn === undefined) return [frame];
  // Falls back to the path of the host part when the drawing has no part of its own.
  const context = { ...surroundings.context, path: drawn.part ?? surroundings.context.path };
  // The shapes are drawn as large as they are seen, also within a group of another scale.
  const [across, down] = [box.width / shown.width || 1, box.height / shown.height || 1];
  // Moves the drawing's origin to the frame's upper left corner and divides out the scale that
  // `scope.placement` then applies. A frame 100 wide seen as 200 gives `across` 0.5, so a shape
  // 200 wide becomes 100 here and 200 again on the slide. A missing or zero ratio counts as 1. For
  // shapes on their side the two factors swap, as in `insideGroup`.
  const placement: Placement = inner =>
    scope.placement({
      ...inner,
      x: inner.x * across + box.x - box.width / 2,
      y: inner.y * down + box.y - box.height / 2,
      width: inner.width * (isOnSide(inner) ? down : across),
      height: inner.height * (isOnSide(inner) ? across : down),
    });
  // The scope names no fill, so the fill of a group around the frame does not reach the diagram's
  // shapes.
  const members = readMembers(
    childElements(drawn.tree),
    { placement, parentGroupId: frame.id },
    { ...surroundings, context },
  );
  // The frame is still returned, marked as empty, when the drawing holds no readable shape.
  if (members.length === 0) return [{ ...frame, diagram: { ...frame.diagram, isEmpty: true } }];
  // Members get ids derived from the frame's id and their model ids, in place of those in the
  // drawing. The result is matched to the members by index, so both lists must keep the same
  // order.
  const ids = memberIds(
    frame.id,
    members.map(({ smartArtShapeModelId }) => smartArtShapeModelId),
  );
  return [
    frame,
    ...members.map((shape, index) => ({ ...withTextFacts(shape, drawn.texts), id: ids[index]! })),
  ];
}

/**
 * Facts are found by model id, and a shape without them comes back unchanged. `autoSize` is taken
 * out first and put back only if the facts do not call the text sized; spreading the whole shape
 * would keep it.
 */
function withTextFacts(shape: SlideShape, texts: DiagramTree['texts']): SlideShape {
  const facts = texts?.get(shape.smartArtShapeModelId ?? '');
  if (!facts) return shape;
  const { autoSize, ...others } = shape;
  return {
    ...others,
    ...(autoSize && !facts.isSized && { autoSize }),
    ...(facts.item !== undefined && { smartArtPointId: facts.item }),
    ...(facts.margins && { smartArtFontRelative: facts.margins }),
    ...(facts.prompt !== undefined && { smartArtPrompt: facts.prompt }),
    ...(facts.takesPicture && { smartArtTakesPicture: true }),
  };
}

/**
 * For shapes with no box of their own and none to inherit. It still passes through the placement,
 * which may move it but leaves its size zero.
 */
const nowhere: PlacedBox = { x: 0, y: 0, width: 0, height: 0, rotation: 0, flipH: false, flipV: false };

/**
 * Builds the one record that every kind of element shares. Steps that do not apply to an element
 * add nothing, so groups, pictures, frames and connectors take the same path.
 */
function readShape(element: XmlNode, scope: GroupScope, surroundings: ShapeSurroundings): SlideShape {
  const { context } = surroundings;
  const info = readPlaceholder(element);
  // Stays undefined outside placeholders. Everything below that takes `source` has to cope with
  // that.
  const source =
    info && placeholderSource(info, element, context, surroundings.below(info), surroundings.master);
  const ownBox = readBox(transformOf(element));
  const below = ownBox ? undefined : inherited(source?.below, node => readBox(transformOf(node)));
  // An inherited box goes through `turnedAs`, as a placeholder may state a turn without a place:
  // over an upright box, a `rot` of 5400000 alone gives 90 degrees. Both kinds of box then pass
  // through the placement of the groups around.
  const box = scope.placement(ownBox ?? (below && turnedAs(below, transformOf(element))) ?? nowhere);
  // When there is a frame behind the element, identity and tag come from that frame, while place,
  // paint and text still come from the element itself.
  const behind = frameBehind(element);
  const identity = readIdentity(behind ?? element);
  // The node's name differs by kind of element, such as `nvSpPr` or `nvPicPr`, but each starts
  // with `nv` and holds the `cNvPr`.
  const properties = element.children.find(each => each.name.startsWith('nv'));
  const form = element.name === 'graphicFrame' ? {} : readForm(element, source, box, context);
  const picture = element.name === 'pic' ? readPicture(child(element, 'blipFill'), context) : {};
  const media = element.name === 'pic' ? readMedia(element, context) : undefined;
  const frame = element.name === 'graphicFrame' ? readFrame(element, surroundings) : undefined;
  // The link color is taken out here so that it does not end up in the record with the other link
  // fields.
  const { hyperlinkColor: _, ...links } = readLinks(child(properties, 'cNvPr'), context);
  const styles = source?.styles ?? textBoxStyles(element, surroundings);
  // Later spreads win over earlier ones, so the order matters: `readPaint` may override `form`,
  // `frame` may override the text fields, and the `autoSize` of `diagramFields` replaces the one
  // read with the text.
  return {
    ...identity,
    elementTag: `p:${(behind ?? element).name}`,
    shapeType: frame?.shapeType ?? (media ? 'MEDIA' : kindOf(element, form.autoShapeType, info)),
    ...(scope.parentGroupId !== undefined && { parentGroupId: scope.parentGroupId }),
    ...placedFields(box),
    ...(info && !ownBox && { positionInherited: true as const }),
    ...placeholderFields(info, source),
    ...form,
    ...readPaint(element, source, box, scope.fill, context),
    ...picture,
    ...turnOfPhoto(picture, ownBox, context),
    ...(media && { media }),
    ...connectorFields(element),
    ...readText(element, source, styles, context),
    ...frame,
    ...links,
    ...diagramFields(element),
  };
}

/**
 * Takes the picture's own box before any group placement; a picture with an inherited box gets no
 * turn. The position is set to zero, as only size and turn are wanted. The bytes are handed over
 * as a function, so they are fetched only if `turnByFrame` asks.
 */
function turnOfPhoto(
  { imagePartPath: path, imageCrop: crop }: PictureLook,
  box: PlacedBox | undefined,
  { pictures }: PartContext,
): Pick<SlideShape, 'imageTurnedByFrame'> {
  const whole = path && box && wholePicture({ ...box, x: 0, y: 0 }, crop);
  const turn = whole && turnByFrame({ ...box, ...whole }, () => pictures.stored(path)?.bytes);
  return turn ? { imageTurnedByFrame: turn } : {};
}

/**
 * True for turns strictly between 45 and 135 degrees and between 225 and 315. For 270 the
 * remainder is 90 and the difference 0; for exactly 45 the difference is 45, which does not count.
 */
const isOnSide = ({ rotation }: PlacedBox) => Math.abs((rotation % 180) - 90) < 45;

/** Boxes are named by their middles. */
const isWithin = (inner: PlacedBox, outer: PlacedBox): boolean =>
  Math.abs(inner.x - outer.x) <= (outer.width - inner.width) / 2 &&
  Math.abs(inner.y - outer.y) <= (outer.height - inner.height) / 2;

/** What a shape of a diagram's drawing tells beyond others: its item, and where its text lies. */
function diagramFields(
  element: XmlNode,
): Pick<SlideShape, 'smartArtShapeModelId' | 'smartArtTextFrame' | 'textRotation' | 'autoSize'> {
  // Only shapes with a `modelId` get fields from here; for all others the result is empty.
  const modelId = attrIfAny(element, 'modelId');
  const [shape, text] = [readBox(transformOf(element)), readBox(child(element, 'txXfrm'))];
  if (modelId === undefined) return {};
  // Its size was found with the fonts of another machine: here it may have to shrink. Text beside its shape may not.
  const isFixed = child(child(child(element, 'txBody'), 'bodyPr'), 'noAutofit') !== undefined;
  // A shape without a text box of its own has its text inside, so it may shrink as well.
  // `withTextFacts` can take this `autoSize` away again.
  const shrinks = isFixed && shape && (!text || isWithin(text, shape));
  const own = { smartArtShapeModelId: modelId, ...(shrinks && { autoSize: 'TEXT_TO_FIT_SHAPE' as const }) };
  // A side of zero would make the divisions below meaningless, so only the id and `autoSize`
  // remain.
  if (!shape || !text || shape.width === 0 || shape.height === 0) return own;
  // As seen from the text, which a turned shape may have turned back.
  const isTurned = isOnSide(text);
  const [width, height] = isTurned ? [shape.height, shape.width] : [shape.width, shape.height];
  const across = (text.x - shape.x) / width;
  const down = (text.y - shape.y) / height;
  // Insets are shares of the shape's sides. In a shape 200 wide, a text 100 wide centered 20 to
  // the right has `across` 0.1 and `narrower` 0.25, so left is 0.35 and right 0.15. A negative
  // inset means that the text reaches beyond the shape.
  const [narrower, lower] = [(1 - text.width / width) / 2, (1 - text.height / height) / 2];
  const insets = {
    left: narrower + across,
    top: lower + down,
    right: narrower - across,
    bottom: lower - down,
  };
  // Other forms have a text box of their own, which this one takes the place of.
  const isRectangle = /^(?:rect)?$/.test(attr(child(shapeProperties(element), 'prstGeom'), 'prst'));
  // The small tolerance absorbs rounding. A text frame that covers a rectangle fully is left out,
  // as it would say nothing new.
  const isWhole = isRectangle && Object.values(insets).every(inset => Math.abs(inset) < 1e-4);
  return {
    ...own,
    ...(!isWhole && { smartArtTextFrame: insets }),
    ...(text.rotation && { textRotation: text.rotation }),
  };
}

/** Frames state their place themselves, all others in their properties. */
function transformOf(element: XmlNode): XmlNode | undefined {
  // The order settles it: a direct `xfrm` wins, and the properties are looked at only without one.
  return child(element, 'xfrm') ?? child(shapeProperties(element), 'xfrm');
}

/**
 * Turns a center in EMU into the upper left corner in points, as it lies before rotation. With
 * 12700 EMU to a point, a center at 254000 and a width of 254000 give left 10 and width 20. Zero
 * rotation and unset flips are left out of the record.
 */
function placedFields(box: PlacedBox) {
  return {
    left: (box.x - box.width / 2) / emuPerPoint,
    top: (box.y - box.height / 2) / emuPerPoint,
    width: box.width / emuPerPoint,
    height: box.height / emuPerPoint,
    ...(box.rotation !== 0 && { rotation: box.rotation }),
    ...(box.flipH && { flipH: true as const }),
    ...(box.flipV && { flipV: true as const }),
  };
}

/**
 * The first match wins. A placeholder holding a picture is therefore a `PICTURE`, and a connector
 * or line stays a `LINE` even as a placeholder. A `pic` without `blipFill` falls through to the
 * later checks.
 */
function kindOf(element: XmlNode, preset: string | undefined, info: PlaceholderInfo | undefined): ShapeKind {
  if (element.name === 'grpSp') return 'GROUP';
  if (element.name === 'pic' && child(element, 'blipFill')) return 'PICTURE';
  if (element.name === 'cxnSp' || preset === 'line') return 'LINE';
  if (info !== undefined) return 'PLACEHOLDER';
  if (child(shapeProperties(element), 'custGeom')) return 'FREEFORM';
  const isTextBox = attrIfAny(child(child(element, 'nvSpPr'), 'cNvSpPr'), 'txBox');
  return isTextBox === '1' || isTextBox === 'true' ? 'TEXT_BOX' : 'AUTO_SHAPE';
}

function placeholderFields(info: PlaceholderInfo | undefined, source: PlaceholderSource | undefined) {
  if (info === undefined || source === undefined) return { isPlaceholder: false };
  // The type `obj` is general, so the type of the layer below is preferred: an `obj` over a layer
  // of type `pic` is named as `pic`.
  return {
    isPlaceholder: true,
    placeholderType: placeholderTypeName(
      info.type === 'obj' ? (source.below?.info.type ?? 'obj') : info.type,
    ),
    placeholderIdx: info.idx,
    placeholderHasCustomPrompt: info.customPrompt,
    ...(info.orientation && { placeholderOrientation: info.orientation }),
    ...(info.size && { placeholderSize: info.size }),
    placeholderLevelStyles: source.styles.records(),
  };
}

/** Text outside placeholders starts from the deck's defaults, under the font that the shape's style names. */
function textBoxStyles(element: XmlNode, { textBox, context }: ShapeSurroundings): LevelStyles {
  const list = child(child(element, 'txBody'), 'lstStyle');
  const font = child(child(element, 'style'), 'fontRef');
  // Without a font reference the shape's list styles lie directly over the defaults.
  if (font === undefined) return new LevelStyles(textBox, list, context);
  const color = readColor(font, context.colors);
  const name = attr(child(font, 'schemeClr'), 'val');
  // Any `idx` but `major` picks the minor font here; `none` is dealt with below, where it leaves
  // out the font but keeps the color.
  const kind = attr(font, 'idx') === 'major' ? 'major' : 'minor';
  const look = {
    ...(attr(font, 'idx') !== 'none' && {
      fontName: context.theme.fonts[kind].latin,
      themeFontKind: kind as 'major' | 'minor',
      themeFontResolved: context.theme.fonts[kind].latin,
    }),
    ...(color && { color }),
    ...(color && name && { themeColor: themeSlot(name) }),
  };
  // Three layers from the bottom up: the defaults in `textBox`, the look of the style's font, then
  // the shape's own `lstStyle`.
  return new LevelStyles(new LookOverLevels(look, textBox), list, context);
}

/**
 * Elements that are no connectors lack these nodes, so both ends come out undefined and nothing is
 * added.
 */
function connectorFields(element: XmlNode): Pick<SlideShape, 'connectorStart' | 'connectorEnd'> {
  const properties = child(child(element, 'nvCxnSpPr'), 'cNvCxnSpPr');
  const start = readConnectorEnd(child(properties, 'stCxn'));
  const end = readConnectorEnd(child(properties, 'endCxn'));
  return { ...(start && { connectorStart: start }), ...(end && { connectorEnd: end }) };
}

/**
 * Both numbers must be plain digits that fit in 32 unsigned bits. If either fails, the whole end
 * is dropped: an `id` of 4294967296 leaves the connector unattached, while a site of 0 is valid.
 */
function readConnectorEnd(end: XmlNode | undefined): SlideShape['connectorStart'] {
  const [id, site] = [attr(end, 'id'), attr(end, 'idx')];
  const valid = (text: string) => /^\d+$/.test(text) && Number(text) <= 0xffff_ffff;
  return valid(id) && valid(site) ? { shapeId: Number(id), site: Number(site) } : undefined;
}
