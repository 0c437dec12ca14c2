// The parts of a picture that are cut off, shown faintly while it is cropped. The picture can be pulled beneath its frame.
import type { RelativeRect } from '#drawing/model/paint.ts';
import type { ObjectSurface, Point } from '#pages/shared/surface/canvas-surface.ts';
import { drag } from '#pages/shared/surface/drag.ts';
import { type ObjectFrame, turned } from '#shapes/place/object-frame.ts';
import type { Box } from '#types/scene.ts';

const nothing: RelativeRect = { left: 0, top: 0, right: 0, bottom: 0 };

interface Flips {
  readonly flipH?: boolean;
  readonly flipV?: boolean;
}

export interface CroppedPicture extends Flips {
  readonly dataUri: string;
  /** What its frame doesn't show as the picture lies there, as shares of the whole. */
  readonly crop?: RelativeRect;
}

/** The sides of a mirrored picture as they are seen from those that a document stores, and the other way round. */
export const mirroredSides = (
  { left, top, right, bottom }: RelativeRect = nothing,
  { flipH, flipV }: Flips,
): RelativeRect => ({
  left: flipH ? right : left,
  right: flipH ? left : right,
  top: flipV ? bottom : top,
  bottom: flipV ? top : bottom,
});

/** Where the whole picture lies of which a frame shows a part; both are turned about the frame's middle. */
export function wholePicture({ x, y, width, height }: Box, crop = nothing): Box {
  const across = width / (1 - crop.left - crop.right);
  const down = height / (1 - crop.top - crop.bottom);
  return { x: x - crop.left * across, y: y - crop.top * down, width: across, height: down };
}

/** The frame after its handles were pulled, never beyond the picture. Turned ones go as far as somebody pulls them. */
export function withinPicture(frame: ObjectFrame, whole: Box): ObjectFrame {
  if (frame.rotation !== 0) return frame;
  const [left, top] = [Math.max(frame.x, whole.x), Math.max(frame.y, whole.y)];
  const right = Math.min(frame.x + frame.width, whole.x + whole.width);
  const bottom = Math.min(frame.y + frame.height, whole.y + whole.height);
  return { ...frame, x: left, y: top, width: Math.max(1, right - left), height: Math.max(1, bottom - top) };
}

/** What the sides have lost once the frame of a picture was pulled to another one. */
export function croppedSides(before: ObjectFrame, crop = nothing, after: Box): RelativeRect {
  const [lostX, lostY] = [before.width - after.width, before.height - after.height];
  const moved = { x: after.x - before.x - lostX / 2, y: after.y - before.y - lostY / 2 };
  const shift = turned(moved, -before.rotation);
  const whole = wholePicture(before, crop);
  return {
    left: crop.left + (lostX / 2 + shift.x) / whole.width,
    right: crop.right + (lostX / 2 - shift.x) / whole.width,
    top: crop.top + (lostY / 2 + shift.y) / whole.height,
    bottom: crop.bottom + (lostY / 2 - shift.y) / whole.height,
  };
}

/** What the sides lose once the picture was pulled beneath its frame, which it still fills. */
export function pulledBeneath(frame: ObjectFrame, crop = nothing, by: Point): RelativeRect {
  const whole = wholePicture(frame, crop);
  const { x, y } = turned(by, -frame.rotation);
  const share = (distance: number, size: number, before: number, after: number) =>
    Math.max(-Math.max(after, 0), Math.min(Math.max(before, 0), distance / size));
  const across = share(x, whole.width, crop.left, crop.right);
  const down = share(y, whole.height, crop.top, crop.bottom);
  return {
    left: crop.left - across,
    right: crop.right + across,
    top: crop.top - down,
    bottom: crop.bottom + down,
  };
}

export class CropGhost {
  readonly #surface: ObjectSurface;
  /** Lies over the whole picture, and takes hold of it. */
  readonly #grip = document.createElement('div');
  #shown: { readonly picture: CroppedPicture; readonly frame: ObjectFrame } | undefined;
  readonly #cutOff = document.createElement('div');
  /** What a pulled frame takes in again. */
  readonly #back = document.createElement('div');

