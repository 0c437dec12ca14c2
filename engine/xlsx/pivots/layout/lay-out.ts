// Lays a PivotTable out: which lines it has, and what stands in each of its cells. Nothing is written here.
import { finished, type Paced } from '#core/bytes/paced.ts';
import type { DateSystem } from '#formats/dates/serials.ts';
import type { PivotCache } from '#xlsx/pivots/model/cache.ts';
import {
  type PivotDefinition,
  placesOfFields,
  type SummaryKind,
  summaryKinds,
  valuesField,
} from '#xlsx/pivots/model/definition.ts';
import type { PivotRecords } from '#xlsx/pivots/model/records.ts';
import type { PivotValue } from '#xlsx/pivots/model/values.ts';
import type { TreeNode } from './axis-tree.ts';
import type { Evaluate } from './calculated-fields.ts';
import type { PivotCaptions } from './captions.ts';
import { Cross } from './cross.ts';
import { fieldItems, RecordReader } from './items.ts';
import { type AxisLine, axisLines } from './lines.ts';
import { shownResult } from './show-as.ts';
import { SiblingFinder } from './siblings.ts';

/** Counted from the report's first cell; page fields stand in rows above 0. */
export interface PivotCell extends PivotValue {
  readonly row: number;
  readonly column: number;
  /** The number of a stored number format. */
  readonly numberFormat?: number;
  /** Where it stands at the left whatever it holds, how far from there. */
  readonly indent?: number;
}

/**
 * Cells are listed in the order of writing, not by row, and a place with nothing to show has no
 * cell. Height and width measure the headers and the body; page fields are counted apart from
 * them.
 */
export interface LaidOutReport {
  readonly rows: readonly AxisLine[];
  readonly columns: readonly AxisLine[];
  readonly cells: readonly PivotCell[];
  readonly height: number;
  readonly width: number;
  readonly firstHeaderRow: number;
  readonly firstDataRow: number;
  readonly firstDataColumn: number;
  /** How many rows and pairs of columns the page fields take. */
  readonly pageRows: number;
  /**
   * An empty column follows each pair, so the third pair begins at column 6.
   */
  readonly pageColumns: number;
}

export interface PivotGround {
  readonly cache: PivotCache;
  readonly records: PivotRecords;
  readonly system: DateSystem;
  readonly captions: PivotCaptions;
  readonly evaluate: Evaluate;
  /** A number as a number format shows it. */
  readonly textOf: (value: number, numberFormat: number) => string;
}

export const layOutPivot = (definition: PivotDefinition, ground: PivotGround): LaidOutReport =>
  finished(layingOutPivot(definition, ground));

/**
 * Only the gathering of the records can pause; lines and cells then come in one go. Planning the
 * lines can add nodes to the trees of `cross`, for fields that show all their items, so both axes
 * are planned before the writer starts.
 */
export function* layingOutPivot(definition: PivotDefinition, ground: PivotGround): Paced<LaidOutReport> {
  const { cache, records, system, evaluate } = ground;
  const cross = yield* Cross.gathered(definition, cache, new RecordReader(cache, records, system), evaluate);
  const rows = axisLines(definition, cross, true);
  const columns = axisLines(definition, cross, false);
  return new ReportWriter(definition, ground, cross, rows, columns).report();
}

/**
 * Good for one report: every write adds to the same list of cells, so a second call of report()
 * would give each cell twice.
 */
class ReportWriter {
  readonly #cells: PivotCell[] = [];
  readonly #definition: PivotDefinition;
  readonly #ground: PivotGround;
  readonly #cross: Cross;
  readonly #rows: readonly AxisLine[];
  readonly #columns: readonly AxisLine[];
  /** The column of each row field, and how far it is indented there. */
  readonly #places: readonly { readonly column: number; readonly indent: number }[];
  readonly #headerRows: number;
  readonly #firstDataColumn: number;

  constructor(
    definition: PivotDefinition,
    ground: PivotGround,
    cross: Cross,
    rows: readonly AxisLine[],
    columns: readonly AxisLine[],
  ) {
    this.#definition = definition;
    this.#ground = ground;
    this.#cross = cross;
    this.#rows = rows;
    this.#columns = columns;
    this.#places = placesOfFields(definition);
    // One row for captions and one for each column field: two column fields make three header
    // rows. The getter reads #definition, so this has to stand below that assignment.
    this.#headerRows = this.#hidesValuesRow ? 1 : 1 + definition.columns.length;
    const hasLabels = definition.rows.length > 0 || cross.columns.fields.length > 0;
    // With the last row field in column 2, results begin in column 3. Without row fields they
    // begin in column 1, beside a column for labels, or in column 0 where no label is needed.
    this.#firstDataColumn = (this.#places.at(-1)?.column ?? (hasLabels ? 0 : -1)) + 1;
  }

