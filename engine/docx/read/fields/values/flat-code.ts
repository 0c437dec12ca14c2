// A field's code as one text, with the present texts of the fields in it.
import type { FieldCodePiece, InnerField } from '#docx/model/run.ts';

/** Each text stands there as one argument, whatever is in it. */
export function flatCode(pieces: readonly FieldCodePiece[], textOf: (field: InnerField) => string): string {
  let code = '';
  for (const piece of pieces) {
    if (typeof piece === 'string') code += piece;
    else {
      const text = textOf(piece);
      const isQuoted = (code.match(/(?<!\\)"/g)?.length ?? 0) % 2 === 1;
      const isFormula = code.trimStart().startsWith('=');
      const escaped = text.replace(/["\\]/g, '\\$&');
      code += isFormula ? text : isQuoted ? escaped : `"${escaped}"`;
    }
  }
  return code;
}
