// Areas of other workbooks that a new formula names before anybody has read them there: nothing tells which of their cells
// are blank.
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { linkedReferences } from '#xlsx/formula/language/linked-references.ts';
import { parseReference } from '#xlsx/formula/language/reference.ts';
import { prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
import { isWithin, lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { UnreadArea, Workbook } from '#xlsx/model/workbook.ts';
import { linkedBooks } from '#xlsx/read/linked-books.ts';
import { readable, wantedReferences } from './wanted.ts';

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

/**
 * The numbers of the links of which cells read more than they did in an earlier version, and more than is kept. Where no
 * such formula came in between, this costs what changed.
 */
export function outgrownLinks(earlier: Workbook, now: Workbook): ReadonlySet<number> {
  const links = linkedBooks(now);
  const isKept = ({ book, sheet, top, left, bottom, right }: UnreadArea) =>
    top === bottom && left === right && links[book - 1]?.sheets.get(sheet)?.get(top)?.has(left);
  const unkept = areasIn(newFormulas(earlier, now)).filter(area => !isKept(area));
  const outgrown = new Set<number>();
  if (unkept.length === 0) return outgrown;
  // Links are counted anew when one of them goes.
  const numbers = linkedBooks(earlier).map(old => links.findIndex(each => each?.part === old?.part) + 1);
  const known = areasIn(linkedFormulasOf(earlier)).map(area => ({
    ...area,
    book: numbers[area.book - 1] ?? 0,
  }));
  for (const area of unkept)
    if (!outgrown.has(area.book) && !known.some(each => covers(each, area))) outgrown.add(area.book);
  return outgrown;
}

function newFormulas(earlier: Workbook, now: Workbook): ReadonlySet<string> {
  const found = new Set<string>();
  const look = (cell: Cell | undefined, before?: Cell) => {
    if (cell?.formula?.includes('[') && cell.formula !== before?.formula) found.add(cell.formula);
  };
  for (const { id, cells } of now.sheets) {
    const before = earlier.sheets.find(each => each.id === id)?.cells;
    if (!before) cells.forEachFormula(cell => look(cell));
    else if (before !== cells) cells.forEachChange(before, (cell, old) => look(cell, old));
  }
  // Others only moved.
  return found.size > 0 ? found.difference(linkedFormulasOf(earlier)) : found;
}

function linkedFormulasOf({ sheets }: Workbook): ReadonlySet<string> {
  const found = new Set<string>();
  for (const { cells } of sheets)
    cells.forEachFormula(({ formula = '' }) => {
      if (formula.includes('[')) found.add(formula);
    });
  return found;
}

const areasIn = (formulas: ReadonlySet<string>): readonly UnreadArea[] =>
  [...formulas].flatMap(readable).flatMap(({ book, text }) => areaOf(Number(book), text));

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
