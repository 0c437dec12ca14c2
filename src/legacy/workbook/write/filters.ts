// AutoFilters: which rows of a list show, by the values of its columns.
import { escapeXml } from '#core/xml/entities.ts';
import { f64, i32, tried, u8, u16, u32 } from '#legacy/shared/bytes.ts';
import { attributes } from '#legacy/shared/markup.ts';
import { biffError, formulaNumber } from '#legacy/workbook/formula/constants.ts';
import { rkNumber } from '#legacy/workbook/read/cells.ts';
import type { PartRecords } from '#legacy/workbook/read/sheet-records.ts';
import { joinedData } from '#legacy/workbook/records/biff-records.ts';
import { sheetRecord } from '#legacy/workbook/records/record-types.ts';
import { flaggedText } from '#legacy/workbook/records/texts.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';

/**
 * Reads the filter records of a sheet and writes them as one autoFilter element. Two kinds of
 * records feed it: readFilter takes one record for each column with up to two conditions, and
 * readValueLists takes the newer lists, which spread over several records. autoFilter gathers both
 * in a map by column, where a newer list replaces the older record, and filterColumnXml writes the
 * result in column order. FilterKind stands between reading and writing; the readers here give its
 * kinds top10, values and custom. The order of the date fields matters, since both a stored number
 * and a cut of the list rely on it.
 */
const dateFields = ['year', 'month', 'day', 'hour', 'minute', 'second'] as const;

/** Fields down to the one that groups. */
export interface DateGroup extends Partial<Record<(typeof dateFields)[number], number>> {
  readonly grouping: (typeof dateFields)[number];
}

/**
 * The kind decides which other fields there are, and kindXml has one case for each.
 */
export type FilterKind =
  | { readonly kind: 'top10'; readonly top: boolean; readonly percent: boolean; readonly value: number }
  | {
      readonly kind: 'values';
      readonly values: readonly string[];
      readonly dates?: readonly DateGroup[];
      readonly blank: boolean;
    }
  | { readonly kind: 'dynamic'; readonly type: string }
  | { readonly kind: 'icon'; readonly iconSet: string; readonly iconId?: number }
  | {
      readonly kind: 'custom';
      readonly filters: readonly { readonly operator: string; readonly value: string }[];
      readonly and: boolean;
    };

/** Columns count from 0 within the list. */
export type FilteredColumn = { readonly colId: number } & FilterKind;

const text = (value: string) => escapeXml(escapedText(value));

export function filterColumnXml(column: FilteredColumn): string {
  return `<filterColumn colId="${column.colId}">${kindXml(column)}</filterColumn>`;
}

function kindXml(column: FilterKind): string {
  switch (column.kind) {
    case 'top10': {
      const { top, percent, value } = column;
      // Showing the top is the default of the format, so only the bottom needs a 0.
      return `<top10${attributes({ top: top ? undefined : 0, percent, val: value })}/>`;
    }
    case 'values': {
      const values = column.values.map(value => `<filter val="${text(value)}"/>`);
      const dates = (column.dates ?? []).map(({ grouping, ...fields }) => {
        // Fields finer than the grouping are dropped, even if they were read. A group by 'month'
        // keeps year and month, and leaves out day, hour, minute and second.
        const told = dateFields.slice(0, dateFields.indexOf(grouping) + 1);
        const own = Object.fromEntries(told.map(name => [name, fields[name]]));
        return `<dateGroupItem${attributes({ ...own, dateTimeGrouping: grouping })}/>`;
      });
      return `<filters${attributes({ blank: column.blank })}>${values.join('')}${dates.join('')}</filters>`;
    }
    case 'dynamic':
      return `<dynamicFilter type="${text(column.type)}"/>`;
    case 'icon':
      return `<iconFilter${attributes({ iconSet: text(column.iconSet), iconId: column.iconId })}/>`;
    case 'custom': {
      const filters = column.filters.map(
        ({ operator, value }) =>
          `<customFilter${attributes({ operator: operator === 'equal' ? undefined : operator, val: text(value) })}/>`,
      );
      return `<customFilters${attributes({ and: column.and })}>${filters.join('')}</customFilters>`;
    }
  }
}

