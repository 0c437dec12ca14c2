// The formula cells that a calculation has to work out, and how far it is with each.
import type { Range } from '#xlsx/model/address.ts';

export const CellState = { pending: 0, active: 1, done: 2 } as const;

interface Span {
  readonly from: number;
  readonly to: number;
}

/** Cells of one column below each other. */
export interface DirtySpan extends Span {
  readonly sheet: number;
  readonly column: number;
  /** One state for each row. */
  readonly states: Uint8Array;
  /** How many aren't done. */
  open: number;
}

/** Gathers cells by spans of a column. */
export class DirtyCells {
  readonly #spans = new Map<number, Map<number, Span[]>>();

  /** Adds cells; gives the spans of them that are new. */
  add(sheet: number, column: number, from: number, to: number): readonly Span[] {
    let columns = this.#spans.get(sheet);
    if (!columns) this.#spans.set(sheet, (columns = new Map()));
    const spans = columns.get(column) ?? [];
    const added: Span[] = [];
    let start = from;
    let first = spans.length;
    let last = -1;
    // Spans are kept apart by at least one row; those that touch the new one are joined with it.
    for (let at = firstEndingAt(spans, from - 1); at < spans.length && spans[at].from <= to + 1; at++) {
      const span = spans[at];
      first = Math.min(first, at);
      last = at;
      if (span.from > start) added.push({ from: start, to: span.from - 1 });
      start = Math.max(start, span.to + 1);
    }
    if (start <= to) added.push({ from: start, to });
    if (added.length === 0) return added;
    if (last < 0) {
      spans.splice(firstEndingAt(spans, from), 0, { from, to });
    } else {
      const joined = { from: Math.min(from, spans[first].from), to: Math.max(to, spans[last].to) };
      spans.splice(first, last - first + 1, joined);
    }
    columns.set(column, spans);
    return added;
  }

  /** Whether any of the cells lies in the area. */
  touches(sheet: number, { top, left, bottom, right }: Range): boolean {
    const columns = this.#spans.get(sheet);
    for (let column = left; columns && column <= right; column++) {
      const spans = columns.get(column);
      const next = spans?.[firstEndingAt(spans, top)];
      if (next && next.from <= bottom) return true;
    }
    return false;
  }

  /** All cells with their states; nothing may be added afterwards. */
  settled(): DirtyStates {
    return new DirtyStates(this.#spans);
  }
}

function firstEndingAt(spans: readonly Span[], row: number): number {
  let low = 0;
  let high = spans.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (spans[middle].to < row) low = middle + 1;
    else high = middle;
  }
  return low;
}

export class DirtyStates {
  readonly #columns = new Map<number, Map<number, readonly DirtySpan[]>>();

  constructor(spans: ReadonlyMap<number, ReadonlyMap<number, readonly Span[]>>) {
    for (const [sheet, columns] of spans) {
      const own = new Map<number, readonly DirtySpan[]>();
      for (const [column, list] of [...columns].sort(([one], [other]) => one - other)) {
        own.set(
          column,
          list.map(({ from, to }) => {
            const count = to - from + 1;
            return { sheet, column, from, to, states: new Uint8Array(count), open: count };
          }),
        );
      }
      this.#columns.set(sheet, own);
    }
  }

  /** The span that the cell belongs to, as long as some of it is left to do. */
  spanAt(sheet: number, row: number, column: number): DirtySpan | undefined {
    const spans = this.#columns.get(sheet)?.get(column);
    if (!spans) return undefined;
    const span = spans.length === 1 ? spans[0] : spans[firstEndingAt(spans, row)];
    return span && span.open > 0 && span.from <= row && span.to >= row ? span : undefined;
  }

  /** Calls back with each cell of the area that isn't done. */
  forEachOpen(
    sheet: number,
    { top, left, bottom, right }: Range,
    visit: (row: number, column: number) => void,
  ): void {
    const columns = this.#columns.get(sheet);
    if (!columns) return;
    const look = (spans: readonly DirtySpan[] | undefined) => {
      if (!spans) return;
      for (let at = firstEndingAt(spans, top); at < spans.length && spans[at].from <= bottom; at++) {
        const span = spans[at];
        if (span.open === 0) continue;
        const end = Math.min(span.to, bottom);
        for (let row = Math.max(span.from, top); row <= end; row++) {
          if (span.states[row - span.from] !== CellState.done) visit(row, span.column);
        }
      }
    };
    if (right - left < columns.size)
      for (let column = left; column <= right; column++) look(columns.get(column));
    else for (const [column, spans] of columns) if (column >= left && column <= right) look(spans);
  }

  *spans(): Generator<DirtySpan> {
    for (const columns of this.#columns.values()) for (const spans of columns.values()) yield* spans;
  }
}
