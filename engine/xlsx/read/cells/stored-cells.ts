// Turns stored cells that aren't plain (formulas, errors, texts of their own) into cell records.
import { parseXmlText } from '#core/xml/parse.ts';
import { serialFromIso } from '#formats/dates/iso.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { cellAddress, parseRange, type Range } from '#xlsx/model/address.ts';
import type { ArrayFormula, Cell, CellValue, DataTable, TextRun, ValueType } from '#xlsx/model/cell.ts';
import type { CellTables } from '#xlsx/model/cells/cell-grid.ts';
import { decodeXstring, type RunFonts, readTextItem } from './shared-strings.ts';
import type { StoredCell, StoredFormula } from './sheet-data.ts';

/**
 * What the record maker needs from outside the sheet; the code here only reads from it.
 */
export interface CellSource {
  readonly tables: CellTables;
  readonly fonts: RunFonts;
  readonly date1904: boolean;
  /**
   * Numbers of cell metadata. An array formula counts as dynamic only if its cell names one of
   * these.
   */
  readonly dynamicArrays: ReadonlySet<number>;
  /** Whether a richer value, by its number, says that an array has no room. */
  readonly isSpillError: (valueMetadata: number) => boolean;
}

/** A formula that a group of cells shares: stored once, at the group's first cell. */
interface SharedGroup {
  /**
   * Offsets are counted from this cell: with the formula stored in row 2, a cell in row 5 asks for
   * a shift by 3 rows.
   */
  readonly row: number;
  readonly column: number;
  readonly translate: (rows: number, columns: number) => string;
}

/**
 * The part of a cell that its stored value decides, apart from formula and style; `record` spreads
 * it into the cell.
 */
type Content = Pick<Cell, 'value' | 'valueType' | 'richText' | 'sharedString'>;

/** Makes the records of one sheet's cells; it remembers the shared formulas that it met. */
export class CellRecords {
  readonly #source: CellSource;
  /**
   * By the `si` attribute. A member without text finds its formula only if the cell that holds it
   * was recorded before, so cells have to come in that order, and one instance must not serve two
   * sheets.
   */
  readonly #groups = new Map<string, SharedGroup>();

  constructor(source: CellSource) {
    this.#source = source;
  }

  /**
   * The formula comes first, because whether there is one decides how `#content` types a text.
   */
  record(stored: StoredCell): Cell {
    const { row, column, style: styleIndex, formula } = stored;
    const text = formula && this.#formulaText(stored, formula);
    const content = this.#content(stored, text !== undefined);
    const cell: Cell = {
      address: cellAddress(row, column),
      row,
      column,
      ...content,
      style: this.#source.tables.formats.style(styleIndex),
      styleIndex,
      ...(text !== undefined && { formula: text }),
    };
    // Most of the work below is skipped for a cell without formula attributes or value metadata. A
    // formula such as `A1*2` with a kept 14 returns here; without a kept value it goes on, to be
    // marked `uncached`.
    const isPlain = !formula?.attributes.size && stored.valueMetadata === undefined;
    if (isPlain && (text === undefined || stored.value !== undefined)) return cell;
    const dataTable = formula && readDataTable(formula);
    const array = formula && this.#array(stored, formula);
    return {
      ...cell,
      ...(array && { array }),
      ...(dataTable && { dataTable }),
      ...(text !== undefined && stored.value === undefined && { uncached: true as const }),
      ...(stored.valueMetadata !== undefined && { valueMetadata: stored.valueMetadata }),
    };
  }

