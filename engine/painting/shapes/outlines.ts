// The paths of a shape at its size in points.
import { remembered } from '#core/lists/remembered.ts';
import { type OutlinePath, SizedShape } from '#drawing/geometry/outline-paths.ts';
import { presetShape, type ShapeDefinition } from '#drawing/geometry/preset-shapes.ts';
import type { ShapeGeometry } from '#drawing/model/geometry.ts';
import type { Matrix, PathCommand } from '#types/scene.ts';
import { emuPerPoint } from '#types/units.ts';

/**
 * Counted per geometry, as each has a map of its own.
 */
const mostSizes = 8;

export interface SizedOutline {
  readonly paths: readonly OutlinePath[];
  /** From the shape's top left corner. */
  readonly textBox: {
    readonly left: number;
    readonly top: number;
    readonly right: number;
    readonly bottom: number;
  };
}

/**
 * The inner map is keyed by size and adjustments, since a geometry alone doesn't settle its
 * outline.
 */
const outlinesOf = remembered((_: ShapeGeometry): Map<string, SizedOutline> => new Map());

/** A shape without an outline of its own, or with a name that nobody knows, is its box. */
export function outlineOf(
  geometry: ShapeGeometry,
  width: number,
  height: number,
  adjustments?: Readonly<Record<string, number>>,
): SizedOutline {
  // Adjustments count as text, so the same values in another order make another key and are built
  // again.
  const key = `${width},${height},${adjustments ? JSON.stringify(adjustments) : ''}`;
  const sizes = outlinesOf(geometry);
  let outline = sizes.get(key);
  if (!outline) {
    outline = build(definitionOf(geometry), width, height, adjustments);
    // A full map is emptied before the new outline goes in, so a ninth size leaves one entry and
    // the others are built again when asked for.
    if (sizes.size >= mostSizes) sizes.clear();
    sizes.set(key, outline);
  }
  return outline;
}

/**
 * A custom geometry is its own definition. Any other kind yields false and an unknown preset name
 * yields nothing, so both fall through to the rectangle.
 */
const definitionOf = (geometry: ShapeGeometry): ShapeDefinition =>
  (geometry.kind === 'custom' ? geometry : geometry.kind === 'preset' && presetShape(geometry.preset)) ||
  presetShape('rect')!;

/** Files count guides in EMU, and some name lengths outright. */
function build(
  definition: ShapeDefinition,
  width: number,
  height: number,
  adjustments?: Readonly<Record<string, number>>,
): SizedOutline {
  const shape = new SizedShape(definition, width * emuPerPoint, height * emuPerPoint, adjustments);
  const { left, top, right, bottom } = shape.textBox();
  // Undoes the scaling of the line that makes the shape, so paths come back in points like the
  // text box.
  const toPoints: Matrix = [1 / emuPerPoint, 0, 0, 1 / emuPerPoint, 0, 0];
  // A path of a single command has nowhere to go from its start, so it is dropped.
  return {
    paths: shape
      .paths()
      .filter(path => path.commands.length > 1)
      .map(path => ({ ...path, commands: mapCommands(path.commands, toPoints) })),
    textBox: {
      left: left / emuPerPoint,
      top: top / emuPerPoint,
      right: right / emuPerPoint,
      bottom: bottom / emuPerPoint,
    },
  };
}

/** The commands with every point mapped. */
export function mapCommands(
  commands: readonly PathCommand[],
  [a, b, c, d, e, f]: Matrix,
): readonly PathCommand[] {
  // After its letter a command holds only pairs of x and y, handles of curves included, so each
  // pair is mapped alike; one without numbers, such as Z, passes unchanged. With [2, 0, 0, 3, 5,
  // 0] the point (10, 10) becomes (25, 30).
  return commands.map(command => {
    const mapped: (string | number)[] = [command[0]];
    for (let at = 1; at < command.length; at += 2) {
      const [x, y] = [command[at] as number, command[at + 1] as number];
      mapped.push(a * x + c * y + e, b * x + d * y + f);
    }
    return mapped as unknown as PathCommand;
  });
}
