// Totals over a list that got subtotals give what they gave, on whatever sheet they stand.
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type FormulaReference, parseReference } from '#xlsx/formula/language/reference.ts';
import { prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
import { type FormulaToken, joinTokens } from '#xlsx/formula/language/token.ts';
import { FormulaSyntaxError, tokenize } from '#xlsx/formula/language/tokenize.ts';
import { numberedTotals } from '#xlsx/functions/grouping/numbered-totals.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';

/** Those that AGGREGATE takes with ranges: the first of the numbered ones. */
const totals = numberedTotals.slice(0, 13);
/**
 * A quick test before a formula is cut into tokens. A longer name that ends in one of these passes
 * too; withoutSubtotals then compares whole names.
 */
const callsTotal = new RegExp(`(?:${totals.join('|').replaceAll('.', '\\.')})\\(`, 'i');

/** `rows` and `columns` tell where the new subtotals stand. Call it within the step that adds them. */
export function leaveOutSubtotals(
  editor: WorkbookEditor,
  ref: SheetRef,
  rows: readonly number[],
  columns: readonly number[],
): void {
  const list = editor.sheet(ref).name.toLowerCase();
  const { names, sheets } = editor.book;
  // A bound that is missing is open: C:C has no rows, so it holds every row from 1 on. A subtotal
  // in row 5 of column 3 lies in C2:C9, as 5 is within 2 to 9 and 3 within 3 to 3.
  const holdsOne = ({ start, end = start }: FormulaReference) =>
    rows.some(row => row >= (start.row ?? 1) && row <= (end.row ?? row)) &&
    columns.some(column => column >= (start.column ?? 1) && column <= (end.column ?? column));
  for (const { id, name: home } of sheets) {
    const rangeOf = ({ type, text }: FormulaToken): FormulaReference | undefined => {
      if (type === 'ref') return parseReference(text);
      // A name without a sheet of its own counts on each sheet, a name with one only there.
      const isMeant = ({ name, sheet }: (typeof names)[number]) =>
        (sheet ?? id) === id && name.toLowerCase() === text.toLowerCase();
      return parseReference(names.find(isMeant)?.formula ?? '');
    };
    const reads = (token: FormulaToken): Reads => {
      const range = rangeOf(token);
      const named = range?.sheet === undefined ? [home] : prefixSheets(range.sheet);
      // AGGREGATE takes no reference over several sheets, so that one bars the change as well.
      if (!range || named.length !== 1) return 'more than a range';
      return named[0].toLowerCase() === list && holdsOne(range) ? 'subtotals' : 'other cells';
    };
    // Changed cells are gathered first and put after the walk, so that forEachFormula doesn't run
    // over cells that change meanwhile.
    const cells: Cell[] = [];
    editor.sheet(id).cells.forEachFormula(cell => {
      const formula = withoutSubtotals(cell.formula!, reads);
      if (formula !== cell.formula) cells.push({ ...cell, formula, uncached: true });
    });
    for (const cell of cells) editor.putCell(id, cell);
  }
}

type Reads = 'subtotals' | 'other cells' | 'more than a range';

/**
 * With a new subtotal in C5, SUM(C2:C9) becomes _xlfn.AGGREGATE(9,0,C2:C9): 9 is the place of SUM
 * among the totals, and option 0 passes over nested SUBTOTAL and AGGREGATE results.
 */
function withoutSubtotals(formula: string, reads: (token: FormulaToken) => Reads): string {
  if (!callsTotal.test(formula)) return formula;
  const tokens = [...tokensOf(formula)];
  for (const [at, { type, text }] of tokens.entries()) {
    const number = type === 'function' ? totals.indexOf(plainName(text)) + 1 : 0;
    if (number === 0) continue;
    // The next parenthesis must close the call. If another one opens first, an argument is more
    // than a range and the call stays as it is.
    const end = tokens.findIndex((each, place) => place > at + 1 && each.type === 'paren');
    const given = tokens.slice(at + 2, end).filter(each => each.type !== 'comma' && each.type !== 'space');
    const read = new Set(given.map(each => (isRange(each) ? reads(each) : 'more than a range')));
    if (tokens[end]?.text !== ')' || !read.has('subtotals') || read.has('more than a range')) continue;
    tokens[at] = { type, text: '_xlfn.AGGREGATE' };
    // Number, option and comma go into the token of the parenthesis, so the count of tokens stays
    // and the places in this loop remain right.
    tokens[at + 1] = { type: 'paren', text: `(${number},0,` };
  }
  return joinTokens(tokens);
}

const plainName = (name: string): string => name.toUpperCase().replace(/^_XLFN\./, '');
const isRange = ({ type }: FormulaToken): boolean => type === 'ref' || type === 'name';

function tokensOf(formula: string): readonly FormulaToken[] {
  try {
    return tokenize(formula);
  } catch (error) {
    // As a single name token the formula has no function to replace, so it stays unchanged.
    if (error instanceof FormulaSyntaxError) return [{ type: 'name', text: formula }];
    throw error;
  }
}
