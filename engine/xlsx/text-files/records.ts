// Delimited text as rows of fields.
import { lastColumn, lastRow } from '#xlsx/model/address.ts';

const delimiters = [',', ';', '\t', '|'];
/** A longer field goes on in the next row: cells hold no more. */
export const longestField = 32_759;
const sampledRecords = 200;

/**
 * Fields in quotes may hold delimiters, line ends and doubled quotes. A quote that is never closed is a character like
 * any other. Without a delimiter, each line is one field.
 */
export function splitRecords(
  text: string,
  delimiter: string,
  most = Number.POSITIVE_INFINITY,
): readonly string[][] {
  const records: string[][] = [];
  let record: string[] = [];
  let at = 0;
  let quotesClose = true;
  while (at < text.length && records.length < most) {
    let field = '';
    if (quotesClose && text[at] === '"') {
      const end = closingQuote(text, at + 1);
      if (end < 0) quotesClose = false;
      else {
        field = text.slice(at + 1, end).replaceAll('""', '"');
        at = end + 1;
      }
    }
    const from = at;
    while (at < text.length && text[at] !== delimiter && text[at] !== '\n' && text[at] !== '\r') at++;
    record.push(field + text.slice(from, at));
    if (text[at] === delimiter && delimiter !== '') {
      at++;
      if (at < text.length) continue;
      record.push('');
    }
    records.push(record);
    record = [];
    at += text.startsWith('\r\n', at) ? 2 : 1;
  }
  return records;
}

function closingQuote(text: string, from: number): number {
  for (let at = text.indexOf('"', from); at >= 0; at = text.indexOf('"', at + 2)) {
    if (text[at + 1] !== '"') return at;
  }
  return -1;
}

/** The one that cuts the most records into equally many fields; "" when none cuts them. */
export function delimiterOf(text: string): string {
  let best = { delimiter: '', score: 0, width: 1 };
  for (const delimiter of delimiters) {
    const widths = new Map<number, number>();
    for (const { length } of splitRecords(text, delimiter, sampledRecords)) {
      if (length > 1) widths.set(length, (widths.get(length) ?? 0) + 1);
    }
    for (const [width, score] of widths) {
      if (score > best.score || (score === best.score && width > best.width))
        best = { delimiter, score, width };
    }
  }
  return best.delimiter === ',' && areAmounts(text) ? '' : best.delimiter;
}

/** 1.234,50 € or $1,234.50 */
const amount = /^[^\d,]{0,5}(?:\d[\d.' \u00A0\u202F]*,\d+|\d{1,3}(?:,\d{3})+(?:\.\d+)?)[^\d,]{0,5}$/;

/** Whether a heading without a comma stands above numbers with one: a single column, not several. */
function areAmounts(text: string): boolean {
  const [heading = '', ...lines] = text.split(/\r\n?|\n/, sampledRecords);
  return !heading.includes(',') && lines.every(line => !line.includes(',') || amount.test(line));
}

/** What is too long for a cell goes on in the row below, with the fields that follow it. */
export function splitLongFields(records: readonly string[][]): readonly string[][] {
  if (records.every(record => record.every(field => field.length <= longestField))) return records;
  return records.flatMap(record => {
    const rows: string[][] = [[]];
    for (const field of record) {
      let rest = field;
      while (rest.length > longestField) {
        rows.at(-1)!.push(rest.slice(0, longestField));
        rows.push([]);
        rest = rest.slice(longestField);
      }
      rows.at(-1)!.push(rest);
    }
    return rows;
  });
}

export const fitsSheet = (records: readonly string[][]): boolean =>
  records.length <= lastRow && records.every(record => record.length <= lastColumn);

/**
 * Digits behind zeros; also "01.110", the number of an account, but not "01.11", which may be a day. More digits than a
 * number can keep, and "12E10", which isn't how programs write powers, belong to parcels and parts.
 */
const code = /^ *(?:0\d+(?:\.(?!0\d *$|1[0-2] *$)\d+)?|[1-9]\d{15,}|\d+E\d+) *$/i;

/** May be a day, or the number of an account such as 01.15.03. */
const inThreeParts = /^ *(\d\d?)\.(\d\d?)\.\d\d *$/;

/**
 * Columns of codes: where one would lose its digits or zeros as a number, all are texts and sort as such. So are accounts of
 * which only some look like days; a single one may be a slip in a column of dates.
 */
export function codeColumns(records: readonly (readonly string[])[]): ReadonlySet<number> {
  const found = new Set<number>();
  const accounts = new Map<number, { days: number; others: number }>();
  for (const record of records) {
    for (const [at, field] of record.entries()) {
      if (code.test(field)) found.add(at);
      const parts = inThreeParts.exec(field);
      if (!parts) continue;
      const counted = accounts.get(at) ?? { days: 0, others: 0 };
      accounts.set(at, counted);
      counted[Number(parts[1]) <= 31 && Number(parts[2]) <= 12 ? 'days' : 'others']++;
    }
  }
  for (const [at, { days, others }] of accounts) if (others > 1 && others * 10 > days) found.add(at);
  return found;
}
