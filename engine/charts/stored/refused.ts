// An edit of a chart that can't be carried out; the chart stays as it was.
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export class ChartEditError extends UserFacingError {
  override name = 'ChartEditError';
}

export const cannotChange = (): ChartEditError => new ChartEditError(tr('This chart can’t be changed here.'));

export const notThere = (): ChartEditError =>
  new ChartEditError(tr('The chart doesn’t have this element any more.'));

/** The series of a surface are one body without points. */
export function assertPoints(group: LosslessNode): void {
  if (localName(group).startsWith('surface'))
    throw new ChartEditError(tr('The points of a surface have no look or labels of their own.'));
}
