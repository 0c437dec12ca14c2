// Strokes of pens that were drawn over a slide.
import { channelsOf } from '#painting/painter/colors.ts';
import type { Primitive } from '#types/scene.ts';

/** A highlighter colors what lies below it, and doesn't grow darker where it passes twice. */
export function inkStroke(item: Primitive): Primitive {
  const color = item.kind === 'path' && item.stroke ? channelsOf(item.stroke) : undefined;
  if (item.kind !== 'path' || !color || color[3] === 1) return item;
  const [red, green, blue] = color;
  return { ...item, stroke: `rgb(${red}, ${green}, ${blue})`, blend: 'multiply' };
}
