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
  readonly buckets: Map<number, Group<T>[]>;
}

/** Entries of one and the same rectangle: thousands of formulas may read a whole column. */
type Group<T> = [Entry<T>, ...Entry<T>[]];

const isSame = (one: Entry<unknown>, other: Entry<unknown>) =>
  one.top === other.top &&
  one.left === other.left &&
  one.bottom === other.bottom &&
  one.right === other.right;

/** Equal rectangles come one after the other, or nearly so. */
const lookedBack = 8;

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
    if (!bucket) {
      level.buckets.set(key, [[entry]]);
      return;
    }
    for (let at = bucket.length - 1; at >= 0 && at >= bucket.length - lookedBack; at--) {
      if (!isSame(bucket[at][0], entry)) continue;
      bucket[at].push(entry);
      return;
    }
    bucket.push([entry]);
  }

  /** Takes away the very entry that was added. */
  remove(entry: Entry<T>): void {
    const level = this.#levelOf(entry);
    const key = bucketKey(entry.top >> level.rowBits, entry.left >> level.columnBits);
    const bucket = level.buckets.get(key);
    const group = bucket?.find(each => isSame(each[0], entry) && each.includes(entry));
    if (!bucket || !group) return;
    takeOut(group, entry);
    if (group.length === 0) takeOut(bucket, group);
    if (bucket.length === 0) level.buckets.delete(key);
  }

  search(top: number, left: number, bottom: number, right: number, visit: (entry: Entry<T>) => void): void {
    const look = (bucket: readonly Group<T>[] | undefined) => {
      if (!bucket) return;
      for (const group of bucket) {
        const [each] = group;
        const meets = each.top <= bottom && each.bottom >= top && each.left <= right && each.right >= left;
        if (meets) for (const entry of group) visit(entry);
      }
    };
    for (const { rowBits, columnBits, buckets } of this.#levels.values()) {
      // A rectangle may begin one bucket before the one that it reaches into.
      const [firstRow, lastRow] = [Math.max((top >> rowBits) - 1, 0), bottom >> rowBits];
      const [firstColumn, lastColumn] = [Math.max((left >> columnBits) - 1, 0), right >> columnBits];
      if ((lastRow - firstRow + 1) * (lastColumn - firstColumn + 1) > buckets.size) {
        for (const [key, bucket] of buckets) {
          const [row, column] = [Math.floor(key / keyColumns), key % keyColumns];
          const isNear = row >= firstRow && row <= lastRow && column >= firstColumn && column <= lastColumn;
          if (isNear) look(bucket);
        }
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

const keyColumns = 32_768;

function bucketKey(row: number, column: number): number {
  return row * keyColumns + column;
}

/** The last one takes its place. */
function takeOut<Item>(list: Item[], item: Item): void {
  const at = list.indexOf(item);
  const last = list.pop()!;
  if (at < list.length) list[at] = last;
}
