// A slide's table as scene primitives from its own top left corner: fills, lines, then text.
import type { Fill } from '#drawing/model/paint.ts';
import { channelsOf } from '#painting/painter/colors.ts';
import type { ShapeFrame } from '#painting/scene/shape-frame.ts';
import { beveledEdges } from '#painting/shapes/bevels.ts';
import { pathFill } from '#painting/shapes/fill-paint.ts';
import { outlineOf } from '#painting/shapes/outlines.ts';
import { shapePrimitives } from '#painting/shapes/shape-primitives.ts';
import type { SlideTable } from '#pptx/deck-model/table.ts';
import type { Box, PathPrimitive, Primitive, SceneSource } from '#types/scene.ts';
import type { ShapeBuildContext } from '#viewer/context/build-context.ts';
import { cellAddress } from '#viewer/context/deck-places.ts';
import { layOutShapeText } from '#viewer/text/lay-out-text.ts';
import { OpaqueCells } from './closed-gaps.ts';
import { TableBorders } from './table-borders.ts';
import { cellBox, type GridCell } from './table-grid.ts';
import { layOutTable } from './table-layout.ts';

/** In points; a table may be higher than its frame says, since rows grow with their text. */
export function tablePrimitives(
  table: SlideTable,
  frame: Pick<ShapeFrame, 'width'>,
  context: ShapeBuildContext,
  source?: SceneSource,
): Primitive[] {
  // Styles and bodies are stored while the grid measures its cells, so `styleOf` and `bodyOf` may
  // be asked only for cells in `grid.cells`; merged ones have no entry.
  const { grid, styleOf, bodyOf } = layOutTable(table, frame.width, context);
  const rtl = table.rtl;
  // Mirrored edges come out falling and are reversed to rise again: [0, 50, 150] becomes [0, 100,
  // 150], which matches the boxes that `cellBox` gives from right to left.
  const xs = rtl ? grid.columns.map(x => grid.columns.at(-1)! - x).reverse() : grid.columns;
  const borders = new TableBorders(xs, grid.rows);
  const fills: Primitive[] = [];
  const texts: Primitive[] = [];
  const whole = { x: 0, y: 0, width: grid.columns.at(-1) ?? 0, height: grid.rows.at(-1) ?? 0 };
  if (table.fill) fills.push(...fillOf(table.fill, whole, context));
  // Any fill on the cell itself goes before the one from its style.
  const fillIn = ({ cell }: GridCell) => cell.fill ?? styleOf(cell).fill;
  // Needs all cells before the loop, since a cell's growth depends on neighbors painted after it.
  const opaque = new OpaqueCells(grid.cells, each => isOpaque(fillIn(each), context));
  for (const each of grid.cells) {
    const { cell } = each;
    const box = cellBox(grid, each, rtl);
    const style = styleOf(cell);
    const fill = fillIn(each);
    // Only the fill takes the grown box. Bevel, lines and text keep the cell's exact one.
    if (fill) fills.push(...fillOf(fill, opaque.closed(box, each.place, rtl), context));
    if (cell.bevel) fills.push(...beveledEdges([outlineOfCell(box)], cell.bevel));
    // Comes before the check for blank text, so that empty cells still add their lines.
    borders.add(cell, style, box);
    if (cell.text.trim() === '') continue;
    const { row, column } = each.place;
    // Row and column are the stored ones, not mirrored from right to left. Without a source the
    // text gets no address.
    const own = source && { ...source, address: cellAddress(source.address ?? '', row, column) };
    const { primitives } = layOutShapeText(bodyOf(cell), frameOf(box), context, own);
    texts.push(...primitives);
  }
  // Kept in three lists until here, so the fill of a later cell cannot cover a line or letters of
  // an earlier one.
  return [...fills, ...borders.primitives(context.colors), ...texts];
}

function outlineOfCell(box: Box): PathPrimitive {
  const { paths } = outlineOf({ kind: 'preset', preset: 'rect' }, box.width, box.height);
  return { kind: 'path', ...box, commands: paths[0]!.commands };
}

/**
 * Only a plain color whose fourth channel is exactly 1 counts as opaque.
 */
const isOpaque = (fill: Fill | undefined, { colors }: ShapeBuildContext): boolean =>
  channelsOf(pathFill(fill, 'norm', colors).fill ?? '')?.[3] === 1;

/**
 * Width and height reach from the table's corner to the cell's far edges, so the box keeps its
 * place in the table: a cell at x 100 that is 50 wide gets a width of 150.
 */
const frameOf = (box: Box) => ({ width: box.x + box.width, height: box.y + box.height, box });

function fillOf(fill: Fill, box: Box, { colors, pictureUri }: ShapeBuildContext): readonly Primitive[] {
  const pictureOf = ({ imageData, imageContentType }: Fill) =>
    imageData === undefined ? undefined : pictureUri(imageData, imageContentType);
  return shapePrimitives({ fill }, box, { colors, pictureOf });
}
