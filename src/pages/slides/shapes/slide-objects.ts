// The shapes of the slide in front as the window's tools for drawn objects know them.

import { remembered } from '#core/lists/remembered.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { FreeformPath } from '#drawing/outlines/outline.ts';
import { placedPaths } from '#drawing/outlines/write-outline.ts';
import type { DiagramDesk } from '#pages/shared/diagrams/diagram-desk.ts';
import type { LetterPaint } from '#pages/shared/objects/commands/letter-commands.ts';
import type {
  DrawnObject,
  ObjectEditor,
  ObjectKind,
  ObjectRoom,
  StackMove,
} from '#pages/shared/objects/object-editor.ts';
import { dataBlob } from '#pages/shared/pictures/data-blob.ts';
import type { SlideClips } from '#pages/slides/clipboard/slide-clips.ts';
import { isLine } from '#pages/slides/handles/lines.ts';
import { letterPaint } from '#pages/slides/letters/letter-paint.ts';
import type { FormattedText } from '#pages/slides/typing/text-format.ts';
import { fittedShapes, withFittedText } from '#pages/slides/typing/text-target.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { FormatChange, ObjectFormat } from '#shapes/format/object-format.ts';
import type { Moves } from '#shapes/place/frames.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { emuPerPoint } from '#types/units.ts';
import { surroundingsOf } from '#viewer/stage/slide-layers.ts';
import { deleteInner, deleteSelected } from './delete-selected.ts';
import { drawnFrame, withDrawnRows } from './drawn-height.ts';
import { frameOf, movedSlide, placeOperations } from './frames.ts';
import { withLockedPaths } from './locked-paths.ts';
import { innerShapes } from './selection.ts';
import { diagramOf, shapeById } from './shape-tree.ts';
import { SlidePictures } from './slide-pictures.ts';

interface ObjectsView extends FormattedText {
  readonly clips: SlideClips;
  readonly diagrams: DiagramDesk;
}

/**
 * Translates between the slide's shapes, which have numeric ids, and the drawn objects of the
 * shared tools, which have string ids. Reading goes through `#told`, which adds what depends on
 * the slide to the remembered record of each shape. Writing turns a command into deck operations
 * for the view's `edit`, which most commands do not wait for; `group` and `ungroup` do, since they
 * select the result afterwards.
 */
export class SlideObjects implements ObjectEditor {
  readonly #view: ObjectsView;
  readonly pictures: SlidePictures;

  constructor(view: ObjectsView) {
    this.#view = view;
    // Shares `toldOf`, so that the pictures and the objects get the same record for the same
    // shape.
    this.pictures = new SlidePictures(view, toldOf);
  }

  get readOnly(): boolean {
    return this.#view.readOnly || !this.#view.slide;
  }

  get room(): ObjectRoom {
    const { width, height } = this.#view.deck.dimensions;
    return { x: 0, y: 0, width, height, label: tr('Align to Slide') };
  }

  get colors(): ColorsBySlot {
    const { deck, slide } = this.#view;
    // The slide's surroundings decide its theme, which can differ from the deck's; the deck's
    // theme serves only while no slide is in front.
    return (slide ? surroundingsOf(deck, slide).theme : deck.theme).colors;
  }

  get letters(): LetterPaint | undefined {
    const paint = letterPaint(this.#view, this.colors);
    return paint.look && paint;
  }

  /**
   * Shapes that lie inside a diagram are left out, so the tools don't treat them as objects in
   * their own right.
   */
  objects(): readonly DrawnObject[] {
    const { slide } = this.#view;
    return slide
      ? this.#told(
          slide,
          slide.shapes.filter(shape => !diagramOf(slide, shape)),
        )
      : [];
  }

  selected(): readonly DrawnObject[] {
    const { slide, selected, selection } = this.#view;
    // Shapes selected inside another go before the outer selection, which is told only if there
    // are none.
    const inner = innerShapes(slide, selection);
    return slide ? this.#told(slide, inner.length > 0 ? inner : selected) : [];
  }

  select(ids: readonly string[]): void {
    this.#view.select({ shapes: ids.map(Number) });
  }

  /**
   * The steps build on each other: the moves are applied to the slide with its drawn rows, the
   * text is fitted to the moved shapes, and the operations are read off the difference between
   * before and after. The edit also carries the slide foreseen from this.
   */
  place(name: string, moves: Moves, joins?: string): void {
    const view = this.#view;
    if (!view.slide || moves.size === 0) return;
    // From here on use this `slide` and not `view.slide`: `after` is made from it, so the two
    // differ by the moves alone.
    const slide = withDrawnRows(view.session, view.slide, moves);
    const after = movedSlide(slide, moves);
    const fitted = fittedShapes(view, slide, after);
    const operations = placeOperations(slide, after, [...moves.keys()].map(Number));
    void view.edit([...operations, ...fitted.operations], {
      name,
      foreseen: view.withSlide(withLockedPaths(slide, fitted.slide, view.deck.dimensions)),
      ...(joins !== undefined && { joins }),
    });
  }

