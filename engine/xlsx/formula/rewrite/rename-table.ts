// Formulas follow a table that gets another name.
import { type FormulaToken, joinTokens } from '#xlsx/formula/language/token.ts';
import { FormulaSyntaxError, tokenize } from '#xlsx/formula/language/tokenize.ts';

/** The formula with the table's name replaced, with and without columns behind it. A formula that can't be read stays. */
export function renameTable(formula: string, oldName: string, newName: string): string {
  const old = oldName.toLowerCase();
  if (!formula.toLowerCase().includes(old)) return formula;
  try {
    const tokens = tokenize(formula).map((token): FormulaToken => {
      const [table] = token.type === 'name' ? /^[^[\]!]*/.exec(token.text)! : [''];
      if (table.toLowerCase() !== old) return token;
      return { ...token, text: newName + token.text.slice(table.length) };
    });
    return joinTokens(tokens);
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return formula;
    throw error;
  }
}