  /** Only the names of several values head the columns, and what says so is left out. */
  get #hidesValuesRow(): boolean {
    const { columns, hidesValuesRow } = this.#definition;
    return columns.length === 1 && columns[0] === valuesField && hidesValuesRow;
  }

  report(): LaidOutReport {
    const { pages } = this.#definition;
    this.#writeCorner();
    this.#writeColumnHeaders();
    this.#writeRowHeaders();
    this.#writeResults();
    // A wrap of 0 puts all page fields in one line. Five fields with a wrap of 2 make three lines:
    // 2 rows and 3 pairs of columns when they go down first, 3 rows and 2 pairs when they go over
    // first. Math.max avoids 0 / 0 when there are no page fields.
    const wrap = this.#definition.pageWrap || pages.length;
    const lines = Math.ceil(pages.length / Math.max(wrap, 1));
    const [pageRows, pageColumns] = this.#definition.pagesGoOver
      ? [lines, Math.min(wrap, pages.length)]
      : [Math.min(wrap, pages.length), lines];
    this.#writePages(pageRows, wrap);
    const hasValues = this.#definition.values.length > 0;
    // The column axis has one line even without fields, which takes up a column only if there are
    // values to stand in it. The final `|| 1` applies to the whole sum, so an empty report is
    // still one column wide.
    return {
      rows: this.#rows,
      columns: this.#columns,
      cells: this.#cells,
      height: this.#headerRows + this.#rows.length,
      width:
        this.#firstDataColumn +
          (hasValues || this.#definition.columns.length > 0 ? this.#columns.length : 0) || 1,
      firstHeaderRow: this.#hidesValuesRow ? 0 : 1,
      firstDataRow: this.#headerRows,
      firstDataColumn: this.#firstDataColumn,
      pageRows,
      pageColumns,
    };
  }

  #put(row: number, column: number, cell: PivotValue | string, more: Partial<PivotCell> = {}): void {
    const value = typeof cell === 'string' ? ({ kind: 's', value: cell } as const) : cell;
    this.#cells.push({ ...value, row, column, ...more });
  }

  /**
   * An empty caption for the values gives way to the usual word, while a field's own caption holds
   * even if empty: only a missing one falls back to the name in the cache.
   */
  #fieldName(field: number): string {
    const { fields, dataCaption } = this.#definition;
    if (field === valuesField) return dataCaption || this.#ground.captions.values;
    return fields[field]?.caption ?? this.#ground.cache.fields[field]?.name ?? '';
  }

  /**
   * `place` counts in the definition's list of items, whose `index` leads to the value in the
   * cache; for the values field it is the number of a value. A caption wins and makes the item a
   * text, even where the value is a number. Blank values, and those not found, take the caption
   * for blanks. Number formats go with numbers and dates alone, and 0 is left out.
   */
  #item(field: number, place: number): { readonly value: PivotValue; readonly numberFormat?: number } {
    if (field === valuesField)
      return { value: { kind: 's', value: this.#definition.values[place]?.name ?? '' } };
    const pivotField = this.#definition.fields[field]!;
    const { index = 0, caption } = pivotField.items[place] ?? {};
    if (caption !== undefined) return { value: { kind: 's', value: caption } };
    const cacheField = this.#ground.cache.fields[field]!;
    const value = fieldItems(cacheField)[index];
    if (!value || value.kind === 'm') return { value: { kind: 's', value: this.#ground.captions.blank } };
    const numberFormat = pivotField.numberFormat ?? cacheField.numberFormat;
    const isNumber = value.kind === 'n' || value.kind === 'd';
    return { value, ...(isNumber && numberFormat > 0 && { numberFormat }) };
  }

  #textOf(field: number, place: number): string {
    const { value, numberFormat = 0 } = this.#item(field, place);
    if (typeof value.value === 'number') return this.#ground.textOf(value.value, numberFormat);
    const text = String(value.value ?? '');
    return typeof value.value === 'boolean' ? text.toUpperCase() : text;
  }

  #repeats(field: number): boolean {
    return this.#definition.repeatsLabels || this.#definition.fields[field]?.repeatsLabels === true;
  }

  #writeCorner(): void {
    const { values, rows, columns, isCompact, rowHeaderCaption, columnHeaderCaption, showsHeaders } =
      this.#definition;
    const { captions } = this.#ground;
    const last = this.#headerRows - 1;
    const [only] = values;
    // Written before showsHeaders is checked, so the name of a single value stays in the corner
    // when the field captions are hidden.
    if (columns.length > 0 && values.length === 1) this.#put(0, 0, only!.name);
    if (!showsHeaders) return;
    if (isCompact) {
      if (rows.length > 0) this.#put(last, 0, rowHeaderCaption ?? captions.rows);
    } else {
      for (const [at, field] of rows.entries())
        this.#put(last, this.#places[at]!.column, this.#fieldName(field));
    }
    if (columns.length === 0 || this.#hidesValuesRow) return;
    const isOnlyValues = this.#cross.columns.fields.length === 0;
    if (isCompact && !isOnlyValues)
      this.#put(0, this.#firstDataColumn, columnHeaderCaption ?? captions.columns);
    else {
      for (const [at, field] of columns.entries()) {
        this.#put(0, this.#firstDataColumn + at, this.#fieldName(field));
      }
    }
  }

  /** "Total" alone. */
  get #totalWord(): string {
    return this.#ground.captions.groupTotal.replace('{item}', '').trim();
  }

  #writeColumnHeaders(): void {
    const { columns, values, isCompact } = this.#definition;
    const first = this.#hidesValuesRow ? 0 : 1;
    if (columns.length === 0) {
      // Several values are named beside their rows.
      const [only, ...others] = values;
      const caption = others.length === 0 ? only?.name : isCompact ? undefined : this.#totalWord;
      if (caption !== undefined) this.#put(this.#headerRows - 1, this.#firstDataColumn, caption);
      return;
    }
    // The path of the line just handled, whatever its type: an outer item is named where it begins
    // and left out while it goes on. After [0, 1], the line [0, 2] writes only its second level,
    // unless labels repeat.
    let before: readonly number[] = [];
    this.#columns.forEach((line, at) => {
      const column = this.#firstDataColumn + at;
      if (line.type === 'data') {
        const shared = sharedStart(before, line.path);
        line.path.forEach((place, level) => {
          const isRepeated = this.#repeats(columns[level]!) && level < line.path.length - 1;
          if (level < shared && !isRepeated) return;
          const { value, ...look } = this.#item(columns[level]!, place);
          this.#put(first + level, column, value, look);
        });
      } else {
        // A total is named on the level of its innermost item: path [2, 1] on level 1. The grand
        // total's empty path would give -1, hence the lower bound.
        const level = Math.max(line.path.length - 1, 0);
        this.#put(first + level, column, this.#totalCaption(line, columns));
      }
      before = line.path;
    });
  }

  #totalCaption({ type, path, value }: AxisLine, fields: readonly number[]): string {
    const { grandTotalCaption, values } = this.#definition;
    const name = value === undefined ? undefined : values[value]?.name;
    if (type === 'grand') {
      return name === undefined
        ? (grandTotalCaption ?? this.#ground.captions.grandTotal)
        : `${this.#totalWord} ${name}`;
    }
    const item = this.#textOf(fields[path.length - 1]!, path.at(-1)!);
    // Where the values field stands further out, its label already tells the value, and the
    // caption names the kind of total instead. Otherwise the item "East" and the value "Sum of
    // Sales" give "East Sum of Sales".
    const areValuesAround = fields.slice(0, path.length).includes(valuesField);
    if (name !== undefined && !areValuesAround) return `${item} ${name}`;
    // The replacement is a function because `$` patterns in a string would be expanded: an item
    // called "A$&B" has to stay as it is.
    return type === 'default'
      ? this.#ground.captions.groupTotal.replace('{item}', () => item)
      : `${item} ${kindNames[type as SummaryKind]}`;
  }

  /** Labels that share a column begin at its left, be they numbers or texts. */
  #atLeft(indent: number): Pick<PivotCell, 'indent'> {
    // A compact report states even an indent of 0, since the presence of `indent` is what keeps a
    // label at the left.
    return this.#definition.isCompact || indent > 0 ? { indent } : {};
  }

  #writeRowHeaders(): void {
    const { rows, values } = this.#definition;
    if (rows.length === 0) {
      const isNamed = this.#firstDataColumn > 0 && values.length > 0;
      if (isNamed) this.#put(this.#headerRows, 0, values.length === 1 ? values[0]!.name : this.#totalWord);
      return;
    }
    let before: readonly number[] = [];
    this.#rows.forEach((line, at) => {
      const row = this.#headerRows + at;
      if (line.type === 'data') {
        const shared = sharedStart(before, line.path);
        line.path.forEach((place, level) => {
          const { column, indent } = this.#places[level]!;
          // An outer label can repeat only if its column lies left of the one for the line's
          // innermost item. In a shared column both would fall into the same cell.
          const isOwnColumn = column < (this.#places[line.path.length - 1]?.column ?? 0);
          if (level < shared && !(isOwnColumn && this.#repeats(rows[level]!))) return;
          const { value, ...look } = this.#item(rows[level]!, place);
          this.#put(row, column, value, { ...look, ...this.#atLeft(indent) });
        });
      } else if (line.type !== 'blank') {
        const { column, indent } = this.#places[Math.max(line.path.length - 1, 0)]!;
        this.#put(row, column, this.#totalCaption(line, rows), this.#atLeft(indent));
      }
      before = line.path;
    });
  }

  #writeResults(): void {
    const { values, missingCaption, errorCaption } = this.#definition;
    if (values.length === 0) return;
    const [rowRoot, columnRoot] = [this.#cross.rows.root, this.#cross.columns.root];
    const finder = new SiblingFinder(this.#definition, this.#cross);
    this.#rows.forEach((row, rowAt) => {
      if (row.isBare) return;
      this.#columns.forEach((column, columnAt) => {
        if (column.isBare) return;
        // The axis that holds the values field tells which value this is; if neither does, it is
        // the first.
        const at = row.value ?? column.value ?? 0;
        const field = values[at]!;
        // A subtotal's own kind replaces the value's summary, and the row's comes before the
        // column's: a count subtotal on rows that crosses a max subtotal on columns shows the
        // count.
        const kind = ownKind(row) ?? ownKind(column) ?? field.summary;
        const place = {
          row: row.node,
          column: column.node,
          rows: rowRoot,
          columns: columnRoot,
          siblings: (node: TreeNode, base: number) => finder.of(node, base, node === row.node),
        };
        // Results to compare with use the same value and kind as the cell, so counts are set
        // against counts, not sums.
        const result = shownResult(field, place, (one, other) => this.#cross.result(one, other, at, kind));
        const look = field.numberFormat ? { numberFormat: field.numberFormat } : {};
        const [y, x] = [this.#headerRows + rowAt, this.#firstDataColumn + columnAt];
        // A text is an error code, and undefined means that there is nothing to show. Errors keep
        // their kind unless errorCaption replaces them with a text. A missingCaption of '0' is
        // written as a number, so that the cell stays numeric; without a caption no cell is made.
        if (typeof result === 'number') this.#put(y, x, { kind: 'n', value: result }, look);
        else if (result !== undefined) {
          this.#put(y, x, errorCaption === undefined ? { kind: 'e', value: result } : errorCaption, look);
        } else if (missingCaption === '0') this.#put(y, x, { kind: 'n', value: 0 }, look);
        else if (missingCaption !== undefined) this.#put(y, x, missingCaption, look);
      });
    });
  }

  #writePages(rows: number, wrap: number): void {
    const { pages, fields, pagesGoOver } = this.#definition;
    const { captions } = this.#ground;
    pages.forEach(({ field, item }, at) => {
      const [line, place] = [Math.floor(at / Math.max(wrap, 1)), at % Math.max(wrap, 1)];
      const [down, over] = pagesGoOver ? [line, place] : [place, line];
      // One row stays empty between the page fields and the report: two rows of them stand in -3
      // and -2.
      const row = down - rows - 1;
      this.#put(row, over * 3, this.#fieldName(field));
      const isPart = fields[field]?.items.some(({ isHidden }) => isHidden) ?? false;
      const shown = item === undefined ? undefined : this.#item(field, item);
      if (shown)
        this.#put(
          row,
          over * 3 + 1,
          shown.value,
          shown.numberFormat ? { numberFormat: shown.numberFormat } : {},
        );
      else this.#put(row, over * 3 + 1, isPart ? captions.several : captions.all);
    });
  }
}

/**
 * Nothing for data lines, grand totals and `default` subtotals, which follow each value's own
 * summary.
 */
const ownKind = ({ type }: AxisLine): SummaryKind | undefined => summaryKinds.find(kind => kind === type);

const kindNames: Readonly<Record<SummaryKind, string>> = {
  sum: 'Sum',
  count: 'Count',
  average: 'Average',
  max: 'Max',
  min: 'Min',
  product: 'Product',
  countNums: 'Count',
  stdDev: 'StdDev',
  stdDevp: 'StdDevp',
  var: 'Var',
  varp: 'Varp',
};

/**
 * A path that is a mere start of the one before is shared in full: [0] after [0, 1] gives 1, so
 * its item isn't named again. With nothing before, the result is 0.
 */
function sharedStart(before: readonly number[], path: readonly number[]): number {
  let level = 0;
  while (level < path.length && before[level] === path[level]) level++;
  return level;
}
