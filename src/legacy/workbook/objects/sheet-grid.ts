// Where the rows and columns of the new sheet lie, in pixels as the window shows them: objects name the cells under their
// corners, and how far into these they reach.
import { u16 } from '#legacy/shared/bytes.ts';
import type { OldFont } from '#legacy/workbook/read/looks.ts';
import type { SheetRecords } from '#legacy/workbook/read/sheet-records.ts';
import { sheetRecord } from '#legacy/workbook/records/record-types.ts';
import { LineOffsets } from '#xlsx/grid/geometry/line-offsets.ts';
import {
  columnPixels,
  defaultColumnWidthForBase,
  rowPixels,
  type SheetGeometry,
  usualDigit,
} from '#xlsx/grid/geometry/sheet-geometry.ts';
import { lastColumn, lastRow } from '#xlsx/model/address.ts';
import { LineMap } from '#xlsx/model/line-map.ts';

const usualRowHeight = 12.75;

export function sheetGrid(sheet: SheetRecords, normal: OldFont | undefined): SheetGeometry {
  const digit = digitOf(normal);
  const width = sheet.data(sheetRecord.standardWidth);
  const characters = sheet.data(sheetRecord.defaultColumnWidth);
  const usualWidth = width
    ? u16(width, 0) / 256
    : defaultColumnWidthForBase(characters ? u16(characters, 0) : 8, digit);
  // Where records overlap, the first one holds.
  const columns = sheet.all(sheetRecord.columns).map(({ data }) => ({
    from: u16(data, 0) + 1,
    to: Math.min(u16(data, 2) + 1, lastColumn),
    value: u16(data, 8) & 1 ? 0 : columnPixels(u16(data, 4) / 256, digit),
  }));
  const height = sheet.data(sheetRecord.defaultRowHeight);
  const usualHeight = height ? u16(height, 2) / 20 : usualRowHeight;
  const rows = sheet.all(sheetRecord.row).map(({ data }) => {
    const own = u16(data, 6);
    const points = own & 0x8000 ? usualHeight : own / 20;
    const row = u16(data, 0) + 1;
    return { from: row, to: row, value: u16(data, 12) & 0x20 ? 0 : rowPixels(points) };
  });
  return {
    columns: new LineOffsets(
      lastColumn,
      columnPixels(usualWidth, digit),
      LineMap.of(columns.reverse()).runs(),
    ),
    rows: new LineOffsets(lastRow, rowPixels(usualHeight), LineMap.of(rows).runs()),
  };
}

/** Widths count in digits of the usual font. Most fonts have digits as wide as Arial; some have narrower ones. */
export function digitOf(font: OldFont | undefined): number {
  if (!font) return usualDigit;
  const share = /calibri|^times/i.test(font.name) ? 0.507 : 0.556;
  return Math.max(1, Math.round((font.size * 96 * share) / 72));
}
