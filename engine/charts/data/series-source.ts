// Where one series of a chart takes its name and numbers from.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/**
 * A source is a reference behind an equals sign ("=Sheet1!$B$2:$B$9"), or typed: a name as it stands, and values with
 * commas between them.
 */
export interface SeriesSource {
  /** The series of the chart, by its place among all, whose look goes on; a new one has none. */
  readonly from?: number;
  readonly name?: string;
  /** Names of the points; of scatter and bubble charts their places across. */
  readonly categories?: string;
  readonly values: string;
  /** Of bubbles. */
  readonly sizes?: string;
  /**
   * Points of the series that it comes from have other numbers now. These are those with a look or label of their own, the
   * old number before the new one; others lose theirs. Without it, all points are where they were.
   */
  readonly points?: readonly (readonly [was: number, is: number])[];
}

/** It would have nothing to draw. */
export class NoSeriesError extends UserFacingError {
  override name = 'NoSeriesError';

  constructor() {
    super(tr('A chart needs at least one series.'));
  }
}
