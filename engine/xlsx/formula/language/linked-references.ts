// What a formula reads of other workbooks, as those would say it themselves.
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import { externalPlace } from './book-names.ts';
import { unquote } from './sheet-prefix.ts';
import { type FormulaToken, joinTokens } from './token.ts';
import { FormulaSyntaxError, tokenize } from './tokenize.ts';

export interface LinkedReference {
  /** As the formula names it: a number in stored formulas. */
  readonly book: string;
  /** Such as `'Q1 data'!A1:B9`, or `Rate` for a name of the workbook. */
  readonly text: string;
}

/** Throws `FormulaSyntaxError` on text that can't be read. */
export function linkedReferences(formula: string): readonly LinkedReference[] {
  if (!formula.includes('[')) return [];
  return tokenize(formula).flatMap(token => linkedReference(token) ?? []);
}

function linkedReference({ type, text }: FormulaToken): LinkedReference | undefined {
  const mark = text.lastIndexOf('!');
  const isNamed = mark > 0 && (type === 'ref' || type === 'name');
  const place = isNamed ? externalPlace(text.slice(0, mark)) : undefined;
  if (!place) return undefined;
  const sheet = place.sheet && `'${place.sheet.replaceAll("'", "''")}'!`;
  return { book: place.book, text: sheet + text.slice(mark + 1) };
}

/**
 * The formula with other texts for its references to that workbook, as this would say them itself. A formula that can't be
 * read stays.
 */
export function mapLinkedReferences(formula: string, book: string, change: (text: string) => string): string {
  if (!formula.includes(`[${book}]`)) return formula;
  try {
    const tokens = tokenize(formula).map((token): FormulaToken => {
      const linked = linkedReference(token);
      if (linked?.book !== book) return token;
      const { text } = linked;
      const next = change(text);
      return next === text ? token : { ...token, text: linkedText(next, book) };
    });
    return joinTokens(tokens);
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return formula;
    throw error;
  }
}

/** A reference of another workbook as a formula here names it. */
function linkedText(text: string, book: string): string {
  const mark = text.lastIndexOf('!', text.endsWith('!') ? text.length - 2 : undefined);
  if (mark < 0) return text.startsWith('#') ? text : `[${book}]!${text}`;
  const sheet = unquote(text.slice(0, mark));
  // It may have gone to yet another workbook.
  if (externalPlace(sheet)) return text;
  const prefix = `[${book}]${sheet}`;
  const isPlain = sheetPrefixText(sheet) === sheet;
  return `${isPlain ? prefix : `'${prefix.replaceAll("'", "''")}'`}${text.slice(mark)}`;
}
