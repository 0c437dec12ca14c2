// Finds the merged range that covers a cell, and those that reach into a band of rows.
import { remembered } from '#core/lists/remembered.ts';
import { type Range, rangeHolds } from '#xlsx/model/address.ts';

const bandBits = 6;
/** A range over more bands than this is listed once for all. */
const mostBands = 32;

export class MergeIndex {
  readonly #bands = new Map<number, Range[]>();
  readonly #tall: Range[] = [];

  constructor(merges: readonly Range[]) {
    for (const merge of merges) {
      const [first, last] = [merge.top >> bandBits, merge.bottom >> bandBits];
      if (last - first >= mostBands) this.#tall.push(merge);
      else for (let band = first; band <= last; band++) this.#add(band, merge);
    }
  }

  /** The merged range that holds the cell. */
  at(row: number, column: number): Range | undefined {
    const holds = (merge: Range) => rangeHolds(merge, row, column);
    return this.#bands.get(row >> bandBits)?.find(holds) ?? this.#tall.find(holds);
  }

  /** All merged ranges that share a row with the band, each once. */
  inRows(top: number, bottom: number): ReadonlySet<Range> {
    const found = new Set(this.#tall.filter(merge => merge.top <= bottom && merge.bottom >= top));
    for (let band = top >> bandBits; band <= bottom >> bandBits; band++) {
      for (const merge of this.#bands.get(band) ?? []) {
        if (merge.top <= bottom && merge.bottom >= top) found.add(merge);
      }
    }
    return found;
  }

  #add(band: number, merge: Range): void {
    const list = this.#bands.get(band);
    if (list) list.push(merge);
    else this.#bands.set(band, [merge]);
  }
}

/** Made once for each list of merged ranges. */
export const mergeIndex = remembered((merges: readonly Range[]): MergeIndex => new MergeIndex(merges));
