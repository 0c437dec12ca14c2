// Pictures, shapes and text boxes where the pages show them.
import { remembered } from '#core/lists/remembered.ts';
import { sameStory, storyOf } from '#docx/edit/document/story-name.ts';
import type { LaidPage, PlacedItem } from '#docx/layout/page.ts';
import type { PageLine } from '#docx/layout/places/page-lines.ts';
import { hasLettersAt } from '#docx/layout/places/pointed-text.ts';
import type { WordPages } from '#docx/layout/word-pages.ts';
import type { DrawingImage, DrawingTextBox, DrawnShape } from '#docx/model/drawing.ts';
import type { SourceRef } from '#docx/model/source-ref.ts';
import { connectorTypeOf } from '#drawing/geometry/connector-types.ts';
import { isFilledAt, pathDistance } from '#drawing/outlines/inside.ts';
import type { FreeformPath, Point } from '#drawing/outlines/outline.ts';
import { type ObjectFrame, turned } from '#shapes/place/object-frame.ts';
import { outlineIn } from '#shapes/place/placed-outline.ts';

type Model = DrawingImage | DrawingTextBox;

/** A drawing on a page; its frame is in points. */
export interface ShownObject {
  readonly id: string;
  readonly kind: 'picture' | 'shape' | 'textBox' | 'group';
  readonly frame: ObjectFrame;
  readonly inline: boolean;
  readonly behindText: boolean;
  /** The paragraph that holds it. */
  readonly anchor: SourceRef;
  /** Of a group: what it consists of, back to front. */
  readonly members: readonly ShownObject[];
  /** Of a group's member: its number there. */
  readonly member?: number;
  readonly model: Model;
}

/** An object's id; of a group's member, one of its own. */
export const idOf = ({ id, member }: ShownObject): string => (member === undefined ? id : `${id} ${member}`);

/** Others are named by their place among all of their kind, which changes when one comes or goes. */
export const isNumbered = (id: string): boolean => id.includes('#drawing:');

const knownObjects = remembered(shownObjects);

/** The objects of a page, back to front. */
export const objectsOn = (pages: WordPages, page: number): readonly ShownObject[] =>
  knownObjects(pages.page(page));

interface Drawn {
  readonly model: Model;
  readonly frame: ObjectFrame;
}

function shownObjects({ items }: LaidPage): readonly ShownObject[] {
  const frames = new Map<Model, ObjectFrame>();
  // A text box is seen by its text's frame too, which may have grown.
  for (const { model, frame } of drawnIn(items, 0, 0)) frames.set(model, frame);
  const drawn = [...frames].flatMap(([model, frame]): [string, Drawn][] => {
    const id = model.source.objectId;
    return id === undefined ? [] : [[wholeId(id, model), { model, frame }]];
  });
  const byId = Map.groupBy(drawn, ([id]) => id);
  return [...byId].map(([id, entries]) => {
    const parts = entries.map(([, part]) => part);
    return parts[0]!.model.memberFrame ? groupOf(id, parts) : objectOf(id, parts[0]!);
  });
}

/** Members of an older group have names of their own, which begin with the group's. */
const wholeId = (id: string, { memberFrame }: Model) =>
  memberFrame && id.includes('#vml:') ? id.slice(0, id.lastIndexOf('.')) : id;

function* drawnIn(items: readonly PlacedItem[], x: number, y: number): Generator<Drawn> {
  for (const item of items) {
    if (item.kind !== 'frame' && item.kind !== 'paint') continue;
    const [left, top] = [x + item.x, y + item.y];
    const { drawing } = item;
    if (item.kind === 'paint') {
      if (!drawing) continue;
      const { width, height, rotation = 0 } = drawing.memberFrame ?? drawing;
      yield { model: drawing, frame: { x: left, y: top, width, height, rotation } };
      continue;
    }
    const { width, height, turn = 0 } = item;
    if (drawing) {
      // A turned frame is placed by its corner; handles go by the middle.
      const middle = turned({ x: width / 2, y: height / 2 }, turn);
      const frame = { x: left + middle.x - width / 2, y: top + middle.y - height / 2, width, height };
      yield { model: drawing, frame: { ...frame, rotation: turn } };
    }
    if (!turn) yield* drawnIn(item.items, left, top);
  }
}

/** The placed items that show the object, as they stand on the page. */
export function itemsOf({ items }: LaidPage, { model }: ShownObject): readonly PlacedItem[] {
  const { objectId } = model.source;
  const find = (among: readonly PlacedItem[], x: number, y: number): readonly PlacedItem[] =>
    among.flatMap(item => {
      if (item.kind !== 'frame' && item.kind !== 'paint') return [];
      const [left, top] = [x + item.x, y + item.y];
      if (item.drawing?.source.objectId === objectId) return [{ ...item, x: left, y: top }];
      return item.kind === 'frame' && !item.turn ? find(item.items, left, top) : [];
    });
  return find(items, 0, 0);
}

export const isInline = (model: Model): boolean =>
  'inline' in model ? model.inline || model.inlineGroup !== undefined : model.inlineId !== undefined;

