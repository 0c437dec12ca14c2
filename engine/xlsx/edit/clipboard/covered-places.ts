// Merged cells cover those behind their first one. What is pasted there would count in sums, and nobody could see it.

import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { mergeIndex } from '#xlsx/grid/cells/merge-index.ts';
import type { Position, Range } from '#xlsx/model/address.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';

/** Follows the copies that come to a sheet whose merged cells stay. */
export class CoveredPlaces {
  readonly #merges: readonly Range[];
  readonly #seen = new Set<string>();
  readonly #hidden = new Set<string>();

  constructor(merges: readonly Range[]) {
    this.#merges = merges;
  }

  /** Whether the cell that is copied from `source` to that place would be hidden there, and so has to stay away. */
  hides({ row, column }: Position, source: Position, cell: Cell): boolean {
    if (this.#merges.length === 0) return false;
    const merge = mergeIndex(this.#merges).at(row, column);
    const isHidden = merge !== undefined && (merge.top !== row || merge.left !== column);
    if (!isBlank(cell)) (isHidden ? this.#hidden : this.#seen).add(`${source.row} ${source.column}`);
    return isHidden;
  }

  /** Throws when a copied cell can be seen at none of its places. */
  refuseLoss(): void {
    for (const source of this.#hidden)
      if (!this.#seen.has(source))
        throw new UserFacingError(
          tr('Merged cells here would hide some of the copied ones. Paste one column or row after another.'),
        );
  }
}
