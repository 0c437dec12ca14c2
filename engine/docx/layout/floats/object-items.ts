// A picture, shape, text box or group member as items of a page.
import type { PlacedItem } from '#docx/layout/page.ts';
import type { StoryStack } from '#docx/layout/stories/story-pieces.ts';
import type { DrawingImage, DrawingTextBox } from '#docx/model/drawing.ts';
import type { FloatingObject } from '#docx/model/floating-objects.ts';
import type { Margins } from '#docx/model/table.ts';
import { pictureOfFill } from '#docx/read/drawings/drawing-primitives.ts';
import { withRoundDots } from '#docx/read/drawings/round-dots.ts';
import { mapPoint, transformAffine } from '#painting/scene/affine.ts';
import type { ShapeFrame } from '#painting/scene/shape-frame.ts';
import { picturePrimitives } from '#painting/shapes/picture-primitives.ts';
import { shapePrimitives } from '#painting/shapes/shape-primitives.ts';
import type { Primitive } from '#types/scene.ts';
import { bentText } from './bent-text.ts';
import { isGraphic } from './drawn-graphics.ts';
import { boxText } from './linked-boxes.ts';
import type { ObjectTools } from './object-index.ts';
import { formRoom, textMargins } from './text-room.ts';

/** The object with its top left corner at a place; a group's member stands in the group that begins there. */
export function objectItems(object: FloatingObject, x: number, y: number, tools: ObjectTools): PlacedItem[] {
  // A group's member takes its size, turn and flips from its frame in the group; any other object
  // takes them from itself.
  const { memberFrame } = object;
  const turn = memberFrame ?? object;
  // The frame starts at 0, 0 because the item carries the place; adding it here as well would
  // shift the object twice.
  const frame: ShapeFrame = {
    x: 0,
    y: 0,
    width: turn.width,
    height: turn.height,
    ...(turn.rotation && { rotation: turn.rotation }),
    ...(turn.flipH && { flipH: true }),
    ...(turn.flipV && { flipV: true }),
  };
  const place = { x: x + (memberFrame?.x ?? 0), y: y + (memberFrame?.y ?? 0) };
  if (isTextBox(object)) return textBoxItems(object, frame, place, tools);
  const primitives = isGraphic(object) ? tools.objects.graphic(object) : imagePrimitives(object, frame);
  // An object with nothing to paint gives no item at all.
  return primitives.length > 0 ? [{ kind: 'paint', ...place, primitives, drawing: object }] : [];
}

export const isTextBox = (object: FloatingObject): object is DrawingTextBox => 'paragraphs' in object;

/**
 * Where shape and paint set the same property, the paint's value wins.
 */
const surface = ({ shape, paint, source }: FloatingObject, frame: ShapeFrame): readonly Primitive[] =>
  shape || paint ? shapePrimitives({ ...shape, ...paint }, frame, { source, pictureOf: pictureOfFill }) : [];

function imagePrimitives(image: DrawingImage, frame: ShapeFrame): readonly Primitive[] {
  const { source, dataUri, crop, outline, effects, shape, paint, hyperlink } = image;
  if (dataUri === '') return surface(image, frame);
  // Opacity and filters are passed as settings of the picture itself, apart from the other
  // effects.
  const { opacity, filters, ...around } = effects ?? {};
  // The picture's own outline goes before the line of its paint, and the same line decides about
  // round dots below.
  const line = outline ?? paint?.line;
  const picture = {
    dataUri,
    effects: around,
    ...(crop && { crop }),
    ...(line && { line }),
    ...(shape?.geometry && { geometry: shape.geometry }),
    ...(shape?.adjustments && { adjustments: shape.adjustments }),
    ...(opacity !== undefined && { opacity }),
    ...(filters && { filters }),
  };
  const painted = picturePrimitives(picture, frame, { source });
  const primitives = line ? withRoundDots(painted, line) : painted;
  return hyperlink ? primitives.map(primitive => ({ ...primitive, hyperlink })) : primitives;
}

/**
 * The order of steps matters: the length of the lines gives the text, the text gives the height,
 * and only that height gives the final margins and the spare room.
 */
