// Charts that go on showing what they show while their own cells stay, whatever else changes in the workbook.
import type { ReadCells, SourceCell } from '#charts/read/source-cells.ts';
import type { Primitive } from '#types/scene.ts';

interface ReadReference {
  readonly asked: Parameters<ReadCells>;
  readonly found: readonly SourceCell[] | undefined;
}

interface KeptChart {
  /** What the chart has read. */
  readonly cells: ReadonlyMap<string, ReadReference>;
  readonly primitives: readonly Primitive[];
}

/** Of one sheet; its owner begins anew when anything changes that charts depend on beside cells. */
export class KeptCharts {
  readonly #charts = new Map<string, KeptChart>();

  /** What the chart with that key shows: it is laid out when it is new, or a cell that it has read has changed. */
  shown(
    key: string,
    read: ReadCells,
    layOut: (read: ReadCells) => readonly Primitive[],
  ): readonly Primitive[] {
    const kept = this.#charts.get(key);
    if (kept && [...kept.cells.values()].every(({ asked, found }) => isSame(found, read(...asked))))
      return kept.primitives;
    const cells = new Map<string, ReadReference>();
    const primitives = layOut((...asked) => {
      const found = read(...asked);
      cells.set(asked.join(), { asked, found });
      return found;
    });
    this.#charts.set(key, { cells, primitives });
    return primitives;
  }
}

function isSame(before: readonly SourceCell[] | undefined, now: readonly SourceCell[] | undefined): boolean {
  if (!before || !now) return before === now;
  return before.length === now.length && before.every((cell, index) => isSameCell(cell, now[index]));
}

/** Errors have no value: only their texts differ. */
const isSameCell = (one: SourceCell, other: SourceCell) =>
  one.value === other.value &&
  one.format === other.format &&
  one.row === other.row &&
  one.column === other.column &&
  (one.value !== null || one.text === other.text);
