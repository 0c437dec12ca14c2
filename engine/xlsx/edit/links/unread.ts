// Areas of other workbooks that a new formula names before anybody has read them there: nothing tells which of their cells
// are blank.
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { linkedReferences } from '#xlsx/formula/language/linked-references.ts';
import { parseReference } from '#xlsx/formula/language/reference.ts';
import { prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
import { isWithin, lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import type { UnreadArea } from '#xlsx/model/workbook.ts';
import { wantedReferences } from './wanted.ts';

/** What a formula would read of other workbooks where no other formula does so. */
export function unreadAreas(step: WorkbookStep, formula: string): readonly UnreadArea[] {
  const areas = linkedReferences(formula).flatMap(({ book, text }) => areaOf(Number(book), text));
  if (areas.length === 0) return [];
  const wanted = wantedReferences(step);
  const known = [...wanted].flatMap(([book, texts]) => [...texts].flatMap(text => areaOf(book, text)));
  return areas.filter(area => !known.some(each => covers(each, area)));
}

/** Takes note of that while the formula is entered. Single cells are known to be unread by themselves. */
export function noteUnread(step: WorkbookStep, formula: string): void {
  const unread = unreadAreas(step, formula).filter(
    ({ top, left, bottom, right }) => top !== bottom || left !== right,
  );
  if (unread.length > 0) step.changeBook({ unreadLinks: [...(step.book.unreadLinks ?? []), ...unread] });
}

function areaOf(book: number, text: string): readonly UnreadArea[] {
  const reference = parseReference(text);
  const [sheet, last] = prefixSheets(reference?.sheet ?? '');
  if (!reference || sheet === undefined || last !== undefined) return [];
  const { start, end = start } = reference;
  const rows = [start.row ?? 1, end.row ?? lastRow];
  const columns = [start.column ?? 1, end.column ?? lastColumn];
  const range: Range = {
    top: Math.min(...rows),
    bottom: Math.max(...rows),
    left: Math.min(...columns),
    right: Math.max(...columns),
  };
  return [{ book, sheet: sheet.toLowerCase(), ...range }];
}

const covers = (one: UnreadArea, other: UnreadArea) =>
  one.book === other.book && one.sheet === other.sheet && isWithin(other, one);
