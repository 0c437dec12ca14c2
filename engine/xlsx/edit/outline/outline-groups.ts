// The groups of an outline, as the levels of rows and columns make them.
import type { LineMap, LineRun } from '#xlsx/model/line-map.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

export type OutlineAxis = 'row' | 'column';

export interface OutlineGroup {
  readonly axis: OutlineAxis;
  /** From 1, the outermost, to 7. */
  readonly level: number;
  readonly start: number;
  readonly end: number;
  /** The line that stands for the group and carries its button; 0 when there is none. */
  readonly summary: number;
  /** Every line of it is hidden. */
  readonly collapsed: boolean;
}

export const outlineLevels = (sheet: Sheet, axis: OutlineAxis): LineMap<number> =>
  axis === 'row' ? sheet.rowOutline : sheet.columnOutline;

export const deepestLevel = (levels: LineMap<number>): number =>
  Math.max(0, ...levels.runs().map(run => run.value));

/** By level, outermost first, and within a level by position. */
export function outlineGroups(sheet: Sheet, axis: OutlineAxis): readonly OutlineGroup[] {
  const levels = outlineLevels(sheet, axis);
  const { summaryBelow, summaryRight } = sheet.outlineSettings;
  const isBehind = axis === 'row' ? summaryBelow : summaryRight;
  return Array.from({ length: deepestLevel(levels) }, (_, at) => at + 1).flatMap(level =>
    stretches(levels.runs().filter(run => run.value >= level)).map(([start, end]) => ({
      axis,
      level,
      start,
      end,
      summary: isBehind ? end + 1 : start - 1,
      collapsed: isHidden(sheet, axis, start, end),
    })),
  );
}

/** Lines that follow each other, whatever their levels. */
function stretches(runs: readonly LineRun<number>[]): readonly (readonly [start: number, end: number])[] {
  const found: [number, number][] = [];
  for (const { from, to } of runs) {
    const last = found.at(-1);
    if (last && last[1] + 1 === from) last[1] = to;
    else found.push([from, to]);
  }
  return found;
}

function isHidden(sheet: Sheet, axis: OutlineAxis, start: number, end: number): boolean {
  const hidden: LineMap<true> = axis === 'row' ? sheet.hiddenRows : sheet.hiddenColumns;
  const sizes = axis === 'row' ? sheet.rowHeights : sheet.columnWidths;
  let line = start;
  while (line <= end) {
    const [run] = hidden.runsIn(line, end);
    if (run && run.from === line) line = run.to + 1;
    else if (sizes.get(line) === 0) line++;
    else return false;
  }
  return true;
}
