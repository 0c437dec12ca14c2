// The selected picture, shape or text box: its handles, and what they do.
import type { WordPosition } from '#docx/edit/document/positions.ts';
import { type DrawingPlace, drawingPlace } from '#docx/edit/objects/find-drawing.ts';
import { cropPicture } from '#docx/edit/objects/pictures/crop-picture.ts';
import { moveDrawing } from '#docx/edit/objects/place/move-drawing.ts';
import { deleteDrawing, drawingOffsets, relocateDrawing } from '#docx/edit/objects/place/relocate-drawing.ts';
import { padDrawing } from '#docx/edit/objects/room/drag-pad.ts';
import { resizeDrawing, storedTurn, turnDrawing } from '#docx/edit/objects/size-and-turn.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { together } from '#docx/edit/session/together.ts';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import { positionAt } from '#docx/layout/places/text-places.ts';
import type { Margins } from '#docx/model/table.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { type ObjectFrame, turned } from '#pages/shared/surface/object-frame.ts';
import { type FrameChange, ObjectHandles } from '#pages/shared/surface/object-handles.ts';
import { pixelsPerPoint } from '#pages/word/pages/page-stack.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import { tr } from '#types/tr.ts';
import { CropGhost, wholePicture, withinPicture } from './crop-ghost.ts';
import { draggedEdge, draggedSize } from './dragged-size.ts';
import { depthIn, objectsOn, type ShownObject } from './object-places.ts';

/**
 * Holds the selection as an id, an optional member number and a page, and looks the object up anew
 * for each use, so no stale frame or model is kept across edits. A press or a command leads to the
 * selecting, which sets the text selection as well and then puts the handles on the object. A
 * finished drag comes back in surface pixels, is turned into points of the page and becomes a
 * command for the view's edit. Keys take the same way without the handles. Reading the object can
 * move the remembered page along with it.
 */
interface Found {
  readonly object: ShownObject;
  readonly page: number;
}

/** Near its edge a text box is taken hold of, further in its text is meant. */
const edge = 5;

export class SelectedObject {
  readonly #view: WordView;
  readonly #handles: ObjectHandles;
  readonly #ghost: CropGhost;
  /**
   * Undefined means that nothing is selected; the lookups then answer undefined and the keys go to
   * the text.
   */
  #id: string | undefined;
  /** Of a group, the one member that is meant. */
  #member: number | undefined;
  /**
   * The page where the object was last found. It keeps its number after the selection ends, so it
   * tells nothing without an id.
   */
  #page = 0;
  #crops = false;

