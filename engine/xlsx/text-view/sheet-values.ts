// The values of a sheet for programs that know nothing of number formats.
import { datetimeFromSerial } from '#formats/dates/serials.ts';
import { isCalendarFormat } from '#formats/number-format/format-number.ts';
import type { CellValue } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** Rows from A1 on. Dates are texts such as 2026-03-31, which mean the same day when they are typed. */
export function sheetValues({ date1904 }: Workbook, { cells }: Sheet): readonly (readonly CellValue[])[] {
  const { rows, columns } = cells.usedBounds();
  const values = Array.from({ length: rows }, () => new Array<CellValue>(columns).fill(null));
  const known = new Map<string, boolean>();
  const isDate = (format: string) => {
    if (!known.has(format)) known.set(format, isCalendarFormat(format));
    return known.get(format)!;
  };
  cells.forEach(({ row, column, value, style }) => {
    if (value === null) return;
    const isDay = typeof value === 'number' && isDate(style.numberFormat);
    values[row - 1]![column - 1] = isDay ? (dateText(value, date1904) ?? value) : value;
  });
  return values;
}

/** As everybody reads it, whatever their region; nothing for what is no day. */
export function dateText(serial: number, date1904: boolean): string | undefined {
  const parts = datetimeFromSerial(date1904 ? 1904 : 1900, Math.round(serial * 86_400) / 86_400);
  if (!parts || parts.day === 0) return undefined;
  const { year, month, day, hour, minute, second } = parts;
  const two = (number: number) => String(number).padStart(2, '0');
  const date = `${year}-${two(month)}-${two(day)}`;
  return hour + minute + second === 0 ? date : `${date} ${two(hour)}:${two(minute)}:${two(second)}`;
}
