// Sheet names before references: 'Q1 data'!A1, Jan:Mar!A1, [1]Rates!A1.
import { cellAt } from './reference.ts';

const apart = /^('(?:[^']|'')*'):('(?:[^']|'')*'|[^']+)$|^([^']+):('(?:[^']|'')*')$/;

/** Without its quotes, each doubled quote made one. */
export function unquote(text: string): string {
  return text.startsWith("'") && text.endsWith("'") && text.length > 1
    ? text.slice(1, -1).replaceAll("''", "'")
    : text;
}

/** Whether the prefix names a sheet of another workbook. */
export function isExternalPrefix(prefix: string): boolean {
  return /^'?\[/.test(prefix) || /^'[^']*\[/.test(prefix);
}

/** The sheets that a prefix names: none (another workbook), one, or the first and last of a span of tabs. */
export function prefixSheets(prefix: string): readonly string[] {
  if (isExternalPrefix(prefix)) return [];
  const ends = apart.exec(prefix);
  if (ends) return [unquote(ends[1] ?? ends[3]), unquote(ends[2] ?? ends[4])];
  const name = unquote(prefix);
  const colon = name.indexOf(':');
  return colon < 0 ? [name] : [name.slice(0, colon), name.slice(colon + 1)];
}

const bare = /^[\p{L}_][\p{L}\p{N}_.]*$/u;

/** Whether a sheet's name may stand in a formula without quotes: it can't be taken for a reference or a value. */
function goesBare(name: string): boolean {
  if (!bare.test(name)) return false;
  if (/^(?:true|false)$/i.test(name) || /^(?:r\d*c?\d*|c\d*)$/i.test(name)) return false;
  return cellAt(name, 0)?.end !== name.length;
}

/** The prefix, without its "!", that names one sheet or a span of sheets. */
export function sheetPrefixText(first: string, last?: string): string {
  const text = last === undefined ? first : `${first}:${last}`;
  const plain = goesBare(first) && (last === undefined || goesBare(last));
  return plain ? text : `'${text.replaceAll("'", "''")}'`;
}
