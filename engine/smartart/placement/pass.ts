// What the ways to place a diagram's shapes share: one attempt, and how boxes are aligned.
import type { PresentationNode } from '#smartart/definition/walk.ts';
import type { TextWidths } from '#smartart/model/letter-widths.ts';
import type { Box, ConstraintValues } from './constraints.ts';

export type Placed = Map<PresentationNode, Box>;

/** One attempt to place a diagram. */
export interface Pass {
  readonly values: ConstraintValues;
  readonly placed: Placed;
  /** The corners of connectors that run around others. */
  readonly elbows: Map<PresentationNode, readonly { readonly x: number; readonly y: number }[]>;
  /** The whole diagram's. */
  readonly frame: Box;
  /** Places a node and all below it. */
  readonly place: (node: PresentationNode, box: Box) => void;
  /** Whether sizes of shapes follow the size of their text, which must shrink for them to fit. */
  readonly isMeasuredByText: boolean;
  readonly widthOf: TextWidths;
  /** The height of a node's text at that width, in millimeters; at the size of the pass unless another one is named. */
  readonly textHeight: (node: PresentationNode, width: number, font?: number) => number;
  /** How much longer than its room the longest line is; 1 where all fit. */
  overflow: number;
}

/** How much of the free room lies before what is aligned so. */
export function shareOf(align: string | undefined): number {
  if (align === 'l' || align === 't') return 0;
  return align === 'r' || align === 'b' ? 1 : 0.5;
}

/** The box around all of them. */
export function boundsOf(boxes: readonly Box[]): Box {
  if (boxes.length === 0) return { x: 0, y: 0, w: 0, h: 0 };
  const x = Math.min(...boxes.map(box => box.x));
  const y = Math.min(...boxes.map(box => box.y));
  const right = Math.max(...boxes.map(box => box.x + box.w));
  const bottom = Math.max(...boxes.map(box => box.y + box.h));
  return { x, y, w: right - x, h: bottom - y };
}
