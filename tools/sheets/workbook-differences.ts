// What differs between a workbook in memory and the same one read back from its file.

import { columnPixels, defaultWidth, usualDigit } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { LineRun } from '#xlsx/model/line-map.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

const most = 5;

/** As JSON, with the fields of records in one order and those without a value left out. */
function text(value: unknown): string {
  return JSON.stringify(value, (_, each: unknown) =>
    each && typeof each === 'object' && !Array.isArray(each)
      ? Object.fromEntries(Object.entries(each).sort(([one], [other]) => (one < other ? -1 : 1)))
      : each,
  );
}

function describe(cell: Cell): string {
  const { value, valueType, formula, array, style, richText, dataTable } = cell;
  // Texts that formulas gave and typed ones are told apart by the formula.
  const type = valueType === 'str' ? 's' : valueType;
  // How a font is stored is no more than a memory of the file.
  const runs = richText?.map(({ stored, ...run }) => run);
  return text([value, type, formula, array, dataTable, runs, { ...style, ...generalFormat(style) }]);
}

/** Some programs write the usual number format in capitals, as a format of their own. */
const generalFormat = ({ numberFormat }: Cell['style']) =>
  /^general$/i.test(numberFormat) ? { numberFormat: 'General', builtinNumberFormat: 0 } : {};

function cellDifferences(one: Sheet, other: Sheet): string[] {
  const found: string[] = [];
  const shown = (cell: Cell | undefined) => (cell ? describe(cell) : 'nothing');
  const look = (cells: Sheet, others: Sheet, swap: boolean) => {
    cells.cells.forEach(cell => {
      if (found.length >= most) return;
      const counterpart = others.cells.at(cell.row, cell.column);
      const [now, read] = [shown(cell), shown(counterpart)];
      if (now === read || (swap && counterpart)) return;
      found.push(`${one.name}!${cell.address} ${swap ? `nothing → ${now}` : `${now} → ${read}`}`);
    });
  };
  look(one, other, false);
  look(other, one, true);
  return found;
}

const lineMaps = [
  'rowHeights',
  'customHeights',
  'hiddenRows',
  'rowStyles',
  'rowOutline',
  'collapsedRows',
  'columnWidths',
  'fittedColumns',
  'hiddenColumns',
  'columnStyles',
  'columnOutline',
  'collapsedColumns',
] as const;

function sheetDifferences(book: Workbook, one: Sheet, read: Workbook, other: Sheet): string[] {
  const found = cellDifferences(one, other);
  const compare = (what: string, now: unknown, then: unknown) => {
    const [a, b] = [text(now), text(then)];
    if (a !== b) found.push(`${one.name} ${what}: ${a?.slice(0, 200)} → ${b?.slice(0, 200)}`);
  };
  for (const field of ['state', 'tabColor', 'protection', 'outlineSettings', 'filtered'] as const) {
    compare(field, one[field], other[field]);
  }
  compare('merges', one.merges, other.merges);
  compare(
    'tables',
    one.tables.map(({ part: _, ...table }) => table),
    other.tables.map(({ part: _, ...table }) => table),
  );
  for (const field of lineMaps) {
    const runs = (sheet: Sheet, { formats }: Workbook) =>
      meant(sheet, field).map(({ from, to, value }) => ({
        from,
        to,
        value: field.endsWith('Styles') ? formats.style(value as number) : value,
      }));
    compare(field, runs(one, book), runs(other, read));
  }
  return found;
}

/** Without what only says again how lines are anyway. */
function meant(sheet: Sheet, field: (typeof lineMaps)[number]): readonly LineRun<unknown>[] {
  const runs: readonly LineRun<unknown>[] = sheet[field].runs();
  const { defaultRowHeight, rowsHiddenByDefault } = sheet;
  if (field === 'columnWidths') {
    const usual = columnPixels(defaultWidth(sheet, usualDigit), usualDigit);
    return runs.filter(({ value }) => columnPixels(value as number, usualDigit) !== usual);
  }
  if (!rowsHiddenByDefault) return runs;
  // Rows that the file doesn't list are hidden, too.
  if (field === 'hiddenRows') return [];
  return field === 'rowHeights' ? runs.filter(({ value }) => value !== defaultRowHeight) : runs;
}

/** At most a few lines for each sheet, each naming its place. */
export function differences(book: Workbook, read: Workbook): string[] {
  const names = (sheets: Workbook) => sheets.sheets.map(sheet => sheet.name).join(', ');
  if (names(book) !== names(read)) return [`sheets: ${names(book)} → ${names(read)}`];
  const defined = ({ names, sheets }: Workbook) =>
    names.map(({ sheet, ...name }) => [name, sheets.findIndex(each => each.id === sheet)]);
  const [now, then] = [text(defined(book)), text(defined(read))];
  const named = now === then ? [] : [`names: ${now.slice(0, 300)} → ${then.slice(0, 300)}`];
  return [
    ...named,
    ...book.sheets.flatMap((sheet, at) => sheetDifferences(book, sheet, read, read.sheets[at])),
  ];
}
