// Rows down to the end of the sheet. What they have in common becomes the sheet's default, and the rows above them are
// listed with what they have: a million rows then cost nothing, in memory and in the file.

import { lastRow } from '#xlsx/model/address.ts';
import type { LineMap, LineRun } from '#xlsx/model/line-map.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { LineSpan } from './line-span.ts';

type RowFields = Partial<Omit<Sheet, 'id' | 'view'>>;

/** The span that reaches to the sheet's end, where that is most of its rows. */
export const restOf = (rows: readonly LineSpan[]): LineSpan | undefined =>
  rows.find(({ from, to }) => to === lastRow && from - 1 <= to - from);

/** They get a height in points, and are shown. Without a `chosen` one they follow their content. */
export function sizedRest(sheet: Sheet, rest: LineSpan, points: number, chosen: boolean): RowFields {
  const above = listedAbove(sheet, rest);
  const none = [{ ...rest, value: undefined }];
  return {
    defaultRowHeight: points,
    defaultHeightIsChosen: chosen,
    rowsHiddenByDefault: false,
    rowHeights: above.rowHeights.patch(none),
    customHeights: sheet.customHeights.patch(none),
    hiddenRows: above.hiddenRows.patch(none),
  };
}

export function hiddenRest(sheet: Sheet, rest: LineSpan): RowFields {
  const { rowHeights, hiddenRows } = listedAbove(sheet, rest);
  // Rows that the sheet lists say themselves that they are hidden.
  const to = Math.max(
    sheet.cells.bounds()?.bottom ?? 0,
    ...[sheet.rowHeights, sheet.rowStyles, sheet.rowOutline, sheet.collapsedRows].map(lastLine),
  );
  const listed = to < rest.from ? [] : [{ from: rest.from, to, value: true as const }];
  return {
    rowsHiddenByDefault: true,
    rowHeights,
    hiddenRows: hiddenRows.patch([{ ...rest, value: undefined }]).patch(listed),
  };
}

const lastLine = (map: LineMap<unknown>) => map.runs().at(-1)?.to ?? 0;

export function shownRest(sheet: Sheet, rest: LineSpan): RowFields {
  const { rowHeights, hiddenRows } = listedAbove(sheet, rest);
  return {
    rowsHiddenByDefault: false,
    rowHeights,
    hiddenRows: hiddenRows.patch([{ ...rest, value: undefined }]),
  };
}

/** Where rows are hidden by default, those that show have a height. */
export function withDefaultHeights({ rowHeights, defaultRowHeight }: Sheet, rows: readonly LineSpan[]) {
  return rowHeights.patch(rows.flatMap(span => gapsIn(rowHeights, span, defaultRowHeight)));
}

/** The rows above no longer follow the default, which is about to change. */
function listedAbove(sheet: Sheet, { from }: LineSpan): Pick<Sheet, 'rowHeights' | 'hiddenRows'> {
  const above = { from: 1, to: from - 1 };
  const { rowHeights, hiddenRows, rowsHiddenByDefault } = sheet;
  return {
    rowHeights: withDefaultHeights(sheet, [above]),
    hiddenRows: rowsHiddenByDefault ? hiddenRows.patch(gapsIn(rowHeights, above, true as const)) : hiddenRows,
  };
}

/** The lines of the span without a value, with the given one. */
function gapsIn<T>(map: LineMap<unknown>, { from, to }: LineSpan, value: T): LineRun<T>[] {
  const gaps: LineRun<T>[] = [];
  let next = from;
  for (const run of map.runsIn(from, to)) {
    if (run.from > next) gaps.push({ from: next, to: run.from - 1, value });
    next = run.to + 1;
  }
  if (next <= to) gaps.push({ from: next, to, value });
  return gaps;
}
