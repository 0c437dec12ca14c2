// Pictures, shapes and text boxes where the pages show them.
import type { LaidPage, PlacedItem } from '#docx/layout/page.ts';
import type { WordPages } from '#docx/layout/word-pages.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { DrawingImage, DrawingTextBox } from '#docx/model/drawing.ts';
import type { SourceRef } from '#docx/model/source-ref.ts';
import { type ObjectFrame, turned } from '#pages/shared/surface/object-frame.ts';
import { boundsOf, mapBox, mapPoint, transformAffine } from '#painting/scene/affine.ts';
import type { Box, LinePrimitive, Primitive, TextPrimitive } from '#types/scene.ts';

/** A drawing on a page; its frame is in points. */
export interface ShownObject {
  readonly id: string;
  readonly kind: 'picture' | 'shape' | 'textBox';
  readonly frame: ObjectFrame;
  readonly inline: boolean;
  readonly behindText: boolean;
  /** The paragraph that holds it. */
  readonly anchor: SourceRef;
  readonly isGroup: boolean;
  readonly model: DrawingImage | DrawingTextBox;
}

type Model = DrawingImage | DrawingTextBox;

const models = new WeakMap<WordDocumentModel, ReadonlyMap<string, readonly Model[]>>();

/** The read objects by the drawing that they belong to: several for a group. */
function modelsOf(document: WordDocumentModel): ReadonlyMap<string, readonly Model[]> {
  let found = models.get(document);
  if (!found) {
    const all: readonly Model[] = [...document.images, ...document.textBoxes];
    const named = all.filter(({ source }) => source.objectId !== undefined);
    models.set(document, (found = Map.groupBy(named, ({ source }) => source.objectId!)));
  }
  return found;
}

const known = new WeakMap<LaidPage, readonly ShownObject[]>();

/** The objects of a page, back to front. */
export function objectsOn(pages: WordPages, page: number): readonly ShownObject[] {
  const laid = pages.page(page);
  let objects = known.get(laid);
  if (!objects) known.set(laid, (objects = shownObjects(pages, page)));
  return objects;
}

function shownObjects(pages: WordPages, page: number): readonly ShownObject[] {
  const byId = modelsOf(pages.document);
  if (byId.size === 0) return [];
  const painted = new Map<string, Primitive[]>();
  for (const primitive of pages.scene(page).primitives) {
    const id = primitive.source?.objectId;
    if (id === undefined) continue;
    const own = painted.get(id);
    if (own) own.push(primitive);
    else painted.set(id, [primitive]);
  }
  const boxes = new Map(textBoxFrames(pages.page(page).items, 0, 0));
  return [...byId].flatMap(([id, members]): ShownObject[] => {
    const model = members[0]!;
    const isGroup = members.length > 1 || model.memberFrame !== undefined;
    const box = 'paragraphs' in model ? boxes.get(model.source.address) : undefined;
    const frame = isGroup ? groupFrame(painted.get(id)) : (box ?? ownFrame(model, painted.get(id)));
    if (!frame) return [];
    const isPicture = 'dataUri' in model && model.dataUri !== '';
    return [
      {
        id,
        kind: 'paragraphs' in model ? 'textBox' : isPicture ? 'picture' : 'shape',
        frame,
        inline: 'inline' in model ? model.inline : model.inlineId !== undefined,
        behindText: model.behindText === true,
        anchor: model.anchorParagraph,
        isGroup,
        model,
      },
    ];
  });
}

/** Text boxes are found by their text, since they may have neither fill nor line. */
function* textBoxFrames(
  items: readonly PlacedItem[],
  x: number,
  y: number,
): Generator<[string, ObjectFrame]> {
  for (const item of items) {
    if (item.kind !== 'frame') continue;
    const { width, height, turn = 0, story, address } = item;
    const [left, top] = [x + item.x, y + item.y];
    if (story === 'textBox' && address !== undefined) {
      // A turned frame is placed by its corner; handles go by the middle.
      const middle = turned({ x: width / 2, y: height / 2 }, turn);
      const frame = { x: left + middle.x - width / 2, y: top + middle.y - height / 2, width, height };
      yield [address, { ...frame, rotation: turn }];
    }
    if (!turn) yield* textBoxFrames(item.items, left, top);
  }
}

const hasBox = (primitive: Primitive): primitive is Exclude<Primitive, LinePrimitive | TextPrimitive> =>
  primitive.kind !== 'line' && primitive.kind !== 'text';

/** Around the middle of what was painted for it: effects and cropped parts reach further. */
function ownFrame(model: Model, primitives: readonly Primitive[] = []): ObjectFrame | undefined {
  const image = primitives.find(each => each.kind === 'image');
  const main = image ?? primitives.find(hasBox);
  if (!main) return undefined;
  const { width, height, rotation = 0 } = model;
  const corner = image?.clipPath ?? main;
  const [x, y] = mapPoint(transformAffine(main.transform), corner.x + width / 2, corner.y + height / 2);
  return { x: x - width / 2, y: y - height / 2, width, height, rotation };
}

function groupFrame(primitives: readonly Primitive[] = []): ObjectFrame | undefined {
  const corners = primitives.flatMap(each => {
    if (!hasBox(each)) return [];
    const box: Box = mapBox(transformAffine(each.transform), each);
    return [
      [box.x, box.y],
      [box.x + box.width, box.y + box.height],
    ] as const;
  });
  return corners.length > 0 ? { ...boundsOf(corners), rotation: 0 } : undefined;
}

/** How far a point lies within the object's frame; negative outside. */
export function depthIn({ frame }: ShownObject, point: { readonly x: number; readonly y: number }): number {
  const middle = { x: frame.x + frame.width / 2, y: frame.y + frame.height / 2 };
  const own = turned({ x: point.x - middle.x, y: point.y - middle.y }, -frame.rotation);
  return Math.min(frame.width / 2 - Math.abs(own.x), frame.height / 2 - Math.abs(own.y));
}
