// A stored row at another place: the same bytes with another number in the addresses of the row and its cells.
import type { StoredRowPlace } from './stored-rows.ts';

const [less, greater, equals, space] = [60, 62, 61, 32];
const [c, o, r, w] = [99, 111, 114, 119];
const isDigit = (byte: number) => byte >= 48 && byte <= 57;

/** So much longer the row may get at most. */
export const longestRenumbered = ({ start, end }: StoredRowPlace): number => (end - start) * 2;

/**
 * Writes the row to the start of `room` and tells its length; 0 when it doesn't say plainly where its cells are.
 * `prefix` is how long the names of the sheet's elements begin, such as with "x:".
 */
export function renumberRow(
  bytes: Uint8Array,
  place: StoredRowPlace,
  row: number,
  prefix: number,
  room: Uint8Array,
): number {
  const { start, end } = place;
  const number = [...String(row)].map(digit => digit.charCodeAt(0));
  let copied = start;
  let written = 0;
  for (let at = start; at >= 0 && at < end; at = bytes.indexOf(less, at + 1)) {
    const name = at + 1 + prefix;
    const isCell = bytes[name] === c && bytes[name + 1] <= space;
    const isRow = bytes[name] === r && bytes[name + 1] === o && bytes[name + 2] === w;
    if (!isCell && !isRow) continue;
    const digits = addressDigits(bytes, name + 1);
    let after = digits;
    let old = 0;
    while (isDigit(bytes[after])) old = old * 10 + bytes[after++] - 48;
    if (old !== place.row) return 0;
    room.set(bytes.subarray(copied, digits), written);
    written += digits - copied;
    for (const digit of number) room[written++] = digit;
    copied = after;
  }
  room.set(bytes.subarray(copied, end), written);
  return written + end - copied;
}

/** Where the digits of the attribute `r` begin in a start tag; -1 without one. */
function addressDigits(bytes: Uint8Array, from: number): number {
  for (let at = from; bytes[at] !== greater; at++) {
    if (bytes[at] !== r || bytes[at + 1] !== equals || bytes[at - 1] > space) continue;
    let digit = at + 3;
    while (!isDigit(bytes[digit])) if (bytes[digit++] < 65) return -1;
    return digit;
  }
  return -1;
}
