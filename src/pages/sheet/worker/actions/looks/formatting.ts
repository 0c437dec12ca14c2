// Changes of how the selected cells look.

import { serialFromYmd } from '#formats/dates/serials.ts';
import { regionalMoney } from '#formats/locale/regional-money.ts';
import { isCalendarFormat } from '#formats/number-format/format-number.ts';
import { canonicalNumberFormat } from '#formats/number-format/stored-code.ts';
import { edit } from '#pages/sheet/worker/actions/edit.ts';
import type { Done } from '#pages/sheet/worker/session/requests/long-work.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { formatCell, lookFor } from '#xlsx/display/cell-text.ts';
import { cellOrBlank } from '#xlsx/edit/cells/enter.ts';
import type { MergeKind } from '#xlsx/edit/cells/merge.ts';
import { customNumberFormats, deleteNumberFormat } from '#xlsx/edit/data/formats/custom-number-formats.ts';

/** How the active cell would look with each of the codes. */
export function sampleTexts(session: SheetSession, codes: readonly string[]): readonly string[] {
  const { editor, sheet, book, options, selection } = session;
  const cell = cellOrBlank(editor, sheet, selection.active.row, selection.active.column);
  const look = lookFor(book, options);
  const now = new Date();
  const system = book.date1904 ? 1904 : 1900;
  // Months count from 0 in a Date and from 1 here. The serial depends on the workbook's date
  // system: the same day is 1462 lower with 1904 than with 1900.
  const today = serialFromYmd(system, now.getFullYear(), now.getMonth() + 1, now.getDate())!;
  return codes.map(typed => {
    const { code: numberFormat, id: builtinNumberFormat } = canonicalNumberFormat(
      typed,
      regionalMoney(options.locale),
    );
    // Code and id are replaced together, so the cell's old id can't stand beside the new code.
    const style = { ...cell.style, numberFormat, builtinNumberFormat };
    // The example serves only a cell without a value: today for a calendar code, 1234.5 for
    // others. A cell that holds 0 or an empty text shows that instead.
    const example = isCalendarFormat(numberFormat) ? today : 1234.5;
    return formatCell({ ...cell, value: cell.value ?? example, style }, look);
  });
}

export const customFormats = ({ book }: SheetSession): readonly string[] => customNumberFormats(book);

export function deleteFormat(session: SheetSession, code: string): boolean {
  return deleteNumberFormat(session.editor, code);
}

/** Whether merging takes content away: of each merged area only one cell keeps it. */
export function mergeLoses({ sheet, selection }: SheetSession, kind: MergeKind): boolean {
  // Each range is judged by itself. Merging across makes every row an area, otherwise the whole
  // range is area 0. With values in A1 and A2 of A1:B2, merging across loses nothing (one value
  // per row), while other kinds count two and lose one.
  return selection.ranges.some(range => {
    const perArea = new Map<number, number>();
    sheet.cells.forEachValue(range, (row, _column, value) => {
      const area = kind === 'across' ? row : 0;
      if (value !== null && value !== '') perArea.set(area, (perArea.get(area) ?? 0) + 1);
    });
    return [...perArea.values()].some(count => count > 1);
  });
}

/** More decimals, or fewer, by the active cell's format. */
export function changeDecimals(session: SheetSession, by: 1 | -1): Done {
  // The active cell's code alone decides, and the result goes to the whole selection, even to
  // cells that had another format.
  const { row, column } = session.selection.active;
  const cell = cellOrBlank(session.editor, session.sheet, row, column);
  const numberFormat = withDecimals(cell.style.numberFormat, cell.value, by);
  return edit(session, { op: 'format_cells', numberFormat });
}

function withDecimals(code: string, value: unknown, by: 1 | -1): string {
  if (code === 'General' || code === '@') {
    // These codes have no digits to count, so the value's own decimals are the start: 1234.5 has
    // one, and one more gives 0.00. Texts and whole numbers start at none, and fewer than none
    // stays 0.
    const shown = typeof value === 'number' ? (/\.(\d+)$/.exec(String(value))?.[1].length ?? 0) : 0;
    const places = Math.min(Math.max(shown + by, 0), 30);
    return places > 0 ? `0.${'0'.repeat(places)}` : '0';
  }
  // The digits of each section's number; what stands in quotes or brackets isn't one.
  return code.replace(/"[^"]*"|\\.|\[[^\]]*\]|[#0?,]*[0?#](?:\.[0?#]+)?/g, part => {
    // The pattern also matches quoted texts, escaped characters and brackets, so that digits
    // inside them are consumed here and handed back as they are.
    if (!/^[#0?,.]+$/.test(part)) return part;
    const [whole, decimals = ''] = part.split('.');
    // So #,##0.00 becomes #,##0.000 or #,##0.0, and 0.0 with one fewer becomes 0, without its
    // point. Each section changes alike: 0.0;(0.0) turns into 0.00;(0.00).
    const places = by > 0 ? `${decimals}0` : decimals.slice(0, -1);
    return places ? `${whole}.${places}` : whole;
  });
}