  constructor(view: WordView) {
    this.#view = view;
    this.#handles = new ObjectHandles(view.pages.surface, {
      // Only a resize in crop mode is altered on the way; moves, turns and plain resizes keep the
      // frame that was dragged.
      change: (frame, how) => (this.#crops && how === 'resize' ? this.#cropped(frame) : frame),
      done: (frame, how) => this.#changed(frame, how),
      cancelled: () => this.show(),
    });
    this.#ghost = new CropGhost(view.pages.surface);
  }

  /** Nothing when none is selected. */
  get shown(): ShownObject | undefined {
    return this.#found()?.object;
  }

  /**
   * Undefined also for an object that is shown but stands in another story than the open one.
   */
  get place(): DrawingPlace | undefined {
    const object = this.shown;
    return object && this.#placeOf(object);
  }

  get page(): number {
    return this.#page;
  }

  /** The handles cut parts of the picture off instead of sizing it. */
  get crops(): boolean {
    return this.#crops;
  }

  toggleCrop(): void {
    this.#crops = !this.#crops;
    // The handles have to be set anew, since cropping takes away turning and the fixed ratio.
    this.show();
    this.#view.changed();
  }

  /** The frame that is left of a picture while it is cropped; what goes shows faintly. */
  #cropped(frame: ObjectFrame): ObjectFrame {
    const found = this.#found();
    // A model without a dataUri has no picture to cut, so the frame stays as dragged.
    if (!found || !('dataUri' in found.object.model)) return frame;
    const box = this.#view.pages.placed(found.page, found.object.frame);
    // The present box takes the rotation of the dragged frame, so that both are compared in the
    // same turn.
    const before = { ...box, rotation: frame.rotation };
    const after = withinPicture(frame, wholePicture(before, found.object.model.crop));
    this.#ghost.show(found.object.model, before, after);
    return after;
  }

  /** Call whenever pages or zoom have changed. */
  show(): void {
    // Hidden before the early returns, so that none of them leaves an old ghost behind; crop mode
    // shows it again below.
    this.#ghost.hide();
    if (this.#id === undefined) return;
    const found = this.#found();
    // The object may have been deleted, or its story closed to the lookup's pages; handles without
    // an object must not stay.
    if (!found) {
      this.drop();
      return;
    }
    const { frame, kind, model } = found.object;
    const box = this.#view.pages.placed(found.page, frame);
    if (this.#crops && 'dataUri' in model) this.#ghost.show(model, { ...box, rotation: frame.rotation });
    const canChange = !this.#view.readOnly;
    // A read-only document still shows the handles' frame, but without resizing and turning.
    // Pictures and groups keep their ratio, except while cropping, where each side is cut for
    // itself.
    this.#handles.show(
      { ...box, rotation: frame.rotation },
      {
        resizes: canChange,
        rotates: canChange && !this.#crops,
        keepsRatio: (kind === 'picture' || kind === 'group') && !this.#crops,
      },
    );
  }

  drop(): void {
    if (this.#id === undefined) return;
    // All state is cleared before the view is told, so that whoever reads the selection then finds
    // none.
    this.#id = undefined;
    this.#member = undefined;
    this.#crops = false;
    this.#ghost.hide();
    this.#handles.hide();
    this.#view.changed();
  }

  select(id: string, page: number, member?: number): void {
    const object = objectsOn(this.#view.pages.pages, page).find(each => each.id === id);
    const place = object && this.#placeOf(object);
    // An object that isn't on that page, or has no place in the open story, leaves the former
    // selection as it was.
    if (!place) return;
    const { node } = this.#view.session.document.paragraphs[place.paragraph]!;
    const { start, end } = drawingOffsets(node, place) ?? { start: 0, end: 0 };
    const at = (offset: number): WordPosition => ({ paragraph: place.paragraph, offset });
    // The text selection spans the drawing's own offsets. It is set before the new id, so that
    // nothing the view does to the old selection here can clear the new one.
    this.#view.select({ anchor: at(start), focus: at(end) });
    this.#id = id;
    this.#member = member;
    this.#page = page;
    this.show();
    this.#view.changed();
  }

  /** Selects the object that a command has just put in. */
  selectNew(known: ReadonlySet<string>): void {
    const { pages } = this.#view.pages;
    // The new object may have gone over to the page after the caret's. The first id that wasn't
    // known before counts: with a and b known, a page holding a and c gives c.
    for (const page of [this.#view.caretPage, this.#view.caretPage + 1]) {
      if (page >= pages.count) continue;
      const made = objectsOn(pages, page).find(({ id }) => !known.has(id));
      if (!made) continue;
      this.select(made.id, page);
      return;
    }
  }

  /**
   * `true` when an object was pressed, which is selected now and follows the pointer. A press on a selected group means
   * the member there.
   */
  press(event: PointerEvent): boolean {
    const { pages } = this.#view;
    const { page, x, y } = pages.pagePoint(pages.surface.pointAt(event));
    const object = this.#objectAt(page, { x, y });
    if (!object) return false;
    // Only a second press on the same object can mean a member. Ids with "#vml:" or "#object:" are
    // left out, so such a group is pressed as a whole each time.
    const isOpen = object.id === this.#id && !/#(?:vml|object):/.test(object.id);
    // The last member in the list that contains the point wins. A press just outside a text box
    // can hold the group and still hit no member, which selects the whole group again.
    const member = isOpen ? object.members.findLast(each => depthIn(each, { x, y }) >= 0)?.member : undefined;
    // Has to come before the move starts, because selecting puts the handles on the object that is
    // then dragged.
    this.select(object.id, page, member);
    if (!this.#view.readOnly) this.#handles.startMove(event);
    return true;
  }

  /** Whether the selected object lies under the mouse; another one there is selected first. */
  isAt(event: MouseEvent): boolean {
    const { pages } = this.#view;
    const { page, x, y } = pages.pagePoint(pages.surface.pointAt(event));
    const object = this.#objectAt(page, { x, y });
    // An object that is selected already isn't selected again, which would lose its member.
    if (object && object.id !== this.#id) this.select(object.id, page);
    return object !== undefined;
  }

  /** `true` when the key was meant for the selected object. */
  key(event: KeyboardEvent): boolean {
    const found = this.#found();
    const place = found && this.#placeOf(found.object);
    if (!place) return false;
    if (event.key === 'Escape') {
      // Escape goes up one step at a time: from a member to its group, from there to no selection.
      if (this.#member !== undefined) this.select(found.object.id, found.page);
      else this.drop();
      return true;
    }
    if (event.key === 'Delete' || event.key === 'Backspace') {
      this.#view.edit(tr('Deleting'), deleteDrawing(place));
      this.drop();
      return true;
    }
    // Keys without an entry give no movement and are left to others by the false below.
    const [x, y] = nudges[event.key] ?? [0, 0];
    // An inline object stands where the text puts it, so arrows aren't meant for it; a member of
    // an inline group can still move within the group.
    if ((x === 0 && y === 0) || (found.object.inline && this.#member === undefined)) return false;
    const step = event.ctrlKey || event.metaKey ? 1 : 7.2;
    const { frame } = found.object;
    // Carries the shift and the new corner alike, in points: the right arrow at x 100 gives dx 7.2
    // and x 107.2, with Ctrl or Cmd dx 1 and x 101.
    const to = { dx: x * step, dy: y * step, x: frame.x + x * step, y: frame.y + y * step };
    this.#view.edit(tr('Move Object'), moveDrawing(place, to), 'move object');
    return true;
  }

  #found(): Found | undefined {
    const { pages } = this.#view.pages;
    if (this.#id === undefined) return undefined;
    // An edit can push the object over a page break. From page 3 the order is 3, 4, 2, and a page
    // that lacks the member is passed over as well.
    for (const page of [this.#page, this.#page + 1, this.#page - 1]) {
      if (page < 0 || page >= pages.count) continue;
      const whole = objectsOn(pages, page).find(({ id }) => id === this.#id);
      const object = this.#member === undefined ? whole : whole?.members.find(isMember(this.#member));
      if (!object) continue;
      this.#page = page;
      return { object: this.#turned(object), page };
    }
    return undefined;
  }

  /** Pages show a group's members as they are turned, and not the group. */
  #turned(object: ShownObject): ShownObject {
    const place = object.kind === 'group' ? this.#placeOf(object) : undefined;
    const turn = place && storedTurn(this.#view.session.document, place);
    if (!turn) return object;
    const { frame, model } = object;
    // A copy, so that the object handed out by the page isn't changed.
    return { ...object, frame: { ...frame, rotation: turn.rotation }, model: { ...model, ...turn } };
  }

  #placeOf({ anchor, id, kind, member }: ShownObject): DrawingPlace | undefined {
    const { document } = this.#view.session;
    // An address counts only within its own part, so an object of a header has no place while the
    // body is open.
    const paragraph = anchor.part === document.story.part ? document.indexOf(anchor.address) : undefined;
    if (paragraph === undefined) return undefined;
    return drawingPlace(document, paragraph, id, kind === 'group' ? undefined : member);
  }

  /** Text wins over what lies behind it. */
  #objectAt(page: number, point: Point): ShownObject | undefined {
    const { pages } = this.#view.pages;
    // The last match in the list is taken. An object without a place in the open story is skipped,
    // so that one further back can be found.
    return objectsOn(pages, page).findLast(object => {
      const isOpen = isHeld(object, point) && this.#placeOf(object) !== undefined;
      return isOpen && !(object.behindText && this.#hasTextAt(page, point));
    });
  }

  #hasTextAt(page: number, { x, y }: Point): boolean {
    // The width of the line itself counts, not that of the column: a line at x 72 with width 200
    // covers 72 to 272, and to the right of it an object behind the text can be pressed.
    return pageLines(this.#view.pages.pages.page(page)).some(
      ({ placed: { line }, ...at }) =>
        y >= at.y && y <= at.y + line.height && x >= at.x + line.x && x <= at.x + line.x + line.width,
    );
  }

  #changed(after: ObjectFrame, how: FrameChange): void {
    const found = this.#found();
    const place = found && this.#placeOf(found.object);
    if (!place) return;
    const { object, page } = found;
    const view = this.#view;
    // The middle decides on which page the object was let go, and unlike a corner it stays put
    // when the frame turns around it.
    const target = view.pages.pagePoint({ x: after.x + after.width / 2, y: after.y + after.height / 2 });
    const size = { width: after.width / pixelsPerPoint, height: after.height / pixelsPerPoint };
    // The corner of the unturned frame, counted back from the middle: a middle at 300, 200 and a
    // size of 100 by 50 give 250, 175.
    const corner = { x: target.x - size.width / 2, y: target.y - size.height / 2 };
    const by = { dx: corner.x - object.frame.x, dy: corner.y - object.frame.y };
    // No new position is written for an inline object or for one whose middle came to another
    // page, where the shift from the old corner means nothing. A group's member moves in any case.
    const keepsPlace = object.member === undefined && (object.inline || target.page !== page);
    const follow = keepsPlace ? [] : [moveDrawing(place, { ...by, ...corner })];
    if (how === 'rotate') {
      const turn = turnDrawing(place, { rotation: after.rotation }, this.#depthOfAnchor(found));
      view.edit(tr('Rotate Object'), turn);
    } else if (how === 'resize' && this.#crops)
      view.edit(tr('Crop Picture'), together(cropPicture(place, cropOf(object, size, by)), ...follow));
    else if (how === 'resize') {
      // The size that is stored can differ from the dragged one, so the shift is worked out for
      // the stored size and takes the place of the plain one.
      const wanted = resized(object, size, by);
      view.edit(
        tr('Resize Object'),
        together(
          resizeDrawing(place, wanted.size),
          ...flipped(place, object, after),
          padDrawing(place),
          ...(keepsPlace ? [] : [moveDrawing(place, wanted.to)]),
        ),
      );
    } else if (keepsPlace) this.#relocate(place, target, object.inline);
    else view.edit(tr('Move Object'), follow[0]!);
    // Puts the handles back on the object even when no edit came about, as when no text is found
    // where it was let go.
    this.show();
  }

  /** How far below the top of the page's text the object's paragraph begins; nothing outside the body. */
  #depthOfAnchor({ object, page }: Found): number | undefined {
    const laid = this.#view.pages.pages.page(page);
    const line = pageLines(laid).find(
      ({ placed }) => placed.paragraph.source.address === object.anchor.address,
    );
    // A line at 172 on a page whose text begins at 72 gives 100. A paragraph in a table cell gives
    // nothing.
    return line && !line.cell && this.#view.stories.isBody ? line.y - laid.section.page.top : undefined;
  }

  /** In the line, or on another page: the object goes to the text where it was let go. */
  #relocate(place: DrawingPlace, at: Point & { readonly page: number }, inline: boolean): void {
    const view = this.#view;
    const position = positionAt(view.pages.pages, at.page, at, view.stories.place);
    const to = position && view.wordPosition(position);
    if (!to) return;
    // An inline object goes to the very letter; any other is only anchored there, so the start of
    // the paragraph will do.
    view.edit(tr('Move Object'), relocateDrawing(place, inline ? to : { ...to, offset: 0 }));
    // The page can be far from the old one, and the lookup starts from this number and reaches
    // only its neighbours.
    this.#page = at.page;
  }
}

/** The size that a dragged frame means, and where the object stands then. */
function resized(
  { frame }: ShownObject,
  size: { readonly width: number; readonly height: number },
  by: { readonly dx: number; readonly dy: number },
) {
  const sized = draggedSize(frame, size);
  const dx = draggedEdge(by.dx, size.width, sized.width);
  const dy = draggedEdge(by.dy, size.height, sized.height);
  return { size: sized, to: { dx, dy, x: frame.x + dx, y: frame.y + dy } };
}

/** An edge that was dragged over the opposite one mirrors the object. */
function flipped(
  place: DrawingPlace,
  { model: { flipH = false, flipV = false } }: ShownObject,
  { flippedX = false, flippedY = false }: ObjectFrame,
): readonly WordCommand[] {
  if (!flippedX && !flippedY) return [];
  // Mirroring adds to what is stored: an object already flipped that is dragged over its edge
  // again stands the right way round.
  return [turnDrawing(place, { flipH: flipH !== flippedX, flipV: flipV !== flippedY })];
}

/** A group is held by what it shows: between its members lies the text of the page. */
function isHeld(object: ShownObject, point: Point): boolean {
  if (object.kind === 'group') {
    // Only the last member within reach decides, even if another behind it would be held: the
    // inside of a text box in front leaves the press to its text.
    const member = object.members.findLast(each => depthIn(each, point) > -edge);
    return member !== undefined && isHeld(member, point);
  }
  const depth = depthIn(object, point);
  // Depth grows inwards from 0 at the edge. A text box is held from just above -5 to just below 5,
  // so a depth of 12 means its text, while a picture is held there.
  return object.kind === 'textBox' ? depth > -edge && depth < edge : depth >= 0;
}

const isMember =
  (number: number) =>
  ({ member }: ShownObject) =>
    member === number;

const nudges: Readonly<Record<string, readonly [number, number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** What the sides lose when the frame takes this size and its middle moves; all as shares of the whole picture. */
function cropOf(
  { frame, model }: ShownObject,
  size: { readonly width: number; readonly height: number },
  { dx, dy }: { readonly dx: number; readonly dy: number },
): Margins {
  const crop = ('crop' in model && model.crop) || { left: 0, top: 0, right: 0, bottom: 0 };
  // Negative when the frame grows, which gives back parts that were cropped before.
  const [lostX, lostY] = [frame.width - size.width, frame.height - size.height];
  // The corner's shift less half the lost size is the shift of the middle. Turning it back by the
  // rotation gives it along the picture's own sides, which the shares refer to.
  const shift = turned({ x: dx - lostX / 2, y: dy - lostY / 2 }, -frame.rotation);
  // A frame 150 wide with a quarter cropped at the left belongs to a picture 200 wide.
  const whole = {
    x: frame.width / (1 - crop.left - crop.right),
    y: frame.height / (1 - crop.top - crop.bottom),
  };
  // Half of the loss falls to each side, and the shift of the middle moves it from one to the
  // other. An uncropped width of 200 cut by 50 from the left has dx 50 and a shift of 25: left
  // gets (25 + 25) / 200 = 0.25, right (25 - 25) / 200 = 0.
  return {
    left: crop.left + (lostX / 2 + shift.x) / whole.x,
    right: crop.right + (lostX / 2 - shift.x) / whole.x,
    top: crop.top + (lostY / 2 + shift.y) / whole.y,
    bottom: crop.bottom + (lostY / 2 - shift.y) / whole.y,
  };
}
