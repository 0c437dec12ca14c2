// The frames of the selected objects over the grid, with the handles of the one that was pressed last.
import type { ObjectSurface, Point } from '#pages/shared/surface/canvas-surface.ts';
import type { ObjectFrame } from '#pages/shared/surface/object-frame.ts';
import { ObjectHandles } from '#pages/shared/surface/object-handles.ts';
import type { SessionClient } from '#pages/sheet/link/session-client.ts';
import type { SheetState } from '#pages/sheet/worker/session/sheet-state.ts';
import type { Box } from '#types/scene.ts';
import type { SelectedObject } from './object-actions.ts';
import { type GridLines, snapBoxToGrid } from './snap-to-grid.ts';

export interface FramesHost {
  /** Behind it lies the grid's canvas, as large as this. */
  readonly overlay: HTMLElement;
  readonly client: SessionClient;
  /** Device pixels for one CSS pixel. */
  scale(): number;
  failed(error: unknown): void;
}

export class ObjectFrames {
  readonly #host: FramesHost;
  readonly #handles: ObjectHandles;
  #selected: readonly SelectedObject[] = [];
  #scroll: Point = { x: 0, y: 0 };
  #pulled: SelectedObject | undefined;
  /** Asked for when they are needed first. */
  #lines: GridLines | undefined;

  constructor(host: FramesHost) {
    this.#host = host;
    const { overlay, client } = host;
    const surface: ObjectSurface = {
      element: overlay as HTMLDivElement,
      overlay: overlay as HTMLDivElement,
      pointAt: ({ clientX, clientY }) => {
        const { left, top } = overlay.getBoundingClientRect();
        return { x: clientX - left + this.#scroll.x, y: clientY - top + this.#scroll.y };
      },
      place: (element, box) => this.#place(element, box),
      scrollBy: (x, y) => {
        client.run('scrollBy', x * host.scale(), y * host.scale()).catch(host.failed);
      },
    };
    this.#handles = new ObjectHandles(surface, {
      change: (frame, how, { altKey }) => (altKey && how !== 'rotate' ? this.#snapped(frame) : frame),
      done: frame => {
        this.#lines = undefined;
        const scale = host.scale();
        const { x, y, width, height, ...rest } = frame;
        const pulled = { x: x * scale, y: y * scale, width: width * scale, height: height * scale, ...rest };
        if (this.#pulled) client.run('pullObject', this.#pulled.id, pulled).catch(host.failed);
      },
      cancelled: () => {},
    });
  }

  show({ objects, scroll }: SheetState): void {
    const scale = this.#host.scale();
    if (scroll.x !== this.#scroll.x * scale || scroll.y !== this.#scroll.y * scale) this.#lines = undefined;
    this.#scroll = { x: scroll.x / scale, y: scroll.y / scale };
    this.#selected = objects;
    const shown = objects.find(each => each.id === this.#pulled?.id) ?? objects.at(-1);
    this.#pulled = shown;
    if (!shown) {
      this.#handles.hide();
      return;
    }
    const { x, y, width, height, rotation } = shown.frame;
    const frame = { x: x / scale, y: y / scale, width: width / scale, height: height / scale, rotation };
    this.#handles.show(frame, { rotates: shown.turns, keepsRatio: shown.keepsRatio });
  }

  /** The object was pressed, and follows the pointer from here on. */
  startMove(id: string, event: PointerEvent): void {
    const object = this.#selected.find(each => each.id === id);
    if (!object) return;
    this.#pulled = object;
    this.#handles.startMove(event);
  }

  #snapped(frame: ObjectFrame): ObjectFrame {
    const { client, failed, scale } = this.#host;
    if (!this.#pulled) return frame;
    if (!this.#lines) {
      client.run('gridLines').then(lines => {
        const inPage = (places: readonly number[]) => places.map(place => place / scale());
        this.#lines = { x: inPage(lines.x), y: inPage(lines.y) };
      }, failed);
      return frame;
    }
    const { x, y, width, height } = this.#pulled.frame;
    const before = { x: x / scale(), y: y / scale(), width: width / scale(), height: height / scale() };
    return snapBoxToGrid(frame, this.#lines, before);
  }

  #place({ style }: HTMLElement | SVGElement, { x, y, width, height }: Box): void {
    style.transform = `translate(${x - this.#scroll.x}px, ${y - this.#scroll.y}px)`;
    style.width = `${width}px`;
    style.height = `${height}px`;
  }
}
