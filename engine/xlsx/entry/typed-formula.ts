// Formulas as people write them: with the names and separators of their region, and other workbooks by their files.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { renameBooks } from '#xlsx/formula/language/book-names.ts';
import { displayFormula, enteredFormula } from '#xlsx/formula/language/stored-form.ts';
import {
  leavesOutTable,
  thisRowDisplayFormula,
  thisRowStoredFormula,
} from '#xlsx/formula/language/table-references.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import { delocalizeFunctionNames, localizeFunctionNames } from '#xlsx/formula/localized/names.ts';
import { delocalizeFormula, formulaSeparators, localizeFormula } from '#xlsx/formula/localized/separators.ts';
import { parse } from '#xlsx/formula/parser/parse.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { linkedBooks } from '#xlsx/read/linked-books.ts';
import { argumentFault } from './argument-counts.ts';

/** How a person writes formulas. */
export interface FormulaWriting {
  /** The region whose separators formulas have; that of the United States without one. */
  readonly locale?: string;
  /** The language of function names, such as "de"; English without one. */
  readonly formulaLanguage?: string;
}

/**
 * The stored form of a typed formula, both without their equals sign. `tableHere` names the table that the formula is
 * typed in. A person reads why it can't be taken.
 */
export function storedFormula(
  typed: string,
  book: Workbook,
  writing: FormulaWriting,
  tableHere?: string,
): string {
  const english = delocalizeFunctionNames(
    delocalizeFormula(typed.trim(), formulaSeparators(writing.locale)),
    writing.formulaLanguage,
  );
  try {
    const entered = enteredFormula(renameBooks(closed(english), file => numberOfBook(book, file)));
    const formula = thisRowStoredFormula(entered, tableHere);
    if (leavesOutTable(formula)) {
      throw refused(tr('outside of a table, the name of the table has to stand before its columns'));
    }
    const fault = argumentFault(parse(formula));
    if (fault) throw refused(fault);
    return formula;
  } catch (error) {
    throw error instanceof FormulaSyntaxError ? refused(error.message, error) : error;
  }
}

/** A stored formula as the formula bar shows it in a cell of the table `tableHere`, without an equals sign. */
export function shownFormula(
  stored: string,
  book: Workbook,
  writing: FormulaWriting,
  tableHere?: string,
): string {
  const files = linkedBooks(book);
  const short = thisRowDisplayFormula(displayFormula(stored), tableHere);
  const shown = renameBooks(short, number => files[Number(number) - 1]?.file ?? number);
  return localizeFormula(
    localizeFunctionNames(shown, writing.formulaLanguage),
    formulaSeparators(writing.locale),
  );
}

const refused = (reason: string, cause?: unknown) =>
  new UserFacingError(tr('There is a problem with this formula: {reason}.', { reason }), { cause });

/** Brackets that are still open at the end are closed there, as nearly everybody means it. */
function closed(formula: string): string {
  const outside = formula.replace(/"(?:[^"]|"")*"|'(?:[^']|'')*'/g, '');
  const count = (mark: string) => outside.split(mark).length - 1;
  return formula + ')'.repeat(Math.max(count('(') - count(')'), 0));
}

/** A formula names a workbook that this one isn't linked to. */
export class UnlinkedBookError extends UserFacingError {
  override name = 'UnlinkedBookError';
}

/** The file format knows workbooks by number only: one that isn't linked has none. */
function numberOfBook(book: Workbook, file: string): string {
  const books = linkedBooks(book);
  // Number 0 is the workbook itself.
  if (file === '0' || books[Number(file) - 1]) return file;
  const at = books.findIndex(each => each?.file.toLowerCase() === file.toLowerCase());
  if (at >= 0) return String(at + 1);
  throw new UnlinkedBookError(
    tr(
      'This workbook has no link to {file}. Formulas can read only workbooks that it is linked to already.',
      {
        file,
      },
    ),
  );
}
