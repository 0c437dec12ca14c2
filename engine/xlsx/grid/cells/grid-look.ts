// What a drawn sheet depends on beside its content: one record for everybody who lays out a part of it.
import type { TextMeasurer } from '#types/text-measurer.ts';
import type { CellLook } from '#xlsx/display/cell-text.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { CellSource } from './cell-source.ts';

/** Nothing in it changes: another zoom, sheet or version has a record of its own. */
export interface GridLook {
  readonly book: Workbook;
  readonly sheet: Sheet;
  readonly cells: CellSource;
  /** In scene units. */
  readonly geometry: SheetGeometry;
  /** Scene units for one pixel of a screen at 100 %. */
  readonly scale: number;
  /** The width of a thin line in scene units. */
  readonly hairline: number;
  readonly measure: TextMeasurer;
  readonly text: CellLook;
  /** Grid lines are drawn, and fills cover those around them. */
  readonly gridlines: boolean;
  /** Lines of text and their baselines lie on whole units, as on a screen. */
  readonly wholeUnits: boolean;
}
