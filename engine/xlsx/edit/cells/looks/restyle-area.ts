// Other formats for all cells of an area. Cells that aren't stored look as their row does, or else as their column: an
// area that reaches to the end of the sheet changes those, so that it costs what is there and not a million blank cells.
import { type Paced, pauseEvery } from '#core/bytes/paced.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { cellAddress, cellCount, lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import type { LineMap } from '#xlsx/model/line-map.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';

type LineStyles = Pick<Sheet, 'rowStyles' | 'columnStyles'>;
type NextStyle = (styleIndex: number) => number;

/** Each cell gets the format that `next` makes of its own. Call it within a step. */
export function* restylingArea(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  next: NextStyle,
): Paced<void> {
  const { rowStyles, columnStyles } = editor.sheet(ref);
  const before = { rowStyles, columnStyles };
  const after = nextLines(before, range, next);
  if (after.rowStyles !== rowStyles || after.columnStyles !== columnStyles) editor.changeSheet(ref, after);
  editor.restyleCells(ref, range, next);
  const blocks = blocksToStore(before, after, range, next);
  const count = blocks.reduce((sum, { area }) => sum + cellCount(area), 0);
  const { formats } = editor.book;
  // The step's own by now, so that it shows what is put into it.
  const { cells } = editor.sheet(ref);
  let done = 0;
  let paused = 0;
  for (const { area, styleIndex } of blocks) {
    const look = { value: null, valueType: 'n', style: formats.style(styleIndex), styleIndex } as const;
    for (let row = area.top; row <= area.bottom; row++) {
      for (const column of cells.gapsIn(row, area.left, area.right)) {
        editor.putCell(ref, { address: cellAddress(row, column), row, column, ...look });
      }
      done += area.right - area.left + 1;
      if (done - paused < pauseEvery) continue;
      paused = done;
      yield done / count;
    }
  }
}

/** The formats of rows and columns that leave the fewest cells to be stored. */
function nextLines(before: LineStyles, range: Range, next: NextStyle): LineStyles {
  const { top, left, bottom, right } = range;
  const { rowStyles, columnStyles } = before;
  if (bottom === lastRow && top - 1 <= bottom - top) {
    const columns = withLines(columnStyles, left, right, style => next(style ?? 0) || undefined);
    // Rows with a look of their own follow where most of their cells do.
    if (right - left < lastColumn / 2) return { rowStyles, columnStyles: columns };
    const usual = usualStyle(columnStyles, left, right);
    const isChanged = top > 1 && next(usual) !== usual;
    const above = isChanged ? withLines(rowStyles, 1, top - 1, style => style ?? usual) : rowStyles;
    const rows = withLines(above, top, bottom, style => (style === undefined ? undefined : next(style)));
    return { rowStyles: rows, columnStyles: columns };
  }
  if (right === lastColumn && left - 1 <= right - left) {
    const usual = usualStyle(columnStyles, left, right);
    const plain = columnStyles.size === 0 ? undefined : 0;
    const rows = withLines(rowStyles, top, bottom, style => next(style ?? usual) || plain);
    return { rowStyles: rows, columnStyles };
  }
  return before;
}

/** The areas whose blank cells would look wrong by the lines that they stand in, with the format that they need. */
function blocksToStore(before: LineStyles, after: LineStyles, range: Range, next: NextStyle) {
  const { top, left, bottom, right } = range;
  const isByColumns = before.columnStyles !== after.columnStyles;
  const rows = pieces(
    before.rowStyles,
    after.rowStyles,
    [top, bottom],
    isByColumns ? [1, lastRow] : [top, bottom],
  );
  const isByRows = before.rowStyles !== after.rowStyles;
  const columns = pieces(
    before.columnStyles,
    after.columnStyles,
    [left, right],
    isByRows ? [1, lastColumn] : [left, right],
  );
  return rows.flatMap(row =>
    columns.flatMap(column => {
      const was = row.before ?? column.before ?? 0;
      const styleIndex = row.isInside && column.isInside ? next(was) : was;
      if (styleIndex === (row.after ?? column.after ?? 0)) return [];
      return [{ area: { top: row.from, bottom: row.to, left: column.from, right: column.to }, styleIndex }];
    }),
  );
}

interface Piece {
  readonly from: number;
  readonly to: number;
  readonly before: number | undefined;
  readonly after: number | undefined;
  readonly isInside: boolean;
}

/** Lines cut wherever one of the maps has another value, or the area begins or ends. */
function pieces(
  before: LineMap<number>,
  after: LineMap<number>,
  [first, last]: readonly [number, number],
  [from, to]: readonly [number, number],
): readonly Piece[] {
  const starts = new Set([from, first, last + 1]);
  for (const map of [before, after]) {
    for (const run of map.runsIn(from, to)) starts.add(run.from).add(run.to + 1);
  }
  const cuts = [...starts].filter(line => line <= to).sort((one, other) => one - other);
  return cuts.map((line, at) => ({
    from: line,
    to: (cuts[at + 1] ?? to + 1) - 1,
    before: before.get(line),
    after: after.get(line),
    isInside: line >= first && line <= last,
  }));
}

/** Every line of the span with what `next` makes of its value, or of none. */
function withLines(
  styles: LineMap<number>,
  from: number,
  to: number,
  next: (style: number | undefined) => number | undefined,
): LineMap<number> {
  const own = [...styles.runsIn(from, to)];
  const isSame = next(undefined) === undefined && own.every(run => next(run.value) === run.value);
  if (isSame) return styles;
  return styles
    .patch([{ from, to, value: next(undefined) }])
    .patch(own.map(run => ({ ...run, value: next(run.value) })));
}

/** The format that most of the columns have. */
function usualStyle(styles: LineMap<number>, from: number, to: number): number {
  const counts = new Map([[0, to - from + 1]]);
  const add = (style: number, count: number) => counts.set(style, (counts.get(style) ?? 0) + count);
  for (const run of styles.runsIn(from, to)) {
    const count = run.to - run.from + 1;
    add(run.value, count);
    add(0, -count);
  }
  return [...counts].reduce((most, each) => (each[1] > most[1] ? each : most))[0];
}
