// Formulas follow the columns of tables: those that get other names, and those that are gone.
import { parseStruct } from '#xlsx/formula/language/structured.ts';
import { type FormulaToken, joinTokens } from '#xlsx/formula/language/token.ts';
import { FormulaSyntaxError, tokenize } from '#xlsx/formula/language/tokenize.ts';

/**
 * The formula with #REF! in the place of references to the columns; `gone` tells of a table's name, "" for the table that
 * the formula stands in, which columns are gone. A formula that can't be read stays.
 */
export function removeTableColumns(formula: string, gone: (table: string) => readonly string[]): string {
  if (!formula.includes('[')) return formula;
  try {
    let touched = false;
    const tokens = tokenize(formula).map((token): FormulaToken => {
      const found = token.type === 'name' ? /^([^[\]!]*)\[([\s\S]*)\]$/.exec(token.text) : null;
      if (!found) return token;
      const lost = gone(found[1]).map(name => name.toLowerCase());
      const named = lost.length > 0 ? parseStruct(found[1], found[2]).columns : undefined;
      if (!named?.some(name => name !== undefined && lost.includes(name.toLowerCase()))) return token;
      touched = true;
      return { type: 'error', text: '#REF!' };
    });
    return touched ? joinTokens(tokens) : formula;
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return formula;
    throw error;
  }
}

/** The formula with a column of the table renamed. */
export function renameTableColumn(formula: string, table: string, oldName: string, newName: string): string {
  const inBrackets = (name: string) => name.replace(/['[\]#@]/g, "'$&");
  const named = new RegExp(
    `([[@])${inBrackets(oldName).replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')}(?=\\])`,
    'gi',
  );
  if (!formula.includes('[') || !named.test(formula)) return formula;
  try {
    const tokens = tokenize(formula).map((token): FormulaToken => {
      const [owner] = token.type === 'name' ? /^[^[\]!]*/.exec(token.text)! : [''];
      if (owner.toLowerCase() !== table.toLowerCase()) return token;
      return { ...token, text: token.text.replace(named, (_, open: string) => open + inBrackets(newName)) };
    });
    return joinTokens(tokens);
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return formula;
    throw error;
  }
}
