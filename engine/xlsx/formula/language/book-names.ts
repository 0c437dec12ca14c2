// Other workbooks in formulas: stored by their number, as in [1]Data!B2, and shown by their file's name.

import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import { unquote } from './sheet-prefix.ts';
import type { FormulaToken } from './token.ts';
import { tokenize } from './tokenize.ts';

/** The number that the workbook itself has in its formulas: [0]!Rate is its name, whatever sheets call so. */
export const ownBook = '0';

export interface ExternalPlace {
  /** What stands before the brackets: a path that ends in a slash, or nothing. */
  readonly folder: string;
  readonly book: string;
  readonly sheet: string;
}

/** The workbook and the sheets that a prefix names; nothing for a sheet of the formula's own workbook. */
export function externalPlace(prefix: string): ExternalPlace | undefined {
  const [found, folder, book, sheet] = /^([^[\]]*)\[([^[\]]+)\]([^[\]]*)$/.exec(unquote(prefix)) ?? [];
  return found === undefined ? undefined : { folder: folder!, book: book!, sheet: sheet! };
}

/** Another workbook as a formula names it. */
export type BookName = Pick<ExternalPlace, 'folder' | 'book'>;

/** The formula with other names for the workbooks that it reads; a name alone stands without a folder. */
export function renameBooks(formula: string, rename: (named: BookName) => BookName | string): string {
  if (!formula.includes('[')) return formula;
  return tokenize(formula)
    .map(token => renamed(token, rename))
    .join('');
}

function renamed({ type, text }: FormulaToken, rename: (named: BookName) => BookName | string): string {
  const mark = text.lastIndexOf('!', text.endsWith('!') ? text.length - 2 : undefined);
  if (mark < 0 || !['ref', 'name', 'error', 'function'].includes(type)) return text;
  const place = externalPlace(text.slice(0, mark));
  if (!place) return text;
  const named = rename(place);
  const { folder, book } = typeof named === 'string' ? { folder: '', book: named } : named;
  const isPlain =
    folder === '' &&
    /^[\p{L}\p{N}_.]+$/u.test(book) &&
    (!place.sheet || sheetPrefixText(place.sheet) === place.sheet);
  const prefix = `${folder}[${book}]${place.sheet}`;
  return `${isPlain ? prefix : `'${prefix.replaceAll("'", "''")}'`}${text.slice(mark)}`;
}
