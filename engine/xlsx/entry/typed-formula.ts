// Formulas as people write them: with the names and separators of their region, and other workbooks by their files.
import { readLinkedFile } from '#core/linked-files/linked-file.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { type BookName, ownBook, renameBooks } from '#xlsx/formula/language/book-names.ts';
import { unquote } from '#xlsx/formula/language/sheet-prefix.ts';
import { displayFormula, enteredFormula } from '#xlsx/formula/language/stored-form.ts';
import {
  leavesOutTable,
  thisRowDisplayFormula,
  thisRowStoredFormula,
} from '#xlsx/formula/language/table-references.ts';
import { joinTokens } from '#xlsx/formula/language/token.ts';
import { FormulaSyntaxError, tokenize } from '#xlsx/formula/language/tokenize.ts';
import { delocalizeFunctionNames, localizeFunctionNames } from '#xlsx/formula/localized/names.ts';
import { delocalizeFormula, formulaSeparators, localizeFormula } from '#xlsx/formula/localized/separators.ts';
import { parse } from '#xlsx/formula/parser/parse.ts';
import { sheetNamed, type Workbook } from '#xlsx/model/workbook.ts';
import { type LinkedBook, linkedBooks } from '#xlsx/read/linked-books.ts';
import { argumentFault } from './argument-counts.ts';
import { formulaFault } from './formula-faults.ts';

/** How a person writes formulas. */
export interface FormulaWriting {
  /** The region whose separators formulas have; that of the United States without one. */
  readonly locale?: string;
  /** The language of function names, such as "de"; English without one. */
  readonly formulaLanguage?: string;
}

/**
 * The stored form of a typed formula, both without their equals sign. `tableHere` names the table that the formula is
 * typed in; `read` is `parseNamed` for what a name stands for. A person reads why it can't be taken.
 */
export function storedFormula(
  typed: string,
  book: Workbook,
  writing: FormulaWriting,
  tableHere?: string,
  read = parse,
): string {
  try {
    const english = englishFormula(typed, writing);
    const named = withBracketedBooks(english, book);
    const entered = enteredFormula(renameBooks(named, each => numberOfBook(book, each)));
    const formula = thisRowStoredFormula(entered, tableHere);
    if (leavesOutTable(formula)) {
      throw refused(tr('outside of a table, the name of the table has to stand before its columns'));
    }
    const fault = argumentFault(read(formula));
    if (fault) throw refused(fault);
    return formula;
  } catch (error) {
    throw error instanceof FormulaSyntaxError
      ? refused(formulaFault(error, formulaSeparators(writing.locale)), error)
      : error;
  }
}

const englishFormula = (typed: string, { locale, formulaLanguage }: FormulaWriting): string =>
  closed(
    delocalizeFunctionNames(delocalizeFormula(typed.trim(), formulaSeparators(locale)), formulaLanguage),
  );

/** Near.xlsx!Rate is a name of that workbook, or a table, unless a sheet here is called so. */
function withBracketedBooks(formula: string, book: Workbook): string {
  if (!bookBefore.test(formula)) return formula;
  const named = tokenize(formula).map(token => {
    const [whole, file] = token.type === 'name' ? (bookBefore.exec(token.text) ?? []) : [];
    if (!whole || !token.text.startsWith(whole) || sheetNamed(book, unquote(file!))) return token;
    return { ...token, text: `'[${file!.replace(/^'|'$/g, '')}]'!${token.text.slice(whole.length)}` };
  });
  return joinTokens(named);
}

const bookBefore = /('(?:[^'[\]]|'')+\.(?:xl\w{1,2}|ods)'|[\p{L}\p{N}_.]+\.(?:xl\w{1,2}|ods))!/iu;

/**
 * The other workbooks that a typed formula names and that this one isn't linked to yet, as they are typed. Nothing for a
 * formula that can't be read.
 */
export function unlinkedBooks(typed: string, book: Workbook, writing: FormulaWriting): readonly string[] {
  const files = new Set<string>();
  try {
    renameBooks(withBracketedBooks(englishFormula(typed, writing), book), named => {
      try {
        return numberOfBook(book, named);
      } catch (error) {
        if (!(error instanceof UnlinkedBookError)) throw error;
        files.add(error.file);
        return named;
      }
    });
  } catch (error) {
    if (!(error instanceof FormulaSyntaxError)) throw error;
  }
  return [...files];
}

/** A stored formula as the formula bar shows it in a cell of the table `tableHere`, without an equals sign. */
export function shownFormula(
  stored: string,
  book: Workbook,
  writing: FormulaWriting,
  tableHere?: string,
): string {
  const short = thisRowDisplayFormula(displayFormula(stored), tableHere);
  const shown = renameBooks(short, ({ book: number }) => shownBook(book, number));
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
  /** As it was typed: its folder, if any, and its name. */
  readonly file: string;

  constructor({ folder, book }: BookName) {
    super(tr('This workbook has no link to {file}.', { file: folder + book }));
    this.file = folder + book;
  }
}

/** The file's name, with its folder where another linked file is called the same. */
function shownBook(book: Workbook, number: string): BookName | string {
  const books = linkedBooks(book);
  const link = books[Number(number) - 1];
  if (!link) return linkedFileName(number);
  const isAlone = books.filter(each => isSameName(each?.file, link.file)).length === 1;
  return isAlone ? link.file : { folder: link.folder, book: link.file };
}

/** Some programs write the whole address where a number belongs. */
const linkedFileName = (text: string): string => readLinkedFile(text.replace(/^'(.*)'$/, '$1'))?.name ?? text;

/** The file format knows workbooks by number only: one that isn't linked has none. */
function numberOfBook(book: Workbook, named: BookName): string {
  const books = linkedBooks(book);
  if (named.book === ownBook || books[Number(named.book) - 1]) return named.book;
  const found = linkedBookNamed(book, named);
  if (!found) throw new UnlinkedBookError(named);
  return String(books.indexOf(found) + 1);
}

/** The linked workbook that a typed formula means. */
export function linkedBookNamed(book: Workbook, { folder, book: file }: BookName): LinkedBook | undefined {
  const candidates = linkedBooks(book).filter(each => isSameName(each?.file, file));
  const wanted = plainFolder(folder);
  return (
    candidates.find(each => plainFolder(each!.folder) === wanted) ??
    candidates.find(
      each => candidates.length === 1 && (!wanted || wanted.endsWith(plainFolder(each!.folder))),
    )
  );
}

const isSameName = (one: string | undefined, other: string) => one?.toLowerCase() === other.toLowerCase();
const plainFolder = (folder: string) =>
  folder
    .replaceAll('\\', '/')
    .replace(/^(?:file:)?\/*/i, '')
    .toLowerCase();
