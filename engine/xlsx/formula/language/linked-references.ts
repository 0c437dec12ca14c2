// What a formula reads of other workbooks, as those would say it themselves.
import { externalPlace } from './book-names.ts';
import { tokenize } from './tokenize.ts';

export interface LinkedReference {
  /** As the formula names it: a number in stored formulas. */
  readonly book: string;
  /** Such as `'Q1 data'!A1:B9`, or `Rate` for a name of the workbook. */
  readonly text: string;
}

/** Throws `FormulaSyntaxError` on text that can't be read. */
export function linkedReferences(formula: string): readonly LinkedReference[] {
  if (!formula.includes('[')) return [];
  return tokenize(formula).flatMap(({ type, text }) => {
    const mark = text.lastIndexOf('!');
    if (mark < 0 || (type !== 'ref' && type !== 'name')) return [];
    const place = externalPlace(text.slice(0, mark));
    if (!place) return [];
    const sheet = place.sheet && `'${place.sheet.replaceAll("'", "''")}'!`;
    return [{ book: place.book, text: sheet + text.slice(mark + 1) }];
  });
}
