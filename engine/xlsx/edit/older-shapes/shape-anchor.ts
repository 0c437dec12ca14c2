// Where an older shape lies: its anchor names the cells under its corners, and pixels from their edges.

import type { Box } from '#types/scene.ts';
import type { LineOffsets } from '#xlsx/grid/geometry/line-offsets.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';

/** Columns and rows count from 0. */
export interface ShapeAnchor {
  readonly left: number;
  readonly leftOffset: number;
  readonly top: number;
  readonly topOffset: number;
  readonly right: number;
  readonly rightOffset: number;
  readonly bottom: number;
  readonly bottomOffset: number;
}

/** Nothing for a text that isn't eight whole numbers. */
export function parseAnchor(text: string): ShapeAnchor | undefined {
  const pieces = text.split(',').map(piece => piece.trim());
  if (pieces.length !== 8 || !pieces.every(piece => /^\d+$/.test(piece))) return undefined;
  const [left, leftOffset, top, topOffset, right, rightOffset, bottom, bottomOffset] = pieces.map(Number);
  return { left, leftOffset, top, topOffset, right, rightOffset, bottom, bottomOffset };
}

export function anchorText(anchor: ShapeAnchor): string {
  const { left, leftOffset, top, topOffset, right, rightOffset, bottom, bottomOffset } = anchor;
  return [left, leftOffset, top, topOffset, right, rightOffset, bottom, bottomOffset].join(',');
}

/** In pixels at 100 %, from the sheet's corner. */
export function anchorBox(anchor: ShapeAnchor, { columns, rows }: SheetGeometry): Box {
  const x = columns.start(anchor.left + 1) + anchor.leftOffset;
  const y = rows.start(anchor.top + 1) + anchor.topOffset;
  return {
    x,
    y,
    width: Math.max(columns.start(anchor.right + 1) + anchor.rightOffset - x, 0),
    height: Math.max(rows.start(anchor.bottom + 1) + anchor.bottomOffset - y, 0),
  };
}

export function anchorForBox({ columns, rows }: SheetGeometry, box: Box): ShapeAnchor {
  const [left, leftOffset] = lineUnder(columns, box.x);
  const [top, topOffset] = lineUnder(rows, box.y);
  const [right, rightOffset] = lineUnder(columns, box.x + box.width);
  const [bottom, bottomOffset] = lineUnder(rows, box.y + box.height);
  return { left, leftOffset, top, topOffset, right, rightOffset, bottom, bottomOffset };
}

function lineUnder(lines: LineOffsets, place: number): readonly [line: number, offset: number] {
  const line = lines.at(Math.max(place, 0));
  return [line - 1, Math.max(Math.round(place - lines.start(line)), 0)];
}

/** The shapes of an older drawing, and in each the places of its corners. */
export const shapePattern = /<v:shape(?=[\s>])[\s\S]*?<\/v:shape\s*>/g;

export const anchorPattern = /(<x:Anchor>)([^<]*)(<\/x:Anchor>)/;
