// A formula placed at another cell: its relative references go with it.
import { deletedText } from '#xlsx/formula/language/map-references.ts';
import { formatReference, moveReference } from '#xlsx/formula/language/reference.ts';
import { lex } from '#xlsx/formula/language/tokenize.ts';

/** Gives the formula as it reads that many rows and columns further; the text is split only once. */
export function formulaTranslator(formula: string): (rows: number, columns: number) => string {
  const { tokens, references } = lex(formula);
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
