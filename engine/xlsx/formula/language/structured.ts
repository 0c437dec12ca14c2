// References to tables: Table1[Qty], Table1[[#Headers],[a]:[b]], [@Qty].
import { ERR, type FormulaError } from '#xlsx/formula/values/errors.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Table } from '#xlsx/model/sheet.ts';
import { FormulaSyntaxError } from './tokenize.ts';

export type TableItem = 'all' | 'data' | 'headers' | 'totals' | 'thisRow';

export interface StructuredReference {
  /** Empty inside a table, where the reference means that one. */
  readonly table: string;
  readonly items: readonly TableItem[];
  /** The first column, and the last where the reference spans several. */
  readonly columns: readonly [first: string, last?: string] | undefined;
}

/**
 * Keys are lower case because both lookups lower the text first. Text that matches no key is taken
 * as a column name.
 */
const itemNames: Readonly<Record<string, TableItem>> = {
  '#all': 'all',
  '#data': 'data',
  '#headers': 'headers',
  '#totals': 'totals',
  '#this row': 'thisRow',
};

/** Reads what stands in a table's name and within its outer brackets. Throws `FormulaSyntaxError`. */
export function parseStruct(table: string, specifier: string): StructuredReference {
  const inside = specifier.trim();
  if (inside === '') return { table, items: [], columns: undefined };
  if (inside.startsWith('@')) {
    const rest = inside.slice(1).trim();
    const { columns } = parseStruct(table, rest);
    return { table, items: ['thisRow'], columns };
  }
  if (!inside.startsWith('[')) {
    const item = itemNames[inside.toLowerCase()];
    return item
      ? { table, items: [item], columns: undefined }
      : { table, items: [], columns: [unescaped(inside)] };
  }
  return parseParts(table, inside);
}

/** An apostrophe takes the special character behind it into the name. */
function unescaped(name: string): string {
  // The character behind the apostrophe is kept whatever it is, so "a'#b" becomes "a#b" and a
  // doubled apostrophe becomes one.
  return name.replace(/'([\s\S])/g, '$1');
}

function parseParts(table: string, text: string): StructuredReference {
  const items: TableItem[] = [];
  const columns: string[] = [];
  // Tells a span from a list: "[a]:[b]" may name two columns, while "[a],[b]" throws below.
  let joined = false;
  for (let at = 0; at < text.length; ) {
    const character = text[at];
    if (character === '[') {
      const end = bracketEnd(text, at);
      const content = text.slice(at + 1, end);
      // Items are looked up before unescaping, so a column whose name looks like an item can be
      // written with an apostrophe: "['#Data]".
      const item = itemNames[content.trim().toLowerCase()];
      if (item) items.push(item);
      else columns.push(unescaped(content));
      at = end + 1;
    } else if (/[\s,:]/.test(character)) {
      joined ||= character === ':';
      at++;
    } else throw new FormulaSyntaxError(`The table reference [${text}] can't be read`);
  }
  if (columns.length > (joined ? 2 : 1)) throw new FormulaSyntaxError(`[${text}] names too many columns`);
  const [first, last] = columns;
  return { table, items, columns: first === undefined ? undefined : [first, last] };
}

function bracketEnd(text: string, from: number): number {
  for (let at = from + 1; at < text.length; at++) {
    // Steps over the escaped character, so in "[a']b]" the bracket at index 3 is passed and 5 is
    // returned.
    if (text[at] === "'") at++;
    else if (text[at] === ']') return at;
  }
  throw new FormulaSyntaxError('unclosed `[` in structured reference');
}

/** The one area that the reference means in the table; `row` is that of the formula, for "this row". */
export function structuredArea(
  { items, columns }: StructuredReference,
  { range, headerRows, totalsRows, columns: names }: Table,
  row: number,
): Range | FormulaError {
  const indexOf = (name: string) => names.findIndex(each => each.toLowerCase() === name.toLowerCase());
  const first = columns ? indexOf(columns[0]) : 0;
  const last = columns ? (columns[1] === undefined ? first : indexOf(columns[1])) : names.length - 1;
  // A name that isn't found gives -1, as does the last column of a table without columns.
  if (first < 0 || last < 0) return ERR.ref;
  const dataTop = range.top + headerRows;
  const dataBottom = range.bottom - totalsRows;
  // With rows 1 to 10, one header and one totals row, data is 2 to 9. Without header rows, headers
  // is 1 to 0, an empty span whose bottom lies above its top.
  const spans: Readonly<Record<TableItem, readonly [number, number]>> = {
    all: [range.top, range.bottom],
    data: [dataTop, dataBottom],
    headers: [range.top, range.top + headerRows - 1],
    totals: [range.bottom - totalsRows + 1, range.bottom],
    thisRow: [row, row],
  };
  const asked = items.length > 0 ? items : (['data'] as const);
  // Several items merge into one block from the topmost to the lowest row: headers and data give 1
  // to 9 in that table.
  const top = Math.min(...asked.map(item => spans[item][0]));
  const bottom = Math.max(...asked.map(item => spans[item][1]));
  const outside = asked.includes('thisRow') && (row < dataTop || row > dataBottom);
  if (bottom < top) return ERR.ref;
  if (outside) return ERR.value;
  // Columns may be written in either order; the offsets are sorted before the table's left edge is
  // added.
  const [left, right] = [Math.min(first, last), Math.max(first, last)];
  return { top, bottom, left: range.left + left, right: range.left + right };
}
