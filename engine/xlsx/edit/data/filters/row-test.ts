// Which rows a filter lets through.
import { attr, child, children } from '#core/xml/node.ts';
import { isDateFormat } from '#formats/number-format/format-number.ts';
import { ConditionalLooks } from '#xlsx/conditional/conditional-looks.ts';
import { type CellLook, formatCell } from '#xlsx/display/cell-text.ts';
import type { ColumnFilter } from '#xlsx/filters/column-filter.ts';
import { type CellTest, conditionTest } from '#xlsx/filters/conditions.ts';
import { groupHolds, periodTest, serialParts } from '#xlsx/filters/filter-dates.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { CellStyle } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { readColor, usualPalette } from '#xlsx/read/styles/colors.ts';

/**
 * What a row test reads. `sheet` has to be a sheet of `book`, as styles and colors come from the
 * one and cells from the other.
 */
export interface FilterGround {
  readonly book: Workbook;
  readonly sheet: Sheet;
  readonly locale?: string;
  /** In which truth values and errors show. */
  readonly formulaLanguage?: string;
  /** A whole serial number. */
  readonly today: number;
}

/** `range` holds the rows without their headers. */
export function filterRowTest(
  ground: FilterGround,
  range: Range,
  columns: ReadonlyMap<number, ColumnFilter>,
): (row: number) => boolean {
  // The tests are made once, before the first row is asked for, so ranks and averages are worked
  // out a single time. They cover the whole range, also rows that another column's filter hides.
  const tests = [...columns].map(([offset, filter]) =>
    columnTest(ground, range, range.left + offset, filter),
  );
  // A row has to pass all columns; without any filter each row passes.
  return row => tests.every(test => test(row));
}

function columnTest(
  ground: FilterGround,
  range: Range,
  column: number,
  filter: ColumnFilter,
): (row: number) => boolean {
  if (filter.kind === 'color' || filter.kind === 'icon') return lookTest(ground, column, filter);
  const { cells } = ground.sheet;
  const test = contentTest(ground, { ...range, left: column, right: column }, filter);
  const look = groundLook(ground);
  // Remembers the last cell that was tested and its outcome. The style is compared along with the
  // value, because the same number can show as 0.5 or as 50% and the tests look at the text.
  let last: Cell | undefined;
  let passed = false;
  return row => {
    const cell = cells.at(row, column);
    // Sorted columns hold the same value many times in a row.
    if (last && cell?.value === last.value && cell.styleIndex === last.styleIndex) return passed;
    last = cell;
    // Texts and missing cells carry no number, which is how rankings, averages and periods tell
    // them apart from numbers.
    const number = cell && typeof cell.value === 'number' ? cell.value : undefined;
    passed = test(number, cell ? formatCell(cell, look) : '', cell);
    return passed;
  };
}

const english = 'en-US';

/** How the person sees the cells. */
export const groundLook = ({ book, locale, formulaLanguage }: Omit<FilterGround, 'today'>): CellLook => ({
  date1904: book.date1904,
  ...(locale && { locale }),
  ...(formulaLanguage && { formulaLanguage }),
});

/**
 * The cell comes along for tests that need its type or number format. It is undefined where the
 * sheet has none, and the text is then empty.
 */
type ContentTest = (...args: [...Parameters<CellTest>, cell: Cell | undefined]) => boolean;

