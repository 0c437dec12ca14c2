// A workbook as lines of text, which name cells by their addresses.
import { chartName } from '#charts/edit/facts/chart-text.ts';
import { isCalendarFormat, isDateFormat } from '#formats/number-format/format-number.ts';
import { diagramText } from '#smartart/model/diagram-text.ts';
import { formatCell } from '#xlsx/display/cell-text.ts';
import { readSheetChart } from '#xlsx/drawings/sheet-charts.ts';
import { chartPartOf, chartSources, homeOfChart } from '#xlsx/edit/charts/chart-of-object.ts';
import { factsOfDiagram } from '#xlsx/edit/objects/diagrams/edit-diagram.ts';
import type { DrawnSheet } from '#xlsx/edit/objects/drawing-edit.ts';
import { namedObjects } from '#xlsx/edit/objects/object-named.ts';
import { shapeText } from '#xlsx/edit/objects/text/text-commands.ts';
import { filteredRows, sheetFilter, tableFilter } from '#xlsx/filters/filter-place.ts';
import { cellAddress, columnName, type Range, rangeText } from '#xlsx/model/address.ts';
import type { Cell, CellValue } from '#xlsx/model/cell.ts';
import { type Sheet, sheetRowHidden } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { allReports, definitionOf } from '#xlsx/pivots/reports.ts';
import { type NoteEntry, sheetNotes } from '#xlsx/read/notes.ts';
import { dateText } from './sheet-values.ts';

/**
 * For each sheet its name and number of cells, then a line for each cell. Of larger sheets these are the first ones, or
 * those that differ from `before`, the version from which the workbook was made.
 */
export const workbookText = (book: Workbook, maxCellsPerSheet = 4000, before?: Workbook): string[] => [
  ...book.sheets.flatMap(sheet => [
    ...sheetText(book, sheet, maxCellsPerSheet, before),
    ...areasOn(book, sheet),
    ...cut(notesOn(book, sheet), maxCellsPerSheet, 'notes'),
    ...objectsLine(book, sheet),
  ]),
  ...book.chartSheets.flatMap(sheet => [`# Chart sheet "${sheet.name}"`, ...objectsLine(book, sheet)]),
  ...namesIn(book),
];

/** What edits of its cells should know of a sheet: its tables, PivotTables and filters, and whether anybody sees it. */
function areasOn(book: Workbook, sheet: Sheet): string[] {
  const named = (name: string, range: Range) => `"${name}" ${rangeText(range)}`;
  const tables = sheet.tables.map(({ name, range }) => named(name, range));
  const reports = allReports(book)
    .filter(report => report.sheet.id === sheet.id)
    .map(({ part }) => definitionOf(book, part))
    .map(({ name, range }) => named(name, range));
  return [
    ...(sheet.id === book.activeSheet && book.sheets.length > 1 ? ['The sheet is in front'] : []),
    ...(sheet.state === 'visible' ? [] : ['The sheet is hidden']),
    ...(tables.length > 0 ? [`Tables: ${tables.join(', ')}`] : []),
    ...(reports.length > 0 ? [`PivotTables: ${reports.join(', ')}`] : []),
    ...filtersOn(book, sheet),
  ];
}

/** Filters that leave rows out: another condition goes on top of theirs. */
function filtersOn(book: Workbook, sheet: Sheet): string[] {
  const places = [sheetFilter(book, sheet), ...sheet.tables.map(table => tableFilter(book, table))];
  const lastUsed = sheet.cells.usedBounds().rows;
  return places
    .filter(place => place?.active)
    .map(place => {
      const { top, left, bottom } = filteredRows(place!);
      const columns = [...place!.columns.keys()].map(offset => columnName(left + offset));
      const by = columns.length > 0 ? ` by ${columns.join(', ')}` : '';
      const last = Math.min(bottom, lastUsed);
      let shown = 0;
      for (let row = top; row <= last; row++) if (!sheetRowHidden(sheet, row)) shown++;
      return `Filtered${by}: ${shown} of the rows ${top} to ${last} are shown`;
    });
}

/** Defined names with what they stand for. */
function namesIn({ names }: Workbook): string[] {
  const shown = names.filter(({ name, hidden }) => !hidden && !/^_xlnm\./i.test(name));
  const told = shown.map(({ name, formula }) => `${name} = ${oneLine(formula)}`);
  return told.length > 0 ? [`Names: ${cut(told, mostNames, 'names').join('; ')}`] : [];
}

const mostNames = 100;

const oneLine = (text: string) => text.replace(/\s+/g, ' ').trim().slice(0, longestText);

const cut = (lines: readonly string[], most: number, what: string): readonly string[] =>
  lines.length > most ? [...lines.slice(0, most), `… ${lines.length - most} more ${what}`] : lines;

/** The notes and comments of cells, row by row; a comment with its answers, and with the id that edits take. */
const notesOn = (book: Workbook, sheet: Sheet): string[] =>
  [...sheetNotes(book, sheet).values()]
    .sort((one, other) => one.row - other.row || one.column - other.column)
    .map(({ row, column, entries: [first, ...answers], threaded, done }) => {
      const said = ({ author, text }: NoteEntry) => `${author && ` by ${author}`}: ${oneLine(text)}`;
      const kind = threaded ? `Comment ${first.id ?? ''}${done ? ' (resolved)' : ''}` : 'Note';
      const more = answers.map(answer => `; answer${said(answer)}`).join('');
      return `${kind} on ${cellAddress(row, column)}${said(first)}${more}`;
    });