/**
 * The place is a sum of 1 for less, 2 for equal and 4 for greater: 3 is less or equal, and 5 is
 * less or greater, thus not equal. Place 0 and numbers past the end fall back to 'equal' in
 * operandAt.
 */
const comparisons = [
  undefined,
  'lessThan',
  'equal',
  'lessThanOrEqual',
  'greaterThan',
  'notEqual',
  'greaterThanOrEqual',
];
/**
 * Two operands of this size follow the first 4 bytes of a filter record, at 4 and 14, so texts
 * begin at 24.
 */
const operandBytes = 10;
const blanks = 0x0c;
const filled = 0x0e;

interface Operand {
  readonly operator: string;
  /** Nothing for a text, whose letters follow later; these are as many. */
  readonly value?: string;
  readonly letters: number;
  readonly type: number;
}

/**
 * Serves older records and newer value records alike, as both store an operand the same way. An
 * unknown type gives nothing, and the callers then pass over that operand.
 */
function operandAt(data: Uint8Array, at: number): Operand | undefined {
  const type = u8(data, at);
  const operator = comparisons[u8(data, at + 1)] ?? 'equal';
  const told = (value: string) => ({ operator, value, letters: 0, type });
  switch (type) {
    case 2:
      return told(formulaNumber(rkNumber(i32(data, at + 2))));
    case 4:
      return told(formulaNumber(f64(data, at + 2)));
    case 6:
      // Only the number of letters stands here. The caller has to read the text, because only it
      // knows where the texts begin.
      return { operator, letters: u8(data, at + 6), type };
    case 8:
      // The byte at 3 tells whether the byte at 2 is an error code or a truth value.
      return told(u8(data, at + 3) ? biffError(u8(data, at + 2)) : u8(data, at + 2) ? 'TRUE' : 'FALSE');
    case blanks:
      return { operator: 'equal', value: '', letters: 0, type };
    case filled:
      // In this format, a filter for cells that are not blank is written as 'not equal to one
      // space'.
      return { operator: 'notEqual', value: ' ', letters: 0, type };
    default:
      return undefined;
  }
}

const joinsByOr = 1;

/** Nothing for a column that shows everything. */
export function readFilter(data: Uint8Array): FilteredColumn | undefined {
  const [colId, flags] = [u16(data, 0), u16(data, 2)];
  // With this bit, the flags also hold the amount in their upper nine bits. Flags of 0x530 mean
  // the top 10 items: 0x20 is set, 0x40 is not, and 0x530 >> 7 is 10.
  if (flags & 0x10) {
    return {
      colId,
      kind: 'top10',
      top: (flags & 0x20) !== 0,
      percent: (flags & 0x40) !== 0,
      value: flags >> 7,
    };
  }
  let end = 4 + 2 * operandBytes;
  // The operands must be read in this order, since the second text begins where the first one
  // ends, and end moves along with it.
  const operands = [4, 4 + operandBytes].flatMap(at => {
    const operand = operandAt(data, at);
    if (!operand) return [];
    // The check is against undefined because the operand for blanks has an empty string as its
    // value.
    if (operand.value !== undefined) return [{ ...operand, value: operand.value }];
    const found = flaggedText(data, end, operand.letters);
    end = found.end;
    return [{ ...operand, value: found.text }];
  });
  if (operands.length === 0) return undefined;
  const isSimple = operands.every(
    ({ type, operator }) => type === blanks || (type === 6 && operator === 'equal'),
  );
  const isOr = (flags & 3) === joinsByOr;
  // A list of values means 'any of these', so it fits only conditions joined by or, or a single
  // one. Texts with *, ? or ~ stay custom conditions, where these signs work as wildcards.
  if (isSimple && (isOr || operands.length === 1) && !operands.some(({ value }) => /[*?~]/.test(value))) {
    const values = operands.filter(({ type }) => type !== blanks).map(({ value }) => value);
    // Blanks were filtered out of the values, so a shorter list shows that there was one. 'North'
    // or blank gives the value 'North' with blank set.
    return { colId, kind: 'values', values, blank: values.length < operands.length };
  }
  return { colId, kind: 'custom', filters: operands, and: !isOr && operands.length > 1 };
}