function contentTest(
  { book, sheet, today, locale = english }: FilterGround,
  column: Range,
  filter: Exclude<ColumnFilter, { kind: 'color' | 'icon' }>,
): ContentTest {
  const { date1904 } = book;
  // Ascending, with a comparison of its own since the default sort goes by text and would put 10
  // before 2. A function, so that just the kinds which need the numbers read the column.
  const numbers = () => {
    const found: number[] = [];
    sheet.cells.forEachValue(column, (_row, _column, value) => {
      if (typeof value === 'number') found.push(value);
    });
    return found.sort((one, other) => one - other);
  };
  switch (filter.kind) {
    case 'values': {
      const { blanks, dates } = filter;
      const texts = new Set(filter.texts.map(text => text.toLowerCase()));
      // Most files were made where 1.5 isn't 1,5.
      const isElsewhere = (cell: Cell) =>
        locale !== english && texts.has(formatCell(cell, { date1904, locale: english }).toLowerCase());
      // The check for an empty text has to come first: after it the cell is known to exist, which
      // the `cell!` below relies on. A cell whose format shows nothing counts as blank, too.
      return (number, text, cell) => {
        if (text === '') return blanks;
        if (texts.has(text.toLowerCase())) return true;
        // Ordinary strings read the same in each region and skip the second formatting. Errors are
        // held as strings but have names by language, such as #NV for #N/A.
        if ((typeof cell!.value !== 'string' || cell!.valueType === 'e') && isElsewhere(cell!)) return true;
        if (dates.length === 0 || number === undefined || !isDateFormat(cell!.style.numberFormat))
          return false;
        // Reached by numbers with a date format alone, so a plain 45672 never matches a day in
        // 2025.
        const parts = serialParts(number, date1904);
        return dates.some(group => groupHolds(group, parts));
      };
    }
    case 'custom': {
      const tests = filter.conditions.map(conditionTest);
      return filter.and
        ? (number, text) => tests.every(test => test(number, text))
        : (number, text) => tests.some(test => test(number, text));
    }
    case 'top10': {
      const all = numbers();
      // A percentage is rounded down: 10 percent of 25 numbers are 2, and of 6 numbers 0, which
      // the next line raises to 1.
      const wanted = filter.percent ? Math.floor((all.length * filter.value) / 100) : filter.value;
      const count = Math.min(Math.max(wanted, 1), all.length);
      // For the top 2 of 1, 2, 4, 7, 10, 30 the edge is the number at index 6 - 2 = 4, which is
      // 10. Numbers equal to the edge pass as well, so ties can show more rows than asked for.
      const edge = filter.top ? all[all.length - count] : all[count - 1];
      return number => number !== undefined && (filter.top ? number >= edge : number <= edge);
    }
    case 'average': {
      const all = numbers();
      // Without numbers this is NaN, which does no harm as no cell of the column then gets as far
      // as the comparison. A number that equals the average passes neither above nor below.
      const average = all.reduce((sum, value) => sum + value, 0) / all.length;
      return number => number !== undefined && (filter.above ? number > average : number < average);
    }
    case 'date': {
      const holds = periodTest(filter.type, today, date1904);
      // A period that isn't known leaves nothing out.
      return number => holds === undefined || (number !== undefined && holds(number));
    }
  }
}

type ColorFilter = Extract<ColumnFilter, { kind: 'color' }>;

/** By what the cell looks like with its conditional formats. */
function lookTest(
  { book, sheet, locale }: FilterGround,
  column: number,
  filter: ColorFilter | Extract<ColumnFilter, { kind: 'icon' }>,
): (row: number) => boolean {
  const looks = new ConditionalLooks(book, sheet, locale);
  if (filter.kind === 'icon') {
    return row => {
      // A filter without an index asks for the cells that have no icon; else both the set and the
      // place in it must agree.
      const { icon } = looks.marks(row, column);
      return filter.index === undefined
        ? icon === undefined
        : icon?.set === filter.set && icon.place === filter.index;
    };
  }
  const wanted = dxfCriterionColor(book, filter);
  return row => {
    // Where the sheet has no cell, the book's style 0 stands in, so empty cells are judged by
    // color as well.
    const plain = sheet.cells.at(row, column)?.style ?? book.formats.style(0);
    return shownColor(looks.look(row, column, plain), filter.ofCell) === wanted?.toUpperCase();
  };
}

/** Filters write a solid fill the other way round than rules do: its color is the foreground. */
export function dxfCriterionColor(
  book: Workbook,
  { ofCell, format }: Pick<ColorFilter, 'ofCell' | 'format'>,
): string | undefined {
  const source = book.package;
  const part = source.related(book.part, 'styles');
  // Without a format the index is -1, which finds no node, and the criterion has no color.
  // Filtering by fill then shows the cells that have no solid fill.
  const node = part && children(child(source.xml(part), 'dxfs'), 'dxf')[format ?? -1];
  if (!node) return undefined;
  const colors = { theme: book.theme, palette: usualPalette };
  const pattern = child(child(node, 'fill'), 'patternFill');
  const kind = attr(pattern, 'patternType');
  // The second color is the fallback when the preferred one is missing or can't be read.
  const [first, second] = kind === 'solid' ? ['fgColor', 'bgColor'] : ['bgColor', 'fgColor'];
  const fill =
    kind === 'none'
      ? undefined
      : (readColor(child(pattern, first), colors) ?? readColor(child(pattern, second), colors));
  if (ofCell) return fill;
  // A criterion for the color of text may have its color in the fill instead of the font.
  return readColor(child(child(node, 'font'), 'color'), colors) ?? fill;
}

/** Nothing for a cell without a fill. Text without a color of its own is black. */
export function shownColor({ font, fill }: CellStyle, ofCell: boolean): string | undefined {
  if (!ofCell) return (font.color ?? '#000000').toUpperCase();
  // Upper case on both sides of the comparison, since colors may be written either way. Other
  // kinds of fill count like none.
  return fill?.kind === 'solid' ? fill.color.toUpperCase() : undefined;
}
