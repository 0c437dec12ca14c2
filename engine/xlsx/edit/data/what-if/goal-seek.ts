// Finds the value of one cell for which a formula in another gives a wanted result.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { cellOrBlank } from '#xlsx/edit/cells/enter.ts';
import { assertCellsEditable } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Position } from '#xlsx/model/address.ts';
import { emptied } from '#xlsx/model/blank-cell.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';

export interface Sought {
  /** The value that the changing cell needs. */
  readonly input: number;
  /** What the formula gives then. */
  readonly result: number;
  /** Whether that is close enough to what was wanted. */
  readonly isFound: boolean;
}

const mostSteps = 100;
const mostShorter = 20;

/** Tries values and takes each back; nothing has changed afterwards. Call it outside of steps. */
export function seekGoal(
  editor: WorkbookEditor,
  ref: SheetRef,
  formula: Position,
  wanted: number,
  changing: Position,
): Sought {
  const input = cellOrBlank(editor, ref, changing.row, changing.column);
  if (editor.sheet(ref).cells.at(formula.row, formula.column)?.formula === undefined) {
    throw new UserFacingError(tr('The cell to set must hold a formula.'));
  }
  if (input.formula !== undefined)
    throw new UserFacingError(tr('The cell to change must hold a value, not a formula.'));
  assertCellsEditable(editor.sheet(ref), [input], editor.openedRanges(ref));
  const resultOf = (value: number): number => {
    const takeBack = editor.preview(tr('Goal Seek'), () =>
      editor.putCell(ref, { ...emptied(input), value, valueType: 'n' }),
    );
    const result = editor.sheet(ref).cells.valueAt(formula.row, formula.column);
    takeBack?.();
    return typeof result === 'number' ? result : Number.NaN;
  };
  return solve(resultOf, wanted, typeof input.value === 'number' ? input.value : 0);
}

/** Along the secant while that leads nearer, and by halves once the goal lies between two values. */
function solve(resultOf: (value: number) => number, wanted: number, start: number): Sought {
  const close = Math.max(Math.abs(wanted), 1) * 1e-9;
  const off = (value: number) => resultOf(value) - wanted;
  let [low, high] = [start, start === 0 ? 1 : start * 1.1];
  // An empty cell may be what the formula divides by.
  if (Number.isNaN(off(low))) low = high * 2;
  let [atLow, atHigh] = [off(low), off(high)];
  for (let step = 0; step < mostSteps && Math.abs(atHigh) > close && Math.abs(atLow) > close; step++) {
    const isBetween = atLow * atHigh < 0;
    let next = high - (atHigh * (high - low)) / (atHigh - atLow);
    // A line that leads out of the two values, or nowhere, gives way to their middle.
    const isInside = next > Math.min(low, high) && next < Math.max(low, high);
    if (!Number.isFinite(next) || (isBetween && (!isInside || step % 3 === 2))) next = (low + high) / 2;
    let atNext = off(next);
    // Where there is no result, as for the logarithm of -4, a shorter step may have one.
    for (let tried = 0; Number.isNaN(atNext) && tried < mostShorter; tried++) {
      next = (next + high) / 2;
      atNext = off(next);
    }
    if (Number.isNaN(atNext)) break;
    if (isBetween && atNext * atHigh > 0) [high, atHigh] = [next, atNext];
    else [low, atLow, high, atHigh] = isBetween ? [next, atNext, high, atHigh] : [high, atHigh, next, atNext];
  }
  const [input, rest] = Math.abs(atLow) < Math.abs(atHigh) ? [low, atLow] : [high, atHigh];
  return {
    input,
    result: rest + wanted,
    isFound: Math.abs(rest) <= Math.max(close, Math.abs(wanted) * 1e-6),
  };
}
