// The drawings of the page in front as the window's tools for drawn objects know them.

import type { LosslessNode } from '#core/lossless/node.ts';
import { type DrawingPlace, staysOlder } from '#docx/edit/objects/find-drawing.ts';
import { formatObjects } from '#docx/edit/objects/format/format-objects.ts';
import { objectFormat } from '#docx/edit/objects/format/object-format.ts';
import {
  groupDrawings,
  type PlacedDrawing,
  ungroupDrawing,
} from '#docx/edit/objects/groups/group-drawings.ts';
import { copyDrawing } from '#docx/edit/objects/place/copy-drawing.ts';
import { hiddenDrawings } from '#docx/edit/objects/place/hide-drawing.ts';
import { alignDrawing, moveDrawing } from '#docx/edit/objects/place/move-drawing.ts';
import { deleteDrawing, holderOf } from '#docx/edit/objects/place/relocate-drawing.ts';
import { stackDrawing } from '#docx/edit/objects/place/stack.ts';
import { padDrawing } from '#docx/edit/objects/room/drag-pad.ts';
import { resizeDrawing, turnDrawing } from '#docx/edit/objects/size-and-turn.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { together } from '#docx/edit/session/together.ts';
import { flattenInline } from '#docx/edit/text/inline-items.ts';
import { pictureTheme } from '#docx/read/drawings/picture-theme.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { RelativeRect } from '#drawing/model/paint.ts';
import type { FreeformPath } from '#drawing/outlines/outline.ts';
import type { LetterPaint } from '#pages/shared/objects/commands/letter-commands.ts';
import type {
  DrawnObject,
  LedLine,
  ObjectEditor,
  ObjectKind,
  ObjectRoom,
  StackMove,
} from '#pages/shared/objects/object-editor.ts';
import { reshapedObject } from '#pages/shared/objects/place/object-outline.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';
import type { Side } from '#shapes/place/arranged.ts';
import type { Moves } from '#shapes/place/frames.ts';
import { carriedFrame } from '#shapes/place/frames.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import { tr } from '#types/tr.ts';
import { boxLetters } from './box-letters.ts';
import { idOf, isNumbered, type ShownObject } from './object-places.ts';
import type { ObjectSelection } from './object-selection.ts';
import { storedPicture, WordPictures } from './word-pictures.ts';

/** A copy stands a little beside its original, in points. */
const aside = { x: 12, y: 12 };

/**
 * Callers name objects by the ids from idOf. Each change finds these among the shown objects, asks
 * the selection for their places in the document, builds commands and runs them through #run as
 * one edit.
 */
export class WordObjects implements ObjectEditor {
  readonly #view: WordEditor;
  readonly #selection: ObjectSelection;
  readonly pictures: WordPictures;

  /**
   * The pictures get #told as a function, so that they describe an object just as this class does.
   */
  constructor(view: WordEditor, selection: ObjectSelection) {
    this.#view = view;
    this.#selection = selection;
    this.pictures = new WordPictures(view, selection, object => this.#told(object));
  }

  get readOnly(): boolean {
    return !this.#view.mayEdit;
  }

  /** What lies between the margins. */
  get room(): ObjectRoom {
    // The margins at the top and bottom may be negative, so their size counts. On a page of 612 by
    // 792 with 72 on each side and a top of -72, the room starts at 72, 72 and measures 468 by
    // 648.
    const { width, height, section } = this.#view.pages.pages.page(this.#selection.page);
    const { left, right, top, bottom } = section.page;
    const [x, y] = [left, Math.abs(top)];
    const [across, down] = [width - left - right, height - y - Math.abs(bottom)];
    return { x, y, width: across, height: down, label: tr('Align to Margins') };
  }

  get page(): ObjectRoom {
    const { width, height } = this.#view.pages.pages.page(this.#selection.page);
    return { x: 0, y: 0, width, height, label: tr('Align to Page') };
  }

  get colors(): ColorsBySlot {
    return pictureTheme(this.#view.session.document.model.package).colors;
  }

  get letters(): LetterPaint | undefined {
    return boxLetters(this.#view, this.colors);
  }

  /**
   * If the selection has an object around it, that one is told alone; otherwise all objects of the
   * page in front are.
   */
  objects(): readonly DrawnObject[] {
    const { around, here } = this.#selection;
    return (around ? [around] : here).map(object => this.#told(object));
  }

  /**
   * Hidden drawings have no spot on the page, so their frame is empty. Their ids differ from those
   * of shown objects, and #places understands both kinds.
   */
  hidden(): readonly DrawnObject[] {
    return this.#hidden().map(({ id, name }) => ({
      id,
      name,
      kind: 'shape',
      frame: { x: 0, y: 0, width: 0, height: 0, rotation: 0 },
      format: { name, hidden: true },
    }));
  }

  selected(): readonly DrawnObject[] {
    const { around, all } = this.#selection;
    return (around ? [around] : all).map(object => this.#told(object));
  }

  select(ids: readonly string[]): void {
    this.#selection.choose(ids);
  }

  /**
   * Objects without an entry in `moves` add no command. `joins` is passed through to the edit, as
   * for the steps of one longer movement.
   */
  place(name: string, moves: Moves, joins?: string): void {
    this.#selection.hold();
    const commands = this.#selection.here.flatMap(object => {
      const move = moves.get(idOf(object));
      return move ? this.#placing(object, carriedFrame(object.frame, move)) : [];
    });
    this.#run(name, commands, joins);
  }

