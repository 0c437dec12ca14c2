// What the ribbon shows of the small chart in the active cell.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { type SparklineGroup, sparklineGroups } from '#xlsx/grid/sparklines/sparkline-group.ts';

export interface SparklineState extends Omit<SparklineGroup, 'sparklines' | 'dates'> {
  /** The cells with its own numbers. */
  readonly source: string;
}

export function sparklineState({ book, sheet, selection }: SheetSession): SparklineState | undefined {
  const { row, column } = selection.active;
  for (const { sparklines, dates: _, ...look } of sparklineGroups(book, sheet)) {
    const here = sparklines.find(each => each.row === row && each.column === column);
    if (here) return { ...look, source: here.source };
  }
  return undefined;
}
