// Strokes of pens over a slide that is shown, on the presenter's display and on that of the audience.
import type { Point } from '#drawing/outlines/outline.ts';
import type { Pen } from '#pptx/edit/ink/insert-ink.ts';

/** Its points count in the slide's own unit. */
export interface ShownStroke {
  readonly points: readonly Point[];
  readonly pen: Pen;
}

const svg = 'http://www.w3.org/2000/svg';

const pathOf = ([start, ...others]: readonly Point[]): string =>
  `M${start!.x} ${start!.y}${(others.length > 0 ? others : [start!]).map(({ x, y }) => `L${x} ${y}`).join('')}`;

function drawn({ points, pen }: ShownStroke): SVGElement {
  const path = document.createElementNS(svg, 'path');
  path.setAttribute('d', pathOf(points));
  Object.assign(path.style, {
    fill: 'none',
    stroke: pen.color,
    strokeWidth: `${pen.widthPt}px`,
    strokeLinecap: 'round',
    strokeLinejoin: 'round',
    opacity: pen.highlights ? '0.5' : '1',
  });
  return path;
}

export class InkLayer {
  readonly element = document.createElementNS(svg, 'svg');

  constructor() {
    this.element.classList.add('show-ink');
    // Clicks are for the slide.
    Object.assign(this.element.style, { position: 'fixed', pointerEvents: 'none' });
  }

  /** Lies over the drawn slide, whose size in its own unit is given. */
  show(
    strokes: readonly ShownStroke[],
    canvas: HTMLElement,
    size: { readonly width: number; readonly height: number },
  ): void {
    const { left, top, width, height } = canvas.getBoundingClientRect();
    this.element.setAttribute('viewBox', `0 0 ${size.width} ${size.height}`);
    Object.assign(this.element.style, {
      left: `${left}px`,
      top: `${top}px`,
      width: `${width}px`,
      height: `${height}px`,
    });
    this.element.replaceChildren(...strokes.map(drawn));
  }
}
