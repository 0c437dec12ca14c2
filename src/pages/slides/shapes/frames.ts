// Where shapes stand on their slide, and where they stand after a person moved, resized or turned them.
//
// Groups have no look of their own: a group goes along by its members, which the deck holds beside it.
import { type ObjectFrame, turned } from '#pages/shared/surface/object-frame.ts';
import { withConnectors } from '#pages/slides/handles/connectors.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { SlideTable } from '#pptx/deck-model/table.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { Box } from '#types/scene.ts';
import { shapeById } from './shape-tree.ts';

type Shapes = readonly SlideShape[];

export const frameOf = ({ left, top, width, height, rotation = 0 }: SlideShape): ObjectFrame => ({
  x: left,
  y: top,
  width,
  height,
  rotation,
});

/** The upright box around a turned frame. */
export function boundsOf({ x, y, width, height, rotation }: ObjectFrame): Box {
  const angle = (rotation * Math.PI) / 180;
  const [cos, sin] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))];
  const [across, down] = [width * cos + height * sin, width * sin + height * cos];
  return { x: x + (width - across) / 2, y: y + (height - down) / 2, width: across, height: down };
}

export function unionOf(boxes: readonly Box[]): Box {
  const x = Math.min(...boxes.map(box => box.x));
  const y = Math.min(...boxes.map(box => box.y));
  const right = Math.max(...boxes.map(box => box.x + box.width));
  const bottom = Math.max(...boxes.map(box => box.y + box.height));
  return { x, y, width: right - x, height: bottom - y };
}

/** The frame around several shapes; a single one keeps its own turn. */
export function commonFrame(shapes: Shapes): ObjectFrame | undefined {
  if (shapes.length === 1) return frameOf(shapes[0]!);
  if (shapes.length === 0) return undefined;
  return { ...unionOf(shapes.map(shape => boundsOf(frameOf(shape)))), rotation: 0 };
}

/** How everything within one frame comes to lie in another. */
export interface FrameMove {
  readonly from: ObjectFrame;
  readonly to: ObjectFrame;
}

/** The place of a shape that goes with the frame around it. */
export function carried(shape: SlideShape, { from, to }: FrameMove): SlideShape {
  const scaleX = from.width ? to.width / from.width : 1;
  const scaleY = from.height ? to.height / from.height : 1;
  const middle = ({ x, y, width, height }: ObjectFrame) => ({ x: x + width / 2, y: y + height / 2 });
  const [old, next] = [middle(from), middle(to)];
  const own = { x: shape.left + shape.width / 2 - old.x, y: shape.top + shape.height / 2 - old.y };
  const upright = turned(own, -from.rotation);
  const away = turned(
    {
      x: upright.x * scaleX * (to.flippedX ? -1 : 1),
      y: upright.y * scaleY * (to.flippedY ? -1 : 1),
    },
    to.rotation,
  );
  const mirrored = Boolean(to.flippedX) !== Boolean(to.flippedY);
  const ownTurn = (shape.rotation ?? 0) - from.rotation;
  const rotation = (to.rotation + (mirrored ? -ownTurn : ownTurn) + 720) % 360;
  // A shape on its side grows in the other direction.
  const isSideways = Math.abs((((ownTurn % 180) + 180) % 180) - 90) < 45;
  const width = shape.width * (isSideways ? scaleY : scaleX);
  const height = shape.height * (isSideways ? scaleX : scaleY);
  const { rotation: _, flipH, flipV, ...rest } = shape;
  const flips = { h: Boolean(flipH) !== Boolean(to.flippedX), v: Boolean(flipV) !== Boolean(to.flippedY) };
  const { tableData } = shape;
  return {
    ...rest,
    ...(tableData && { tableData: scaledTable(tableData, width / shape.width, height / shape.height) }),
    left: next.x + away.x - width / 2,
    top: next.y + away.y - height / 2,
    width,
    height,
    ...(rotation && { rotation }),
    ...(flips.h && { flipH: true }),
    ...(flips.v && { flipV: true }),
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
  return withConnectors(slide, { ...slide, shapes });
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
