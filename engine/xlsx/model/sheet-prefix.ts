// How sheets are named before a reference.
import { columnNumber, lastRow } from './address.ts';

const bare = /^[\p{L}_][\p{L}\p{N}_.]*$/u;

/** Whether a sheet's name may stand in a formula without quotes: it can't be taken for a reference or a value. */
function goesBare(name: string): boolean {
  if (!bare.test(name)) return false;
  if (/^(?:true|false)$/i.test(name) || /^(?:r\d*c?\d*|c\d*)$/i.test(name)) return false;
  const [, letters = '', row = ''] = /^([a-z]{1,3})(\d+)$/i.exec(name) ?? [];
  return columnNumber(letters) === 0 || Number(row) < 1 || Number(row) > lastRow;
}

/** The prefix, without its "!", that names one sheet or a span of sheets. */
export function sheetPrefixText(first: string, last?: string): string {
  const text = last === undefined ? first : `${first}:${last}`;
  const plain = goesBare(first) && (last === undefined || goesBare(last));
  return plain ? text : `'${text.replaceAll("'", "''")}'`;
}
