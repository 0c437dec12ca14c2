// The look of a sheet at one zoom: the record from which all its parts are laid out.
import { rememberedPairs } from '#core/lists/remembered.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import type { CellLook } from '#xlsx/display/cell-text.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { CellSource, type SheetRules } from './cells/cell-source.ts';
import type { GridLook } from './cells/grid-look.ts';
import type { SheetGeometry } from './geometry/sheet-geometry.ts';

export interface SheetLookOptions {
  /** In pixels at 100 %. */
  readonly geometry: SheetGeometry;
  readonly measure: TextMeasurer;
  readonly text: CellLook;
  readonly rules?: SheetRules;
}

/** For a screen, where every line lies on whole pixels; `scale` counts device pixels for one pixel at 100 %. */
export function screenLook(
  book: Workbook,
  sheet: Sheet,
  scale: number,
  { geometry, measure, text, rules }: SheetLookOptions,
): GridLook {
  return {
    book,
    sheet,
    cells: new CellSource(book, sheet, rules),
    geometry: scaledGeometry(geometry, scale),
    scale,
    hairline: Math.max(Math.floor(scale + 0.25), 1),
    measure,
    text,
    gridlines: sheet.view.showGridlines,
    wholeUnits: true,
  };
}

/** The same record for the same scale, by which kept rows are known to hold. */
const scaledGeometry = rememberedPairs((geometry: SheetGeometry, scale: number): SheetGeometry => {
  if (scale === 1) return geometry;
  const whole = (size: number) => Math.max(Math.round(size * scale), 1);
  return { columns: geometry.columns.scaled(whole), rows: geometry.rows.scaled(whole) };
});
