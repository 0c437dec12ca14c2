// Cells that charts, controls and people name: by an address, a defined name, a table or its columns.

import { WorkbookHost } from '#xlsx/calculation/workbook-host.ts';
import { evaluateAreas } from '#xlsx/formula/evaluate/evaluator.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type ReferencedRange, referencedRange, typedRange } from '#xlsx/read/referenced-range.ts';

/** Nothing where a sheet is gone, for other workbooks and for what gives no cells. */
export function referencedAreas(
  book: Workbook,
  home: Sheet,
  reference: string,
): readonly ReferencedRange[] | undefined {
  const plain = referencedRange(book, home, reference);
  if (plain) return [plain];
  try {
    // Names of the workbook itself are written as if they were another's.
    const formula = reference.replace(/^\[0\]!/, '');
    const areas = evaluateAreas(formula, new WorkbookHost(book), { sheet: home.id, row: 1, column: 1 });
    const found = areas?.map(({ sheet: id, ...range }) => {
      const sheet = book.sheets.find(each => each.id === id);
      return sheet && { sheet, range };
    });
    return found?.every(each => each !== undefined) ? found : undefined;
  } catch {
    return undefined;
  }
}

/** The one area that a person means; nothing where the text names none, or several. */
export function namedCells(book: Workbook, home: Sheet, text: string): ReferencedRange | undefined {
  const written = typedRange(book, home, text);
  if (written) return written;
  const [area, ...others] = referencedAreas(book, home, text.trim().replace(/^=/, '')) ?? [];
  return others.length === 0 ? area : undefined;
}
