// Quiet frames where a shape's content can't be drawn.

import { planeOf, type ShapeFrame } from '#painting/scene/shape-frame.ts';
import type { Box, Primitive } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

const crossing = '#bfbfbf';

/** With the shape's name, if there is room for it. */
export function standIn(name: string, { x, y, width, height }: Box, measure: TextMeasurer): Primitive[] {
  const frame: Primitive = {
    kind: 'rect',
    x,
    y,
    width,
    height,
    fill: '#f2f2f2',
    stroke: crossing,
    strokeWidth: 0.75,
  };
  const font = { family: 'Calibri', size: Math.min(14, height / 3), color: '#595959' };
  const textWidth = measure.measure(name, font);
  if (name === '' || textWidth > width) return [frame];
  const label: Primitive = {
    kind: 'text',
    x: x + (width - textWidth) / 2,
    y: y + height / 2 + font.size * 0.35,
    text: name,
    font,
  };
  return [frame, label];
}

/** Crossed out: there should be a picture, but the file doesn't hold it, or nobody can read it. */
export function missingPicture(frame: ShapeFrame): Primitive[] {
  const { box, transform } = planeOf(frame);
  const { width, height } = box;
  if (width <= 0 && height <= 0) return [];
  return [
    {
      kind: 'path',
      ...box,
      ...(transform && { transform }),
      commands: [
        ['M', 0, 0],
        ['L', width, 0],
        ['L', width, height],
        ['L', 0, height],
        ['Z'],
        ['M', 0, 0],
        ['L', width, height],
        ['M', width, 0],
        ['L', 0, height],
      ],
      fill: '#f7f7f7',
      stroke: crossing,
      strokeWidth: 0.75,
    },
  ];
}
