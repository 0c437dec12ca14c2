// An edit of a chart that can't be carried out; the chart stays as it was.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export class ChartEditError extends UserFacingError {
  override name = 'ChartEditError';
}

export const cannotChange = (): ChartEditError => new ChartEditError(tr('This chart can’t be changed here.'));

export const notThere = (): ChartEditError =>
  new ChartEditError(tr('The chart doesn’t have this element any more.'));
