// The parts of a picture that are cut off, shown faintly while it is cropped.
import type { RelativeRect } from '#drawing/model/paint.ts';
import type { ObjectSurface } from '#pages/shared/surface/canvas-surface.ts';
import { type ObjectFrame, turned } from '#shapes/place/object-frame.ts';
import type { Box } from '#types/scene.ts';

const nothing: RelativeRect = { left: 0, top: 0, right: 0, bottom: 0 };

export interface CroppedPicture {
  readonly dataUri: string;
  /** What its frame doesn't show, as shares of the whole picture. */
  readonly crop?: RelativeRect;
}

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

export class CropGhost {
  readonly #surface: Pick<ObjectSurface, 'overlay' | 'place'>;
  readonly #cutOff = document.createElement('img');
  /** What a pulled frame takes in again. */
  readonly #back = document.createElement('img');

  constructor(surface: Pick<ObjectSurface, 'overlay' | 'place'>) {
    this.#surface = surface;
    for (const element of [this.#back, this.#cutOff]) {
      element.className = 'crop-ghost';
      element.alt = '';
      element.hidden = true;
      surface.overlay.prepend(element);
    }
    this.#cutOff.style.opacity = '0.35';
  }

  hide(): void {
    this.#cutOff.hidden = true;
    this.#back.hidden = true;
  }

  /** `frame` is where the picture is seen, `pulled` what its handles would leave of it. */
  show({ dataUri, crop }: CroppedPicture, frame: ObjectFrame, pulled?: ObjectFrame): void {
    const whole = wholePicture(frame, crop);
    this.#put(this.#cutOff, dataUri, whole, frame);
    this.#cutOff.style.clipPath = `polygon(evenodd, 0 0, 100% 0, 100% 100%, 0 100%, 0 0, ${cornersOf(frame, whole, frame)})`;
    if (!pulled) {
      this.#back.hidden = true;
      return;
    }
    this.#put(this.#back, dataUri, whole, frame);
    this.#back.style.clipPath = `polygon(${cornersOf(pulled, whole, frame)})`;
  }

  #put(element: HTMLImageElement, dataUri: string, whole: Box, frame: ObjectFrame): void {
    if (element.src !== dataUri) element.src = dataUri;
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
