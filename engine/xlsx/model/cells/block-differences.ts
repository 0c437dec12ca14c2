// How two versions of a block differ, without making records of packed cells.
import { type Block, columnBits } from './cell-block.ts';
import { KeptCells } from './kept-cells.ts';
import { emptyBlock, type PackedCells } from './packed-cells.ts';

/** Places at which two versions hold different cells. */
interface Differences {
  /** Where at least one of them has a record. */
  readonly records: readonly number[];
  /** Where both hold at most a plain cell, or the same record with another result or format. */
  readonly plain: readonly number[];
}

const none = new KeptCells();

/** `countsFormats` tells whether another format is a difference; that of a new record always may be. */
export function differencesOf(
  now: Block | undefined,
  before: Block | undefined,
  countsFormats: boolean,
): Differences {
  const { records, beside } = (now?.kept ?? none).differences(before?.kept ?? none, countsFormats);
  const plain = [...beside];
  const [packed, old] = [now?.packed ?? emptyBlock, before?.packed ?? emptyBlock];
  if (packed === old || (!countsFormats && packed.hasSameValues(old))) return { records, plain };
  // Where a record takes a packed cell's place, it has been looked at.
  const isPacked = (place: number) => !now?.kept.has(place) && !before?.kept.has(place);
  forEachPackedDifference(packed, old, countsFormats, place => {
    if (isPacked(place)) plain.push(place);
  });
  return { records, plain };
}

function forEachPackedDifference(
  now: PackedCells,
  before: PackedCells,
  countsFormats: boolean,
  visit: (place: number) => void,
): void {
  for (let line = 0; line + 1 < now.starts.length; line++) {
    let [at, other] = [now.starts[line], before.starts[line]];
    const [end, otherEnd] = [now.starts[line + 1], before.starts[line + 1]];
    while (at < end || other < otherEnd) {
      const column = at < end ? now.columns[at] : Number.POSITIVE_INFINITY;
      const otherColumn = other < otherEnd ? before.columns[other] : Number.POSITIVE_INFINITY;
      const isSame =
        column === otherColumn &&
        now.kinds[at] === before.kinds[other] &&
        now.numbers[at] === before.numbers[other] &&
        (!countsFormats || now.styles[at] === before.styles[other]);
      if (!isSame) visit((line << columnBits) + Math.min(column, otherColumn) - 1);
      if (column <= otherColumn) at++;
      if (otherColumn <= column) other++;
    }
  }
}

/** About how many records two versions of a block don’t share, and how many cells are packed anew. */
export function changesBetween(now: Block | undefined, before: Block | undefined): number {
  const changes = (now?.kept ?? none).changesSince(before?.kept ?? none);
  const [packed, old] = [now?.packed ?? emptyBlock, before?.packed ?? emptyBlock];
  return packed === old ? changes : changes + Math.max(packed.columns.length, old.columns.length);
}
