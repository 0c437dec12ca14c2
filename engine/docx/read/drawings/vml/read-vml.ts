// Older pictures, shapes, text boxes and embedded objects in a paragraph's runs.
import { attrIfAny, child, descendants, type XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import type { DrawingTextBox, TextPath } from '#docx/model/drawing.ts';
import type { PageSettings } from '#docx/model/section.ts';
import type { DrawingFrame } from '#docx/read/drawings/drawing-frame.ts';
import { inlineVmlImageData } from '#docx/read/drawings/pictures/picture-data.ts';
import { inGroupTransforms, noTurn } from '#docx/read/drawings/placement/group-turns.ts';
import type { ParagraphDrawings } from '#docx/read/drawings/read-drawing.ts';
import { readBoxContent } from '#docx/read/drawings/text-boxes.ts';
import type { ParagraphText } from '#docx/read/paragraphs/paragraph-text.ts';
import { resolveColorText } from '#drawing/colors/color-text.ts';
import type { Fill } from '#drawing/model/paint.ts';
import type { PictureFilters } from '#painting/painter/picture-filters.ts';
import { gradientPaint } from '#painting/shapes/fill-paint.ts';
import { vmlAlpha, vmlColor } from '#shapes/older/colors.ts';
import { vmlLineBox, vmlPolyline } from '#shapes/older/geometry.ts';
import { luminanceOfOlder } from '#shapes/older/picture-colors.ts';
import { vmlShadowExtent, vmlShapeProperties, vmlStroke } from '#shapes/older/shape-look.ts';
import { shapeTypeNumber } from '#shapes/older/standard-types.ts';
import { vmlFlag, vmlFraction, vmlLength, vmlNumber, vmlStyleOf } from '#shapes/older/style.ts';
import { olderTextFrame } from '#shapes/older/text-frame.ts';
import { bendOfOlder, firstWords } from '#shapes/older/word-bends.ts';
import {
  hasVmlTextBox,
  inGroupSpace,
  type PlacedMember,
  vmlFrame,
  vmlMemberDraws,
  vmlOuterFrame,
  vmlPlacedGroupMembers,
  vmlShapeNames,
  vmlTextBoxShapes,
  vmlTurn,
} from './groups.ts';
import { vmlObjectId } from './object-ids.ts';
import { vmlFloats, vmlPlacement } from './placement.ts';
import { vmlShapetype } from './shapetypes.ts';

/** Reads a `pict` or `object`. */
export function readVml(host: ParagraphDrawings, pict: XmlNode, text: ParagraphText): void {
  // A newer drawing inside is read in place of the element, but only where no older shape stands
  // beside it; otherwise the older shapes are read and the drawing is passed over.
  const inner = pict.children.find(each => each.name === 'drawing' || each.name === 'AlternateContent');
  if (inner && !pict.children.some(each => vmlShapeNames.has(each.name))) {
    host.read(inner, text);
    return;
  }
  const root = host.state.story.pkg.xml(host.state.story.storyPart);
  // Its shapes are named by the element's number, which an edit before it may change.
  host.state.lookUp('pict', pict);
  // Stays empty for an `object`, so its shapes never count as drawn below and mostly end as
  // pictures. It is also empty for a `pict` whose text boxes can't all be placed.
  const drawn = pict.name === 'pict' ? vmlTextBoxShapes(pict, root) : [];
  for (const shape of pict.children) {
    if (!vmlShapeNames.has(shape.name)) continue;
    // Only a floating shape can be hidden; one in the line is read whatever its visibility.
    if (vmlFloats(shape) && vmlStyleOf(shape).get('visibility') === 'hidden') continue;
    const objectId = vmlObjectId(host.state.story.source, root, pict, shape);
    const frame = frameOf(host, shape, text, objectId);
    // The order of the tests matters: a text box is read as a box even where it isn't among the
    // drawn shapes, and a rule is taken before the drawn shapes because its width may have to come
    // from the page. A group that isn't drawn falls through to the last branch.
    if (shape.name === 'group' && drawn.includes(shape)) readGroup(host, pict, shape, frame, text);
    else if (hasVmlTextBox(shape)) readBox(host, pict, shape, frame, text);
    else if (vmlFlag(shape, 'hr', false)) readRule(host, pict, shape, frame, text);
    else if (drawn.includes(shape))
      host.place({ ...frame, ...lookOf(host, pict, shape, frame), dataUri: '' }, text);
    else readPictureOrText(host, pict, shape, frame, text);
  }
}

function frameOf(
  host: ParagraphDrawings,
  shape: XmlNode,
  text: ParagraphText,
  objectId: string | undefined,
): DrawingFrame {
  const placement = vmlPlacement(shape);
  const { relativeSize } = placement;
  // Lines and polylines get their box from their points, not from the style. Its corner is added
  // to the placement, and its size is used unless a size relative to the page or another area is
  // given; the style's width and height come last.
  const line = shape.name === 'line' ? vmlLineBox(shape, vmlLength) : undefined;
  const box = line ?? (shape.name === 'polyline' ? vmlPolyline(shape, vmlLength) : undefined);
  const [, , width, height] = vmlFrame(shape, vmlLength);
  // A line drawn from right to left or upwards is mirrored by its box, which counts beside the
  // flip in its style.
  const { rotation, flipH, flipV } = vmlTurn(shape);
  const description = attrIfAny(shape, 'alt');
  return {
    ...placement,
    ...(box && { x: placement.x + box.x, y: placement.y + box.y }),
    source: { ...text.source(), ...(objectId && { objectId }) },
    anchorParagraph: text.paragraph,
    inline: !vmlFloats(shape),
    behindText: placement.behindText ?? false,
    width: host.relative(relativeSize?.width, 'horizontal') ?? box?.width ?? width,
    height: host.relative(relativeSize?.height, 'vertical') ?? box?.height ?? height,
    ...(rotation !== 0 && { rotation }),
    ...((flipH || line?.flipH) && { flipH: true }),
    ...((flipV || line?.flipV) && { flipV: true }),
    ...(description && { description }),
  };
}

function lookOf(
  host: ParagraphDrawings,
  pict: XmlNode,
  shape: XmlNode,
  { width, height }: { readonly width: number; readonly height: number },
) {
  const root = host.state.story.pkg.xml(host.state.story.storyPart);
  // The older look, completed by the shape's type, is first put into the form that `host.lookOf`
  // reads, the same form as the fixed properties for an unseen object.
  const properties = vmlShapeProperties(shape, vmlShapetype(shape, pict, root), width, height);
  return host.lookOf(shape, properties, width, height);
}

function readBox(
  host: ParagraphDrawings,
  pict: XmlNode,
  shape: XmlNode,
  frame: DrawingFrame,
  text: ParagraphText | undefined,
  member: Partial<DrawingTextBox> = {},
): void {
  // For a member of a group, `frame` has the size of the whole group, so the look must be worked
  // out from the member's own frame.
  const size = member.memberFrame ?? frame;
  const look = lookOf(host, pict, shape, size);
  // Whatever remains after the three named fields is taken as the margin, so another field
  // returned there would end up in it.
  const { anchor, vertical, fits, ...margin } = olderTextFrame(shape);
  // Joins an inline box to the character that stands for it in the text; both must carry the same
  // id.
  const id = `box:${frame.source.address}/${frame.source.objectId ?? ''}`;
  const fill = look.paint?.fill;
  // The member's fields come last and so win over those of the frame. The text starts from the
  // document's plain bases, and a solid fill becomes its background.
  host.state.textBoxes.push({
    ...frame,
    ...look,
    ...readBoxContent(host, child(child(shape, 'textbox'), 'txbxContent'), frame, {
      bases: host.state.story.styles.bases,
      ...(fill?.type === 'solid' && fill.color && { background: fill.color }),
    }),
    margin,
    anchor,
    isUpright: true,
    ...(vertical && { vertical }),
    ...(fits && { textOverflow: true, autoFit: { outlineWidth: look.paint?.line?.widthPt ?? 0 } }),
    ...(frame.inline && { inlineId: id }),
    ...member,
  });
  // A member of a group comes without text: the group as a whole is placed in the paragraph, so
  // its members add no character.
  if (text === undefined) return;
  host.mark(frame.inline);
  if (frame.inline) text.objectCharacter(frame.width, frame.height, id);
}

/** A level line as wide as its share of the text. */
function readRule(
  host: ParagraphDrawings,
  pict: XmlNode,
  shape: XmlNode,
  frame: DrawingFrame,
  text: ParagraphText,
): void {
  const page = host.state.lookUp('page', '') as PageSettings | undefined;
  // Margins may be stored as negative numbers, so their size alone is subtracted. A page 595 wide
  // with margins of 72 leaves 451; without a page there is no room.
  const room = page ? page.width - Math.abs(page.left) - Math.abs(page.right) : 0;
  // The share is in tenths of a percent: 500 gives half of the room, 225.5 of 451. A missing, zero
  // or unreadable value counts as the full width.
  const share = (Number(attrIfAny(shape, 'hrpct')) || 1000) / 1000;
  // The frame's own width and height win; zero means not given, and the height is then 1.5 points.
  // The look is made from these final sizes, and a rule still without width isn't placed.
  const rule = { ...frame, width: frame.width || room * share, height: frame.height || 1.5 };
  if (rule.width > 0) host.place({ ...rule, ...lookOf(host, pict, shape, rule), dataUri: '' }, text);
}

function readGroup(
  host: ParagraphDrawings,
  pict: XmlNode,
  group: XmlNode,
  frame: DrawingFrame,
  text: ParagraphText,
): void {
  const id = `group:${frame.source.address}/${frame.source.objectId ?? ''}`;
  // The members are read inside the callback, with the frame that `placeGroup` hands over, and not
  // with the one passed in here.
  host.placeGroup(frame, id, text, inside => readMembers(host, pict, group, inside));
}

function readMembers(host: ParagraphDrawings, pict: XmlNode, group: XmlNode, frame: DrawingFrame): void {
  // The same outer frame is the default from which the members are placed, so subtracting its
  // corner leaves positions relative to the group.
  const [left, top] = vmlOuterFrame(group);
  const root = host.state.story.pkg.xml(host.state.story.storyPart);
  // The order counts members that are skipped below, too, so an id doesn't depend on which others
  // can be drawn. Nested groups are already opened, and their shapes share this one count: an id
  // ending in `3.0` gives `3.0.2` for the third member.
  for (const [order, member] of vmlPlacedGroupMembers(group).entries()) {
    const { shape } = member;
    if (!vmlMemberDraws(shape, pict, root)) continue;
    const objectId = frame.source.objectId && `${frame.source.objectId}.${order}`;
    const source = { ...frame.source, ...(objectId && { objectId }) };
    const memberFrame = memberFrameOf(member, left, top);
    // The group's turn is part of each member's frame.
    const { rotation: _, flipH: __, flipV: ___, ...placed } = frame;
    // Position and size here are still those of the whole group; where the member itself stands is
    // told by `memberFrame` alone.
    const inside = { ...placed, source };
    if (hasVmlTextBox(shape)) {
      readBox(host, pict, shape, inside, undefined, { memberFrame, groupMember: order });
      continue;
    }
    const picture = descendants(shape, 'imagedata').length > 0 ? pictureOf(host, shape) : undefined;
    // A picture without data drops this member only; the rest of the group is still read.
    if (picture && picture.dataUri === undefined) continue;
    const look = picture ?? { ...lookOf(host, pict, shape, memberFrame), dataUri: '' };
    host.state.images.push({ ...inside, ...look, memberFrame, groupOrder: order });
  }
}

/** A member's frame from the group's corner, turned as its groups are. */
function memberFrameOf({ shape, space }: PlacedMember, left: number, top: number) {
  // Inside a group, coordinates are plain numbers in the group's units, so they are read by
  // `vmlNumber` where a top-level shape uses `vmlLength`.
  const line = shape.name === 'line' ? vmlLineBox(shape, vmlNumber) : undefined;
  const box = line ?? (shape.name === 'polyline' ? vmlPolyline(shape, vmlNumber) : undefined);
  const own = box ? ([box.x, box.y, box.width, box.height] as const) : vmlFrame(shape, vmlNumber);
  const turn = line ? { ...noTurn, flipH: line.flipH, flipV: line.flipV } : vmlTurn(shape);
  // Units become points before the groups' turns apply, innermost first. In a group 200 points
  // wide with 1000 units, starting at 72, a member at 500 lands at 172, and 100 from the group's
  // corner.
  const placed = inGroupTransforms(space.transforms, inGroupSpace(own, space), turn);
  const [x, y, width, height] = placed.frame;
  const { rotation, flipH, flipV } = placed;
  return { x: x - left, y: y - top, width, height, rotation, flipH, flipV };
}

/** People find an embedded object by its frame, and can open it, where its picture is missing. */
const unseenObject = parseXmlText(
  '<spPr><prstGeom prst="rect"/><solidFill><srgbClr val="F2F2F2"/></solidFill><ln w="9525"><solidFill><srgbClr val="A6A6A6"/></solidFill></ln></spPr>',
);

/** Shapes that show a picture, stretched text, or nothing that can be drawn. */
function readPictureOrText(
  host: ParagraphDrawings,
  pict: XmlNode,
  shape: XmlNode,
  frame: DrawingFrame,
  text: ParagraphText,
): void {
  const path = child(shape, 'textpath');
  const string = attrIfAny(path, 'string');
  const shadow = frame.inline ? vmlShadowExtent(shape, frame.width, frame.height) : undefined;
  if (path && string) {
    // The whole look is worked out just for its fill, of which the text uses only a gradient; a
    // plain color is read from the shape itself.
    const gradient = lookOf(host, pict, shape, frame).paint?.fill;
    const textPath = textPathOf(host, pict, shape, string, gradient);
    host.place({ ...frame, dataUri: '', textPath, ...(shadow && { effect: shadow }) }, text);
    return;
  }
  const data = descendants(shape, 'imagedata')[0];
  if (data === undefined) {
    // A shape without a picture is noted as undrawn only if it would take up room; one without
    // size is passed over silently.
    if (frame.width > 0 && frame.height > 0) host.undrawn('VML shape is not supported', frame, text);
    return;
  }
  const picture = pictureOf(host, shape);
  if (picture.dataUri !== undefined) host.place({ ...frame, ...picture }, text);
  else if (pict.name === 'object' && frame.width > 0 && frame.height > 0) {
    const look = host.lookOf(shape, unseenObject, frame.width, frame.height);
    host.state.report('docx.drawing', picture.message, frame.source.address);
    host.place({ ...frame, ...look, dataUri: '' }, text);
  } else host.undrawn(picture.message, frame, text);
}

/** What a shape shows of a picture, or why it can't. */
function pictureOf({ state: { story } }: ParagraphDrawings, shape: XmlNode) {
  // Callers must have found an `imagedata` first; nothing here handles a shape without one.
  const data = descendants(shape, 'imagedata')[0]!;
  const picture = inlineVmlImageData(story.pkg, story.storyPart, data);
  // Returned as it is, so that the caller can pass on its message.
  if (picture.dataUri === undefined) return picture;
  const crop = ['top', 'right', 'bottom', 'left'].map(
    side => vmlFraction(attrIfAny(data, `crop${side}`)) ?? 0,
  );
  const [top = 0, right = 0, bottom = 0, left = 0] = crop;
  const filters = filtersOf(data);
  return {
    dataUri: picture.dataUri,
    ...(crop.some(each => each !== 0) && { crop: { top, right, bottom, left } }),
    ...(Object.keys(filters).length > 0 && { effects: { filters } }),
  };
}

/** Watermarks of pictures are paler than their files, and pictures in black and white say that they are gray, too. */
function filtersOf(data: XmlNode): PictureFilters {
  const share = (name: string) => vmlFraction(attrIfAny(data, name));
  const luminance = luminanceOfOlder(share('gain'), share('blacklevel'));
  const clear = vmlColor(attrIfAny(data, 'chromakey'));
  const isBlackAndWhite = vmlFlag(data, 'bilevel', false);
  // Black and white wins over gray: with both flags set, only the threshold is kept. An empty
  // result makes the caller leave out the effects.
  return {
    ...(luminance && { luminance }),
    ...(clear && { transparentColor: `#${clear}` }),
    ...(isBlackAndWhite && { biLevelThreshold: 0.5 }),
    ...(!isBlackAndWhite && vmlFlag(data, 'grayscale', false) && { grayscale: true }),
  };
}

function textPathOf(
  host: ParagraphDrawings,
  pict: XmlNode,
  shape: XmlNode,
  text: string,
  gradient: Fill | undefined,
): TextPath {
  const root = host.state.story.pkg.xml(host.state.story.storyPart);
  const shapetype = vmlShapetype(shape, pict, root);
  const styles = vmlStyleOf(child(shape, 'textpath'));
  // A fill on the shape replaces that of its type entirely; an opacity that only the type gives is
  // then not looked up.
  const fill = child(shape, 'fill') ?? child(shapetype, 'fill');
  const line = vmlStroke(shape, shapetype);
  const hex = vmlColor(attrIfAny(shape, 'fillcolor')) ?? 'FFFFFF';
  // Opacity is counted in 100000ths: 50000 becomes 0.5 and gives an `rgba` color, while a full or
  // missing one keeps the hex form.
  const opacity = (vmlAlpha(attrIfAny(fill, 'opacity')) ?? 100000) / 100000;
  const [red, green, blue] = [0, 2, 4].map(at => Number.parseInt(hex.slice(at, at + 2), 16));
  const type = shapeTypeNumber(shape, shapetype);
  // Text without a bend must be of a plain type and on a single line. A line break is enough to
  // add a bend, since the bending code is what sets several rows.
  const isStraight = type <= firstWords && !/[\r\n]/.test(text);
  // Empty places between commas stay in the list, so each handle keeps its index: in `10800,,5400`
  // the last is still the third.
  const handles = (attrIfAny(shape, 'adj') ?? '').split(',').map(vmlNumber);
  return {
    text,
    ...(!isStraight && { bend: bendOfOlder(type, handles) }),
    font: {
      family: (styles.get('font-family') ?? 'Arial').replace(/["']|&quot;/g, ''),
      size: vmlLength(styles.get('font-size')) ?? 36,
      bold: styles.get('font-weight') === 'bold',
      italic: styles.get('font-style') === 'italic',
      ...(line && { textOutline: { color: `#${line.hex.toLowerCase()}`, width: line.width } }),
      ...(gradient?.type === 'gradient' && {
        gradientFill: gradientPaint(gradient, color => resolveColorText(color, {})),
      }),
      color: opacity < 1 ? `rgba(${red},${green},${blue},${opacity})` : `#${hex.toLowerCase()}`,
    },
  };
}
