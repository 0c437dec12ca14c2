// What the page shows of formulas beside their results: circles, arrays without room, and how the workbook calculates.
import type { SheetSession } from '#pages/sheet/session/sheet-session.ts';
import { type SpillCause, spillCause } from '#xlsx/calculation/spill-cause.ts';
import { cellAddress } from '#xlsx/model/address.ts';
import type { CalculationSettings, CellPlace, Workbook } from '#xlsx/model/workbook.ts';

export interface FormulaState {
  /** A cell that depends on itself, with its sheet where that isn't in front. */
  readonly circular?: string;
  /** Why the active cell shows #SPILL!. */
  readonly spill?: SpillCause['cause'];
  readonly mode: CalculationSettings['mode'];
  /** Circles are calculated in rounds. */
  readonly iterate: boolean;
}

export function formulaState(session: SheetSession): FormulaState {
  const { mode, iterate } = session.book.calculation;
  const circle = iterate ? undefined : nearestCircle(session);
  const circular = circle && placeText(session, circle);
  const spill = activeSpillCause(session)?.cause;
  return { mode, iterate, ...(circular && { circular }), ...(spill && { spill }) };
}

/** A cell that depends on itself, of the sheet in front where it has one. */
export const nearestCircle = ({ book, sheet }: SheetSession): CellPlace | undefined =>
  book.circular.find(place => place.sheet === sheet.id) ?? book.circular[0];

function placeText({ book, sheet: front }: SheetSession, { sheet, row, column }: CellPlace): string {
  const address = cellAddress(row, column);
  return sheet === front.id ? address : `${book.sheets.find(({ id }) => id === sheet)?.name}!${address}`;
}

/** To find the cause, the formula is calculated: once for each version of the workbook. */
const known = new WeakMap<Workbook, Map<string, SpillCause | undefined>>();

export function activeSpillCause({ book, sheet, selection }: SheetSession): SpillCause | undefined {
  const { row, column } = selection.active;
  if (sheet.cells.valueAt(row, column) !== '#SPILL!') return undefined;
  const causes = known.get(book) ?? new Map<string, SpillCause | undefined>();
  known.set(book, causes);
  const key = `${sheet.id} ${row} ${column}`;
  if (!causes.has(key)) causes.set(key, spillCause(book, sheet, sheet.cells.at(row, column)!));
  return causes.get(key);
}
