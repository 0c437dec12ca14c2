// Rows, columns and cells of a new sheet, and the texts that sheets share.
import { escapeText } from '#core/xml/entities.ts';
import { tried, u8, u16 } from '#legacy/shared/bytes.ts';
import { attributes } from '#legacy/shared/markup.ts';
import type { OldBook } from '#legacy/workbook/read/book.ts';
import type { CellFormula, OldCell } from '#legacy/workbook/read/cells.ts';
import { fontIndex } from '#legacy/workbook/read/looks.ts';
import type { SheetRecords } from '#legacy/workbook/read/sheet-records.ts';
import { sheetRecord } from '#legacy/workbook/records/record-types.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { columnName, lastColumn } from '#xlsx/model/address.ts';
import { rangeList } from './ranges.ts';
import { fontMarkup, type Styles } from './styles.ts';

/**
 * Builds the parts of a worksheet's XML that hold its rows, cells, columns and sizes, and the list
 * of shared texts beside them. sheetData joins the row records with the cells, asks the styles for
 * the number of each look and passes the cells to cellElement, which leaves formulas to
 * formulaElement. Stored rows and columns count from 0, while the markup counts from 1. A cell
 * names a shared text by its place, so sheetData takes the number of texts and empties cells that
 * point behind the last one.
 */
const textElement = (text: string) => `<t xml:space="preserve">${escapeText(escapedText(text))}</t>`;

/** The list that cells name their texts by. */
export function sharedTexts({ texts, fonts }: OldBook): string {
  // Each text gives exactly one item, even an empty text, because dropping one would shift the
  // places that cells refer to.
  const items = texts.map(({ text, runs }) => {
    if (!runs) return `<si>${textElement(text)}</si>`;
    const pieces = runs.map(({ at, font }, index) => {
      // A run reaches to the start of the next one, and the last to the end of the text. For
      // 'abcdef' with runs at 2 and 4, the pieces are 'cd' and 'ef'.
      const piece = text.slice(at, runs[index + 1]?.at ?? text.length);
      const look = fonts[fontIndex(font)];
      // An empty piece stays an empty string and vanishes in the join. A font that the list lacks
      // leaves the piece without a look.
      return piece && `<r>${look ? `<rPr>${fontMarkup(look, 'rFont')}</rPr>` : ''}${textElement(piece)}</r>`;
    });
    // Letters before the first run go into a piece without a look, such as 'ab' in the example
    // above. If there are runs, the list must have at least one.
    const start = text.slice(0, runs[0]!.at);
    const parts = [start && `<r>${textElement(start)}</r>`, ...pieces].join('');
    return `<si>${parts || textElement(text)}</si>`;
  });
  const { length } = texts;
  return `<sst xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" count="${length}" uniqueCount="${length}">${items.join('')}</sst>`;
}

/**
 * A data table has input cells in place of a formula text, so its element closes at once.
 * Otherwise an area makes an array formula, and without an area the text stands alone.
 */
function formulaElement({ text, area, table }: CellFormula): string {
  if (table) {
    const [r1, r2] = table.inputs;
    // A second input means that the table varies along both directions, which sets dtr as well,
    // whatever byRow says.
    const isDouble = r2 !== undefined;
    return `<f${attributes({ t: 'dataTable', ref: area, dt2D: isDouble, dtr: isDouble || table.byRow, r1, r2 })}/>`;
  }
  return `<f${attributes({ t: area && 'array', ref: area })}>${escapeText(escapedText(text))}</f>`;
}

/**
 * The start tag stays open at its end, so that each case can add its type. The cell at row 0 and
 * column 0 becomes A1, and style 0 is left out because it is the default.
 */
function cellElement({ row, col, value, formula }: OldCell, style: number): string {
  const start = `<c r="${columnName(col + 1)}${row + 1}"${style ? ` s="${style}"` : ''}`;
  const f = formula ? formulaElement(formula) : '';
  if (value === undefined) return f ? `${start}>${f}</c>` : `${start}/>`;
  switch (typeof value) {
    case 'number':
      // NaN and the infinities have no number form in the markup, so such a cell is written empty.
      return Number.isFinite(value) ? `${start}>${f}<v>${value}</v></c>` : `${start}/>`;
    case 'boolean':
      return `${start} t="b">${f}<v>${value ? 1 : 0}</v></c>`;
    case 'string':
      // The type 'str' marks the kept result of a formula. A plain text goes into the cell itself
      // and needs no place in the shared list.
      if (f) return `${start} t="str">${f}<v>${escapeText(escapedText(value))}</v></c>`;
      return `${start} t="inlineStr"><is>${textElement(value)}</is></c>`;
    default:
      return 'shared' in value
        ? `${start} t="s"><v>${value.shared}</v></c>`
        : `${start} t="e">${f}<v>${value.error}</v></c>`;
  }
}

