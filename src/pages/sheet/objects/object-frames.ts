// The selected objects over the grid: their frames and handles, which lead them along guides or the lines of cells.
import type { InnerObjects } from '#pages/shared/objects/place/inner-handles.ts';
import { ObjectMoves } from '#pages/shared/objects/place/object-moves.ts';
import { PointEditing } from '#pages/shared/objects/place/point-editing.ts';
import type { ObjectSurface, Point } from '#pages/shared/surface/canvas-surface.ts';
import type { SessionClient } from '#pages/sheet/link/session-client.ts';
import { PictureCrop } from '#pages/sheet/objects/pictures/picture-crop.ts';
import type { SheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import type { Box } from '#types/scene.ts';
import type { SheetObjects } from './sheet-objects.ts';
import { type GridLines, snapBoxToGrid } from './snap-to-grid.ts';

/**
 * What the frames need from the page around them. `failed` and `scale` are also taken off the host
 * and called on their own, so an implementation must not rely on `this` in them.
 */
export interface FramesHost {
  /** Behind it lies the grid's canvas, as large as this. */
  readonly overlay: HTMLElement;
  readonly client: SessionClient;
  readonly objects: SheetObjects;
  /** The elements of a selected chart. */
  readonly inner: InnerObjects;
  focus(): void;
  /** Device pixels for one CSS pixel. */
  scale(): number;
  failed(error: unknown): void;
}

/**
 * Three kinds of coordinates meet here: objects are in points, the surface is in CSS pixels that
 * count the scroll, and the session's state is in device pixels. Cropping, point editing and
 * moving share one surface and one pair of conversions, so a frame means the same to each of them.
 */
export class ObjectFrames {
  readonly #host: FramesHost;
  readonly #moves: ObjectMoves;
  readonly #points: PointEditing;
  readonly #crop: PictureCrop;
  /**
   * In CSS pixels, as of the last `show`. `pointAt` adds it and `#place` takes it off, so both
   * have to use the same value.
   */
  #scroll: Point = { x: 0, y: 0 };
  /** Asked for when they are needed first. */
  #lines: GridLines | undefined;

  constructor(host: FramesHost) {
    this.#host = host;
    const { overlay, client } = host;
    const surface: ObjectSurface = {
      element: overlay as HTMLDivElement,
      overlay: overlay as HTMLDivElement,
      // With the overlay's left edge at 100 and a scroll of 50, a pointer at 300 is at 250 on the
      // surface.
      pointAt: ({ clientX, clientY }) => {
        const { left, top } = overlay.getBoundingClientRect();
        return { x: clientX - left + this.#scroll.x, y: clientY - top + this.#scroll.y };
      },
      place: (element, box) => this.#place(element, box),
      scrollBy: (x, y) => {
        // The session counts in device pixels. `#scroll` stays as it is until `show` brings a new
        // state.
        client.run('scrollBy', x * host.scale(), y * host.scale()).catch(host.failed);
      },
    };
    this.#crop = new PictureCrop({
      surface,
      client,
      objects: host.objects,
      toSurface: frame => this.#toSurface(frame),
      fromSurface: frame => this.#fromSurface(frame),
      failed: error => host.failed(error),
    });
    // In the getters of the literal below, `this` is the literal itself, so they reach the private
    // members through arrow functions made out here.
    const unit = () => this.#unit;
    this.#points = new PointEditing({
      surface,
      editor: host.objects,
      toSurface: frame => this.#toSurface(frame),
      fromSurface: frame => this.#fromSurface(frame),
      // `#moves` is assigned further down, so this must not be called before the constructor gets
      // there.
      refresh: () => this.#moves.show(),
      reshape: (name, object, paths) => host.objects.reshape(name, object, paths),
    });
    host.objects.points = this.#points;
    const isBusy = () => this.#crop.isOn || this.#points.isOn;
    this.#moves = new ObjectMoves({
      surface,
      editor: host.objects,
      get zoom() {
        return unit();
      },
      get isBusy() {
        return isBusy();
      },
      toSurface: frame => this.#toSurface(frame),
      fromSurface: frame => this.#fromSurface(frame),
      copy: by => host.objects.duplicate(by),
      inner: host.inner,
      focus: () => host.focus(),
      settle: (before, frame, { altKey }) => (altKey ? this.#onGrid(before, frame) : frame),
    });
  }

  show({ scroll }: SheetState): void {
    const scale = this.#host.scale();
    // The comparison is in device pixels, as the state gives them. After a scroll the next snap
    // has to ask for the lines anew.
    if (scroll.x !== this.#scroll.x * scale || scroll.y !== this.#scroll.y * scale) this.#lines = undefined;
    // Has to come before the three calls below, because placing an element reads it.
    this.#scroll = { x: scroll.x / scale, y: scroll.y / scale };
    this.#moves.show();
    this.#points.show();
    this.#crop.show();
  }

  /** An object was pressed, and follows the pointer, which has moved on to `latest`. */
  startMove(event: PointerEvent, afterClick: () => void, latest: PointerEvent): void {
    this.#moves.startMove(event, afterClick, latest);
  }

  /** A menu is to open there. */
  point(event: MouseEvent): Promise<void> {
    return this.#moves.point(event);
  }

  /** An object was pressed and let go at once. */
  click(event: PointerEvent, afterClick: () => void): void {
    this.#moves.click(event, afterClick);
  }

  /** Pixels of the page for a point of an object. */
  get #unit(): number {
    // The state gives device pixels for a point: 3 of them at a scale of 2 make 1.5 CSS pixels.
    return this.#state.unit / this.#host.scale();
  }

  get #state() {
    // Throws while the client has no state yet, so nothing can be converted before there is one.
    return this.#host.client.state.state()!.objects;
  }

  #corner(): Point {
    const { corner } = this.#state;
    const scale = this.#host.scale();
    return { x: corner.x / scale, y: corner.y / scale };
  }

  #toSurface<Frame extends Box>(frame: Frame): Frame {
    const [unit, corner] = [this.#unit, this.#corner()];
    const width = frame.width * unit;
    // In a mirrored sheet x runs leftwards from the corner, and the frame's far edge becomes its
    // left one: with the corner at 500 and a unit of 2, x 10 and width 20 give 500 - 20 - 40 =
    // 440.
    const x = this.#state.mirrored ? corner.x - frame.x * unit - width : corner.x + frame.x * unit;
    return { ...frame, x, y: corner.y + frame.y * unit, width, height: frame.height * unit };
  }

  #fromSurface<Frame extends Box>(frame: Frame): Frame {
    const [unit, corner] = [this.#unit, this.#corner()];
    // Undoes `#toSurface`: 500 - 440 - 40 = 20, which the unit of 2 turns back into 10.
    const x = this.#state.mirrored ? corner.x - frame.x - frame.width : frame.x - corner.x;
    const size = { width: frame.width / unit, height: frame.height / unit };
    return { ...frame, x: x / unit, y: (frame.y - corner.y) / unit, ...size };
  }

  #onGrid(before: ObjectFrame, frame: ObjectFrame): ObjectFrame {
    const { client, failed, scale } = this.#host;
    // The lines come from the session later, while a drag needs its frame at once. So frames pass
    // unsnapped until the answer is there, and each call until then asks again.
    if (!this.#lines) {
      client.run('gridLines').then(lines => {
        const inPage = (places: readonly number[]) => places.map(place => place / scale());
        this.#lines = { x: inPage(lines.x), y: inPage(lines.y) };
      }, failed);
      return frame;
    }
    return this.#fromSurface(snapBoxToGrid(this.#toSurface(frame), this.#lines, this.#toSurface(before)));
  }

  #place({ style }: HTMLElement | SVGElement, { x, y, width, height }: Box): void {
    style.transform = `translate(${x - this.#scroll.x}px, ${y - this.#scroll.y}px)`;
    style.width = `${width}px`;
    style.height = `${height}px`;
  }
}
