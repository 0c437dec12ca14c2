// The cells by which a document of another kind shows a workbook that it holds.
import { setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { sameNamespace } from '#core/lossless/node.ts';
import { attr, child } from '#core/xml/node.ts';
import { objectBoxes } from '#xlsx/drawings/sheet-objects.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { parseRange, type Range, rangeText } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';
import { usedRange } from '#xlsx/print/used-range.ts';

/** What a sheet shows that holds nothing yet. */
const emptySheet: Range = { top: 1, left: 1, bottom: 6, right: 4 };
/** In pixels: whoever wants to show more shows it in parts. */
const largest = { width: 1400, height: 1000 };

export const sheetInFront = (book: Workbook): Sheet =>
  book.sheets.find(({ id }) => id === book.activeSheet) ?? book.sheets[0]!;

/** The area that the workbook names for it. */
function storedCells({ package: parts, part }: Workbook): Range | undefined {
  const ref = attr(child(parts.xml(part), 'oleSize'), 'ref');
  try {
    return ref ? parseRange(ref) : undefined;
  } catch {
    return undefined;
  }
}

export function storeShownCells(editor: WorkbookEditor, cells: Range): void {
  editor.transact('', () =>
    changeParts(editor, parts => {
      const root = first(parts.write(editor.book.part))!;
      setChild(root, create(sameNamespace(root, 'oleSize'), { ref: rangeText(cells) }));
    }),
  );
}

/**
 * A workbook that showed all of its cells goes on doing so when others were typed, with the empty ones around them; one
 * that showed a part of them shows that part. `before` is the workbook as the document has it until now: its area counts,
 * since one that stays open while the document is saved keeps an older one.
 */
export function shownCells(
  book: Workbook,
  geometryOf: (book: Workbook) => SheetGeometry,
  before?: Workbook,
): Range {
  const used = (of: Workbook) => {
    const geometry = printedGeometry(geometryOf(of));
    const sheet = sheetInFront(of);
    return usedRange(of, sheet, objectBoxes(of, sheet, { geometry, pointsPerUnit: 1 }), geometry);
  };
  const [stored, now] = [storedCells(before ?? book), used(book)];
  if (!now) return stored ?? emptySheet;
  const old = before && used(before);
  if (stored && !before) return stored;
  const grown = stored && old ? grownCells(stored, old, now) : now;
  return within(grown, geometryOf(book));
}

function grownCells(stored: Range, old: Range, now: Range): Range {
  if (old.bottom > stored.bottom || old.right > stored.right) return stored;
  if (old.bottom === stored.bottom && old.right === stored.right) return now;
  const [bottom, right] = [Math.max(stored.bottom, now.bottom), Math.max(stored.right, now.right)];
  return { ...stored, bottom, right };
}

/** As much of a range as fits into one picture. */
export function within({ top, left, bottom, right }: Range, { rows, columns }: SheetGeometry): Range {
  return {
    top,
    left,
    bottom: Math.min(bottom, rows.at(rows.start(top) + largest.height)),
    right: Math.min(right, columns.at(columns.start(left) + largest.width)),
  };
}
