// What the page shows of formulas beside their results: circles, arrays without room, and how the workbook calculates.

import { rememberedPairs } from '#core/lists/remembered.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { type SpillCause, spillCause } from '#xlsx/calculation/arrays/spill-cause.ts';
import { type CellCheck, failedCheck } from '#xlsx/calculation/audit/cell-checks.ts';
import { type ArrayAround, arrayAround } from '#xlsx/edit/cells/array-around.ts';
import { dataTableText, inputText } from '#xlsx/edit/cells/input-text.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { cellAddress } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import { isFormulaHidden } from '#xlsx/model/hidden-formula.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { CalculationSettings, CellPlace, Workbook } from '#xlsx/model/workbook.ts';
import { linkedBooks } from '#xlsx/read/linked-books.ts';

export interface FormulaState {
  /** The active cell has a formula that may be read. */
  readonly isFormula: boolean;
  /** A cell that depends on itself, with its sheet where that isn't in front. */
  readonly circular?: string;
  /** What is marked as a likely mistake in the active cell. */
  readonly check?: CellCheck;
  /** Why the active cell shows #SPILL!. */
  readonly spill?: SpillCause['cause'];
  /** What the formula bar shows of the array to which the active cell belongs. */
  readonly array?: {
    readonly text: string;
    /** The formula stands in another cell. */
    readonly isForeign: boolean;
  };
  readonly mode: CalculationSettings['mode'];
  /** Some results are old until somebody has them calculated. */
  readonly stale: boolean;
  /** Circles are calculated in rounds. */
  readonly iterate: boolean;
  /** After so many rounds, or once a round changes no result by more, they end. */
  readonly maxIterations: number;
  readonly maxChange: number;
  readonly recalculateBeforeSave: boolean;
  /** Numbers keep no more digits than they show. */
  readonly precisionAsDisplayed: boolean;
  readonly date1904: boolean;
  /** Other workbooks that formulas read, by the numbers of their links. */
  readonly linkedFiles: readonly { readonly number: number; readonly target: string }[];
}

export function formulaState(session: SheetSession): FormulaState {
  const { date1904, calculation } = session.book;
  const { mode, iterate, maxIterations, maxChange, recalculateBeforeSave, precisionAsDisplayed } =
    calculation;
  const { row, column } = session.selection.active;
  const cell = session.sheet.cells.at(row, column);
  const circle = iterate ? undefined : nearestCircle(session);
  const circular = circle && placeText(session, circle);
  const spill = activeSpillCause(session)?.cause;
  const check = activeCheck(session);
  const array = arrayText(session);
  return {
    isFormula: cell?.formula !== undefined && !isFormulaHidden(session.sheet, cell),
    mode,
    stale: session.editor.awaitsCalculation,
    iterate,
    maxIterations,
    maxChange,
    recalculateBeforeSave,
    precisionAsDisplayed,
    date1904,
    linkedFiles: linkedBooks(session.book).flatMap((each, at) =>
      each ? [{ number: at + 1, target: each.target }] : [],
    ),
    ...(circular && { circular }),
    ...(check && { check }),
    ...(spill && { spill }),
    ...(array && { array }),
  };
}

export function activeCheck({ book, sheet, selection, editor }: SheetSession): CellCheck | undefined {
  const cell = sheet.cells.at(selection.active.row, selection.active.column);
  return cell && failedCheck({ book, sheet, locale: editor.options.locale ?? 'en-US' }, cell);
}

/** The array around the active cell; looked for once for each version of the sheet's cells. */
export function activeArray({ sheet, selection }: SheetSession): ArrayAround | undefined {
  const { row, column } = selection.active;
  if (lastArray?.cells !== sheet.cells || lastArray.row !== row || lastArray.column !== column) {
    lastArray = { cells: sheet.cells, row, column, found: arrayAround(sheet.cells, row, column) };
  }
  return lastArray.found;
}

let lastArray:
  | {
      readonly cells: CellGrid;
      readonly row: number;
      readonly column: number;
      readonly found: ArrayAround | undefined;
    }
  | undefined;

/** An area with one formula shows it in braces; a result that spilled shows the formula that it comes from. */
function arrayText(session: SheetSession): FormulaState['array'] {
  const array = activeArray(session);
  if (!array) return undefined;
  const { source, dynamic } = array;
  const { row, column } = session.selection.active;
  const isForeign = source.row !== row || source.column !== column;
  if (dynamic && !isForeign) return undefined;
  const text = isFormulaHidden(session.sheet, source)
    ? ''
    : sourceText(session.editor, session.sheet, source);
  return { text: dynamic ? text : `{${text}}`, isForeign };
}

const sourceText = (editor: WorkbookEditor, sheet: Sheet, source: Cell) =>
  source.dataTable ? dataTableText(editor, source.dataTable) : inputText(editor, source, sheet);

/** A cell that depends on itself, of the sheet in front where it has one. */
export const nearestCircle = ({ book, sheet }: SheetSession): CellPlace | undefined =>
  book.circular.find(place => place.sheet === sheet.id) ?? book.circular[0];

function placeText({ book, sheet: front }: SheetSession, { sheet, row, column }: CellPlace): string {
  const address = cellAddress(row, column);
  return sheet === front.id ? address : `${book.sheets.find(({ id }) => id === sheet)?.name}!${address}`;
}

/** To find the cause, the formula is calculated: once for each version of the workbook. */
const causeAt = rememberedPairs((book: Workbook, _place: string, sheet: Sheet, row: number, column: number) =>
  spillCause(book, sheet, sheet.cells.at(row, column)!),
);

export function activeSpillCause({ book, sheet, selection }: SheetSession): SpillCause | undefined {
  const { row, column } = selection.active;
  if (sheet.cells.valueAt(row, column) !== '#SPILL!') return undefined;
  return causeAt(book, `${sheet.id} ${row} ${column}`, sheet, row, column);
}
