// The formula that asks a PivotTable for one of its values: it finds the value wherever the report has it later.
import { attr } from '#core/xml/node.ts';
import { absoluteText, type Position } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type PivotItem, pivotLayouts, pivotValue } from './layouts.ts';

const quoted = (text: string) => `"${text.replaceAll('"', '""')}"`;

function itemText({ item, customName, period }: PivotItem): string {
  if (customName !== undefined) return quoted(customName);
  if (period !== undefined) return String(period);
  const stored = attr(item, 'v');
  switch (item?.name) {
    case undefined:
    case 'm':
      return quoted('(blank)');
    case 'n':
      return String(Number(stored));
    case 'b':
      return stored === '1' || stored === 'true' ? 'TRUE' : 'FALSE';
    case 'd': {
      const date = /^(\d{4})-(\d\d)-(\d\d)/.exec(stored);
      return date ? `DATE(${date.slice(1).map(Number).join(',')})` : quoted(stored);
    }
    default:
      return quoted(stored);
  }
}

/**
 * The call that stands for the value at a place of the sheet, as it is stored; nothing for all other cells.
 * `elsewhere` is for formulas on another sheet.
 */
export function askForPivotValue(
  book: Workbook,
  sheet: Sheet,
  { row, column }: Position,
  elsewhere: boolean,
): string | undefined {
  const layout = pivotLayouts(book, sheet).find(
    ({ area, firstRow, firstColumn }) =>
      row >= firstRow && row <= area.bottom && column >= firstColumn && column <= area.right,
  );
  const value = layout && pivotValue(layout, row, column);
  if (!value) return undefined;
  const { top, left } = layout.area;
  const corner = absoluteText({ top, left, bottom: top, right: left });
  const parts = [
    // By its own name: several fields may sum up the same numbers.
    quoted(value.names.at(-1)!),
    elsewhere ? `${sheetPrefixText(sheet.name)}!${corner}` : corner,
    ...value.items.flatMap(item => [quoted(item.field), itemText(item)]),
  ];
  return `GETPIVOTDATA(${parts.join(',')})`;
}
