// Places shapes in rows, as text runs over lines.
import type { PresentationNode } from '#smartart/definition/walk.ts';
import type { Box } from './constraints.ts';
import { type Pass, shareOf } from './pass.ts';
import { applyOwn, handScale, moved, type Size, sizeOf } from './sizes.ts';

/** Members in as many rows as make them largest. */
export function placeRows(
  node: PresentationNode,
  members: readonly PresentationNode[],
  box: Box,
  pass: Pass,
): void {
  const shapes = members.filter(each => each.algorithm !== 'sp');
  const spacer = node.children.find(each => each.algorithm === 'sp' || each.algorithm === 'conn');
  if (shapes.length === 0) return;
  pass.values.apply(node, box);
  pass.values.apply(node, box);
  const usual = usualScale(shapes);
  const own = applyOwn(shapes[0]!, box, pass);
  const size = { w: own.w * usual.w, h: own.h * usual.h };
  const gap = spacer ? sizeOf(spacer, box, pass).w : 0;
  const rowGap = pass.values.get(node, 'sp') ?? gap;
  const isColumns = node.parameters.flowDir === 'col';
  const grids = shapes.map((_, at) => {
    const columns = isColumns ? Math.ceil(shapes.length / (at + 1)) : at + 1;
    const rows = Math.ceil(shapes.length / columns);
    const w = columns * size.w + (columns - 1) * gap;
    const h = rows * size.h + (rows - 1) * rowGap;
    return { columns, rows, w, h, scale: Math.min(1, box.w / w, box.h / h) };
  });
  const { columns, scale, w, h } = grids.reduce((best, grid) =>
    grid.scale > best.scale * 1.0001 ? grid : best,
  );
  // Arrows are as large as the room that is left between the shapes.
  for (const each of node.children) if (each.algorithm === 'conn') pass.values.set(each, 'w', gap * scale);
  const top = box.y + (box.h - h * scale) * shareOf(node.parameters.vertAlign);
  const isFromRight = ['tR', 'bR'].includes(node.parameters.grDir ?? 'tL');
  const isFromBelow = ['bL', 'bR'].includes(node.parameters.grDir ?? 'tL');
  const turnsBack = node.parameters.contDir === 'revDir';
  for (const [at, shape] of shapes.entries()) {
    const row = Math.floor(at / columns);
    const inRow = Math.min(columns, shapes.length - row * columns);
    // A short last row stands in the middle, unless the rows lead back and forth.
    const indent = turnsBack ? 0 : ((columns - inRow) * (size.w + gap)) / 2;
    const column = turnsBack && row % 2 === 1 ? columns - 1 - (at % columns) : at % columns;
    const x = (indent + column * (size.w + gap)) * scale;
    const y = row * (size.h + rowGap) * scale;
    const room = { w: size.w * scale, h: size.h * scale };
    const left = box.x + (box.w - w * scale) / 2;
    const spot = {
      x: isFromRight ? left + w * scale - x - room.w : left + x,
      y: isFromBelow ? top + h * scale - y - room.h : top + y,
    };
    pass.place(shape, moved(shape, scaled({ ...spot, ...room }, handScale(shape), usual)));
  }
}

/** All places are alike: what somebody made of most shapes counts for them. */
function usualScale(shapes: readonly PresentationNode[]): Size {
  const middle = (side: 'w' | 'h') =>
    shapes.map(shape => handScale(shape)[side]).sort((one, other) => one - other)[(shapes.length - 1) >> 1]!;
  return { w: middle('w'), h: middle('h') };
}

/** One that was made larger than the others grows in the middle of its place. */
function scaled({ x, y, w, h }: Box, own: Size, usual: Size): Box {
  const [width, height] = [(w * own.w) / usual.w, (h * own.h) / usual.h];
  return { x: x + (w - width) / 2, y: y + (h - height) / 2, w: width, h: height };
}