const newerHead = 12;
const dateBytes = 24;

interface ValueList {
  readonly colId: number;
  readonly values: string[];
  readonly dates: DateGroup[];
  blank: boolean;
  /** How many records with a value follow; those behind them hold dates. */
  rest: number;
}

/** Lists of values, which programs since 2007 keep in a record for the column and one for each value. */
function readValueLists(sheet: PartRecords): readonly FilteredColumn[] {
  const lists: ValueList[] = [];
  // The list that following records belong to. It is undefined after a column record of another
  // sort, so that the records behind that one are passed over.
  let open: ValueList | undefined;
  for (const record of sheet.inOrder(sheetRecord.filter12, sheetRecord.filterValue)) {
    const data = joinedData(record);
    if (record.type === sheetRecord.filter12) {
      const isList = u32(data, newerHead + 6) === 0 && u32(data, newerHead + 10) === 0;
      const rest = u32(data, newerHead + 14);
      open = isList ? { colId: u16(data, newerHead), values: [], dates: [], blank: false, rest } : undefined;
      if (open) lists.push(open);
    } else if (open && open.rest > 0) {
      // Counted down before the value is read, so that a record with an unknown operand uses up
      // its turn too. With a rest of 2, the third record is taken as a date.
      open.rest--;
      takeValue(open, data);
    } else if (open && data.length >= newerHead + dateBytes) takeDate(open, data);
  }
  return lists.map(({ colId, values, dates, blank }) => ({ colId, kind: 'values', values, dates, blank }));
}

function takeValue(list: ValueList, data: Uint8Array): void {
  const operand = operandAt(data, newerHead);
  if (operand?.type === blanks) list.blank = true;
  else if (operand) {
    const { value, letters } = operand;
    // Only a text comes without a value; its letters follow directly behind the operand.
    list.values.push(value ?? flaggedText(data, newerHead + operandBytes, letters).text);
  }
}

function takeDate(list: ValueList, data: Uint8Array): void {
  const [year, month, day, hour, minute, second] = [0, 2, 4, 8, 10, 12].map(at => u16(data, newerHead + at));
  // The stored number is a place in dateFields: 0 groups by year, 1 by month. A number above 5
  // finds nothing, and the date is left out.
  const grouping = dateFields[u32(data, newerHead + 20)];
  if (grouping) list.dates.push({ year, month, day, hour, minute, second, grouping } as DateGroup);
}

/** `area` is the list, which the workbook keeps under a hidden name. */
export function autoFilter(sheet: PartRecords, area: string | undefined): string {
  // Custom views compare the result with an empty string to learn whether there is a filter.
  if (!area || !sheet.data(sheetRecord.filterInfo)) return '';
  const columns = new Map<number, FilteredColumn>();
  for (const { data } of sheet.all(sheetRecord.filter)) {
    const column = tried(() => readFilter(data));
    if (column) columns.set(column.colId, column);
  }
  // If reading the newer lists fails, none of them is used, and the columns from the older records
  // stay.
  for (const column of tried(() => readValueLists(sheet)) ?? []) columns.set(column.colId, column);
  // Replacing an entry keeps its old place in the map and new ones go to the end, hence the sort.
  const elements = [...columns.values()].sort((one, other) => one.colId - other.colId).map(filterColumnXml);
  return `<autoFilter ref="${escapeXml(area)}">${elements.join('')}</autoFilter>`;
}
