// Which names sheets may have, and the ones that new sheets get.

import { sheetStems } from '#formats/locale/sheet-stems.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

export class SheetError extends UserFacingError {
  override name = 'SheetError';
}

const longest = 31;

function tabs(book: Workbook) {
  return [...book.sheets, ...book.chartSheets, ...book.otherSheets];
}

/** Why a sheet can't have the name, or nothing. The sheet `renamed` may keep its own. */
export function validateSheetName(book: Workbook, name: string, renamed?: number): string | undefined {
  if (name.trim() === '') return tr('Sheet name cannot be blank.');
  if (name.length > longest) return tr("Sheet names can't be longer than 31 characters.");
  if (/[:\\/?*[\]]/.test(name)) return tr("Sheet names can't contain : \\ / ? * [ or ].");
  if (/^'|'$/.test(name)) return tr("Sheet names can't begin or end with an apostrophe.");
  if (/^history$/i.test(name)) return tr('History is a reserved name.');
  const wanted = name.toLowerCase();
  const taken = tabs(book).some(each => each.id !== renamed && each.name.toLowerCase() === wanted);
  return taken ? tr('That name is already taken. Try a different one.') : undefined;
}

/** As the other sheets are called, whose workbook may have begun in another language. */
function usualStem({ sheets }: Workbook): string {
  const stems = new Set(Object.values(sheetStems));
  const called = sheets.flatMap(({ name }) => /^(\D+)\d+$/.exec(name)?.[1] ?? []);
  return called.find(stem => stems.has(stem)) ?? tr('Sheet');
}

/** The stem with the number after the highest one that worksheets have. */
export function nextSheetName(book: Workbook, stem = usualStem(book)): string {
  const start = stem.toLowerCase();
  const numbers = book.sheets.map(({ name }) => {
    const rest = name.toLowerCase().startsWith(start) ? name.slice(stem.length) : '';
    return /^\d+$/.test(rest) ? Number(rest) : 0;
  });
  return stem + (Math.max(0, ...numbers) + 1);
}

/** "Budget (2)" for a copy of "Budget", shortened where it would be too long. */
export function copyName(book: Workbook, name: string): string {
  const stem = name.replace(/ \(\d+\)$/, '');
  const taken = new Set(tabs(book).map(each => each.name.toLowerCase()));
  for (let number = 2; ; number++) {
    const suffix = ` (${number})`;
    const candidate = stem.slice(0, longest - suffix.length) + suffix;
    if (!taken.has(candidate.toLowerCase())) return candidate;
  }
}
