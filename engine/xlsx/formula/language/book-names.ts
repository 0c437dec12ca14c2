// Other workbooks in formulas: stored by their number, as in [1]Data!B2, and shown by their file's name.
import { sheetPrefixText, unquote } from './sheet-prefix.ts';
import type { FormulaToken } from './token.ts';
import { tokenize } from './tokenize.ts';

/** The workbook and the sheets that a prefix names; nothing for a sheet of the formula's own workbook. */
export function externalPlace(prefix: string): { readonly book: string; readonly sheet: string } | undefined {
  const found = /^(?:[^[\]]*)\[([^[\]]+)\]([^[\]]*)$/.exec(unquote(prefix));
  return found ? { book: found[1], sheet: found[2] } : undefined;
}

/** The formula with other names for the workbooks that it reads; a folder before a name goes. */
export function renameBooks(formula: string, rename: (book: string) => string): string {
  if (!formula.includes('[')) return formula;
  return tokenize(formula)
    .map(token => renamed(token, rename))
    .join('');
}

function renamed({ type, text }: FormulaToken, rename: (book: string) => string): string {
  const mark = text.lastIndexOf('!', text.endsWith('!') ? text.length - 2 : undefined);
  if (mark < 0 || !['ref', 'name', 'error', 'function'].includes(type)) return text;
  const place = externalPlace(text.slice(0, mark));
  if (!place) return text;
  const book = rename(place.book);
  const isPlain =
    /^[\p{L}\p{N}_.]+$/u.test(book) && (!place.sheet || sheetPrefixText(place.sheet) === place.sheet);
  const prefix = `[${book}]${place.sheet}`;
  return `${isPlain ? prefix : `'${prefix.replaceAll("'", "''")}'`}${text.slice(mark)}`;
}
