// A formula placed at another cell: its relative references go with it.
import { deletedText } from '#xlsx/formula/language/map-references.ts';
import { formatReference, moveReference } from '#xlsx/formula/language/reference.ts';
import { FormulaSyntaxError, type LexedFormula, lex } from '#xlsx/formula/language/tokenize.ts';
import { movePlainRows } from './shift-plain-rows.ts';

/**
 * Gives the formula as it reads that many rows and columns further; the text is split only once. One that can't be read
 * is the same everywhere.
 */
export function formulaTranslator(formula: string): (rows: number, columns: number) => string {
  const lexed = readable(formula);
  if (!lexed) return () => formula;
  const { tokens, references } = lexed;
  return (rows, columns) => {
    if (rows === 0 && columns === 0) return formula;
    let text = '';
    for (let index = 0; index < tokens.length; index++) {
      const reference = references[index];
      if (!reference) text += tokens[index].text;
      else {
        const moved = moveReference(reference, rows, columns);
        text += moved ? formatReference(moved) : deletedText(reference);
      }
    }
    return text;
  };
}

/** The same for a single place in the same column: most formulas needn't be split for that. */
export const formulaInRow = (formula: string, rows: number): string =>
  movePlainRows(formula, rows) ?? formulaTranslator(formula)(rows, 0);

function readable(formula: string): LexedFormula | undefined {
  try {
    return lex(formula);
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return undefined;
    throw error;
  }
}
