// The pictures, shapes and charts of the sheet in front as the window's tools for drawn objects know them.

import { remembered } from '#core/lists/remembered.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { RelativeRect } from '#drawing/model/paint.ts';
import type { FreeformPath } from '#drawing/outlines/outline.ts';
import { choicesOf } from '#pages/shared/dialogs/forms/form.ts';
import type { LetterPaint } from '#pages/shared/objects/commands/letter-commands.ts';
import type {
  Connections,
  DrawnObject,
  LedLine,
  ObjectEditor,
  ObjectRoom,
  StackMove,
} from '#pages/shared/objects/object-editor.ts';
import { ObjectPainter } from '#pages/shared/objects/object-painter.ts';
import { type FormatSection, formatField } from '#pages/shared/objects/panes/section.ts';
import { reshapedObject } from '#pages/shared/objects/place/object-outline.ts';
import type { PointEditing } from '#pages/shared/objects/place/point-editing.ts';
import { themeSlots } from '#pages/shared/pickers/theme-palette.ts';
import type { SessionClient } from '#pages/sheet/link/session-client.ts';
import { SheetPictures } from '#pages/sheet/objects/pictures/sheet-pictures.ts';
import type { SheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';
import type { Moves } from '#shapes/place/frames.ts';
import { carriedFrame } from '#shapes/place/frames.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import { tr } from '#types/tr.ts';
import type { ObjectDuties } from '#xlsx/edit/objects/object-duties.ts';

/** The same record for the same theme. */
export const colorsBySlot = remembered(
  (theme: readonly string[]): ColorsBySlot =>
    Object.fromEntries(themeSlots.map((slot, at) => [slot, theme[at]])),
);

/** A copy stands a little beside its original, in points. */
const aside = { x: 12, y: 12 };

/**
 * Reads come from the state that the client holds, and changes go to the worker as commands;
 * nothing is changed here in place. The exceptions are which picture is cropped and where objects
 * were just put, which the page keeps itself until the worker's state makes them needless.
 */
export class SheetObjects implements ObjectEditor {
  readonly #client: SessionClient;
  readonly #isReadOnly: () => boolean;
  readonly #do: (done: Promise<unknown>) => void;
  readonly pictures: SheetPictures;

  /**
   * Made before the body of the constructor runs, when `#client` isn't set yet: the painter may
   * keep this object but can't ask it for state while it is being made.
   */
  readonly painter = new ObjectPainter(this);

  /** There as soon as the sheet shows. */
  points: PointEditing | undefined;
  /** The id of the picture that is cropped. */
  #crops: string | undefined;
  /** Where objects were put of which the worker hasn't told yet: the next change starts from there. */
  readonly #placed = new Map<string, ObjectFrame>();
  /**
   * Counts the placements still under way. With a mere flag, the answer to the first of two would
   * drop the frames of the second.
   */
  #placing = 0;

  /** `done` shows why something failed. */
  constructor(client: SessionClient, isReadOnly: () => boolean, done: (done: Promise<unknown>) => void) {
    this.#client = client;
    this.#isReadOnly = isReadOnly;
    this.#do = done;
    this.pictures = new SheetPictures(client);
    client.state.subscribe(() => {
      // Clears the id for good. The getter alone would take up cropping again as soon as the same
      // picture is selected once more.
      if (this.#crops !== undefined && !this.cropped) this.#crops = undefined;
      this.painter.paint();
    });
  }

  /** The selected picture while it is cropped; selecting something else ends that for good. */
  get cropped(): DrawnObject | undefined {
    const [only, ...others] = this.selected();
    // With nothing selected and nothing cropped, both sides are undefined and this is true; the
    // result is still undefined, because `only` is.
    const isIt = only?.id === this.#crops && others.length === 0 && !this.readOnly;
    return isIt ? only : undefined;
  }

  /** Begins to crop the selected picture, or ends it. */
  toggleCrop(): void {
    const [only] = this.selected();
    // Ends when cropping is on or the first selected object is no picture. With several selected
    // the id is set, but `cropped` refuses it and the next state told clears it.
    this.#crops = !this.cropped && only?.kind === 'picture' ? only.id : undefined;
    // Which picture is cropped isn't part of the state, so those who follow the state have to be
    // told.
    this.changed();
  }

  get readOnly(): boolean {
    return this.#isReadOnly();
  }

  /** The cells in view. */
  get room(): ObjectRoom {
    // Before a sheet shows, the room is an empty rectangle at the origin.
    const view = this.#sheet?.objects.view ?? { x: 0, y: 0, width: 0, height: 0 };
    return { ...view, label: tr('Align to Window') };
  }

  get colors(): ColorsBySlot {
    return colorsBySlot(this.#sheet?.theme ?? []);
  }

  get letters(): LetterPaint | undefined {
    const { look } = this.#sheet?.objects.letters ?? {};
    // Where editing is refused the look is still told, just not enabled.
    return look && { enabled: !this.readOnly, look, colors: this.colors, change: this.#changeLetters };
  }

  /**
   * An arrow function in a field, since it is handed out by itself and would lose `this` as a
   * method. `{ color: undefined }` goes out as `{ color: null }`, which keeps the wish to clear
   * the color.
   */
  readonly #changeLetters: LetterPaint['change'] = async (step, look) => {
    // What is named without a value would be lost on the way through records.
    const change = Object.fromEntries(Object.entries(look).map(([key, value]) => [key, value ?? null]));
    await this.#client.run('formatText', step, { look: change });
  };

  objects(): readonly DrawnObject[] {
    return this.#asPlaced(this.#sheet?.objects.all ?? []);
  }

  selected(): readonly DrawnObject[] {
    return this.#asPlaced(this.#sheet?.objects.selected ?? []);
  }

  select(ids: readonly string[]): void {
    this.#do(this.#client.run('selectObjects', ids));
  }

  /** Steps of the same kind aren't joined: each arrow key can be taken back. */
  place(name: string, moves: Moves): void {
    // Starts from `objects`, which has the frames put last. Two quick steps of 5 to the right from
    // 10 thus end at 20; from the told state alone, the second would end at 15 again. Objects
    // without a move are left out.
    const frames = this.objects().flatMap(({ id, frame }) => {
      const move = moves.get(id);
      return move ? [[id, carriedFrame(frame, move)] as const] : [];
    });
    // No command is sent when none of the ids is on the sheet.
    if (frames.length === 0) return;
    // Noted before the command goes out, so that a step that comes while it runs already builds on
    // it.
    for (const [id, frame] of frames) this.#placed.set(id, frame);
    this.#placing++;
    // Runs after a failure too: the noted frames then go, and the objects stand where the worker
    // last told. The failure itself passes on to `#do`.
    const done = this.#client.run('placeObjects', name, frames).finally(() => {
      this.#placing--;
      if (this.#placing === 0) this.#placed.clear();
    });
    this.#do(done);
  }

  #asPlaced(objects: readonly DrawnObject[]): readonly DrawnObject[] {
    // Usually nothing is under way, and the told list is returned as it is, without copies.
    if (this.#placed.size === 0) return objects;
    return objects.map(object => ({ ...object, frame: this.#placed.get(object.id) ?? object.frame }));
  }

  /** What the objects do with their sheet. */
  lastSections(): readonly FormatSection[] {
    const { duties } = this.#sheet?.objects ?? {};
    // Nothing told of duties, so there is no section at all.
    if (!duties) return [];
    // Sends the one duty that was switched and leaves the others unnamed. One that isn't told
    // shows as off.
    const duty = (id: 'locked' | 'printed', label: string) =>
      formatField<boolean>({ id, label, kind: 'switch', value: duties[id] === true }, on =>
        this.#do(this.#client.run('setObjectDuties', { [id]: on })),
      );
    const follows = formatField<NonNullable<ObjectDuties['follows']>>(
      {
        id: 'follows',
        label: tr('Placement'),
        isWide: true,
        kind: 'choice',
        choices: choicesOf([
          ['moveAndSize', tr('Move and Size with Cells')],
          ['move', tr('Move but Don’t Size with Cells')],
          ['nothing', tr('Don’t Move or Size with Cells')],
        ]),
        value: duties.follows ?? '',
      },
      chosen => this.#do(this.#client.run('setObjectDuties', { follows: chosen })),
    );
    // This order is the order of the fields in the section.
    const fields = [
      follows,
      duty('locked', tr('Locked While the Sheet Is Protected')),
      duty('printed', tr('Print Object')),
    ];
    return [{ label: tr('Properties'), fields }];
  }

  order(_name: string, move: StackMove): void {
    this.#do(this.#client.run('orderSelected', move));
  }

  format(name: string, ids: readonly string[], change: FormatChange): void {
    this.#do(this.#client.run('changeObjects', name, ids, change));
  }

  /** `paths` count in points of the sheet. */
  reshape(name: string, object: DrawnObject, paths: readonly FreeformPath[]): void {
    // The frame and the paths go in one command because they belong together: new points can
    // change the box that the paths are measured in.
    const { frame, geometryPaths } = reshapedObject(object, paths);
    this.#do(this.#client.run('reshapeObject', name, object.id, frame, geometryPaths));
  }

  lead(name: string, { id }: DrawnObject, to: LedLine): void {
    this.#do(this.#client.run('leadLine', name, id, to));
  }

  connections(line: string): Promise<Connections> {
    // The caller gets the promise, and with it any failure; `#do` isn't told.
    return this.#client.run('lineConnections', line);
  }

  cropTo({ id }: DrawnObject, frame: ObjectFrame, crop: RelativeRect): void {
    this.#do(this.#client.run('cropPicture', id, frame, crop));
  }

  async picture(id: string): Promise<Blob | undefined> {
    const picture = await this.#client.run('pictureOf', id);
    // Undefined passes through when the worker has no such picture.
    return picture && new Blob([picture.bytes as Uint8Array<ArrayBuffer>], { type: picture.type });
  }

  remove(): void {
    this.#do(this.#client.run('removeObjects'));
  }

  /**
   * Without an argument the copy lies 12 points to the right and 12 down.
   */
  duplicate(by = aside): void {
    this.#do(this.#client.run('duplicateObjects', by));
  }

  group(): void {
    this.#do(this.#client.run('groupSelected'));
  }

  async ungroup(): Promise<void> {
    // Awaited rather than given to `#do`, so the caller can go on once the group is gone and has
    // to handle a failure.
    await this.#client.run('ungroupSelected');
  }

  changed(): void {
    // An empty update alters nothing in the state and serves to reach its subscribers, the painter
    // among them.
    this.#client.state.update({});
  }

  get #sheet(): SheetState | undefined {
    // Asked for at each use and never kept, so that no getter answers from an older state.
    return this.#client.state.state();
  }
}
