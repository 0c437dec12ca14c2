// A diagram on a worksheet fills its frame, also when the cells below it change their size.
import type { LosslessNode } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { diagramIn, refitDiagram } from '#smartart/edit/stored-diagram.ts';
import type { Box } from '#types/scene.ts';
import { emuPerPoint } from '#types/units.ts';

interface AnchoredObject {
  readonly parts: StagedParts;
  /** The sheet's drawing. */
  readonly part: string;
  readonly anchor: LosslessNode;
}

/** Both sizes are in points. Nothing happens to other objects. */
export function fitDiagram(
  { parts, part, anchor }: AnchoredObject,
  before: Pick<Box, 'width' | 'height'>,
  after: Pick<Box, 'width' | 'height'>,
): void {
  const [was, is] = [before, after].map(({ width, height }) => ({
    width: width * emuPerPoint,
    height: height * emuPerPoint,
  }));
  refitDiagram(diagramIn(parts, part, anchor), was!, is!);
}
