// What stands at the corners of linked cells, by which they are found again once rows or columns came between them.

/**
 * A single cell has none of its own: `last` are the words in its line, `end` what heads its column, and `first` what else
 * may tell it from others.
 */
export interface RangeLabels {
  /** In the first cell. */
  readonly first: string;
  /** What names the last row, such as "Total". */
  readonly last: string;
  /** In the first row of the last column. */
  readonly end: string;
  /** The heading above several cells, since others may have the same labels. */
  readonly above?: string;
  /** Of several cells without any words in their first row and column. */
  readonly unnamed?: UnnamedCells;
}

/** What leads to the first and to the last one, and the names of all their rows and columns. */
export interface UnnamedCells {
  readonly first: RangeLabels;
  readonly last: RangeLabels;
  readonly rows: readonly string[];
  readonly columns: readonly string[];
}

/** Between several words of one label. */
export const labelSeparator = ' | ';

/** The first text of a row, which may stand behind empty cells, with all other words in it: names may come again. */
export function rowLabel(texts: readonly string[]): string {
  const [name = '', ...others] = texts.filter(text => text !== '');
  return [name, ...others.filter(text => !/\d/.test(text) && /\p{L}/u.test(text))].join(labelSeparator);
}

/** As documents keep what leads to cells without words. */
export const writtenUnnamed = ({ unnamed }: RangeLabels): string => (unnamed ? JSON.stringify(unnamed) : '');

/** Nothing where other programs changed it so that it can't be read any more. */
export function readUnnamed(written: string | undefined): Pick<RangeLabels, 'unnamed'> {
  if (!written) return {};
  try {
    const unnamed = JSON.parse(written) as UnnamedCells;
    const isWhole = [unnamed.first.last, unnamed.last.last, unnamed.rows[0], unnamed.columns[0]].every(
      each => typeof each === 'string',
    );
    return isWhole ? { unnamed } : {};
  } catch {
    return {};
  }
}