  /** Between the margins a single one stays aligned, also when these change. */
  alignForGood(name: string, side: Side, isToPage = false): boolean {
    this.#selection.hold();
    const [object, ...others] = this.#selection.all;
    // Only a single object that stands free can keep an alignment: one in the text goes with its
    // letter, and a member goes with its group. The result false tells the caller that nothing was
    // done here.
    const isFree = object && others.length === 0 && !object.inline && object.member === undefined;
    const place = isFree && this.#selection.placeOf(object);
    if (place) this.#view.edit(name, alignDrawing(place, side, isToPage ? 'page' : 'margin'));
    return Boolean(place);
  }

  order(name: string, move: StackMove): void {
    this.#selection.hold();
    const places = this.#places(this.#selection.all.map(idOf));
    // The drawings are stacked one after the other, each on top of what the earlier commands did,
    // so the order decides how they end up among themselves. With A before B, `back` and `forward`
    // take B first and then A.
    const ordered = move === 'back' || move === 'forward' ? places.toReversed() : places;
    this.#run(
      name,
      ordered.map(place => stackDrawing(place, move)),
    );
  }

  /**
   * The ids may also name hidden drawings, which is how these can be shown again.
   */
  format(name: string, ids: readonly string[], change: FormatChange): void {
    this.#selection.hold();
    this.#run(name, [formatObjects(this.#places(ids), change)]);
  }

  /** `paths` count in pixels of the page. */
  reshape(name: string, object: DrawnObject, paths: readonly FreeformPath[]): void {
    this.#selection.hold();
    const shown = this.#selection.here.find(each => idOf(each) === object.id);
    const place = shown && this.#selection.placeOf(shown);
    if (!place) return;
    // New paths can reach beyond the old frame, so the outline and the frame are worked out
    // together and changed in one edit.
    const { frame, geometryPaths } = reshapedObject(object, paths);
    this.#run(name, [formatObjects([place], { geometryPaths }), ...this.#placing(shown, frame)]);
  }

  lead(name: string, { id }: DrawnObject, { frame, form }: LedLine): void {
    this.#selection.hold();
    const shown = this.#selection.here.find(each => idOf(each) === id);
    const place = shown && this.#selection.placeOf(shown);
    if (!place) return;
    // If only the ends of the line moved and its form didn't change, the formatting is left out
    // and just the frame is placed.
    const isReshaped = Object.keys(form).length > 0;
    this.#run(name, [...(isReshaped ? [formatObjects([place], form)] : []), ...this.#placing(shown, frame)]);
  }

  cropTo({ id }: DrawnObject, frame: ObjectFrame, crop: RelativeRect): void {
    this.#selection.hold();
    const shown = this.#selection.here.find(each => idOf(each) === id);
    const place = shown && this.#selection.placeOf(shown);
    // The crop and the frame belong to one step, so that undo can't leave the picture cropped but
    // in its old frame.
    if (place)
      this.#run(tr('Crop Picture'), [
        formatObjects([place], { imageCrop: crop }),
        ...this.#placing(shown, frame),
      ]);
  }

  async picture(id: string): Promise<Blob | undefined> {
    const shown = this.#selection.here.find(object => idOf(object) === id);
    return shown && storedPicture(shown);
  }

  /** The last first: numbers of drawings count from the paragraph's beginning. */
  remove(): void {
    this.#selection.hold();
    const places = this.#places(this.#selection.all.map(idOf)).toReversed();
    this.#run(tr('Delete'), places.map(deleteDrawing));
    // Dropped only after the edit, since the places are taken from the selection.
    this.#selection.drop();
  }

  duplicate(by = aside): void {
    this.#selection.hold();
    // Empty at first and filled by the commands while they run. #runAndSelect looks into it only
    // after the edit, so it must be passed as this same set.
    const made = new Set<LosslessNode>();
    const copies = this.#selection.all.flatMap(object => {
      const place = this.#selection.placeOf(object);
      const { x: dx, y: dy } = by;
      const { x, y } = object.frame;
      // Both the shift and the resulting spot are given: an object at 100, 50 yields a shift of
      // 12, 12 and a copy at 112, 62.
      const to = { dx, dy, x: x + dx, y: y + dy };
      return place ? [copyDrawing(place, to, holder => made.add(holder))] : [];
    });
    // The last first: numbers of drawings count from the paragraph's beginning.
    this.#runAndSelect(tr('Duplicate'), copies.toReversed(), made);
  }

  group(): void {
    this.#runAndSelect(tr('Group'), [groupDrawings(this.#placed(this.#selection.all))]);
  }

  ungroup(): void {
    this.#selection.hold();
    // A selected member means its group.
    const chosen = new Set(this.#selection.all.map(({ id }) => id));
    // Members carry the id of their group, which is why `id` is compared here and not idOf. The
    // groups are then taken from the last to the first, as taking one apart changes the drawings
    // behind it.
    const groups = this.#selection.here.filter(({ id, kind }) => kind === 'group' && chosen.has(id));
    this.#runAndSelect(tr('Ungroup'), this.#placed(groups.toReversed()).map(ungroupDrawing));
  }

  changed(): void {
    this.#view.tellFrameSoon();
  }

  /**
   * Objects that have no place in the document are passed over silently.
   */
  #placed(objects: readonly ShownObject[]): readonly PlacedDrawing[] {
    return objects.flatMap(object => {
      const place = this.#selection.placeOf(object);
      return place ? [{ place, x: object.frame.x, y: object.frame.y }] : [];
    });
  }

  /**
   * Runs what makes other drawings, and selects these. Shapes in the older markup have no numbers of their own: `holders`
   * are the elements of new ones.
   */
  #runAndSelect(
    name: string,
    commands: readonly WordCommand[],
    holders: ReadonlySet<LosslessNode> = new Set(),
  ): void {
    // A function, because the shown objects have to be read again after the edit. Members are left
    // out, so that grouping selects the new group and not what lies in it.
    const own = () => this.#selection.here.filter(({ member }) => member === undefined);
    // Must be taken before the commands run, otherwise the new drawings would count as known.
    const known = new Set(own().map(idOf));
    this.#run(name, commands);
    // A numbered object is new if its id wasn't there before. Without a number an id may pass to
    // another drawing when one is put in before it, so there the element itself decides.
    const isMade = (object: ShownObject) =>
      isNumbered(object.id) ? !known.has(object.id) : this.#isHeldBy(object, holders);
    const made = own().filter(isMade).map(idOf);
    // If nothing new is found, the selection stays as #run left it.
    if (made.length > 0) this.select(made);
  }

  /**
   * Finds the element that holds the drawing in its paragraph now and compares it by identity, so
   * `holders` must contain the nodes of the document and not copies of them.
   */
  #isHeldBy(object: ShownObject, holders: ReadonlySet<LosslessNode>): boolean {
    const place = this.#selection.placeOf(object);
    const stored = place && this.#view.session.document.paragraph(place.paragraph);
    const holder = stored && holderOf(flattenInline(stored.node), place);
    return holder !== undefined && holders.has(holder.node);
  }

  /**
   * Without commands no edit is made, so no empty step comes into the undo list. Several commands
   * are joined into one edit, and `keeping` surrounds it so that the selection outlasts the
   * change.
   */
  #run(name: string, commands: readonly WordCommand[], joins?: string): void {
    if (commands.length === 0) return;
    const options = joins === undefined ? {} : { joins };
    this.#selection.keeping(() => this.#view.edit(name, together(...commands), options));
  }

  /**
   * The places come in the order of the page's objects and not of `ids`, on which the callers that
   * reverse them rely. Hidden drawings are searched for only if some id hasn't been found among
   * the shown ones, and they come last.
   */
  #places(ids: readonly string[]): readonly DrawingPlace[] {
    const chosen = new Set(ids);
    const shown = this.#selection.here
      .filter(object => chosen.has(idOf(object)))
      .flatMap(object => this.#selection.placeOf(object) ?? []);
    if (shown.length === chosen.size) return shown;
    return [...shown, ...this.#hidden().flatMap(({ id, place }) => (chosen.has(id) ? [place] : []))];
  }

  /**
   * The id is made of the paragraph and the drawing: drawing 17 in paragraph 4 gives `hidden 4
   * 17`. It changes if the paragraph's number does.
   */
  #hidden() {
    return hiddenDrawings(this.#view.session.document).map(({ place, name }) => ({
      id: `hidden ${place.paragraph} ${place.id}`,
      place,
      name,
    }));
  }

  /** What gives an object another frame. */
  #placing(object: ShownObject, to: ObjectFrame): readonly WordCommand[] {
    const place = this.#selection.placeOf(object);
    if (!place) return [];
    const { frame, inline, member, model } = object;
    const [dx, dy] = [to.x - frame.x, to.y - frame.y];
    // Differences up to 0.01 count as rounding and give no command. From x 10 to 25 with all else
    // equal, dx is 15 and only a move results. An object in the text isn't moved at all, except as
    // a member of a group.
    const isMoved = (!inline || member !== undefined) && Math.hypot(dx, dy) > 0.01;
    const isSized = Math.hypot(to.width - frame.width, to.height - frame.height) > 0.01;
    const isTurned = Math.abs(to.rotation - frame.rotation) > 0.01;
    // The frame tells only that it was mirrored by this change, so the stored flip is turned
    // round: an object already flipped across that is flipped again gets flipH false. For a member
    // the stored flips are those of its own frame within the group, if there is one.
    const { flipH = false, flipV = false } = (member !== undefined && model.memberFrame) || model;
    const turn = {
      ...(isTurned && { rotation: to.rotation }),
      ...(to.flippedX && { flipH: !flipH }),
      ...(to.flippedY && { flipV: !flipV }),
    };
    const above = isTurned ? this.#selection.depthOfAnchor(object) : undefined;
    // The size comes first, then the turn, and the move last, so that the final spot is set for
    // the drawing in its new size and direction. Each part is left out if it changes nothing.
    return [
      ...(isSized ? [resizeDrawing(place, to), padDrawing(place)] : []),
      ...(Object.keys(turn).length > 0 ? [turnDrawing(place, turn, above)] : []),
      ...(isMoved ? [moveDrawing(place, { dx, dy, x: to.x, y: to.y })] : []),
    ];
  }

  /**
   * Describes an object as it stands in the document now. One without a place gets an empty format
   * and an empty name, and its effects aren't locked.
   */
  #told(object: ShownObject): DrawnObject {
    const { inline, member, frame } = object;
    const { text, place } = this.#selection.standing(object);
    const format = (place && objectFormat(text, place)) ?? {};
    // A member of a group that lies in the text isn't itself carried by the text, so it can be
    // moved within its group.
    const isInText = inline && member === undefined;
    const kind = kindOf(object, format.autoShapeType);
    return {
      id: idOf(object),
      name: format.name ?? '',
      kind,
      frame,
      ...(member !== undefined && { group: object.id }),
      // The text carries it; it can only be dropped at another letter.
      locks: {
        move: isInText,
        turn: kind === 'frame',
        order: inline || member !== undefined,
        effects: place !== undefined && staysOlder(text, place),
      },
      format,
    };
  }
}

/**
 * What holds a graphic counts as a frame, which #told then locks against turning. Shapes count as
 * lines if their preset is exactly `line` or contains `Connector`, as in straightConnector1;
 * lineInv stays a shape.
 */
function kindOf({ kind, model }: ShownObject, preset = ''): ObjectKind {
  if (kind === 'shape' && 'graphic' in model && model.graphic) return 'frame';
  return kind === 'shape' && /^line$|Connector/.test(preset) ? 'line' : kind;
}
