// Where shapes stand on their slide, and where they stand after a person moved, resized or turned them.
//
// Groups have no look of their own: a group goes along by its members, which the deck holds beside it.
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { withConnectors } from '#pages/slides/handles/connectors.ts';
import type { PictureSize } from '#painting/pictures/picture-size.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { SlideTable } from '#pptx/deck-model/table.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { FrameMove, Moves } from '#shapes/place/frames.ts';
import { carriedFrame, frameAround, commonFrame as frameOfAll } from '#shapes/place/frames.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import type { Box } from '#types/scene.ts';
import { pointsPerPixel } from '#types/units.ts';
import { shapeById, withShape } from './shape-tree.ts';

type Shapes = readonly SlideShape[];

export const frameOf = ({ left, top, width, height, rotation = 0 }: SlideShape): ObjectFrame => ({
  x: left,
  y: top,
  width,
  height,
  rotation,
});

/** Pictures tell their size in pixels of 1/96 inch. */
export const inPoints = ({ width, height }: PictureSize): PictureSize => ({
  width: width * pointsPerPixel,
  height: height * pointsPerPixel,
});

/** The frame around several shapes; a single one keeps its own turn. */
export const commonFrame = (shapes: Shapes): ObjectFrame | undefined => frameOfAll(shapes.map(frameOf));

/** The place of a shape that goes with the frame around it. */
export function carried(shape: SlideShape, move: FrameMove): SlideShape {
  const { x, y, width, height, rotation, flippedX, flippedY } = carriedFrame(frameOf(shape), move);
  const { rotation: _, flipH, flipV, tableData, ...rest } = shape;
  return {
    ...rest,
    ...(tableData && { tableData: scaledTable(tableData, width / shape.width, height / shape.height) }),
    left: x,
    top: y,
    width,
    height,
    ...(rotation && { rotation }),
    ...(Boolean(flipH) !== Boolean(flippedX) && { flipH: true }),
    ...(Boolean(flipV) !== Boolean(flippedY) && { flipV: true }),
  };
}

/** A table with wider columns and higher rows: they alone say how large it is. */
function scaledTable(table: SlideTable, across: number, down: number): SlideTable {
  if (across === 1 && down === 1) return table;
  return {
    ...table,
    columnWidths: table.columnWidths.map(width => width * across),
    rowData: table.rowData.map(row => ({ ...row, height: row.height * down })),
  };
}

/** The slide with these shapes, all members of groups among them, and the connectors at them carried along. */
export function withMoved(slide: Slide, moves: ReadonlyMap<number, FrameMove>): Slide {
  const moveOf = (shape: SlideShape): FrameMove | undefined => {
    const own = moves.get(shape.id);
    if (own) return own;
    const group = shape.parentGroupId === undefined ? undefined : shapeById(slide, shape.parentGroupId);
    return group && moveOf(group);
  };
  const shapes = slide.shapes.map(shape => {
    const move = moveOf(shape);
    return move ? carried(shape, move) : shape;
  });
  const isCarried = (shape: SlideShape) => moveOf(shape) !== undefined;
  return withConnectors(slide, withFittingGroups({ ...slide, shapes }, isCarried));
}

/** Groups of which only members were moved are as large as what they hold again. */
function withFittingGroups(slide: Slide, isCarried: (shape: SlideShape) => boolean): Slide {
  const changed = slide.shapes.filter(isCarried);
  const groups = changed.flatMap(({ parentGroupId }) => shapeById(slide, parentGroupId ?? Number.NaN) ?? []);
  return new Set(groups.filter(group => group.shapeType === 'GROUP' && !isCarried(group)))
    .values()
    .reduce((fitted, group) => fittingGroup(fitted, group), slide);
}

function fittingGroup(slide: Slide, { id, parentGroupId, rotation = 0 }: SlideShape): Slide {
  const own = slide.shapes.filter(shape => shape.parentGroupId === id).map(frameOf);
  const { x, y, width, height } = frameAround(own, rotation);
  const fitted = { ...shapeById(slide, id)!, left: x, top: y, width, height };
  const next = withShape(slide, fitted);
  const outer = parentGroupId === undefined ? undefined : shapeById(next, parentGroupId);
  return outer ? fittingGroup(next, outer) : next;
}

/** The operations that give shapes the places that they have on the changed slide. */
export function placeOperations(before: Slide, after: Slide, ids: readonly number[]): DeckOperation[] {
  // Connectors come first: they then follow the shapes that go with them.
  const isFirst = (id: number) => Number(shapeById(before, id)?.elementTag !== 'p:cxnSp');
  return ids
    .toSorted((one, other) => isFirst(one) - isFirst(other))
    .flatMap((id): DeckOperation[] => {
      const [old, next] = [shapeById(before, id), shapeById(after, id)];
      if (!old || !next || old === next) return [];
      const { left, top, width, height, rotation = 0, flipH = false, flipV = false } = next;
      const head = { slideIndex: before.index };
      if (next.tableData && next.tableData !== old.tableData) {
        const { columnWidths, rowData } = next.tableData;
        const rowHeights = rowData.map(row => row.height);
        return [
          { type: 'table.geometry', ...head, frameId: String(id), columnWidths, rowHeights },
          { type: 'shape.update', ...head, shapeId: String(id), updates: { left, top } },
        ];
      }
      const updates = {
        left,
        top,
        ...(width !== old.width && { width }),
        ...(height !== old.height && { height }),
        ...(rotation !== (old.rotation ?? 0) && { rotation }),
        ...(flipH !== (old.flipH ?? false) && { flipH }),
        ...(flipV !== (old.flipV ?? false) && { flipV }),
        ...(old.connectorStart && !next.connectorStart && { connectorStart: null }),
        ...(old.connectorEnd && !next.connectorEnd && { connectorEnd: null }),
      };
      return [{ type: 'shape.update', ...head, shapeId: String(id), updates }];
    });
}

export const boxBetween = (one: Point, other: Point): Box => ({
  x: Math.min(one.x, other.x),
  y: Math.min(one.y, other.y),
  width: Math.abs(one.x - other.x),
  height: Math.abs(one.y - other.y),
});

/** The slide with these shapes, and all that goes with them, in their new places. */
export const movedSlide = (slide: Slide, moves: Moves): Slide =>
  withMoved(slide, new Map([...moves].map(([id, move]): [number, FrameMove] => [Number(id), move])));
