// While a picture is cropped, its handles cut parts off instead of sizing it; what goes shows faintly.
import type { DrawingPlace } from '#docx/edit/objects/find-drawing.ts';
import { cropPicture } from '#docx/edit/objects/pictures/crop-picture.ts';
import { moveDrawing } from '#docx/edit/objects/place/move-drawing.ts';
import { together } from '#docx/edit/session/together.ts';
import type { DrawingImage } from '#docx/model/drawing.ts';
import {
  CropGhost,
  type CroppedPicture,
  croppedSides,
  mirroredSides,
  wholePicture,
  withinPicture,
} from '#pages/shared/pictures/crop-ghost.ts';
import { ObjectHandles } from '#pages/shared/surface/object-handles.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { pictureUri } from '#painting/pictures/named-pictures.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import { tr } from '#types/tr.ts';
import { pointsPerPixel } from '#types/units.ts';
import type { ShownObject } from './object-places.ts';

/**
 * What show found out about the selected picture, kept for the callbacks of the ghost and the
 * handles.
 */
interface Cropped {
  readonly object: ShownObject;
  readonly picture: CroppedPicture;
  readonly place: DrawingPlace;
  readonly page: number;
}

/**
 * A picture passes from show into #cropped, and #showAgain draws the ghost and handles from it.
 * During a drag #pulled limits the frame and redraws the ghost without touching the document;
 * letting go runs #crop, which makes the edit.
 */
export class CropMode {
  readonly #view: WordRooms;
  readonly #ghost: CropGhost;
  /** Made when somebody crops for the first time. */
  #handles: ObjectHandles | undefined;
  #isOn = false;
  /**
   * Undefined while nothing can be cropped, so each callback checks it first.
   */
  #cropped: Cropped | undefined;

  constructor(view: WordRooms) {
    this.#view = view;
    // The ghost reports the crop as the picture is seen. mirroredSides turns it back to the sides
    // of the unflipped picture before it is written.
    this.#ghost = new CropGhost(view.pages.surface, crop => {
      if (!this.#cropped) return;
      const { place, picture } = this.#cropped;
      view.edit(tr('Crop Picture'), cropPicture(place, mirroredSides(crop, picture)));
    });
  }

  get isOn(): boolean {
    return this.#isOn;
  }

  /**
   * Only flips the flag. The handles come or go with the next call of show.
   */
  toggle(): void {
    this.#isOn = !this.#isOn;
  }

  /**
   * The flag goes first, then show without an object drops #cropped and hides ghost and handles.
   */
  end(): void {
    this.#isOn = false;
    this.show(undefined, 0);
  }

  /** Puts the handles at the one selected picture. */
  show(object: ShownObject | undefined, page: number): void {
    const place = object && this.#view.objects.placeOf(object);
    // Only a model with a dataUri is a picture; other objects end up hiding the handles.
    const model = object && 'dataUri' in object.model ? object.model : undefined;
    const picture = this.#isOn && model && asSeen(model);
    this.#cropped = place && picture ? { object: object!, picture, place, page } : undefined;
    if (this.#cropped) this.#showAgain();
    else {
      this.#ghost.hide();
      this.#handles?.hide();
    }
  }

  /**
   * Also runs when a drag is cancelled: the stored crop wasn't changed by the drag, so drawing
   * from it restores the earlier state.
   */
  #showAgain(): void {
    const frame = this.#frame();
    if (!frame || !this.#cropped) return;
    this.#ghost.show(this.#cropped.picture, frame);
    // The handles are made once and reused for later pictures. That works because their callbacks
    // read #cropped when they are called.
    this.#handles ??= new ObjectHandles(this.#view.pages.surface, {
      change: pulled => this.#pulled(pulled),
      done: pulled => this.#crop(pulled),
      cancelled: () => this.#showAgain(),
    });
    this.#handles.show(frame, { resizes: !this.#view.readOnly, rotates: false });
  }

  #frame(): ObjectFrame | undefined {
    if (!this.#cropped) return undefined;
    const { object, page } = this.#cropped;
    return { ...this.#view.pages.placed(page, object.frame), rotation: object.frame.rotation };
  }

  /**
   * The frame can't grow beyond the whole picture, which is worked out from the frame before the
   * drag and the crop it already had. The returned frame is the limited one.
   */
  #pulled(frame: ObjectFrame): ObjectFrame {
    const before = this.#frame();
    if (!before || !this.#cropped) return frame;
    const { picture } = this.#cropped;
    const after = withinPicture(frame, wholePicture(before, picture.crop));
    this.#ghost.show(picture, before, after);
    return after;
  }

  #crop(after: ObjectFrame): void {
    const before = this.#frame();
    if (!before || !this.#cropped) return;
    const { object, picture, place } = this.#cropped;
    // Frames on the surface are in pixels, the document's in points. Pulling the left side 10
    // pixels inwards gives a dx of 10 * pointsPerPixel; pulling the right side gives 0.
    const [dx, dy] = [(after.x - before.x) * pointsPerPixel, (after.y - before.y) * pointsPerPixel];
    const corner = { x: object.frame.x + dx, y: object.frame.y + dy };
    // A picture in a line of text takes its place from the text, so only its crop changes.
    // Floating pictures and members of a group are moved as well, so that the part that remains
    // stays where it was seen.
    const staysInLine = object.inline && object.member === undefined;
    this.#view.edit(
      tr('Crop Picture'),
      together(
        cropPicture(place, mirroredSides(croppedSides(before, picture.crop, after), picture)),
        ...(staysInLine ? [] : [moveDrawing(place, { dx, dy, ...corner })]),
      ),
    );
  }
}

/**
 * Flips of the frame within a group count before the model's own. The crop is mirrored along: in a
 * picture flipped sideways, what is cut from its left is missing on the right as seen.
 */
function asSeen(model: DrawingImage): CroppedPicture {
  const { flipH = false, flipV = false } = model.memberFrame ?? model;
  const crop = mirroredSides(model.crop, { flipH, flipV });
  return { dataUri: pictureUri(model.dataUri), crop, flipH, flipV };
}