  /** `moved` hears what the sides lose after the picture was pulled beneath its frame. */
  constructor(surface: ObjectSurface, moved: (crop: RelativeRect) => void) {
    this.#surface = surface;
    for (const element of [this.#grip, this.#back, this.#cutOff]) {
      element.className = 'crop-ghost';
      element.hidden = true;
      surface.overlay.prepend(element);
    }
    for (const element of [this.#back, this.#cutOff]) {
      const image = document.createElement('img');
      image.alt = '';
      element.append(image);
    }
    this.#grip.dataset.grip = 'true';
    this.#grip.addEventListener('pointerdown', event => this.#pull(event, moved));
    this.#cutOff.style.opacity = '0.35';
  }

  hide(): void {
    this.#grip.hidden = true;
    this.#cutOff.hidden = true;
    this.#back.hidden = true;
  }

  /** `frame` is where the picture is seen, `pulled` what its handles would leave of it. */
  show(picture: CroppedPicture, frame: ObjectFrame, pulled?: ObjectFrame): void {
    const whole = wholePicture(frame, picture.crop);
    if (!pulled) {
      this.#shown = { picture, frame };
      this.#put(this.#grip, whole, frame);
    }
    this.#paint(this.#cutOff, picture, whole, frame);
    this.#cutOff.style.clipPath = `polygon(evenodd, 0 0, 100% 0, 100% 100%, 0 100%, 0 0, ${cornersOf(frame, whole, frame)})`;
    if (!pulled) {
      this.#back.hidden = true;
      return;
    }
    this.#paint(this.#back, picture, whole, frame);
    this.#back.style.clipPath = `polygon(${cornersOf(pulled, whole, frame)})`;
  }

  #pull(start: PointerEvent, moved: (crop: RelativeRect) => void): void {
    const shown = this.#shown;
    if (start.button !== 0 || !shown) return;
    start.preventDefault();
    start.stopPropagation();
    const { picture, frame } = shown;
    const from = this.#surface.pointAt(start);
    let crop: RelativeRect | undefined;
    drag(this.#surface, start, {
      move: point => {
        crop = pulledBeneath(frame, picture.crop, { x: point.x - from.x, y: point.y - from.y });
        this.show({ ...picture, crop }, frame, frame);
      },
      end: cancelled => {
        if (crop && !cancelled) moved(crop);
        else this.show(picture, frame);
      },
    });
  }

  #paint(element: HTMLElement, picture: CroppedPicture, whole: Box, frame: ObjectFrame): void {
    const { dataUri, flipH, flipV } = picture;
    const image = element.querySelector('img')!;
    if (image.src !== dataUri) image.src = dataUri;
    image.style.scale = `${flipH ? -1 : 1} ${flipV ? -1 : 1}`;
    this.#put(element, whole, frame);
  }

  #put(element: HTMLElement, whole: Box, frame: ObjectFrame): void {
    element.hidden = false;
    this.#surface.place(element, whole);
    const x = frame.x + frame.width / 2 - whole.x;
    const y = frame.y + frame.height / 2 - whole.y;
    element.style.transformOrigin = `${share(x, whole.width)} ${share(y, whole.height)}`;
    element.style.transform += ` rotate(${frame.rotation}deg)`;
  }
}

const share = (value: number, size: number) => `${(value / size) * 100}%`;

/** A frame's corners as shares of the whole picture, whose frame is turned about its middle. */
function cornersOf(pulled: ObjectFrame, whole: Box, frame: ObjectFrame): string {
  const middle = { x: frame.x + frame.width / 2, y: frame.y + frame.height / 2 };
  const by = turned(
    { x: pulled.x + pulled.width / 2 - middle.x, y: pulled.y + pulled.height / 2 - middle.y },
    -frame.rotation,
  );
  const left = middle.x + by.x - pulled.width / 2 - whole.x;
  const top = middle.y + by.y - pulled.height / 2 - whole.y;
  const [x1, x2] = [left, left + pulled.width].map(value => share(value, whole.width));
  const [y1, y2] = [top, top + pulled.height].map(value => share(value, whole.height));
  return `${x1} ${y1}, ${x2} ${y1}, ${x2} ${y2}, ${x1} ${y2}, ${x1} ${y1}`;
}
