/** How the numbers of a histogram are counted in steps. */
export interface Binning {
  readonly width?: number;
  readonly count?: number;
  /** Everything below or above stands in a bin of its own. */
  readonly underflow?: number;
  readonly overflow?: number;
  /** Numbers at an edge belong to the bin on their right. */
  readonly isLeftClosed: boolean;
}
