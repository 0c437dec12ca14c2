// While the selected picture is cropped, its handles cut parts off instead of sizing it; what goes shows faintly.
import {
  CropGhost,
  type CroppedPicture,
  croppedSides,
  mirroredSides,
  wholePicture,
  withinPicture,
} from '#pages/shared/pictures/crop-ghost.ts';
import type { ObjectSurface } from '#pages/shared/surface/canvas-surface.ts';
import { ObjectHandles } from '#pages/shared/surface/object-handles.ts';
import type { SessionClient } from '#pages/sheet/link/session-client.ts';
import type { SheetObjects } from '#pages/sheet/objects/sheet-objects.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';

/**
 * Frames come in two kinds: those of the objects, and those of the surface, which handles and
 * ghost work with. toSurface and fromSurface lead from one to the other. PictureCrop takes
 * fromSurface and failed out of the stage and calls them on their own, so they must not rely on
 * this.
 */
export interface CropStage {
  readonly surface: ObjectSurface;
  readonly client: SessionClient;
  readonly objects: SheetObjects;
  toSurface(frame: ObjectFrame): ObjectFrame;
  fromSurface(frame: ObjectFrame): ObjectFrame;
  failed(error: unknown): void;
}

/**
 * The cropped object lives in the stage's objects, and show() reads it anew each time; only the
 * image is kept here. Pulling a handle just previews the cut, and letting go sends it to the
 * session.
 */
export class PictureCrop {
  readonly #stage: CropStage;
  readonly #ghost: CropGhost;
  #handles: ObjectHandles | undefined;
  /**
   * An id without dataUri means that the image was asked for but hasn't come.
   */
  #picture: { readonly id: string; readonly dataUri?: string } | undefined;

  constructor(stage: CropStage) {
    this.#stage = stage;
    // Here the frame stays and only the crop changes. The ghost tells the sides as they are seen,
    // so they are mirrored back before they are stored.
    this.#ghost = new CropGhost(stage.surface, crop => {
      const { objects, client, failed } = stage;
      const object = objects.cropped;
      if (!object) return;
      const stored = mirroredSides(crop, object.format);
      client.run('cropPicture', object.id, object.frame, stored).catch(failed);
    });
  }

  /** Whether the handles of the selected object are these. */
  get isOn(): boolean {
    return this.#stage.objects.cropped !== undefined;
  }

  show(): void {
    const { objects, client, failed } = this.#stage;
    const object = objects.cropped;
    if (!object) {
      this.#picture = undefined;
      this.#ghost.hide();
      this.#handles?.hide();
      return;
    }
    const { id } = object;
    // The id is noted before the answer comes, so further calls of show() don't ask for the same
    // image again.
    if (this.#picture?.id !== id) {
      this.#picture = { id };
      client.run('pictureToCrop', id).then(dataUri => {
        // An answer that comes after another picture was taken up, or after cropping ended, is
        // dropped. Otherwise show() runs once more, now with the image for the ghost.
        if (this.#picture?.id !== id || !dataUri) return;
        this.#picture = { id, dataUri };
        this.show();
      }, failed);
    }
    const frame = this.#frame()!;
    const picture = this.#cropped();
    if (picture) this.#ghost.show(picture, frame);
    // Made at the first crop and used again for later ones. A cancelled pull draws everything from
    // the stored state again.
    this.#handles ??= new ObjectHandles(this.#stage.surface, {
      change: pulled => this.#pulled(pulled),
      done: pulled => this.#crop(pulled),
      cancelled: () => this.show(),
    });
    this.#handles.show(frame, { resizes: true, rotates: false });
  }

  #frame(): ObjectFrame | undefined {
    const object = this.#stage.objects.cropped;
    return object && this.#stage.toSurface(object.frame);
  }

  /**
   * Stored sides belong to the picture before it is flipped, while the ghost needs them as seen.
   * mirroredSides is used in both directions, so applying it twice must give the sides back.
   */
  #cropped(): CroppedPicture | undefined {
    const { imageCrop, flipH = false, flipV = false } = this.#stage.objects.cropped?.format ?? {};
    const dataUri = this.#picture?.dataUri;
    return dataUri ? { dataUri, crop: mirroredSides(imageCrop, { flipH, flipV }), flipH, flipV } : undefined;
  }

  /**
   * Keeps the pulled frame within the whole picture, whose extent follows from the frame before
   * and its crop. Until the image has come there is no such limit, and the frame passes as it is.
   */
  #pulled(frame: ObjectFrame): ObjectFrame {
    const before = this.#frame();
    const picture = this.#cropped();
    if (!before || !picture) return frame;
    const after = withinPicture(frame, wholePicture(before, picture.crop));
    this.#ghost.show(picture, before, after);
    return after;
  }

  /**
   * Works out the new crop from the frames before and after the pull, both on the surface and with
   * the sides as seen. The frame and the sides are turned back to their stored form only when they
   * are sent.
   */
  #crop(after: ObjectFrame): void {
    const { objects, client, fromSurface, failed } = this.#stage;
    const [object, before] = [objects.cropped, this.#frame()];
    if (!object || !before) return;
    const { format } = object;
    const crop = croppedSides(before, mirroredSides(format.imageCrop, format), after);
    client.run('cropPicture', object.id, fromSurface(after), mirroredSides(crop, format)).catch(failed);
  }
}
