// What lies over the document while somebody writes in an equation: its frame, what is selected, and the boxes of places that
// hold nothing.
import type { ObjectSurface } from '#pages/shared/surface/canvas-surface.ts';
import type { Box } from '#types/scene.ts';
import type { EquationEditor } from './equation-editor.ts';

/** How far the frame stands away from the letters. */
const margin = 2;

export class EquationMarks {
  readonly #editor: EquationEditor;
  readonly #surface: () => Pick<ObjectSurface, 'overlay' | 'place'>;
  readonly #elements: HTMLElement[] = [];

  constructor(editor: EquationEditor, surface: () => Pick<ObjectSurface, 'overlay' | 'place'>) {
    this.#editor = editor;
    this.#surface = surface;
  }

  /** Brings the marks to where the equation is now. */
  show(): void {
    const frame = this.#editor.frame();
    const selected = this.#editor.selected();
    const boxes: readonly (readonly [name: string, box: Box])[] = frame
      ? [
          ['equation-frame', around(frame)],
          ...(selected ? [['equation-selection', selected] as const] : []),
          ...this.#editor.emptyBoxes().map(box => ['equation-box', box] as const),
        ]
      : [];
    for (const element of this.#elements.splice(boxes.length)) element.remove();
    for (const [at, [name, box]] of boxes.entries()) {
      const element = (this.#elements[at] ??= document.createElement('div'));
      element.className = name;
      const surface = this.#surface();
      if (!element.isConnected) surface.overlay.append(element);
      surface.place(element, box);
    }
  }
}

const around = ({ x, y, width, height }: Box): Box => ({
  x: x - margin,
  y: y - margin,
  width: width + 2 * margin,
  height: height + 2 * margin,
});
