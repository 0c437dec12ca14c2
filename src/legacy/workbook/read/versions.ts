// Workbooks of programs before Excel 97, by the first record of their stream.
import { u16 } from '#legacy/shared/bytes.ts';

/** The numbers of the record with which workbooks begin, by the program that first wrote them. */
const begins: Readonly<Record<number, string>> = { 9: 'Excel 2', 521: 'Excel 3', 1033: 'Excel 4' };
const begin = 0x809;
const excel97 = 0x600;

/** The program whose format nobody reads here; nothing for a workbook of Excel 97 to 2003, and for other files. */
export function olderExcel(stream: Uint8Array): string | undefined {
  if (stream.length < 8) return undefined;
  const type = u16(stream, 0);
  if (type === begin) return u16(stream, 4) < excel97 ? 'Excel 95' : undefined;
  // These are short records, of 4 or 6 bytes.
  const isShort = u16(stream, 2) === 4 || u16(stream, 2) === 6;
  return isShort ? begins[type] : undefined;
}
