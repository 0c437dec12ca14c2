// Tables give the cells in them a look; what a cell's own format says lies over it.
import type { LookRule } from '#xlsx/grid/cells/cell-source.ts';
import { rangeHolds } from '#xlsx/model/address.ts';
import { LineMap } from '#xlsx/model/line-map.ts';
import type { Sheet, Table } from '#xlsx/model/sheet.ts';
import type { CellStyle } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type PartPlace, paintedStyle } from './painted-style.ts';
import { type TablePart, type TableStyle, tableParts, tableStyle } from './table-styles.ts';

/** Nothing for a sheet without tables that have a style. */
export function tableLooks(book: Workbook, sheet: Sheet): LookRule | undefined {
  // Tables without a look or with an unknown style get no painter, so their cells keep the style
  // they came with.
  const painters = sheet.tables.flatMap(table => {
    const style = table.look && tableStyle(book, table.look.style);
    return style ? [new TablePainter(table, style, book.normalFont.color, sheet.hiddenRows)] : [];
  });
  if (painters.length === 0) return undefined;
  // The first table that holds the cell paints it; outside all of them the style is returned
  // unchanged.
  return (row, column, style) =>
    painters.find(each => rangeHolds(each.table.range, row, column))?.look(row, column, style) ?? style;
}

/** The look of a single table's cells. */
export function tableLook(table: Table, style: TableStyle): LookRule {
  // Without a plain color, any color set in a cell's own font counts as the cell's choice and wins
  // over the table's. No rows are hidden here.
  const painter = new TablePainter(table, style, undefined);
  return (row, column, own) => painter.look(row, column, own);
}

/**
 * Paints the cells of one table. `look` finds the parts a cell lies in and blends their formats
 * once for each combination. Besides those looks it keeps a running count of hidden rows that
 * moves with each striped row asked for.
 */
class TablePainter {
  readonly table: Table;
  readonly #style: TableStyle;
  readonly #plainColor: string | undefined;
  readonly #hidden: LineMap<true>;
  /** How many hidden rows lie between the first one and this: mostly, a row near it is asked for next. */
  #counted: { readonly row: number; readonly hidden: number };
  /** Looks made so far, by the cell's own format and the parts that it lies in. */
  readonly #made = new WeakMap<CellStyle, Map<string, CellStyle>>();

  constructor(
    table: Table,
    style: TableStyle,
    plainColor: string | undefined,
    hidden: LineMap<true> = LineMap.empty,
  ) {
    this.table = table;
    this.#style = style;
    this.#plainColor = plainColor;
    this.#hidden = hidden;
    // The count starts at the first body row, with nothing hidden before it. From then on `hidden`
    // is the number of hidden rows from there up to, but not including, `row`.
    this.#counted = { row: table.range.top + table.headerRows, hidden: 0 };
  }

  look(row: number, column: number, style: CellStyle): CellStyle {
    const places = this.#places(row, column);
    // The sides belong in the key, since a cell at a part's edge gets other lines than one inside.
    // `firstRowStripe1110` is the left end of a stripe one row high.
    const key = places
      .map(({ part, top, bottom, left, right }) => `${part}${+top}${+bottom}${+left}${+right}`)
      .join();
    let looks = this.#made.get(style);
    if (!looks) this.#made.set(style, (looks = new Map()));
    let made = looks.get(key);
    if (!made) looks.set(key, (made = paintedStyle(style, this.#style, places, this.#plainColor)));
    return made;
  }

  /** Stripes alternate over the rows that show, whatever a filter leaves out. */
  #shownAbove(row: number, first: number): number {
    // Only the rows between the last one asked for and this one are counted, then added on the way
    // down or taken off on the way up. With the first row 2, one hidden row known before row 5,
    // and rows 6 and 7 hidden, row 8 gives 8 − 2 − 3 = 3.
    const { row: before, hidden } = this.#counted;
    const isBelow = row > before;
    let between = 0;
    for (const { from, to } of this.#hidden.runsIn(Math.min(row, before), Math.max(row, before) - 1))
      between += to - from + 1;
    this.#counted = { row, hidden: isBelow ? hidden + between : hidden - between };
    return row - first - this.#counted.hidden;
  }

  #places(row: number, column: number): readonly PartPlace<TablePart>[] {
    const { range, headerRows, totalsRows, look } = this.table;
    const { top, left, bottom, right } = range;
    // The first and last body row, both inclusive: a table over rows 1 to 10 with one header row
    // and no totals has its body in rows 2 to 10.
    const [first, last] = [top + headerRows, bottom - totalsRows];
    const inBody = row >= first && row <= last;
    // Stripes can be several lines thick. With sizes 2 and 1 the pattern repeats after 3: offset 0
    // begins the first stripe, offset 1 ends it, and offset 2 both begins and ends the other. A
    // style that gives no size counts as 1.
    const stripe = (at: number, one: TablePart, other: TablePart) => {
      const sizes = [this.#style[one]?.size ?? 1, this.#style[other]?.size ?? 1];
      const place = at % (sizes[0] + sizes[1]);
      const isFirst = place < sizes[0];
      const within = isFirst ? place : place - sizes[0];
      return {
        part: isFirst ? one : other,
        begins: within === 0,
        ends: within === sizes[isFirst ? 0 : 1] - 1,
      };
    };
    const places: PartPlace<TablePart>[] = [
      {
        part: 'wholeTable',
        top: row === top,
        bottom: row === bottom,
        left: column === left,
        right: column === right,
      },
    ];
    const inRow = { left: column === left, right: column === right };
    // Column stripes go by the plain distance from the left edge, so hidden columns count, unlike
    // hidden rows.
    if (look?.columnStripes && inBody) {
      const { part, begins, ends } = stripe(column - left, 'firstColumnStripe', 'secondColumnStripe');
      places.push({ part, top: row === first, bottom: row === last, left: begins, right: ends });
    }
    // Only body rows reach `#shownAbove`, whose count begins at the first of them.
    if (look?.rowStripes && inBody) {
      const { part, begins, ends } = stripe(
        this.#shownAbove(row, first),
        'firstRowStripe',
        'secondRowStripe',
      );
      places.push({ part, top: begins, bottom: ends, ...inRow });
    }
    const inColumn = { top: row === top, bottom: row === bottom, left: true, right: true };
    if (look?.lastColumn && column === right) places.push({ part: 'lastColumn', ...inColumn });
    if (look?.firstColumn && column === left) places.push({ part: 'firstColumn', ...inColumn });
    // All header rows form one block, with its outer lines at the first and the last of them; the
    // totals rows below are treated likewise.
    if (row < first)
      places.push({ part: 'headerRow', top: row === top, bottom: row === first - 1, ...inRow });
    if (row > last)
      places.push({ part: 'totalRow', top: row === last + 1, bottom: row === bottom, ...inRow });
    // `paintedStyle` lets later places cover earlier ones, so this order decides which part wins
    // where they overlap, say a header cell in the first column. The order of the pushes above
    // doesn't matter.
    return places.sort((one, other) => tableParts.indexOf(one.part) - tableParts.indexOf(other.part));
  }
}