  /** Several shapes keep their order among themselves. */
  order(name: string, move: StackMove): void {
    const { selected } = this.#view;
    // The operations run one after another, so their order matters. With A below B in the
    // selection, sending B to the back and then A leaves A below B. Moving forward past X likewise
    // takes B first: A B X becomes A X B, then X A B.
    const ordered = move === 'back' || move === 'forward' ? selected.toReversed() : selected;
    this.#edit(
      name,
      ordered.map(({ id }) => String(id)),
      shapeId => ({ type: 'shape.arrange', shapeId, move }),
    );
  }

  format(name: string, ids: readonly string[], change: FormatChange): void {
    const view = this.#view;
    // Each shape gets updates of its own, because fitting its text can add to the change. An id
    // that is not on the slide passes the change on as it is.
    const updatesOf = (id: string) => {
      const shape = view.slide && shapeById(view.slide, Number(id));
      return shape ? withFittedText(view, view.slide!, shape, change) : change;
    };
    this.#edit(name, ids, shapeId => ({ type: 'shape.update', shapeId, updates: updatesOf(shapeId) }));
  }

  reshape(name: string, id: string, paths: readonly FreeformPath[]): void {
    // The paths come in points and the operation takes EMU: an x of 72 points becomes 914400.
    this.#edit(name, [id], shapeId => ({
      type: 'shape.freeform',
      action: 'reshape',
      shapeId,
      paths: placedPaths(paths, ({ x, y }) => ({ x: x * emuPerPoint, y: y * emuPerPoint })),
    }));
  }

  /**
   * Gives undefined if the shape is gone, has no image, or its data can't be had.
   */
  async picture(id: string): Promise<Blob | undefined> {
    const shape = this.#view.slide?.shapes.find(each => String(each.id) === id);
    const uri = shape?.imageData && (await this.#view.session.pictureData(shape.imageData));
    return uri ? dataBlob(uri) : undefined;
  }

  remove(): void {
    const { slide, selection } = this.#view;
    // Parts selected inside another shape are tried first, and the selection as a whole is deleted
    // only if `deleteInner` reports that it did nothing.
    if (!deleteInner(this.#view, innerShapes(slide, selection))) deleteSelected(this.#view);
  }

  duplicate(): void {
    void this.#view.clips.duplicate();
  }

  async group(): Promise<void> {
    const view = this.#view;
    const { slide, selected } = view;
    if (!slide) return;
    // Checked before any operation is sent, so a refused selection leaves the deck as it was.
    if (selected.some(({ isPlaceholder, tableData }) => isPlaceholder || tableData !== undefined))
      throw new UserFacingError(
        tr('Tables and placeholders can’t be part of a group. Select the other objects alone.'),
      );
    const shapeIds = selected.map(({ id }) => String(id));
    // The ids from before the edit, by which the new group is told from groups that were already
    // there.
    const known = new Set(slide.shapes.map(({ id }) => id));
    await view.edit([{ type: 'shape.group', slideIndex: slide.index, shapeIds }]);
    // `view.slide` is read after the edit, as `slide` can't contain the new group.
    const made = view.slide?.shapes.find(({ id, shapeType }) => shapeType === 'GROUP' && !known.has(id));
    if (made) view.select({ shapes: [made.id] });
  }

  async ungroup(): Promise<void> {
    const view = this.#view;
    const { slide, selected } = view;
    if (!slide) return;
    const groups = selected.filter(({ shapeType }) => shapeType === 'GROUP');
    // Collected before the edit, while the shapes still name their group as parent. Only direct
    // members count, so a group inside the group is selected as a whole.
    const members = slide.shapes.filter(shape => groups.some(({ id }) => id === shape.parentGroupId));
    await view.edit(
      groups.map(({ id }) => ({ type: 'shape.ungroup', slideIndex: slide.index, shapeId: String(id) })),
    );
    view.select({ shapes: members.map(({ id }) => id) });
  }

  changed(): void {
    this.#view.tellFrameSoon();
  }

  #told(slide: Slide, shapes: readonly SlideShape[]): readonly DrawnObject[] {
    return shapes.map(shape => {
      // Copies the record instead of changing it, because `toldOf` hands the same one out again.
      // The locks are replaced as a whole, whatever the shape's own were.
      if (isInLocked(slide, shape))
        return { ...toldOf(shape), locks: { move: true, resize: true, turn: true } };
      if (!shape.tableData) return toldOf(shape);
      // A table's frame is taken as drawn rather than as stored.
      return { ...toldOf(shape), frame: drawnFrame(this.#view.session, slide, shape) };
    });
  }

  #edit(
    name: string,
    ids: readonly string[],
    operation: (shapeId: string) => DistributedOmit<DeckOperation, 'slideIndex'>,
  ): void {
    // The callbacks leave the slide index out, and it is filled in here once for all operations.
    const slideIndex = this.#view.slide?.index ?? 0;
    const operations = ids.map(id => ({ ...operation(id), slideIndex }) as DeckOperation);
    void this.#view.edit(operations, { name });
  }
}

/**
 * The conditional type applies `Omit` to each member of the union by itself. A plain `Omit` on the
 * union would keep only the keys that all operations share.
 */
type DistributedOmit<Union, Key extends PropertyKey> = Union extends unknown ? Omit<Union, Key> : never;

/** Who locks a group wants all that is in it to stay. */
function isInLocked(slide: Slide, { parentGroupId }: SlideShape): boolean {
  // Climbs from parent to parent until a locked group or the top is reached. A group counts as
  // locked only if both moving and resizing are barred, and the shape's own locks play no part.
  const group = parentGroupId === undefined ? undefined : shapeById(slide, parentGroupId);
  if (!group) return false;
  return (group.locks?.move === true && group.locks.resize === true) || isInLocked(slide, group);
}

/** The same record for the same shape. */
const toldOf = remembered(tell);

/**
 * Depends on the shape alone, which is what lets `toldOf` remember the result; anything that needs
 * the slide or the session belongs in `#told`. Frames always count as locked against turning, and
 * a shape with either connector end set is marked as following.
 */
function tell(shape: SlideShape): DrawnObject {
  const { id, name, parentGroupId, locks, connectorStart, connectorEnd } = shape;
  const kind = kindOf(shape);
  return {
    id: String(id),
    name,
    kind,
    frame: frameOf(shape),
    ...(parentGroupId !== undefined && { group: String(parentGroupId) }),
    locks: {
      move: locks?.move === true,
      resize: locks?.resize === true,
      turn: kind === 'frame' || locks?.turn === true,
      follows: connectorStart !== undefined || connectorEnd !== undefined,
    },
    format: formatOf(shape),
  };
}

/**
 * The first match wins, so the order matters: a graphic frame or a line that also has image data
 * is not told as a picture.
 */
function kindOf(shape: SlideShape): ObjectKind {
  if (shape.shapeType === 'GROUP') return 'group';
  if (shape.elementTag === 'p:graphicFrame') return 'frame';
  if (isLine(shape)) return 'line';
  if (shape.imageData !== undefined) return 'picture';
  return shape.shapeType === 'TEXT_BOX' ? 'textBox' : 'shape';
}

/**
 * Properties that go by the same name in both models and can be copied as they are. The
 * `satisfies` clause makes the compiler reject a key that either type lacks.
 */
const formatKeys = [
  'fill',
  'outline',
  'shadow',
  'innerShadow',
  'presetShadow',
  'glow',
  'reflection',
  'softEdgeRadiusPt',
  'threeD',
  'autoShapeType',
  'shapeAdjustments',
  'geometryPaths',
  'imageCrop',
  'imageOpacity',
  'imageTransparentColor',
  'imageRecolor',
  'imageDuotone',
  'imageLuminance',
  'rotation',
  'flipH',
  'flipV',
] as const satisfies readonly (keyof SlideShape & keyof ObjectFormat)[];

/**
 * Copied only for shapes whose text can be edited.
 */
const textKeys = [
  'verticalAlign',
  'anchorCtr',
  'wordWrap',
  'autoSize',
  'textDirection',
  'textVerticalOverflow',
  'textHorizontalOverflow',
  'marginLeftPt',
  'marginRightPt',
  'marginTopPt',
  'marginBottomPt',
  'flatText',
  'textThreeD',
] as const satisfies readonly (keyof SlideShape & keyof ObjectFormat)[];

/**
 * Properties that are undefined are left out, but false and 0 are kept: a rotation of 0 appears in
 * the result. An empty description is passed on as well, whereas an empty title is not.
 */
function formatOf(shape: SlideShape): ObjectFormat {
  const { name, hidden, descr, title, decorative, locks, textEditable } = shape;
  const keys = textEditable ? [...formatKeys, ...textKeys] : formatKeys;
  return {
    name,
    hidden,
    decorative,
    ...(descr !== undefined && { altText: descr }),
    ...(title && { altTextTitle: title }),
    locked: locks?.move === true && locks.resize === true,
    ...(locks?.aspect && { aspectRatioLocked: true }),
    ...Object.fromEntries(keys.filter(key => shape[key] !== undefined).map(key => [key, shape[key]])),
  };
}
