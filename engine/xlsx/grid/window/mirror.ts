// Sheets that run from right to left: laid out like any other, and then placed the other way round. Column A begins at 0
// and all others lie before it. Texts, pictures and icons stay readable.
import { remembered } from '#core/lists/remembered.ts';
import type { Box, PathCommand, Primitive } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { textWidth } from '#xlsx/grid/text/text-width.ts';
import type { LaidOut } from './row-layout.ts';

const mirroredBox = <T extends Box>(box: T): T => ({ ...box, x: -box.x - box.width });

/** The same record for the same layout. */
export const mirroredLayout = remembered((layout: LaidOut, measure: TextMeasurer): LaidOut => {
  const all = (primitives: readonly Primitive[]) => primitives.map(each => mirroredPrimitive(each, measure));
  return { fills: all(layout.fills), texts: all(layout.texts), borders: all(layout.borders) };
});

export function mirroredPrimitive(primitive: Primitive, measure: TextMeasurer): Primitive {
  const placed = placedAnew(primitive, measure);
  return placed.clip ? { ...placed, clip: mirroredBox(placed.clip) } : placed;
}

function placedAnew(primitive: Primitive, measure: TextMeasurer): Primitive {
  const { transform } = primitive;
  // All else of a turned text counts from its own middle.
  if (transform) return { ...primitive, transform: { ...transform, x: -transform.x } };
  switch (primitive.kind) {
    case 'text':
      return { ...primitive, x: -primitive.x - textWidth(measure, primitive.text, primitive.font) };
    case 'line':
      return { ...primitive, x1: -primitive.x1, x2: -primitive.x2 };
    case 'path':
      return {
        ...mirroredBox(primitive),
        commands: primitive.commands.map(each => mirroredCommand(each, primitive.width)),
      };
    default:
      return mirroredBox(primitive);
  }
}

function mirroredCommand(command: PathCommand, width: number): PathCommand {
  const [name, ...numbers] = command;
  if (name === 'Z') return command;
  return [name, ...numbers.map((value, at) => (at % 2 ? value : width - value))] as unknown as PathCommand;
}
