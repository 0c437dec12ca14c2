// The steps that can be taken back and made again.
import type { Position, Range } from '#xlsx/model/address.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** What the window shows as selected: it comes back with the step that it belongs to. */
export interface Selection {
  /** The sheet's id. */
  readonly sheet: number;
  readonly activeCell: Position;
  readonly ranges: readonly Range[];
}

/** One change with a name. Both versions of the workbook share all that the step left alone. */
export interface Step {
  readonly label: string;
  readonly before: Workbook;
  readonly after: Workbook;
  readonly selectionBefore?: Selection;
  readonly selectionAfter?: Selection;
  /** How many cells and how many bytes of parts the step holds on to. */
  readonly cells: number;
  readonly bytes: number;
}

export interface HistoryBudget {
  readonly steps: number;
  readonly cells: number;
}

const mostBytes = 256 * 2 ** 20;

export interface History {
  readonly done: readonly Step[];
  readonly undone: readonly Step[];
}

export const emptyHistory: History = { done: [], undone: [] };

/** With a new step on top, as far as the budget reaches; the newest step always stays. */
export function pushed({ done }: History, step: Step, budget: HistoryBudget): History {
  const all = [...done, step];
  let { cells, bytes } = step;
  let first = all.length - 1;
  while (first > 0 && all.length - first < budget.steps) {
    cells += all[first - 1].cells;
    bytes += all[first - 1].bytes;
    if (cells > budget.cells || bytes > mostBytes) break;
    first--;
  }
  return { done: all.slice(first), undone: [] };
}
