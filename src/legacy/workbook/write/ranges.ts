// Ranges of cells as records of old workbooks store them, in A1 notation.
import { u8, u16 } from '#legacy/shared/bytes.ts';
import { columnName } from '#xlsx/model/address.ts';

function text(top: number, bottom: number, left: number, right: number): string {
  const first = `${columnName(left + 1)}${top + 1}`;
  return top === bottom && left === right ? first : `${first}:${columnName(right + 1)}${bottom + 1}`;
}

/** First and last row, then first and last column, in 8 bytes. */
export const rangeOfWords = (data: Uint8Array, at: number): string =>
  text(u16(data, at), u16(data, at + 2), u16(data, at + 4), u16(data, at + 6));

/** The same in 6 bytes. */
export const rangeOfBytes = (data: Uint8Array, at: number): string =>
  text(u16(data, at), u16(data, at + 2), u8(data, at + 4), u8(data, at + 5));

/** A counted list of ranges of 8 bytes; only those that lie wholly within the data. */
export function rangeList(data: Uint8Array, at: number): readonly string[] {
  const count = Math.min(u16(data, at), Math.floor((data.length - at - 2) / 8));
  return Array.from({ length: count }, (_, index) => rangeOfWords(data, at + 2 + index * 8));
}
