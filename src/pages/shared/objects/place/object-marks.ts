// Lines over a document while its objects are pulled: guides, and the frames of several selected ones.
import type { ObjectSurface } from '#pages/shared/surface/canvas-surface.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import type { Box } from '#types/scene.ts';
import { type InnerPrompt, innerFrame } from './inner-handles.ts';
import type { Guide } from './snapping.ts';
import { placeInRoom, typedColors } from './typed-look.ts';

/**
 * Keeps one element in the overlay and no memory of what it shows: each `show` replaces all marks,
 * so a caller passes everything that is to stay visible, and an empty list clears them.
 */
export class ObjectMarks {
  readonly #surface: ObjectSurface;
  readonly #element = document.createElement('div');

  constructor(surface: ObjectSurface) {
    this.#surface = surface;
    this.#element.className = 'object-marks';
    surface.overlay.append(this.#element);
  }

  /** All in the surface's unit; `prompts` lie within `around`. */
  show(
    frames: readonly ObjectFrame[],
    guides: readonly Guide[] = [],
    around?: ObjectFrame,
    prompts: readonly InnerPrompt[] = [],
  ): void {
    // Prompts are dropped without `around`, as their places are fractions of it.
    this.#element.replaceChildren(
      ...frames.map(frame => this.#placed('frame', frame, frame.rotation)),
      ...guides.map(guide => this.#placed(guide.isGap ? 'gap' : 'guide', boxOf(guide), 0, guide.along)),
      ...(around ? prompts.map(prompt => this.#prompt(prompt, around)) : []),
    );
  }

  #prompt({ value, size, room }: InnerPrompt, around: ObjectFrame): HTMLElement {
    const element = document.createElement('span');
    element.dataset.mark = 'prompt';
    element.textContent = value;
    const frame = innerFrame(around, room);
    // Sizes of empty texts are as the layout would like them.
    const fitting = Math.min(size * around.height, (1.7 * frame.width) / value.length);
    // The smaller size wins: at a height of 100, a size of 0.3 asks for 30, but ten letters in a
    // width of 100 get 1.7 * 100 / 10 = 17.
    placeInRoom(this.#surface, element, room, frame, fitting);
    element.style.color = typedColors(room.color, room.ground).color;
    return element;
  }

  #placed(kind: string, box: Box, rotation: number, along?: 'x' | 'y'): HTMLElement {
    const element = document.createElement('span');
    element.dataset.mark = kind;
    if (along) element.dataset.along = along;
    this.#surface.place(element, box);
    // Added after placing, so that a transform set there is kept.
    if (rotation) element.style.transform += ` rotate(${rotation}deg)`;
    return element;
  }
}

/**
 * `along` names the axis that `at` counts on, so 'x' gives an upright line: at 50, from 10 to 90
 * becomes x 50, y 10, width 0, height 80.
 */
const boxOf = ({ along, at, from, to }: Guide): Box =>
  along === 'x'
    ? { x: at, y: from, width: 0, height: to - from }
    : { x: from, y: at, width: to - from, height: 0 };
