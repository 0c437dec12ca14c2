// How the sheet in front is cut into pages, made anew only when something about that changes.
import type { TextMeasurer } from '#types/text-measurer.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type PageGrid, pageGrid } from '#xlsx/print/page-grid.ts';
import { paperGeometry } from '#xlsx/print/paper-geometry.ts';
import { planSheet } from '#xlsx/print/sheet-plan.ts';

interface KnownPages {
  readonly inputs: readonly unknown[];
  readonly grid: PageGrid;
}

export class SheetPages {
  #last: KnownPages | undefined;

  /** `geometry` is that of a screen at 100 %. The same record until something changes. */
  of(
    book: Workbook,
    sheet: Sheet,
    geometry: SheetGeometry,
    measure: TextMeasurer,
    showsNotes: boolean,
  ): PageGrid {
    const { package: source, names } = book;
    const inputs = [sheet.id, sheet.cells, sheet.merges, source, source.edition, names, geometry, showsNotes];
    const last = this.#last;
    if (last && inputs.every((input, at) => input === last.inputs[at])) return last.grid;
    const points = paperGeometry(book, sheet, geometry, measure);
    const grid = pageGrid(planSheet(book, sheet, points, { measure, showsNotes }), points);
    this.#last = { inputs, grid };
    return grid;
  }
}
