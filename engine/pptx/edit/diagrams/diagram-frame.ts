import { create } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';

export interface FrameFacts {
  readonly id: string;
  readonly name: string;
  /** The placeholder that it fills. */
  readonly placeholder?: LosslessNode | undefined;
  /** In EMU. */
  readonly box: { readonly x: number; readonly y: number; readonly cx: number; readonly cy: number };
}

/** The frame on a slide that shows a diagram; `graphic` names its parts. */
export const diagramFrame = (
  { id, name, placeholder, box: { x, y, cx, cy } }: FrameFacts,
  graphic: LosslessNode,
): LosslessNode =>
  create('p:graphicFrame', {}, [
    create('p:nvGraphicFramePr', {}, [
      create('p:cNvPr', { id, name }),
      create('p:cNvGraphicFramePr', {}, placeholder ? [create('a:graphicFrameLocks', { noGrp: 1 })] : []),
      create('p:nvPr', {}, placeholder ? [placeholder] : []),
    ]),
    create('p:xfrm', {}, [create('a:off', { x, y }), create('a:ext', { cx, cy })]),
    graphic,
  ]);
