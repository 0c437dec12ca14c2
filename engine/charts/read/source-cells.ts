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

/** The cells that a reference names now, in reading order; nothing where it can't be told. */
export type ReadCells = (reference: string) => readonly SourceCell[] | undefined;
