// Page numbers and page counts as the runs of one page show them.
import type { WordTextRun } from '#docx/model/run.ts';
import { formatCounter, roman, wordLetterCounter } from '#docx/read/numbering/counters/list-counters.ts';
import { pageFormat } from './field-roles.ts';
import { pictureText } from './values/number-picture.ts';
import { type PageText, pageCodeResult } from './values/page-codes.ts';

/** Words are in the language of the text, which only a saved result knows. */
const WORDS = new Set(['ordinal', 'cardinalText', 'ordinalText', 'dollarText']);

const isKnown = (format: string) =>
  format.startsWith('#') || (!WORDS.has(format) && formatCounter(1, format) !== undefined);

/** Upper-case Roman digits for 1 to 3999, decimal ones for all else. */
function toRoman(value: number): string {
  return value >= 1 && value <= 3999 ? roman(value) : String(value);
}

/** A page number in a section's or field's number format. */
export function formatPageNumber(value: number, format = 'decimal'): string {
  if (format.startsWith('#')) return pictureText(value, format.slice(1));
  switch (format) {
    case 'upperRoman':
      return toRoman(value);
    case 'lowerRoman':
      return toRoman(value).toLowerCase();
    case 'upperLetter':
      return wordLetterCounter(value);
    case 'lowerLetter':
      return wordLetterCounter(value).toLowerCase();
    default:
      return (WORDS.has(format) ? undefined : formatCounter(value, format)) ?? String(value);
  }
}

/** The number of the page that a bookmark stands on, and the format of its section. */
export type PageOf = (
  bookmark: string,
) => { readonly number: number; readonly format?: string | undefined } | undefined;

/**
 * The runs with their page fields computed for one page: changed runs are copies, all others the same objects. A field
 * whose format or value isn't known keeps its saved result.
 */
export function resolvePageFieldRuns(
  runs: readonly WordTextRun[],
  pageNumber: number,
  totalPages: number,
  sectionFormat = 'decimal',
  sectionPages?: number,
  chapterPrefix = '',
  pageOf: PageOf = () => undefined,
): readonly WordTextRun[] {
  const texts = new Map<number, string>();
  const values = { PAGE: pageNumber, NUMPAGES: totalPages, SECTIONPAGES: sectionPages };
  const numberText: PageText = (name, args) => {
    const value = name in values ? values[name as keyof typeof values] : undefined;
    return value === undefined ? undefined : formatPageNumber(value, pageFormat(args));
  };
  for (const run of runs) {
    const { pageField, pageFieldId, pageFieldPrimary, pageFieldFormat: own } = run;
    if (!pageField || pageFieldId === undefined || !pageFieldPrimary || texts.has(pageFieldId)) continue;
    if (pageField === 'CODE') {
      const text = pageCodeResult(run.pageFieldCode ?? [], numberText);
      if (text !== undefined) texts.set(pageFieldId, text);
      continue;
    }
    if (pageField === 'PAGEREF') {
      const page = pageOf(run.pageFieldTarget ?? '');
      if (page) texts.set(pageFieldId, formatPageNumber(page.number, own ?? page.format));
      continue;
    }
    const value = values[pageField];
    const format = own ?? (pageField === 'PAGE' ? sectionFormat : 'decimal');
    if (value === undefined || !isKnown(format)) continue;
    const prefix = pageField === 'PAGE' && own === undefined ? chapterPrefix : '';
    texts.set(pageFieldId, prefix + formatPageNumber(value, format));
  }
  if (texts.size === 0) return runs;
  const primary = new Set<number>();
  return runs.map(run => {
    const id = run.pageField && run.pageFieldId;
    const text = id === undefined ? undefined : texts.get(id);
    if (id === undefined || text === undefined) return run;
    const shows = run.pageFieldPrimary && !primary.has(id);
    if (shows) primary.add(id);
    return { ...run, text: shows ? text : '' };
  });
}