function objectOf(id: string, { model, frame }: Drawn): ShownObject {
  const isPicture = 'dataUri' in model && model.dataUri !== '';
  return {
    id,
    kind: 'paragraphs' in model ? 'textBox' : isPicture ? 'picture' : 'shape',
    frame,
    inline: isInline(model),
    behindText: model.behindText === true,
    anchor: model.anchorParagraph,
    members: [],
    model,
  };
}

/** Members count from their group's corner, and the group's frame is that of the whole drawing. */
function groupOf(id: string, parts: readonly Drawn[]): ShownObject {
  const members = parts.map((part): ShownObject => {
    const { model } = part;
    const member = 'paragraphs' in model ? model.groupMember : model.groupOrder;
    return { ...objectOf(id, part), ...(member !== undefined && { member }) };
  });
  const [{ model, frame }] = members as [ShownObject, ...ShownObject[]];
  const { x, y } = model.memberFrame!;
  const { width, height } = model;
  const whole = { x: frame.x - x, y: frame.y - y, width, height, rotation: 0 };
  const { member: _, ...shared } = members[0]!;
  return { ...shared, kind: 'group', frame: whole, members };
}

/** So far beside a line people still mean it, in points. */
const beside = 4;

/** How far a point lies within what the object shows; negative outside. Of lines and empty frames that is the outline. */
export function depthIn(object: ShownObject, point: Point): number {
  const { frame, model } = object;
  const outline = 'dataUri' in model && !isFilled(model) ? outlineOf(object) : [];
  if (outline.length > 0) return beside - pathDistance(point, outline);
  const middle = { x: frame.x + frame.width / 2, y: frame.y + frame.height / 2 };
  const own = turned({ x: point.x - middle.x, y: point.y - middle.y }, -frame.rotation);
  return Math.min(frame.width / 2 - Math.abs(own.x), frame.height / 2 - Math.abs(own.y));
}

/** Whether nothing of the text behind it is seen at a point. */
export function hides(object: ShownObject, point: Point): boolean {
  if (object.inline || object.behindText) return false;
  if (object.members.length > 0) return object.members.some(each => hides(each, point));
  const { model } = object;
  const fill = model.paint?.fill;
  const isSolid = 'dataUri' in model ? isFilled(model) : fill !== undefined && fill.type !== 'none';
  if (!isSolid || depthIn(object, point) <= 0) return false;
  const outline = outlineOf(object);
  return outline.length === 0 || isFilledAt(point, outline);
}

/** Near its edge a text box is taken hold of, further in its text is meant. */
const edge = 5;

/**
 * What a press takes hold of; nothing where it means the text in what lies in front. `lines` are those of the objects' page.
 */
export function foremostAt(
  objects: readonly ShownObject[],
  lines: readonly PageLine[],
  point: Point,
  isWhole = false,
): ShownObject | undefined {
  const front = objects.findLast(
    object => isHeld(object, point, isWhole) || hides(object, point) || hasOwnLetters(object, lines, point),
  );
  return front && isHeld(front, point, isWhole) ? front : undefined;
}

/** A group is held by what it shows: between its members lies the text of the page. */
export function isHeld(object: ShownObject, point: Point, isWhole = false): boolean {
  if (object.kind === 'group') {
    const member = object.members.findLast(each => depthIn(each, point) > -edge);
    return member !== undefined && isHeld(member, point, isWhole);
  }
  const depth = depthIn(object, point);
  if (object.kind !== 'textBox') return depth >= 0;
  return depth > -edge && (isWhole || depth < edge || isOnOutline(object, point));
}

/** Whether letters that are written in the object stand at a point: they are seen also where it has no fill. */
function hasOwnLetters(object: ShownObject, lines: readonly PageLine[], point: Point): boolean {
  if (object.members.length > 0) return object.members.some(each => hasOwnLetters(each, lines, point));
  const [first] = 'paragraphs' in object.model ? object.model.paragraphs : [];
  if (!first || depthIn(object, point) <= 0) return false;
  const story = storyOf(first.source);
  return lines.some(
    line => hasLettersAt(line, point) && sameStory(storyOf(line.placed.paragraph.source), story),
  );
}

/** Whether a point is on the edge of the form that an object has within its frame. */
function isOnOutline(object: ShownObject, point: Point): boolean {
  const outline = outlineOf(object);
  return outline.length > 0 && pathDistance(point, outline) <= beside;
}

/** Whether a point is on the frame around an object. */
export const isOnFrame = (object: ShownObject, point: Point): boolean =>
  Math.abs(depthIn(object, point)) <= beside;

const isFilled = ({ shape, paint, dataUri, graphic, textPath }: DrawingImage): boolean =>
  shape === undefined ||
  dataUri !== '' ||
  graphic !== undefined ||
  textPath !== undefined ||
  (paint?.fill !== undefined && paint.fill.type !== 'none' && !isLine(shape));

const isLine = ({ geometry }: DrawnShape) =>
  geometry.kind === 'preset' && connectorTypeOf(geometry.preset) !== undefined;

function outlineOf({ frame, model }: ShownObject): readonly FreeformPath[] {
  if (!('shape' in model) || !model.shape) return [];
  const { flipH = false, flipV = false } = model.memberFrame ?? model;
  const { x, y, width: cx, height: cy, rotation } = frame;
  const { geometry, adjustments } = model.shape;
  return outlineIn({ x, y, cx, cy, rotation, flipH, flipV }, geometry, adjustments);
}
