// What stands at the corners of linked cells, by which they are found again once rows or columns came between them.

/** A single cell has none of its own: `last` are the words before it, `end` those above it. */
export interface RangeLabels {
  /** In the first cell. */
  readonly first: string;
  /** In the first column of the last row, such as "Total". */
  readonly last: string;
  /** In the first row of the last column. */
  readonly end: string;
}
