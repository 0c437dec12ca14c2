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

const escaped = (name: string) => name.replace(/['[\]#@]/g, "'$&");
const unescaped = (text: string) => text.replace(/'([\s\S])/g, '$1');
/** A column's name in brackets, behind the sign for the formula's own row if there is one. */
const bracketed = /(\[@?)((?:'[\s\S]|[^'[\]#@])+)(?=\])/g;

/** The formula with columns of the table renamed, all at once: two may exchange their names. Old names are lower-case. */
export function renameTableColumnsInFormula(
  formula: string,
  table: string,
  names: ReadonlyMap<string, string>,
): string {
  const start = `${table.toLowerCase()}[`;
  if (!formula.toLowerCase().includes(start)) return formula;
  try {
    const tokens = tokenize(formula).map((token): FormulaToken => {
      if (token.type !== 'name' || !token.text.toLowerCase().startsWith(start)) return token;
      const text = token.text.replace(bracketed, (stored, open: string, name: string) => {
        const renamed = names.get(unescaped(name).toLowerCase());
        return renamed === undefined ? stored : open + escaped(renamed);
      });
      return { ...token, text };
    });
    return joinTokens(tokens);
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return formula;
    throw error;
  }
}
