// A part of a sheet as a scene of its own: for pictures, pages and tests.
import { intersectBox } from '#painting/scene/affine.ts';
import { translateWithClip } from '#painting/scene/move-primitive.ts';
import { translateScaled } from '#painting/scene/place-primitive.ts';
import type { Primitive, Scene } from '#types/scene.ts';
import { linesAbove } from '#xlsx/grid/borders/row-borders.ts';
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';
import type { Range } from '#xlsx/model/address.ts';
import { type LaidOut, layers, layoutMerge, layoutRow } from './row-layout.ts';

export const gridlineColor = '#D9D9D9';

/** With its clip, which others place for many primitives at once. */
export function movedPrimitive(primitive: Primitive, dx: number, dy: number): Primitive {
  if (dx === 0 && dy === 0) return primitive;
  return translateWithClip(primitive, dx, dy);
}

/** At another size, with its texts and lines. Places of a turned primitive count from its own origin, which moves along. */
export function scaledPrimitive(primitive: Primitive, scale: number): Primitive {
  const scaled = translateScaled(primitive, scale, 0, 0);
  const { transform } = primitive;
  return transform
    ? { ...scaled, transform: { ...transform, x: transform.x * scale, y: transform.y * scale } }
    : scaled;
}

/** The cells of the range, whose first one begins at 0, 0. */
export function sheetScene(look: GridLook, range: Range): Scene {
  const { rows, columns } = look.geometry;
  const [x, y] = [columns.start(range.left), rows.start(range.top)];
  const width = columns.start(range.right + 1) - x;
  const height = rows.start(range.bottom + 1) - y;
  const parts: { readonly at: number; readonly laidOut: LaidOut }[] = [];
  for (let row = rows.nextVisible(range.top); row <= range.bottom; row = rows.nextVisible(row + 1)) {
    parts.push({ at: rows.start(row) - y, laidOut: layoutRow(look, row, range) });
  }
  const bands: typeof parts = Array.from(look.cells.merges.inRows(range.top, range.bottom), merge => ({
    at: rows.start(merge.top) - y,
    laidOut: layoutMerge(look, merge),
  }));
  const place = (primitives: readonly Primitive[], at: number) =>
    primitives.map(primitive => movedPrimitive(primitive, -x, at));
  const clip = { x: 0, y: 0, width: width + look.hairline, height: height + look.hairline };
  const primitives = [
    ...(look.gridlines ? gridlines(look, range) : []),
    ...layers.flatMap(layer => [...parts, ...bands].flatMap(({ at, laidOut }) => place(laidOut[layer], at))),
    // The lines below the last row belong to the next one.
    ...place(linesAbove(look, rows.nextVisible(range.bottom + 1), range), height),
  ];
  return {
    width: width + look.hairline,
    height: height + look.hairline,
    primitives: primitives.flatMap(primitive => {
      const shown = intersectBox(primitive.clip, clip);
      // A text beside the cells that is cut off in its own doesn't reach in.
      return shown.width > 0 && shown.height > 0 ? [{ ...primitive, clip: shown }] : [];
    }),
    diagnostics: [],
  };
}

/** Lines lie on the last unit of each row and column. */
function gridlines({ geometry, hairline }: GridLook, range: Range): Primitive[] {
  const { rows, columns } = geometry;
  const [x, y] = [columns.start(range.left), rows.start(range.top)];
  const width = columns.start(range.right + 1) - x;
  const height = rows.start(range.bottom + 1) - y;
  const lines: Primitive[] = [];
  for (let row = rows.nextVisible(range.top); row <= range.bottom; row = rows.nextVisible(row + 1)) {
    const at = rows.start(row + 1) - y - hairline;
    lines.push({ kind: 'rect', x: 0, y: at, width, height: hairline, fill: gridlineColor });
  }
  for (
    let column = columns.nextVisible(range.left);
    column <= range.right;
    column = columns.nextVisible(column + 1)
  ) {
    const at = columns.start(column + 1) - x - hairline;
    lines.push({ kind: 'rect', x: at, y: 0, width: hairline, height, fill: gridlineColor });
  }
  return lines;
}
