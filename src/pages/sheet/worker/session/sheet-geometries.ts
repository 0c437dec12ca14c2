// Where the lines of each sheet lie, worked out anew only when something about their sizes changes.
import type { TextMeasurer } from '#types/text-measurer.ts';
import { RowHeights } from '#xlsx/grid/geometry/row-heights.ts';
import { digitWidth, type SheetGeometry, sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { LineMap } from '#xlsx/model/line-map.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

interface KnownGeometry {
  readonly sheet: Sheet;
  readonly normalFont: Workbook['normalFont'];
  /**
   * Kept apart from `geometry` because it outlives it: a changed width or hidden row makes a new
   * geometry from the same `missing`, and only another normal font has it measured again.
   */
  readonly missing: LineMap<number>;
  readonly geometry: SheetGeometry;
}

/**
 * Compared by identity, so a change has to put a new value in place of the old one. A field that
 * sways the geometry but isn't listed here would leave a stale record in use.
 */
const sizeParts = [
  'columnWidths',
  'hiddenColumns',
  'rowHeights',
  'hiddenRows',
  'defaultColumnWidth',
  'baseColumnWidth',
  'defaultRowHeight',
  'rowsHiddenByDefault',
  'defaultHeightIsChosen',
] as const satisfies readonly (keyof Sheet)[];

export class SheetGeometries {
  readonly #known = new Map<number, KnownGeometry>();

  /** In pixels at 100 %. The same record until a size changes. */
  of(book: Workbook, sheet: Sheet, measure: TextMeasurer): SheetGeometry {
    const { normalFont } = book;
    const last = this.#known.get(sheet.id);
    const known = last?.normalFont === normalFont ? last : undefined;
    const isSame = known && sizeParts.every(part => known.sheet[part] === sheet[part]);
    // Showing formulas lies in the view, not among the size parts, yet it too calls for a new
    // geometry.
    if (isSame && known.sheet.view.showFormulas === sheet.view.showFormulas) return known.geometry;
    const missing = known?.missing ?? new RowHeights(book, sheet, measure).missing();
    const geometry = sheetGeometry(sheet, digitWidth(book, measure), missing);
    this.#known.set(sheet.id, { sheet, normalFont, missing, geometry });
    return geometry;
  }

  /** Forgets all sheets but these. */
  keep(sheets: ReadonlySet<number>): void {
    // A Map allows entries to be deleted while its keys are walked.
    for (const id of this.#known.keys()) if (!sheets.has(id)) this.#known.delete(id);
  }

  /**
   * Needed when the measurer gives other results, as after fonts load: `of` doesn't compare it.
   */
  clear(): void {
    this.#known.clear();
  }
}
