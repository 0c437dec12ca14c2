// The formats of copied cells for the cells of a target, also those of blank cells, which look as their row or column.
import type { Paced } from '#core/bytes/paced.ts';
import { cellOrBlank } from '#xlsx/edit/cells/enter.ts';
import { restylingArea } from '#xlsx/edit/cells/looks/restyle-area.ts';
import { patchedFormat } from '#xlsx/edit/cells/looks/style-patch.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { commonRange, type Range } from '#xlsx/model/address.ts';
import type { LineMap } from '#xlsx/model/line-map.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import { landings, type Placement } from './placement.ts';

/** The format as cells outside of its PivotTable have it: there is nothing to choose from. */
export function lookElsewhere({ book: { formats, theme } }: WorkbookEditor, styleIndex: number): number {
  const hasButton = formats.style(styleIndex).pivotButton === true;
  return hasButton ? patchedFormat(formats, styleIndex, { pivotButton: false }, theme) : styleIndex;
}

interface AlikeCells {
  readonly area: Range;
  readonly styleIndex: number;
}

/** What the copied rows and columns give their blank cells. Stored ones come with formats of their own. */
export function* pastingBlankLooks(
  editor: WorkbookEditor,
  ref: SheetRef,
  source: Sheet,
  range: Range,
  placement: Placement,
): Paced<void> {
  yield* puttingLooks(editor, ref, blankLooks(source, range), placement);
}

/** The formats of all copied cells; what the target's cells hold stays. */
export function* pastingLooks(
  editor: WorkbookEditor,
  ref: SheetRef,
  source: Sheet,
  range: Range,
  placement: Placement,
): Paced<void> {
  yield* pastingBlankLooks(editor, ref, source, range, placement);
  yield* puttingLooks(editor, ref, storedLooks(source, range), placement);
}

/** So many cells are formatted one by one. */
const fewCells = 16;

function* puttingLooks(
  editor: WorkbookEditor,
  ref: SheetRef,
  looks: readonly AlikeCells[],
  placement: Placement,
): Paced<void> {
  const { formats } = editor.book;
  for (const [at, { area, styleIndex: copied }] of looks.entries()) {
    const styleIndex = lookElsewhere(editor, copied);
    for (const target of landings(area, placement)) {
      const { top, left, bottom, right } = target;
      if ((bottom - top + 1) * (right - left + 1) > fewCells) {
        yield* restylingArea(editor, ref, target, () => styleIndex);
        continue;
      }
      for (let row = top; row <= bottom; row++) {
        for (let column = left; column <= right; column++) {
          const cell = cellOrBlank(editor, ref, row, column);
          if (cell.styleIndex === styleIndex) continue;
          editor.putCell(ref, { ...cell, styleIndex, style: formats.style(styleIndex) });
        }
      }
    }
    if (at % 100 === 99) yield at / looks.length;
  }
}

function blankLooks({ rowStyles, columnStyles }: Sheet, range: Range): readonly AlikeCells[] {
  const columns = alikeLines(columnStyles, range.left, range.right);
  return alikeLines(rowStyles, range.top, range.bottom).flatMap(row =>
    (row.value === undefined ? columns : [{ from: range.left, to: range.right, value: row.value }]).map(
      ({ from, to, value = 0 }) => ({
        area: { top: row.from, bottom: row.to, left: from, right: to },
        styleIndex: value,
      }),
    ),
  );
}

/** The lines of the span in runs of the same value, or of none. */
function alikeLines(styles: LineMap<number>, first: number, last: number) {
  const lines: { readonly from: number; readonly to: number; readonly value: number | undefined }[] = [];
  let next = first;
  for (const run of styles.runsIn(first, last)) {
    if (run.from > next) lines.push({ from: next, to: run.from - 1, value: undefined });
    lines.push(run);
    next = run.to + 1;
  }
  if (next <= last) lines.push({ from: next, to: last, value: undefined });
  return lines;
}

/** Cells below each other that look alike are one area. */
function storedLooks({ cells }: Sheet, range: Range): readonly AlikeCells[] {
  const bounds = cells.bounds();
  const used = bounds && commonRange(range, bounds);
  if (!used) return [];
  const found: AlikeCells[] = [];
  const last = new Map<number, number>();
  cells.forEachIn(used, ({ row, column, styleIndex }) => {
    const at = last.get(column) ?? -1;
    const before = found[at];
    if (before?.area.bottom === row - 1 && before.styleIndex === styleIndex) {
      found[at] = { ...before, area: { ...before.area, bottom: row } };
      return;
    }
    last.set(column, found.length);
    found.push({ area: { top: row, bottom: row, left: column, right: column }, styleIndex });
  });
  return found;
}
