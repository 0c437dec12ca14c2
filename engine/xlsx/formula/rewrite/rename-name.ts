// Formulas follow a defined name that gets another name.
import { ownBook } from '#xlsx/formula/language/book-names.ts';
import { boundNames, isBareName } from '#xlsx/formula/language/bound-names.ts';
import { unquote } from '#xlsx/formula/language/sheet-prefix.ts';
import { type FormulaToken, joinTokens } from '#xlsx/formula/language/token.ts';
import { FormulaSyntaxError, tokenize } from '#xlsx/formula/language/tokenize.ts';

/** Whether a use of the name means the one that is renamed; `sheet` stands before it, or is the formula's own. */
export type MeansName = (sheet: string | undefined) => boolean;

/**
 * The formula with the name replaced where it means the renamed one. Parameters of LET and LAMBDA and names of other
 * workbooks stay.
 */
export function renameNameInFormula(
  formula: string,
  ownSheet: string | undefined,
  oldName: string,
  newName: string,
  means: MeansName,
): string {
  const old = oldName.toLowerCase();
  if (!formula.toLowerCase().includes(old)) return formula;
  let tokens: readonly FormulaToken[];
  try {
    tokens = tokenize(formula);
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return formula;
    throw error;
  }
  const bound = boundNames(tokens);
  const renamed = tokens.map((token): FormulaToken => {
    const isCall = token.type === 'function';
    const isOwnBook = token.text.startsWith(`[${ownBook}]!`);
    if ((token.type !== 'name' && !isCall) || (/[[\]]/.test(token.text) && !isOwnBook)) return token;
    const mark = token.text.lastIndexOf('!');
    if (token.text.slice(mark + 1).toLowerCase() !== old) return token;
    if (isBareName(token) && bound.has(old)) return token;
    const written = mark < 0 ? ownSheet : unquote(token.text.slice(0, mark));
    const sheet = isOwnBook ? undefined : written;
    return means(sheet) ? { ...token, text: token.text.slice(0, mark + 1) + newName } : token;
  });
  return joinTokens(renamed);
}
