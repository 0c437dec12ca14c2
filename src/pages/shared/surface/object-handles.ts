// The frame around a selected object, with handles that resize and turn it.

import {
  type ObjectFrame,
  type ResizeHandle,
  resized,
  resizeHandles,
  rotatedTo,
  sideOf,
} from '#shapes/place/object-frame.ts';
import type { ObjectSurface, Point } from './canvas-surface.ts';
import { type DragHandlers, drag } from './drag.ts';

export type FrameChange = 'move' | 'resize' | 'rotate';

export interface HandleHandlers {
  /** While the pointer moves, for a preview; answer another frame to snap to guides. */
  change(frame: ObjectFrame, how: FrameChange, event: PointerEvent): ObjectFrame;
  /** The pointer was let go somewhere else: now it is an edit. */
  done(frame: ObjectFrame, how: FrameChange, event?: PointerEvent): void;
  /** The object was only pressed and let go. */
  clicked?(event?: PointerEvent): void;
  /** Escape: show the object where it was. */
  cancelled(frame: ObjectFrame): void;
}

export interface HandleOptions {
  readonly resizes?: boolean;
  readonly rotates?: boolean;
  /** Only these handles; all without it. */
  readonly handles?: readonly ResizeHandle[] | undefined;
  /** Whether a line shows around the object. */
  readonly hasFrame?: boolean;
  /** Corners keep the proportion, and Shift sets it free; without this, the other way round. */
  readonly keepsRatio?: boolean;
}

/** A press that moves less than this is a click. */
const clickPixels = 3;

/** In pixels of the screen. */
const flat = 20;

export class ObjectHandles {
  readonly #surface: ObjectSurface;
  readonly #handlers: HandleHandlers;
  readonly #element = document.createElement('div');
  #frame: ObjectFrame | undefined;
  #options: HandleOptions = {};

  constructor(surface: ObjectSurface, handlers: HandleHandlers) {
    this.#surface = surface;
    this.#handlers = handlers;
    this.#element.className = 'object-handles';
    this.#element.hidden = true;
    for (const handle of resizeHandles) this.#addHandle(handle);
    this.#addHandle('rotate');
    surface.overlay.append(this.#element);
  }

  /** Call again after zooming. */
  show(frame: ObjectFrame, options: HandleOptions = this.#options): void {
    this.#frame = frame;
    this.#options = options;
    this.#element.hidden = false;
    this.#element.dataset.resizes = String(options.resizes ?? true);
    this.#element.dataset.rotates = String(options.rotates ?? true);
    this.#element.dataset.frame = String(options.hasFrame ?? true);
    this.#surface.place(this.#element, frame);
    this.#chooseHandles(options.handles);
    this.#element.style.transform += ` rotate(${frame.rotation}deg)`;
    this.#pointCursors(frame.rotation);
  }

  /** Those in the middle of a side would cover a flat object, and leave nothing to take hold of. */
  #chooseHandles(wanted: readonly ResizeHandle[] = resizeHandles): void {
    const { width, height } = this.#element.style;
    const covers = (handle: string) =>
      wanted.length > 1 && handle.length === 1 && parseFloat(/[ns]/.test(handle) ? height : width) < flat;
    for (const element of this.#element.querySelectorAll<HTMLElement>('[data-handle]')) {
      const handle = element.dataset.handle!;
      element.hidden =
        handle !== 'rotate' && (!(wanted as readonly string[]).includes(handle) || covers(handle));
    }
  }

  hide(): void {
    if (!this.#frame) return;
    this.#frame = undefined;
    this.#element.hidden = true;
  }

  /**
   * The object itself was pressed; from here on it follows the pointer, which may have moved on to `latest`. Shift
   * keeps it on one line.
   */
  startMove(event: PointerEvent, latest?: PointerEvent): void {
    const moved = (frame: ObjectFrame, by: Point, { shiftKey }: PointerEvent) => {
      const along = Math.abs(by.x) >= Math.abs(by.y);
      const x = shiftKey && !along ? 0 : by.x;
      const y = shiftKey && along ? 0 : by.y;
      return { ...frame, x: frame.x + x, y: frame.y + y };
    };
    this.#start(event, 'move', moved, latest);
  }

  #addHandle(handle: ResizeHandle | 'rotate'): void {
    const element = document.createElement('span');
    element.dataset.handle = handle;
    element.addEventListener('pointerdown', event => {
      event.preventDefault();
      event.stopPropagation();
      if (handle === 'rotate') this.#startRotation(event);
      else this.#startResize(event, handle);
    });
    this.#element.append(element);
  }

  #startResize(event: PointerEvent, handle: ResizeHandle): void {
    const isCorner = handle.length === 2;
    this.#start(event, 'resize', (frame, by, { shiftKey, ctrlKey }) =>
      resized(frame, handle, by, {
        keepsRatio: isCorner && shiftKey !== (this.#options.keepsRatio ?? false),
        fromMiddle: ctrlKey,
      }),
    );
  }

  #startRotation(event: PointerEvent): void {
    this.#start(event, 'rotate', (frame, _by, { shiftKey }, point) => rotatedTo(frame, point, shiftKey));
  }

  #start(
    start: PointerEvent,
    how: FrameChange,
    changed: (frame: ObjectFrame, by: Point, event: PointerEvent, point: Point) => ObjectFrame,
    latest?: PointerEvent,
  ): void {
    const before = this.#frame;
    if (!before || start.button !== 0) return;
    const from = this.#surface.pointAt(start);
    let now: ObjectFrame | undefined;
    const handlers: DragHandlers = {
      move: (point, event) => {
        const far = Math.hypot(event.clientX - start.clientX, event.clientY - start.clientY) >= clickPixels;
        if (!now && !far) return;
        const by = { x: point.x - from.x, y: point.y - from.y };
        now = this.#handlers.change(changed(before, by, event, point), how, event);
        this.show(now);
      },
      end: (cancelled, event) => {
        if (!now) {
          if (!cancelled && how === 'move') this.#handlers.clicked?.(event);
          return;
        }
        if (!cancelled) return void this.#handlers.done(now, how, event);
        this.show(before);
        this.#handlers.cancelled(before);
      },
    };
    drag(this.#surface, start, handlers, latest);
  }

  /** A handle's cursor shows the direction in which it pulls on the screen, also where the object is turned. */
  #pointCursors(rotation: number): void {
    const cursors = ['ns-resize', 'nesw-resize', 'ew-resize', 'nwse-resize'];
    for (const element of this.#element.querySelectorAll<HTMLElement>('[data-handle]')) {
      const handle = element.dataset.handle as ResizeHandle | 'rotate';
      if (handle === 'rotate') continue;
      const { x, y } = sideOf(handle);
      const degrees = (Math.atan2(x, -y) * 180) / Math.PI + rotation;
      element.style.cursor = cursors[((Math.round(degrees / 45) % 4) + 4) % 4];
    }
  }
}
