// The cells that a chart shows.

export interface SourceCell {
  readonly value: number | string | boolean | null;
  /** As the cell shows it. */
  readonly text: string;
  readonly format: string;
  /** Where it stands on its sheet; names of several levels fill several rows or columns. */
  readonly row?: number;
  readonly column?: number;
  /** Its number among all cells of the reference, where hidden ones were left out. */
  readonly place?: number;
  /** Holds #N/A, over which lines go on. */
  readonly isMissing?: boolean;
}

/**
 * The cells that a reference names now, in reading order; nothing where it can't be told. Names and titles are read
 * `withHidden` cells, also where the numbers of these aren't drawn.
 */
export type ReadCells = (reference: string, withHidden?: boolean) => readonly SourceCell[] | undefined;
