// Page breaks and print areas as people change them, also by pulling at their lines.
import { tr } from '#types/tr.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { isWithin, type Position, type Range } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { readPageSetup } from '#xlsx/print/page-setup.ts';
import type { PrintedArea } from '#xlsx/print/plan-pages.ts';
import { printedPageSetup } from '#xlsx/print/printed-reports.ts';
import { planSheet } from '#xlsx/print/sheet-plan.ts';
import { updatePageSetup } from './update-page-setup.ts';

export type BreakAxis = 'row' | 'column';

interface Breaks {
  readonly rowBreaks: readonly number[];
  readonly columnBreaks: readonly number[];
}

const patchOf = (axis: BreakAxis, breaks: readonly number[]) =>
  axis === 'row' ? { rowBreaks: breaks } : { columnBreaks: breaks };
const breaksOf = ({ rowBreaks, columnBreaks }: Breaks, axis: BreakAxis) =>
  axis === 'row' ? rowBreaks : columnBreaks;

/** Above and before a cell; `axes` leaves out what a selected row or column has no use for. */
export function insertPageBreak(
  editor: WorkbookEditor,
  ref: SheetRef,
  at: Position,
  axes: readonly BreakAxis[] = ['row', 'column'],
): void {
  const setup = readPageSetup(editor.book, editor.sheet(ref));
  const added = axes.filter(axis => at[axis] > 1 && !breaksOf(setup, axis).includes(at[axis] - 1));
  if (added.length === 0) return;
  const patches = added.map(axis => patchOf(axis, [...breaksOf(setup, axis), at[axis] - 1]));
  updatePageSetup(editor, ref, Object.assign({}, ...patches), tr('Insert Page Break'));
}

const isSame = (one: Range, other: Range) => isWithin(one, other) && isWithin(other, one);

/** What is printed already isn't added again. */
export function addToPrintArea(editor: WorkbookEditor, ref: SheetRef, ranges: readonly Range[]): void {
  const { printArea } = readPageSetup(editor.book, editor.sheet(ref));
  const added = ranges.filter(range => !printArea.some(area => isWithin(range, area)));
  if (added.length === 0) return;
  updatePageSetup(editor, ref, { printArea: [...printArea, ...added] }, tr('Add to Print Area'));
}

/** An edge of a printed area was pulled; what was printed without a print area gets one. */
export function resizePrintArea(editor: WorkbookEditor, ref: SheetRef, area: Range, next: Range): void {
  if (next.right < next.left || next.bottom < next.top) return;
  const { printArea } = readPageSetup(editor.book, editor.sheet(ref));
  const at = printArea.findIndex(each => isSame(each, area));
  if (at >= 0 && isSame(area, next)) return;
  updatePageSetup(
    editor,
    ref,
    { printArea: at >= 0 ? printArea.with(at, next) : [next] },
    tr('Set Print Area'),
  );
}

/**
 * A break was pulled from behind one line to behind another; out of its area, it goes. The page before it is printed as
 * small as it takes to hold its lines. `points` is the printed geometry.
 */
export function moveBreak(
  editor: WorkbookEditor,
  ref: SheetRef,
  {
    axis,
    area,
    from,
    to,
  }: { readonly axis: BreakAxis; readonly area: Range; readonly from: number; readonly to: number },
  points: SheetGeometry,
): void {
  if (from === to) return;
  const [first, last] = axis === 'row' ? [area.top, area.bottom] : [area.left, area.right];
  editor.transact(tr('Move Page Break'), () => {
    const setup = readPageSetup(editor.book, editor.sheet(ref));
    const others = breaksOf(setup, axis).filter(id => id !== from && id !== to);
    const isInside = to >= first && to < last;
    updatePageSetup(editor, ref, patchOf(axis, isInside ? [...others, to] : others));
    if (isInside) rescaleToPage(editor, ref, axis, { area, points }, to + 1);
  });
}

/** Lowers the scale until the page that ends before line `pageEnd` needs no break within it, or to 10 %. */
function rescaleToPage(
  editor: WorkbookEditor,
  ref: SheetRef,
  axis: BreakAxis,
  { area, points }: { readonly area: Range; readonly points: SheetGeometry },
  pageEnd: number,
): void {
  const overflows = () => {
    const own = printedPageSetup(editor.book, editor.sheet(ref));
    const { areas, setup } = planSheet(editor.book, editor.sheet(ref), points, {
      setup: { ...own, printArea: [area] },
    });
    const planned = areas.find(each => isSame(rangeOfArea(each), area));
    if (!planned) return false;
    const manual = breaksOf(setup, axis);
    const begin = Math.max(
      (axis === 'row' ? area.top : area.left) - 1,
      ...manual.filter(id => id < pageEnd - 1),
    );
    return planned[axis === 'row' ? 'rows' : 'columns'].some(
      ([, end]) => end > begin && end < pageEnd - 1 && !manual.includes(end),
    );
  };
  const scaleTo = (scale: number) => updatePageSetup(editor, ref, { scale });
  if (!overflows()) return;
  const { scale: before } = readPageSetup(editor.book, editor.sheet(ref));
  scaleTo(10);
  if (overflows()) return;
  let [low, high] = [10, before - 1];
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    scaleTo(middle);
    if (overflows()) high = middle - 1;
    else low = middle;
  }
  scaleTo(low);
}

/** All that an area prints. */
export const rangeOfArea = ({ rows, columns }: PrintedArea): Range => ({
  top: rows[0][0],
  left: columns[0][0],
  bottom: rows.at(-1)![1],
  right: columns.at(-1)![1],
});
