// Neighboring rows or columns.

/** Lines from the first to the last one. */
export interface LineSpan {
  readonly from: number;
  readonly to: number;
}