  /** Nothing where the tag only marks a part of a data table or an array. */
  #formulaText({ row, column }: StoredCell, { text, attributes }: StoredFormula): string | undefined {
    const kind = attributes.get('t');
    if (kind === 'dataTable') return undefined;
    const group = kind === 'shared' ? (attributes.get('si') ?? '') : undefined;
    // An empty formula tag gives undefined, not an empty formula, so the cell counts as a plain
    // value.
    if (group === undefined) return text || undefined;
    const known = this.#groups.get(group);
    if (text) {
      // A later member with a text of its own keeps it, but takes over the group only if it has a
      // `ref`. Otherwise the cells after it are still counted from the first one.
      if (!known || attributes.has('ref'))
        this.#groups.set(group, { row, column, translate: translatorOf(text) });
      return text;
    }
    // For a formula stored at B2, the cell D5 asks for 3 rows and 2 columns. If the group is
    // unknown, the cell keeps its value and gets no formula.
    return known?.translate(row - known.row, column - known.column);
  }

  /**
   * Without a readable `ref` there is no array, but the cell still has its formula text.
   */
  #array({ cellMetadata }: StoredCell, { attributes }: StoredFormula): ArrayFormula | undefined {
    const range = attributes.get('t') === 'array' ? rangeOf(attributes.get('ref')) : undefined;
    if (!range) return undefined;
    return { range, dynamic: cellMetadata !== undefined && this.#source.dynamicArrays.has(cellMetadata) };
  }

  #content({ type, value = '', inline, valueMetadata }: StoredCell, calculated: boolean): Content {
    const { tables, fonts, date1904 } = this.#source;
    const plain = (content: CellValue, valueType: ValueType): Content => ({ value: content, valueType });
    // An inline text wins over whatever the type says.
    if (inline !== undefined) {
      const item = readTextItem(parseXmlText(inline), fonts);
      return typeof item === 'string' ? plain(item, 's') : richContent(item);
    }
    switch (type) {
      case 's': {
        const index = Number(value);
        const item = tables.strings.get(index);
        const content = typeof item === 'string' ? plain(item, 's') : richContent(item);
        // A formula's result keeps the bare text alone, without runs or an index into the shared
        // strings.
        return calculated ? plain(content.value, 'str') : { ...content, sharedString: index };
      }
      case 'str':
      case 'inlineStr':
        return plain(decodeXstring(value), calculated ? 'str' : 's');
      case 'b':
        return plain(value === '1' || value === 'true', 'b');
      case 'e':
        // Has to come before the stored text, which is #VALUE! for such a cell.
        if (valueMetadata !== undefined && this.#source.isSpillError(valueMetadata))
          return plain('#SPILL!', 'e');
        return plain(value || '#VALUE!', 'e');
      case 'd':
        return plain(serialFromIso(value, date1904) ?? value, 'n');
      default: {
        // `Number('')` is 0, so a blank is turned into NaN first; otherwise an empty cell with a
        // style would read as zero. Blank gives null, while "abc" or an overflowing "1e999" stays
        // as text.
        const number = value.trim() === '' ? Number.NaN : Number(value);
        if (Number.isFinite(number)) return plain(number, 'n');
        return value.trim() === '' ? plain(null, 'n') : plain(value, 's');
      }
    }
  }
}

function richContent(item: { text: string; richText: readonly TextRun[] }): Content {
  return { value: item.text, valueType: 's', richText: item.richText };
}

/** Splits the formula only when a second cell of its group is read. */
function translatorOf(formula: string): SharedGroup['translate'] {
  let translate: SharedGroup['translate'] | undefined;
  return (rows, columns) => {
    // Kept for later calls, so a large group has its formula split once.
    translate ??= formulaTranslator(formula);
    return translate(rows, columns);
  };
}

/**
 * A range that can't be parsed counts as missing, so one bad `ref` doesn't stop the sheet from
 * being read.
 */
function rangeOf(ref: string | undefined): Range | undefined {
  try {
    return ref === undefined ? undefined : parseRange(ref);
  } catch {
    return undefined;
  }
}

function readDataTable({ attributes }: StoredFormula): DataTable | undefined {
  const range = attributes.get('t') === 'dataTable' ? rangeOf(attributes.get('ref')) : undefined;
  if (!range) return undefined;
  const flag = (name: string) => /^(?:1|true)$/.test(attributes.get(name) ?? '');
  // An input marked as deleted is dropped even if its address is still there: `del1="1"` with
  // `r1="B3"` leaves `firstInput` undefined.
  return {
    range,
    twoInputs: flag('dt2D'),
    rowInput: flag('dtr'),
    firstInput: flag('del1') ? undefined : attributes.get('r1'),
    secondInput: flag('del2') ? undefined : attributes.get('r2'),
  };
}
