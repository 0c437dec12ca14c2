// Finds the rectangles that meet a given one.

interface Entry<T> {
  readonly top: number;
  readonly left: number;
  readonly bottom: number;
  readonly right: number;
  readonly item: T;
}

export type IndexedRectangle<T> = Entry<T>;

/** Rectangles of one size class, in buckets at least as large as they are, each under its top left corner. */
interface Level<T> {
  readonly rowBits: number;
  readonly columnBits: number;
  readonly buckets: Map<number, Entry<T>[]>;
}

const leastRowBits = 4;

/** The power of two that a length fits into. */
function bitsFor(length: number, least: number): number {
  return Math.max(32 - Math.clz32(length - 1), least);
}

/**
 * Rectangles of cells by where they lie. Small and large ones are kept apart, so a search looks at what is near and not
 * at every whole column.
 */
export class RectangleIndex<T> {
  readonly #levels = new Map<number, Level<T>>();

  add(entry: Entry<T>): void {
    const level = this.#levelOf(entry);
    const key = bucketKey(entry.top >> level.rowBits, entry.left >> level.columnBits);
    const bucket = level.buckets.get(key);
    if (bucket) bucket.push(entry);
    else level.buckets.set(key, [entry]);
  }

  /** Takes away the very entry that was added. */
  remove(entry: Entry<T>): void {
    const level = this.#levelOf(entry);
    const key = bucketKey(entry.top >> level.rowBits, entry.left >> level.columnBits);
    const bucket = level.buckets.get(key);
    const at = bucket?.indexOf(entry) ?? -1;
    if (!bucket || at < 0) return;
    const last = bucket.pop()!;
    if (at < bucket.length) bucket[at] = last;
    if (bucket.length === 0) level.buckets.delete(key);
  }

  search(top: number, left: number, bottom: number, right: number, visit: (entry: Entry<T>) => void): void {
    const look = (bucket: readonly Entry<T>[] | undefined) => {
      if (!bucket) return;
      for (const entry of bucket) {
        if (entry.top <= bottom && entry.bottom >= top && entry.left <= right && entry.right >= left)
          visit(entry);
      }
    };
    for (const { rowBits, columnBits, buckets } of this.#levels.values()) {
      // A rectangle may begin one bucket before the one that it reaches into.
      const [firstRow, lastRow] = [Math.max((top >> rowBits) - 1, 0), bottom >> rowBits];
      const [firstColumn, lastColumn] = [Math.max((left >> columnBits) - 1, 0), right >> columnBits];
      if ((lastRow - firstRow + 1) * (lastColumn - firstColumn + 1) > buckets.size) {
        for (const bucket of buckets.values()) look(bucket);
        continue;
      }
      for (let row = firstRow; row <= lastRow; row++) {
        for (let column = firstColumn; column <= lastColumn; column++)
          look(buckets.get(bucketKey(row, column)));
      }
    }
  }

  #levelOf({ top, left, bottom, right }: Entry<T>): Level<T> {
    const rowBits = bitsFor(bottom - top + 1, leastRowBits);
    const columnBits = bitsFor(right - left + 1, 0);
    const key = rowBits * 32 + columnBits;
    let level = this.#levels.get(key);
    if (!level) this.#levels.set(key, (level = { rowBits, columnBits, buckets: new Map() }));
    return level;
  }
}

function bucketKey(row: number, column: number): number {
  return row * 32_768 + column;
}