function rowAttributes(data: Uint8Array, styles: Styles): string {
  const height = u16(data, 6);
  const flags = u16(data, 12);
  const hasFormat = (flags & 0x80) !== 0;
  return attributes({
    s: hasFormat ? styles.cell(u16(data, 14) & 0xfff) : undefined,
    customFormat: hasFormat,
    ht: height & 0x8000 ? undefined : (height & 0x7fff) / 20,
    hidden: (flags & 0x20) !== 0,
    customHeight: (flags & 0x40) !== 0,
    outlineLevel: flags & 7 || undefined,
    collapsed: (flags & 0x10) !== 0,
  });
}

/** The rows with their cells. Texts that the list lacks make empty cells. */
export function sheetData(sheet: SheetRecords, textCount: number, styles: Styles): string {
  const rows = new Map<number, string>();
  for (const { data } of sheet.all(sheetRecord.row)) {
    // Reading a record that is too short must not lose the sheet. Such a row goes without
    // attributes, and still appears if it has cells.
    tried(() => rows.set(u16(data, 0), rowAttributes(data, styles)));
  }
  const byRow = Map.groupBy(sheet.cells, ({ row }) => row);
  // A row may have a record, cells or both, so both sets of numbers are joined. The comparison is
  // by number, as the default sort would put 10 before 9.
  const numbers = [...new Set([...rows.keys(), ...byRow.keys()])].sort((one, other) => one - other);
  const lines = numbers.map(row => {
    const cells: string[] = [];
    let last = -1;
    for (const cell of byRow.get(row) ?? []) {
      // A damaged file may tell a cell twice.
      if (cell.col === last || cell.col >= lastColumn) continue;
      last = cell.col;
      const isGone =
        typeof cell.value === 'object' && 'shared' in cell.value && cell.value.shared >= textCount;
      // This changes the cell object that the sheet holds, not a copy. With 3 texts, places 0 to 2
      // stay and place 3 is emptied.
      if (isGone) delete cell.value;
      cells.push(cellElement(cell, styles.cell(cell.xf)));
    }
    return `<row r="${row + 1}"${rows.get(row) ?? ''}>${cells.join('')}</row>`;
  });
  return `<sheetData>${lines.join('')}</sheetData>`;
}

/** Widths, looks and groups of columns. Where records overlap, the first one holds. */
export function columnsMarkup(sheet: SheetRecords, styles: Styles): string {
  const columns: string[] = [];
  let next = 0;
  // Sorting by first column is what lets a single number, next, tell which columns are already
  // taken.
  const records = sheet.all(sheetRecord.columns).toSorted((a, b) => u16(a.data, 0) - u16(b.data, 0));
  for (const { data } of records) {
    // Records for columns 0 to 5 and 3 to 8 give 0 to 5 and 6 to 8, written as 1 to 6 and 7 to 9.
    // A record that is wholly covered ends up with last below first and is skipped.
    const first = Math.max(u16(data, 0), next);
    const last = Math.min(u16(data, 2), 16_383);
    if (last < first) continue;
    next = last + 1;
    const flags = u16(data, 8);
    const values = attributes({
      min: first + 1,
      max: last + 1,
      width: u16(data, 4) / 256,
      style: styles.cell(u16(data, 6)) || undefined,
      hidden: (flags & 1) !== 0,
      bestFit: (flags & 4) !== 0,
      customWidth: true,
      outlineLevel: (flags >> 8) & 7 || undefined,
      collapsed: (flags & 0x1000) !== 0,
    });
    columns.push(`<col${values}/>`);
  }
  return columns.length > 0 ? `<cols>${columns.join('')}</cols>` : '';
}

/** How wide columns and how high rows are that say nothing themselves. */
export function usualSizes(sheet: SheetRecords): string {
  const width = sheet.data(sheetRecord.standardWidth);
  const characters = sheet.data(sheetRecord.defaultColumnWidth);
  const height = sheet.data(sheetRecord.defaultRowHeight);
  const flags = height ? u16(height, 0) : 0;
  const levels = sheet.data(sheetRecord.outlineLevels);
  // The stored number is one more than the deepest level, so 3 gives 2, while 0 and 1 mean that
  // there are no groups.
  const level = (at: number) => (levels && u8(levels, at) > 1 ? u8(levels, at) - 1 : undefined);
  const values = attributes({
    baseColWidth: characters && u16(characters, 0) !== 8 ? u16(characters, 0) : undefined,
    defaultColWidth: width && u16(width, 0) / 256,
    defaultRowHeight: height ? u16(height, 2) / 20 : 12.75,
    customHeight: (flags & 1) !== 0,
    zeroHeight: (flags & 2) !== 0,
    outlineLevelRow: level(4),
    outlineLevelCol: level(6),
  });
  return `<sheetFormatPr${values}/>`;
}

/** Ranges that are one cell. */
export function mergedCells(sheet: SheetRecords): string {
  const ranges = sheet.all(sheetRecord.merges).flatMap(({ data }) => rangeList(data, 0));
  // A range without a colon is a single cell and merges nothing. Repeated ranges are dropped
  // first, so that the count fits the elements.
  const several = [...new Set(ranges)].filter(range => range.includes(':'));
  const elements = several.map(range => `<mergeCell ref="${range}"/>`).join('');
  return elements && `<mergeCells count="${several.length}">${elements}</mergeCells>`;
}
