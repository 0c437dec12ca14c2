// What the page may ask of formulas: their names, their circles, and how the workbook calculates.
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import type { SessionWriting, SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { writtenValue } from '#xlsx/calculation/audit/formula-steps.ts';
import { WorkbookHost } from '#xlsx/calculation/workbook-host.ts';
import { convertToNumbers, ignoreCheck, includeNumbers } from '#xlsx/edit/cells/checked-cells.ts';
import { setDate1904 } from '#xlsx/edit/workbook/date-system.ts';
import { setPrecisionAsDisplayed } from '#xlsx/edit/workbook/shown-precision.ts';
import { shownFormula, storedFormula } from '#xlsx/entry/typed-formula.ts';
import { evaluateFormulaValue } from '#xlsx/formula/evaluate/evaluator.ts';
import { UnsupportedFormula } from '#xlsx/formula/values/errors.ts';
import { tableAt } from '#xlsx/model/sheet.ts';
import type { CalculationSettings } from '#xlsx/model/workbook.ts';
import { stepThroughFormula } from './formula-evaluation.ts';
import { activeCheck, activeSpillCause, nearestCircle } from './formula-state.ts';
import {
  labeledEdges,
  listNames,
  makeNames,
  pasteNames,
  plannedNames,
  removeName,
  renameTable,
  saveName,
  usableNames,
} from './names/name-actions.ts';
import { shownResult } from './value-text.ts';

/** Selects a cell that depends on itself; the next one when that is selected already. */
function goToCircle(session: SheetSession): void {
  const { book, sheet, selection } = session;
  const { row, column } = selection.active;
  const at = book.circular.findIndex(
    each => each.sheet === sheet.id && each.row === row && each.column === column,
  );
  const next = at < 0 ? nearestCircle(session) : book.circular[(at + 1) % book.circular.length];
  if (!next) return;
  session.showSheet(next.sheet);
  session.selectCell(next.row, next.column);
}

/** Selects the cells that leave an array no room. */
function selectObstructions(session: SheetSession): void {
  const found = activeSpillCause(session);
  if (found?.cause !== 'notBlank' && found?.cause !== 'merged') return;
  const ranges = found.obstructions.map(({ row, column }) => ({
    top: row,
    bottom: row,
    left: column,
    right: column,
  }));
  session.select({ ...selectedRange(ranges[0]), ranges });
}

/** The selected cells are right as they are, whatever is marked in the active one. */
function ignoreCellCheck(session: SheetSession): void {
  const check = activeCheck(session);
  if (check) ignoreCheck(session.editor, session.sheet, session.selection.ranges, check);
}

/** Formulas are calculated by the new settings at once. */
function setCalculation(session: SheetSession, changes: Partial<CalculationSettings>): void {
  const { editor } = session;
  editor.transact(tr('Calculation Options'), () => {
    editor.changeBook({ calculation: { ...editor.book.calculation, ...changes } });
  });
}

function countDatesFrom1904({ editor }: SheetSession, date1904: boolean): void {
  editor.transact(tr('Calculation Options'), () => setDate1904(editor, date1904));
}

/** What a typed formula would give in the active cell; empty while it can't be read. */
function previewFormula(session: SheetSession, typed: string): string {
  const formula = typed.trim() === '' ? undefined : readFormula(session, typed);
  const { row, column } = session.selection.active;
  return formula === undefined ? '' : shownResult(session, formula, { sheet: session.sheet.id, row, column });
}

/** The value of what is selected within a typed formula, as a formula has it; nothing where it has none by itself. */
function calculatedPart(session: SheetSession, part: string): string | undefined {
  const { book, editor, sheet, selection, typing } = session;
  const formula = readFormula(session, part.replace(/^=/, ''));
  if (formula === undefined) return undefined;
  const site = typing ?? { sheet: sheet.id, ...selection.active };
  try {
    const value = evaluateFormulaValue(formula, new WorkbookHost(book, editor.options), site);
    return shownFormula(writtenValue(value ?? 0), book, editor.options);
  } catch (error) {
    if (error instanceof UnsupportedFormula) return undefined;
    throw error;
  }
}

/** In its stored form; nothing while it can't be read. */
function readFormula({ book, editor, sheet, selection }: SheetSession, typed: string): string | undefined {
  const { row, column } = selection.active;
  try {
    return storedFormula(typed, book, editor.options, tableAt(sheet, row, column)?.name);
  } catch (error) {
    if (error instanceof UserFacingError) return undefined;
    throw error;
  }
}

/** What somebody can't have meant as a formula is a text, as an argument between quotes: a word, or >5. */
function readArgument(session: SheetSession, typed: string): string {
  const text = typed.trim().replace(/^=/, '');
  if (text === '' || /["(){}]/.test(text)) return text;
  const isWord = /^[\p{L}\p{N}_. ]+$/u.test(text);
  const isText =
    readFormula(session, text) === undefined || (isWord && previewFormula(session, text) === '#NAME?');
  return isText ? `"${text}"` : text;
}

export const formulaActions = {
  convertToNumbers: ({ editor, sheet, selection }: SheetSession) =>
    convertToNumbers(editor, sheet, selection.ranges),
  ignoreCellCheck,
  includeNumbers: ({ editor, sheet, selection }: SheetSession) =>
    includeNumbers(editor, sheet, selection.active),
  calculatedPart,
  previewFormula,
  readArgument,
  countDatesFrom1904,
  calculateSheet: ({ editor, sheet }: SheetSession) => editor.calculateSheet(sheet),
  goToCircle,
  listNames,
  makeNames,
  pasteNames,
  usableNames,
  labeledEdges,
  plannedNames,
  removeName,
  renameTable,
  saveName,
  selectObstructions,
  setCalculation,
  setPrecisionAsDisplayed: ({ editor }: SheetSession, on: boolean) => setPrecisionAsDisplayed(editor, on),
  stepThroughFormula,
  writeAs: (session: SheetSession, writing: SessionWriting) => session.writeAs(writing),
};
