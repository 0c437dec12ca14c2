// Filtering by conditions that stand in cells.
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import { type Done, longChange } from '#pages/sheet/worker/session/requests/long-work.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { namedCells } from '#xlsx/calculation/readers/referenced-areas.ts';
import { usedRows } from '#xlsx/edit/cells/used-rows.ts';
import {
  advancedCriteriaOf,
  advancedFilterListOf,
  copyingMatches,
  filteringInPlace,
} from '#xlsx/edit/data/filters/advanced-filter.ts';
import { rangeText } from '#xlsx/model/address.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import type { ReferencedRange } from '#xlsx/read/referenced-range.ts';
import { listRange } from './sort-and-filter.ts';

/** Areas as a person writes them; an empty one stands for none. */
export interface AskedFilter {
  readonly list: string;
  readonly criteria: string;
  /** Nothing to filter the list in its place. */
  readonly copyTo: string;
  readonly unique: boolean;
}

/** What the dialog begins with: the list at the active cell, and the conditions of the last time. */
export function advancedFilterDefaults(session: SheetSession): Pick<AskedFilter, 'list' | 'criteria'> {
  const { book, sheet } = session;
  // The list recorded for an earlier advanced filter comes before the one found around the active
  // cell.
  const list = advancedFilterListOf(book, sheet) ?? listRange(session).whole;
  const criteria = advancedCriteriaOf(book, sheet);
  // The sheet is named only where the conditions stand on another one: E1:F2 here, but with the
  // sheet's name and "!" in front elsewhere. Without conditions the field stays empty, which
  // filterByCells takes as none.
  const prefix = criteria && criteria.sheet.id !== sheet.id ? `${sheetPrefixText(criteria.sheet.name)}!` : '';
  return { list: rangeText(list), criteria: criteria ? prefix + rangeText(criteria.range) : '' };
}

/**
 * Areas are resolved before the long change begins, so a misspelt one throws while the sheet is
 * still untouched.
 */
export function filterByCells(session: SheetSession, asked: AskedFilter): Done {
  const { editor, sheet } = session;
  const list = areaNamed(session, asked.list);
  const isCopied = asked.copyTo.trim() !== '';
  // Filtering in place works on the sheet in front, so the list must be there. When matches are
  // copied, the list may come from another sheet.
  if (!isCopied && list.sheet.id !== sheet.id)
    throw new UserFacingError(tr('The list has to be on the sheet in front.'));
  const criteria = asked.criteria.trim() ? areaNamed(session, asked.criteria) : undefined;
  // With no conditions the key is left out altogether, rather than set to undefined.
  const filter = { list: list.range, unique: asked.unique, ...(criteria && { criteria }) };
  const names = { doing: tr('Filtering…'), step: tr('Advanced Filter') };
  if (!isCopied) return longChange(session, names, () => filteringInPlace(editor, sheet, filter));
  const target = areaNamed(session, asked.copyTo);
  return longChange(
    session,
    names,
    () => copyingMatches(editor, list.sheet, filter, target),
    written => {
      // The target may be on another sheet, and the written range doesn't say which, so that sheet
      // has to be in front before the cells are selected.
      session.showSheet(target.sheet.id);
      session.select(selectedRange(written));
    },
  );
}

function areaNamed({ book, sheet }: SheetSession, text: string): ReferencedRange {
  const found = namedCells(book, sheet, text);
  if (!found) throw new UserFacingError(tr('“{text}” doesn’t name cells. Write them like A1:C10.', { text }));
  // The range is fitted to the sheet on which it was found, which needn't be the one in front.
  return { ...found, range: usedRows(found.sheet, found.range) };
}
