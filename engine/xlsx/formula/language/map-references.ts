// Sends every reference of a formula through a function and joins the text again.

import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import { type FormulaReference, formatReference } from './reference.ts';
import { unquote } from './sheet-prefix.ts';
import { type FormulaToken, joinTokens } from './token.ts';
import { lex } from './tokenize.ts';

/** The answer for a reference whose cells are gone; its sheet still stands before the error. */
export const deleted = Symbol('deleted');
/** The answer for a reference whose whole sheet is gone. */
export const sheetGone = Symbol('sheet gone');

export type ReferenceChange = FormulaReference | typeof deleted | typeof sheetGone;

/** What becomes of the sheet's name before a defined name: another one, nothing (it stays), or the sheet is gone. */
export type SheetNameChange = (sheet: string) => string | typeof sheetGone | undefined;

/** The formula with every reference replaced by the function's answer. Throws on text that can't be read. */
export function mapReferences(
  formula: string,
  change: (reference: FormulaReference) => ReferenceChange,
  changeSheetName?: SheetNameChange,
): string {
  const { tokens, references } = lex(formula);
  const mapped = tokens.map((token, index): FormulaToken => {
    const reference = references[index];
    if (reference) return changedReference(reference, change(reference));
    return changeSheetName && token.type === 'name'
      ? mapQualifiedName(tokens, index, changeSheetName)
      : token;
  });
  return joinTokens(mapped);
}

function changedReference(before: FormulaReference, after: ReferenceChange): FormulaToken {
  if (after === sheetGone) return { type: 'error', text: '#REF!' };
  if (after === deleted) return { type: 'error', text: deletedText(before) };
  return { type: 'ref', text: formatReference(after) };
}

/** What stands in a formula for a reference whose cells are gone. */
export function deletedText({ sheet }: FormulaReference): string {
  return sheet === undefined ? '#REF!' : `${sheet}!#REF!`;
}

const qualifiedName = /^('(?:[^']|'')+'|[^'![\]]+)!([^!]+)$/;

/** A name token with the sheet before it renamed; names of other workbooks and plain names stay. */
function mapQualifiedName(
  tokens: readonly FormulaToken[],
  index: number,
  change: SheetNameChange,
): FormulaToken {
  const token = tokens[index];
  const found = qualifiedName.exec(token.text);
  if (!found || tokens[index - 1]?.text.endsWith(']')) return token;
  const sheet = change(unquote(found[1]));
  if (sheet === undefined) return token;
  if (sheet === sheetGone) return { type: 'error', text: '#REF!' };
  return { type: 'name', text: `${sheetPrefixText(sheet)}!${found[2]}` };
}
