// What stands at the corners of linked cells, by which they are found again once rows or columns came between them.

/**
 * A single cell has none of its own: `last` are the words in its line, `end` what heads its column, and `first` what else
 * may tell it from others.
 */
export interface RangeLabels {
  /** In the first cell. */
  readonly first: string;
  /** The first that is filled in the last row, such as "Total". */
  readonly last: string;
  /** In the first row of the last column. */
  readonly end: string;
}
