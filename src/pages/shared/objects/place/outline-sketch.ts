// An outline drawn over a document while it is made or changed.
import type { FreeformPath } from '#drawing/outlines/outline.ts';
import type { ObjectSurface } from '#pages/shared/surface/canvas-surface.ts';
import { pathData } from './object-outline.ts';

const svg = 'http://www.w3.org/2000/svg';
/** The drawing's own unit: it grows with the document. */
const side = 1000;

export class OutlineSketch {
  readonly element = document.createElementNS(svg, 'svg');
  readonly #surface: ObjectSurface;
  readonly #path = document.createElementNS(svg, 'path');
  /** Unseen, and wide enough to be hit. */
  readonly #reach = document.createElementNS(svg, 'path');

  /** `pen` is how it looks, in pixels of the screen, when that isn't as a help for editing. */
  constructor(
    surface: ObjectSurface,
    pen?: { readonly color: string; readonly width: number; readonly opacity: number },
  ) {
    this.#surface = surface;
    this.element.classList.add('outline-sketch');
    this.element.setAttribute('viewBox', `0 0 ${side} ${side}`);
    this.#reach.classList.add('reach');
    this.element.append(...(pen ? [] : [this.#reach]), this.#path);
    if (pen)
      Object.assign(this.#path.style, {
        stroke: pen.color,
        strokeWidth: `${pen.width}px`,
        strokeLinecap: 'round',
        strokeLinejoin: 'round',
        opacity: String(pen.opacity),
      });
    surface.overlay.append(this.element);
    this.show([]);
  }

  /** In the surface's unit; no paths show nothing. */
  show(paths: readonly FreeformPath[]): void {
    this.element.style.display = paths.length > 0 ? '' : 'none';
    if (paths.length === 0) return;
    for (const path of [this.#reach, this.#path]) path.setAttribute('d', paths.map(pathData).join(' '));
    this.#surface.place(this.element, { x: 0, y: 0, width: side, height: side });
  }
}
