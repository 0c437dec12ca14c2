// Pulls what is chosen within a selected object, such as the legend of a chart.
import type { ObjectSurface } from '#pages/shared/surface/canvas-surface.ts';
import { ObjectHandles } from '#pages/shared/surface/object-handles.ts';
import type { ObjectFrame, ResizeHandle } from '#shapes/place/object-frame.ts';
import type { Box } from '#types/scene.ts';
import type { InnerText } from './inner-text.ts';

/** What can be chosen within a single selected object. Places count in fractions of the object's frame. */
export interface InnerObjects {
  /** A selected object was clicked once more. */
  pick(at: { readonly x: number; readonly y: number }): void;
  /** A menu opens there: what it is about is chosen first. */
  point?(at: { readonly x: number; readonly y: number }): Promise<void>;
  chosen(): InnerObject | undefined;
  /** What stands in empty texts while the object is selected, and nowhere else. */
  prompts?(): readonly InnerPrompt[];
  /** The chosen one was pulled there. */
  place?(box: Box): void;
  /** A double click on the chosen one. */
  open?(): void;
  /** Deletes the chosen one alone; `false` where nothing is chosen that can go. */
  remove?(): boolean;
  /** Stands to the right of the selected object. */
  beside?(): HTMLElement | undefined;
  /** Given by whoever shows what is chosen: to be called when that is something else. */
  refresh?: () => void;
  /** Given likewise: opens the text of what is chosen. `typed` takes its place; whether there is a text. */
  type?: (typed?: string) => boolean;
}

export interface InnerObject {
  readonly box: Box;
  /** It follows the pointer. */
  readonly moves?: boolean;
  /** Those by which it is made larger and smaller. */
  readonly handles?: readonly ResizeHandle[];
  readonly text?: InnerText;
}

export type InnerPrompt = Required<Omit<InnerText, 'box' | 'take' | 'letters'>>;

/** Lines are thin: how far beside them a press may be. */
const reach = 3;

export const innerFrame = (
  { x, y, width, height }: ObjectFrame,
  { box }: Pick<InnerObject, 'box'>,
): ObjectFrame => ({
  x: x + box.x * width,
  y: y + box.y * height,
  width: box.width * width,
  height: box.height * height,
  rotation: 0,
});

export class InnerHandles {
  readonly #surface: ObjectSurface;
  readonly #place: (box: Box) => void;
  /** Most objects hold nothing to pull. */
  #handles: ObjectHandles | undefined;
  #around: ObjectFrame | undefined;
  #inner: InnerObject | undefined;
  #clicked: (() => void) | undefined;

  constructor(surface: ObjectSurface, place: (box: Box) => void) {
    this.#surface = surface;
    this.#place = place;
  }

  #newHandles(): ObjectHandles {
    return new ObjectHandles(this.#surface, {
      change: frame => frame,
      done: frame => this.#place(this.#fractions(frame)),
      cancelled: () => {},
      clicked: () => this.#clicked?.(),
    });
  }

  /** `around` is the object on the surface; whether there is something to pull. */
  show(around: ObjectFrame | undefined, inner: InnerObject | undefined): boolean {
    const handles = inner?.handles ?? [];
    const isPulled = around !== undefined && inner !== undefined && (inner.moves || handles.length > 0);
    this.#around = around;
    this.#inner = isPulled ? inner : undefined;
    if (!isPulled) {
      this.#handles?.hide();
      return false;
    }
    this.#handles ??= this.#newHandles();
    this.#handles.show(innerFrame(around, inner), { resizes: handles.length > 0, rotates: false, handles });
    return true;
  }

  /** Whether the press was on what can be moved; it follows the pointer then. */
  startMove(pointer: PointerEvent, clicked: () => void, latest?: PointerEvent): boolean {
    const [around, inner] = [this.#around, this.#inner];
    if (!around || !inner?.moves) return false;
    const at = this.#surface.pointAt(pointer);
    const { x, y, width, height } = innerFrame(around, inner);
    const isBeside = (at: number, from: number, length: number) =>
      at < from - reach || at > from + length + reach;
    if (isBeside(at.x, x, width) || isBeside(at.y, y, height)) return false;
    this.#clicked = clicked;
    this.#handles?.startMove(pointer, latest);
    return true;
  }

  #fractions({ x, y, width, height }: ObjectFrame): Box {
    const around = this.#around!;
    return {
      x: (x - around.x) / around.width,
      y: (y - around.y) / around.height,
      width: width / around.width,
      height: height / around.height,
    };
  }
}
