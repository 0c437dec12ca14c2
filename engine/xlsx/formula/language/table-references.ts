// References to tables of the formula's own workbook, as files hold them, Stock[[#This Row],[Qty]], and as they are shown
// and typed in the table's cells: [@Qty].
import { boundNames } from './bound-names.ts';
import { type FormulaToken, joinTokens } from './token.ts';
import { bracketsEnd, FormulaSyntaxError, tokenize } from './tokenize.ts';

interface TableReference {
  /** Empty where the reference means the table that the formula stands in. */
  readonly table: string;
  /** What stands within the outer brackets. */
  readonly specifier: string;
}

/** The reference that the token is; nothing for all else, also for tables of other workbooks and for these' numbers. */
function tableReferenceAt(tokens: readonly FormulaToken[], at: number): TableReference | undefined {
  const { type, text } = tokens[at];
  const open = text.indexOf('[');
  if (type !== 'name' || open < 0 || text.lastIndexOf('!', open) >= 0) return undefined;
  const isOperand = (token: FormulaToken | undefined) => token?.type === 'name' || token?.type === 'ref';
  if (isOperand(tokens[at - 1]) || isOperand(tokens[at + 1])) return undefined;
  const isParameter = /^\[_xlpm\./i.test(text);
  if (isParameter || bracketsEnd(text, open) < text.length) return undefined;
  return { table: text.slice(0, open), specifier: text.slice(open + 1, -1) };
}

/** The formula with other texts for its references to tables; nothing leaves one. A formula that can't be read stays. */
export function mapTableReferences(
  formula: string,
  change: (reference: TableReference, tokens: readonly FormulaToken[]) => string | undefined,
): string {
  if (!formula.includes('[')) return formula;
  try {
    const tokens = tokenize(formula);
    const changed = tokens.map((token, at): FormulaToken => {
      const reference = tableReferenceAt(tokens, at);
      const text = reference && change(reference, tokens);
      return text === undefined ? token : { ...token, text };
    });
    return joinTokens(changed);
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return formula;
    throw error;
  }
}

/** The formula as files hold it; `tableHere` is the table that it was typed in. Outside of tables, [@Qty] stays. */
export function thisRowStoredFormula(formula: string, tableHere?: string): string {
  return mapTableReferences(formula, ({ table, specifier }) => {
    const owner = table || tableHere;
    if (!owner) return undefined;
    const columns = /^\s*@\s*([\s\S]*?)\s*$/.exec(specifier)?.[1];
    if (columns === undefined) return table ? undefined : `${owner}[${specifier}]`;
    if (columns === '') return `${owner}[#This Row]`;
    return `${owner}[[#This Row],${columns.startsWith('[') ? columns : `[${columns}]`}]`;
  });
}

const thisRow = /^(?:#This Row|\[#This Row\]\s*(?:,\s*([\s\S]+))?)$/i;
const singleColumn = /^(?:'[\s\S]|[^'[\]#@])+$/;

/** The stored formula as the formula bar shows it in a cell of the table `tableHere`, or outside of tables. */
export function thisRowDisplayFormula(formula: string, tableHere?: string): string {
  return mapTableReferences(formula, ({ table, specifier }, tokens) => {
    const isHere = table.toLowerCase() === tableHere?.toLowerCase();
    const found = thisRow.exec(specifier.trim());
    if (found) return `${isHere ? '' : table}[@${afterAt(found[1] ?? '')}]`;
    // A parameter of the formula that has the column's name would take its place.
    const isAlone =
      isHere && singleColumn.test(specifier) && !boundNames(tokens).has(specifier.toLowerCase());
    return isAlone ? `[${specifier}]` : undefined;
  });
}

/** Only columns of letters and digits may do without brackets of their own behind "@". */
export const afterAt = (columns: string): string => columns.replace(/^\[([\p{L}\p{M}\p{N}_]+)\]$/u, '$1');

/** Whether a reference means the table that the formula stands in without naming it. */
export function leavesOutTable(formula: string): boolean {
  if (!formula.includes('[')) return false;
  const tokens = tokenize(formula);
  return tokens.some((_, at) => tableReferenceAt(tokens, at)?.table === '');
}
