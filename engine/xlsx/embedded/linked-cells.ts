// The cells of a saved workbook that another document shows.

import type { RangeLabels } from '#core/linked-files/range-labels.ts';
import { WorkbookHost } from '#xlsx/calculation/workbook-host.ts';
import { type CellLook, lookFor } from '#xlsx/display/cell-text.ts';
import { htmlOfCells } from '#xlsx/edit/clipboard/other-programs/clipboard-text.ts';
import { shownStyles } from '#xlsx/edit/clipboard/other-programs/shown-styles.ts';
import { calculatedWorkbook } from '#xlsx/editor/calculated-workbook.ts';
import { evaluateAreas } from '#xlsx/formula/evaluate/evaluator.ts';
import { prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
import { RuleKeeper } from '#xlsx/grid/cells/sheet-rules.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import { sheetNamed, type Workbook } from '#xlsx/model/workbook.ts';
import { holdsLabels, labelsOf, rangeWithLabels } from './labeled-range.ts';

/** Rows and columns by number, as links have them; German programs write Z and S. */
const byNumbers = /^(?:(.+)!)?[RZ](\d+)[CS](\d+)(?::[RZ](\d+)[CS](\d+))?$/i;

export interface LinkedCells extends Pick<FollowedArea, 'item' | 'isDoubtful'> {
  readonly html: string;
  /** Nothing where a name tells the cells. */
  readonly labels: RangeLabels | undefined;
}

/**
 * `item` is what the link names, such as `Sheet1!R1C1:R4C3` or a name, and nothing for the whole first sheet. Nothing when
 * that isn't there.
 */
export function linkedCells(
  bytes: Uint8Array,
  item: string | undefined,
  locale: string,
  known?: RangeLabels,
): LinkedCells | undefined {
  const book = calculatedWorkbook(bytes);
  const found = followedArea(book, item, locale, known);
  if (!found) return undefined;
  const { sheet, range } = found;
  const rules = new RuleKeeper(locale, false).of(book, sheet);
  const html = htmlOfCells(sheet, range, lookFor(book, { locale }), shownStyles(book, sheet, rules));
  if (html === undefined) return undefined;
  const { item: now, isDoubtful } = found;
  return { html, item: now, isDoubtful, labels: isNumbered(item) ? found.labels : undefined };
}

const isNumbered = (item: string | undefined): item is string => item !== undefined && byNumbers.test(item);

/** By which the cells are found again once they have moved. */
export const labelsOfCells = (bytes: Uint8Array, item: string, locale: string): RangeLabels | undefined =>
  followedArea(calculatedWorkbook(bytes), item, locale)?.labels;

export interface FollowedArea {
  readonly sheet: Sheet;
  readonly range: Range;
  /** What names these cells from now on. */
  readonly item: string | undefined;
  readonly labels: RangeLabels;
  /** No cell has all the words any more that led to a single one: this may be another. */
  readonly isDoubtful: boolean;
}

interface NamedArea {
  readonly sheet: Sheet;
  readonly range: Range;
}

/** The cells that a link names, wherever those with the labels have moved since it was updated. */
export function followedArea(
  book: Workbook,
  item: string | undefined,
  locale: string,
  known?: RangeLabels,
): FollowedArea | undefined {
  const look = lookFor(book, { locale });
  const named = linkedArea(book, item);
  const found = named ?? (known && item ? onOtherSheet(book, item, known, look) : undefined);
  if (!found) return undefined;
  const { sheet } = found;
  const isFollowed = isNumbered(item) && known !== undefined;
  const { range, isSure } = isFollowed
    ? rangeWithLabels(sheet, found.range, known, look)
    : { range: found.range, isSure: true };
  const isMoved = rangeText(range) !== rangeText(found.range);
  const moved = isMoved ? item?.replace(/[^!]*$/, old => numbersOf(range, old)) : item;
  return {
    sheet,
    range,
    item: named ? moved : moved?.replace(/^.*!/, () => `${sheetPrefixText(sheet.name)}!`),
    labels: labelsOf(sheet, range, look),
    isDoubtful: !isSure,
  };
}

/** A sheet that is gone was mostly given another name: one alone has these labels there. */
function onOtherSheet(
  book: Workbook,
  item: string,
  labels: RangeLabels,
  look: CellLook,
): NamedArea | undefined {
  const range = numberedRange(item);
  const [sheet, ...others] = range ? book.sheets.filter(each => holdsLabels(each, range, labels, look)) : [];
  return range && sheet && others.length === 0 ? { sheet, range } : undefined;
}

function numberedRange(item: string): Range | undefined {
  const [whole, , top, left, bottom = top, right = left] = byNumbers.exec(item) ?? [];
  if (!whole) return undefined;
  return { top: Number(top), left: Number(left), bottom: Number(bottom), right: Number(right) };
}

/** Written as the old ones were. */
function numbersOf({ top, left, bottom, right }: Range, old: string): string {
  const [row, column] = /^Z/i.test(old) ? 'ZS' : 'RC';
  const first = `${row}${top}${column}${left}`;
  return old.includes(':') ? `${first}:${row}${bottom}${column}${right}` : first;
}

/** The cells that a link names, by what stands behind its file. */
function linkedArea(book: Workbook, item: string | undefined): NamedArea | undefined {
  const [first] = book.sheets;
  if (!first) return undefined;
  if (!item) {
    const { rows, columns } = first.cells.usedBounds();
    return {
      sheet: first,
      range: { top: 1, left: 1, bottom: Math.max(rows, 1), right: Math.max(columns, 1) },
    };
  }
  const range = numberedRange(item);
  if (range) {
    const prefix = byNumbers.exec(item)?.[1];
    const [name] = prefix === undefined ? [first.name] : prefixSheets(prefix);
    const sheet = sheetNamed(book, name ?? '');
    return sheet && { sheet, range };
  }
  try {
    const [area] = evaluateAreas(item, new WorkbookHost(book), { sheet: first.id, row: 1, column: 1 }) ?? [];
    const sheet = book.sheets.find(({ id }) => id === area?.sheet);
    return area && sheet && { sheet, range: area };
  } catch {
    // The name is gone.
    return undefined;
  }
}
