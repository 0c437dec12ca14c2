// The formula that a person watches being calculated; it lives until the next one is begun.

import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { FormulaSteps, marker } from '#xlsx/calculation/audit/formula-steps.ts';
import { shownFormula } from '#xlsx/entry/typed-formula.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import { UnsupportedFormula } from '#xlsx/formula/values/errors.ts';
import { cellAddress } from '#xlsx/model/address.ts';
import { isFormulaHidden } from '#xlsx/model/hidden-formula.ts';
import { tableAt } from '#xlsx/model/sheet.ts';
import { sheetNamed } from '#xlsx/model/workbook.ts';

export interface EvaluationView {
  /** The cell with its sheet. */
  readonly place: string;
  /** The formula as a person writes it; what is calculated next is empty when nothing is left. */
  readonly before: string;
  readonly next: string;
  readonly after: string;
  readonly canStepIn: boolean;
  readonly canStepOut: boolean;
}

export type EvaluationStep = 'begin' | 'evaluate' | 'stepIn' | 'stepOut';

const open = new WeakMap<SheetSession, FormulaSteps>();

/** Begins with the formula of the active cell, or goes on with the one that was begun. */
export function stepThroughFormula(session: SheetSession, step: EvaluationStep): EvaluationView {
  try {
    if (step === 'begin') open.set(session, begun(session));
    else open.get(session)![step]();
  } catch (error) {
    if (!(error instanceof UnsupportedFormula || error instanceof FormulaSyntaxError)) throw error;
    throw new UserFacingError(tr("This part of the formula can't be calculated here."), { cause: error });
  }
  return shown(session, open.get(session)!);
}

function begun({ book, sheet, selection, editor }: SheetSession): FormulaSteps {
  const cell = sheet.cells.at(selection.active.row, selection.active.column);
  if (cell?.formula === undefined || isFormulaHidden(sheet, cell)) {
    throw new UserFacingError(tr('The active cell has no formula to evaluate.'));
  }
  return new FormulaSteps(book, sheet, cell, editor.options);
}

function shown({ book, editor }: SheetSession, steps: FormulaSteps): EvaluationView {
  const { sheet, row, column, text, next, canStepIn, canStepOut } = steps.shown();
  const table = tableAt(sheetNamed(book, sheet)!, row, column);
  const written = (formula: string) =>
    formula === '' ? '' : shownFormula(formula, book, editor.options, table?.name);
  const [before, after = ''] = written(text).split(marker);
  return {
    place: `${sheet}!${cellAddress(row, column)}`,
    before: `=${before}`,
    next: written(next ?? ''),
    after,
    canStepIn,
    canStepOut,
  };
}
