// The charts of a worksheet, drawn from what its cells hold now.

import { chartPrimitives } from '#charts/paint-chart.ts';
import type { ReadCells, SourceCell } from '#charts/read/chart-data.ts';
import { readChart } from '#charts/read/read-chart.ts';
import { booleanAttr, child, type XmlNode } from '#core/xml/node.ts';
import type { ColorContext } from '#drawing/colors/read-color.ts';
import { readFormatScheme } from '#drawing/theme/format-scheme.ts';
import { readThemeScheme } from '#drawing/theme/theme-scheme.ts';
import type { Box, Primitive, SceneSource } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { formatCell } from '#xlsx/display/cell-text.ts';
import { type Sheet, sheetColumnHidden, sheetRowHidden } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { referencedRange } from '#xlsx/read/referenced-range.ts';

const colors: ColorContext = { colorMap: { bg1: 'lt1', tx1: 'dk1', bg2: 'lt2', tx2: 'dk2' } };

/** A chart that names more cells than this shows what its file kept. */
const mostCells = 20_000;

export interface ChartPlace {
  readonly box: Box;
  readonly source: SceneSource;
  readonly measure: TextMeasurer;
  readonly locale?: string;
}

/** Nothing for a part that holds no chart that can be drawn. */
export function sheetChart(
  book: Workbook,
  sheet: Sheet,
  root: XmlNode,
  place: ChartPlace,
): readonly Primitive[] {
  const themePart = book.package.related(book.part, 'theme');
  const themeRoot = themePart && book.package.has(themePart) ? book.package.xml(themePart) : undefined;
  const theme = readThemeScheme(themeRoot);
  const formats = readFormatScheme(themeRoot);
  const showsHidden = booleanAttr(child(child(root, 'chart'), 'plotVisOnly'), 'val') === false;
  const chart = readChart(root, { theme, formats, colors, cells: cellReader(book, sheet, showsHidden) });
  const { date1904 } = book;
  return chart ? chartPrimitives(chart, place.box, { ...place, colors: theme.colors, date1904 }) : [];
}

function cellReader(book: Workbook, home: Sheet, showsHidden: boolean): ReadCells {
  return reference => {
    const found = referencedRange(book, home, reference);
    if (!found) return undefined;
    const { sheet, range } = found;
    if ((range.bottom - range.top + 1) * (range.right - range.left + 1) > mostCells) return undefined;
    const cells: SourceCell[] = [];
    for (let row = range.top; row <= range.bottom; row++) {
      if (!showsHidden && sheetRowHidden(sheet, row)) continue;
      for (let column = range.left; column <= range.right; column++) {
        if (!showsHidden && sheetColumnHidden(sheet, column)) continue;
        const cell = sheet.cells.at(row, column);
        const format = cell?.style.numberFormat ?? 'General';
        // Errors such as #N/A leave a hole.
        const value = !cell || cell.valueType === 'e' ? null : cell.value;
        cells.push({ value, text: cell ? formatCell(cell, { date1904: book.date1904 }) : '', format });
      }
    }
    return cells;
  };
}