function textBoxItems(
  box: DrawingTextBox,
  frame: ShapeFrame,
  place: { readonly x: number; readonly y: number },
  tools: ObjectTools,
): PlacedItem[] {
  const { source, anchor } = box;
  const isTurned = isTurnedText(box);
  const length = textLength(box, frame);
  // Margins wider than the box would leave a length of 0 or less, so the lines get at least 1.
  const text = boxText(box, Math.max(1, length), tools);
  const height = boxHeight(box, frame, text.height);
  // Asked again with the grown height, because the room that a form leaves depends on its size.
  const margin = textMargins(box, { width: frame.width, height });
  const grown = { ...frame, height };
  const primitives = surface(box, grown);
  // Text that is too high for its box begins at the top, wherever it stands otherwise.
  const spare = Math.max(0, height - margin.top - margin.bottom - text.height);
  // In a box 60 high without margins, text of 10 leaves 50: centred it starts 25 down, at the
  // bottom 50 down.
  const down = anchor === 'ctr' ? spare / 2 : anchor === 'b' ? spare : 0;
  const upright = uprightText(box, margin, { ...frame, height }, text);
  const content: PlacedItem = isTurned
    ? turnedText(box, margin, frame, text, length)
    : {
        kind: 'frame',
        x: margin.left,
        y: margin.top + down,
        width: length,
        height: text.height,
        items: text.items,
      };
  // Bent text follows the form at its grown size, as the surface does.
  const bent = bentText(box, formRoom(box, { width: frame.width, height }), tools);
  const rotation = upright ? 0 : (frame.rotation ?? 0);
  const corner = transformAffine({ x: frame.width / 2, y: height / 2, rotation });
  // The item is placed by its top left corner after the turn about the middle. In a box of 40 by
  // 20 turned by 180 degrees, that corner comes to 40, 20. Upright text makes the rotation 0, so
  // its frame isn't turned though the surface is.
  const [left, top] = rotation ? mapPoint(corner, -frame.width / 2, -height / 2) : [0, 0];
  // The surface comes before the text, which would otherwise be covered by the fill.
  return [
    ...(primitives.length > 0 ? [{ kind: 'paint' as const, ...place, primitives, drawing: box }] : []),
    {
      kind: 'frame',
      story: 'textBox',
      address: source.address,
      drawing: box,
      x: place.x + left,
      y: place.y + top,
      width: frame.width,
      height,
      items: [upright ?? content],
      ...(bent && { bent }),
      // A box that doesn't grow shows no more than it has room for.
      ...(!bent && !isTurned && !rotation && margin.top + text.height > height && { clips: true }),
      ...(rotation && { turn: rotation }),
    },
  ];
}

/** Text that stays level in the middle of a turned shape. */
function uprightText(
  { isUpright }: DrawingTextBox,
  margin: Margins,
  { width, height, rotation = 0 }: ShapeFrame,
  text: StoryStack,
): PlacedItem | undefined {
  // A full turn counts as none, and the text then follows the box's anchor as usual.
  if (!isUpright || rotation % 360 === 0) return undefined;
  const length = width - margin.left - margin.right;
  // The anchor plays no part here: level text is centred, or starts at the top margin when it is
  // too high.
  const y = margin.top + Math.max(0, height - margin.top - margin.bottom - text.height) / 2;
  return { kind: 'frame', x: margin.left, y, width: length, height: text.height, items: text.items };
}

const isTurnedText = ({ vertical }: DrawingTextBox) => vertical !== undefined && vertical !== 'horz';

function textLength(box: DrawingTextBox, frame: Pick<ShapeFrame, 'width' | 'height'>): number {
  const { left, top, right, bottom } = textMargins(box, frame);
  // Turned lines run along the height, so the top and bottom margins shorten them. With margins of
  // 5 a box of 80 by 60 gives 50 when turned and 70 otherwise.
  return isTurnedText(box) ? frame.height - top - bottom : frame.width - left - right;
}

/** How high an object is on its page: text keeps clear of all of a box that has grown. */
export function shownHeight(object: FloatingObject, tools: ObjectTools): number {
  // Other objects keep their set height, so their text needn't be laid out to know it.
  if (!isTextBox(object) || !(object.textOverflow || object.autoFit)) return object.height;
  const text = boxText(object, Math.max(1, textLength(object, object)), tools);
  return boxHeight(object, object, text.height);
}

/** Boxes that fit their text grow to it, and the room inside an oval grows with the oval. */
function boxHeight(
  box: DrawingTextBox,
  own: { readonly width: number; readonly height: number },
  text: number,
): number {
  const { margin, textOverflow, autoFit } = box;
  if (!textOverflow && !autoFit) return own.height;
  const inside = textMargins(box, own);
  // What the form takes at top and bottom beyond the box's own margins; 0 where the room differs
  // from the box only by those margins.
  const form = inside.top - margin.top + (inside.bottom - margin.bottom);
  // The form's part is taken to grow in proportion to the height. If it takes 30 of 100, the share
  // left is 0.7; text of 130 with margins of 5 then needs 140 / 0.7 = 200. A form that takes the
  // whole height or more counts as a share of 1, which avoids dividing by 0 or less.
  const share = own.height > form ? 1 - form / own.height : 1;
  const needed = (margin.top + text + margin.bottom) / share;
  // A box that fits its text may also shrink below its own height; one whose text merely overflows
  // can only grow.
  return Math.max(autoFit ? 0 : own.height, needed + (autoFit?.outlineWidth ?? 0));
}

/** The text's own top is a side of the box; `anchor` counts from there. */
function turnedText(
  { anchor, vertical }: DrawingTextBox,
  margin: Margins,
  frame: ShapeFrame,
  text: StoryStack,
  length: number,
): PlacedItem {
  const isUpward = vertical === 'vert270';
  // The lines are stacked across the width, so the room to spare is measured there and not along
  // the height.
  const spare = Math.max(0, frame.width - margin.left - margin.right - text.height);
  const down = anchor === 'ctr' ? spare / 2 : anchor === 'b' ? spare : 0;
  // Upward text starts at the lower left and its lines follow to the right; other turned text
  // starts at the upper right and its lines follow to the left. That is why the shift is added in
  // one case and subtracted in the other.
  const place = isUpward
    ? { x: margin.left + down, y: frame.height - margin.bottom, turn: -90 }
    : {
        x: frame.width - margin.right - down,
        y: margin.top,
        turn: 90,
        ...(vertical === 'eaVert' && { upright: true }),
      };
  // Width and height are those of the text before its turn: the width runs along the lines.
  return { kind: 'frame', ...place, width: length, height: text.height, items: text.items };
}