/** The names by which edits speak of pictures, shapes and charts. */
function objectsLine(book: Workbook, sheet: DrawnSheet): string[] {
  const names = namedObjects(book, sheet).map(
    ({ id, name, kind }) =>
      `"${name}"${kind === 'frame' ? frameText(book, sheet, id) : textIn(book, sheet, id)}`,
  );
  return names.length > 0 ? [`Objects on the sheet: ${cut(names, mostNames, 'objects').join(', ')}`] : [];
}

function textIn(book: Workbook, sheet: DrawnSheet, id: string): string {
  const text = oneLine(shapeText(book, sheet, id)?.text.replaceAll('\uFFFC', '[equation]') ?? '');
  return text ? ` (${text})` : '';
}

/** Such as ` (column chart “Sales” of =Data!$B$2:$B$9, =Data!$C$2:$C$9 by =Data!$A$2:$A$9)`. */
function frameText(book: Workbook, sheet: DrawnSheet, id: string): string {
  const part = chartPartOf(book, sheet, id);
  const { chart } = part === undefined ? {} : readSheetChart(book, homeOfChart(book, sheet), part);
  if (!chart) {
    const diagram = factsOfDiagram(book, sheet, id);
    return diagram ? ` (${diagramText(diagram)})` : '';
  }
  const sources = chartSources(book, sheet, id);
  const values = sources.slice(0, mostSeries).map(source => source.values);
  const more = sources.length > mostSeries ? ` and ${sources.length - mostSeries} more` : '';
  const by = sources[0]?.categories;
  return ` (${chartName(chart)} of ${values.join(', ')}${more}${by ? ` by ${by}` : ''})`;
}

const mostSeries = 12;

function sheetText(
  { date1904 }: Workbook,
  { id, name, cells }: Sheet,
  most: number,
  before: Workbook | undefined,
): string[] {
  const { rows, columns } = cells.usedBounds();
  const used = { top: 1, left: 1, bottom: rows, right: columns };
  let count = 0;
  if (rows > 0) cells.forEachValue(used, (_row, _column, value) => void (holdsText(value) && count++));
  const heading = `# Sheet "${name}" (${count} non-empty cells)`;
  const earlier = before?.sheets.find(each => each.id === id);
  if (earlier && count > most) {
    const changed = changedTexts(cells, earlier.cells);
    const shown = changed.slice(0, most);
    return [heading, ...shown.map(cell => cellLine(cell, date1904)), `… ${count - shown.length} other cells`];
  }
  const lines: string[] = [];
  for (let row = 1; row <= rows && lines.length < most; row += rowsAtOnce)
    cells.forEachInRows(row, row + rowsAtOnce, cell => {
      if (holdsText(cell.value) && lines.length < most) lines.push(cellLine(cell, date1904));
    });
  if (count > most) lines.push(`… ${count - most} more cells`);
  return [heading, ...lines];
}

function changedTexts(now: Sheet['cells'], before: Sheet['cells']): readonly Cell[] {
  const changed: Cell[] = [];
  now.forEachChange(before, (cell, old) => {
    const isOther = cell?.value !== old?.value || cell?.formula !== old?.formula;
    if (cell && isOther && holdsText(cell.value)) changed.push(cell);
  });
  return changed.sort((one, other) => one.row - other.row || one.column - other.column);
}

/** Of a long sheet only the first cells are looked at one by one. */
const rowsAtOnce = 256;

const holdsText = (value: CellValue) => value !== null && value !== '';

function cellLine(cell: Cell, date1904: boolean): string {
  const formula = cell.formula ? `  [=${cell.formula}]` : '';
  return `${cellAddress(cell.row, cell.column)} = ${valueText(cell, date1904)}${shownText(cell)}${formula}`;
}

/** What a reader of the sheet sees, where that says something else than the number: 1050 may be 105000%. */
function shownText(cell: Cell): string {
  const { value, style } = cell;
  if (typeof value !== 'number' || isDateFormat(style.numberFormat)) return '';
  const shown = formatCell(cell).trim();
  const plain = shown.replaceAll(',', '');
  const decimals = plain.split('.')[1]?.length ?? 0;
  // Fewer places and marks between thousands leave a number what it is.
  const isSame = plain !== '' && Math.abs(Number(plain) - value) <= 0.5001 * 10 ** -decimals;
  return isSame ? '' : ` (shown as ${shown === '' ? 'nothing' : shown})`;
}

/** Numbers exactly as they are; dates as dates, since their numbers say nothing to a reader. */
function valueText(cell: Cell, date1904: boolean): string {
  const { value, style } = cell;
  if (typeof value === 'boolean') return value ? 'TRUE' : 'FALSE';
  const isDate = typeof value === 'number' && isDateFormat(style.numberFormat);
  const whole = isDate ? shownDate(cell, value, date1904) : String(value);
  const text = whole.replace(/\r\n|\r|\n/g, '\\n');
  const more = text.length - longestText;
  return more > 0 ? `${text.slice(0, longestText)}… (${more} more characters)` : text;
}

/** 5/4 is a day in April or in May, and “Apr 26” may be a month: only the year before the month tells which. */
function shownDate(cell: Cell, value: number, date1904: boolean): string {
  const shown = formatCell(cell, { date1904 }).trim();
  const day = isCalendarFormat(cell.style.numberFormat) ? dateText(value, date1904) : undefined;
  if (day === undefined || shown === day) return shown;
  return /\p{L}/u.test(shown) ? `${day} (shown as ${shown})` : day;
}

/** A few cells with whole chapters in them would leave no room for the others. */
const longestText = 1000;
