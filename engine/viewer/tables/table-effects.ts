// Shadows, glows and reflections of a whole table: its cells throw them as one body. Where no cell is filled, the letters
// do.
import type { Effects } from '#drawing/model/effects.ts';
import { planeOf, type ShapeFrame } from '#painting/scene/shape-frame.ts';
import { mapCommands } from '#painting/shapes/outlines.ts';
import { effectsBelow, reflectShapeText } from '#painting/shapes/shape-effects.ts';
import type { PathPrimitive, Primitive } from '#types/scene.ts';
import type { ShapeBuildContext } from '#viewer/context/build-context.ts';
import { lettersWith } from '#viewer/text/text-effects.ts';

/** `table` stands on the slide already. */
export function withTableEffects(
  table: readonly Primitive[],
  { reflection, ...around }: Effects,
  frame: ShapeFrame,
  context: ShapeBuildContext,
): Primitive[] {
  const filled = table.filter((item): item is PathPrimitive => item.kind === 'path' && isFilled(item));
  const [first] = filled;
  // Without a filled path there is no body to throw anything, so shadow and glow go to the
  // letters. `lettersWith` is called once for the whole table, which lets runs that share a font
  // object go on sharing one.
  if (!first) return table.map(lettersWith(around, context));
  // Commands count from their own path's corner, so each path is shifted to count from the
  // frame's: a path at x 60 in a frame at x 10 moves by 50.
  const body: PathPrimitive = {
    kind: 'path',
    ...frame,
    commands: filled.flatMap(({ x, y, commands }) =>
      mapCommands(commands, [1, 0, 0, 1, x - frame.x, y - frame.y]),
    ),
    fill: '#000000',
  };
  const plane = planeOf(frame);
  // Shadow and glow come from the single body, but the reflection comes from the table's own
  // primitives.
  const letters = table.filter(item => item.kind === 'text');
  return [
    ...(reflection
      ? reflectShapeText(effectsBelow(table, { reflection }, plane, context.colors), letters)
      : []),
    ...effectsBelow([body], around, plane, context.colors),
    ...table,
  ];
}

const isFilled = ({ fill, gradient, pattern }: PathPrimitive): boolean =>
  Boolean(fill ?? gradient ?? pattern);
