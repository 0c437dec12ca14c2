// The columns of a table are named by its header cells: what somebody writes there is the column's name, and formulas
// follow it.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { attr, descendants } from '#core/xml/node.ts';
import { rewriteFormulas } from '#xlsx/edit/cells/rewrite-formulas.ts';
import { notePlaces } from '#xlsx/edit/links/follow-places.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { changeFormulas, rewriteStoredFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import { renameSourceFields } from '#xlsx/edit/pivots/cache/rename-fields.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { renameTableColumnsInFormula } from '#xlsx/formula/rewrite/table-columns.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { rangeHolds } from '#xlsx/model/address.ts';
import { blankCell, emptied } from '#xlsx/model/blank-cell.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet, Table } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { cachesOf } from '#xlsx/slicers/frame-parts.ts';
import { freeColumnName, headerText } from './column-names.ts';

/** Brings the tables of all sheets that changed since `before` in line with their headers. */
export function followHeaderCells(step: WorkbookStep, before: Workbook): void {
  for (const sheet of step.book.sheets) {
    const then = before.sheets.find(each => each.id === sheet.id);
    // The tables are compared as well as the cells, since a table that is new or has moved can
    // meet headers that nobody has just written.
    const isSame = sheet === then || (sheet.cells === then?.cells && sheet.tables === then.tables);
    if (isSame || sheet.tables.length === 0) continue;
    for (const table of sheet.tables) if (table.headerRows > 0) followHeaders(step, sheet, table);
  }
}

function followHeaders(step: WorkbookStep, sheet: Sheet, table: Table): void {
  const { top, left } = table.range;
  // A header is in line only if it is a plain text equal to the name. The number 2020 isn't for a
  // column named "2020", nor is a formula that results in the name, nor an error value.
  const isNamed = (name: string, index: number) => {
    const cell = sheet.cells.at(top, left + index);
    return cell?.value === name && cell.valueType !== 'e' && cell.formula === undefined;
  };
  if (table.columns.every(isNamed)) return;
  const columns = columnNames(step, sheet, table);
  // Cells that don't hold their column's final name as plain text are written back. This also
  // covers a header that was emptied, or one whose name had to differ from what was typed.
  columns.forEach((name, index) => {
    if (isNamed(name, index)) return;
    const cell = sheet.cells.at(top, left + index) ?? blankCell(sheet, top, left + index);
    step.putCell(sheet, { ...emptied(cell), value: name, valueType: 's' });
  });
  // Old names in lower case lead to the new ones. A change of case alone, such as "Total" to
  // "total", is a renaming too, as the names themselves are compared exactly.
  const renamed = new Map(
    table.columns.flatMap((old, index) =>
      old === columns[index] ? [] : [[old.toLowerCase(), columns[index]] as const],
    ),
  );
  // The header cells may have been put right without any name changing, as when somebody empties a
  // header and its old name comes back. No formula has to follow then.
  if (renamed.size === 0) return;
  editPart(step, table.part, root => {
    elements(first(root, 'tableColumns')).forEach((column, index) => {
      if (columns[index] !== undefined) setAttribute(column, 'name', escapedText(columns[index]));
    });
    return true;
  });
  // Takes the tables from the step's current sheet: `sheet` is the state from before the header
  // cells were written.
  step.changeSheet(sheet, {
    tables: step.sheet(sheet).tables.map(each => (each.part === table.part ? { ...each, columns } : each)),
  });
  renameSlicerSources(step, table, columns);
  renameSourceFields(step, table.name, renamed);
  const follow = (formula: string) => renameTableColumnsInFormula(formula, table.name, renamed);
  // References without a table name are told by the empty name, and only within this table, since
  // elsewhere they wouldn't mean its columns. The two calls after it follow the references that
  // give the name.
  followWithin(step, sheet, table, formula => renameTableColumnsInFormula(formula, '', renamed));
  rewriteFormulas(step, follow);
  rewriteStoredFormulas(step, table.name, follow);
  // `from` and `to` run in parallel: the name at one place in `from` becomes the one at the same
  // place in `to`. The filter makes sure that the map has each of them.
  const from = table.columns.filter(name => renamed.has(name.toLowerCase()));
  const to = from.map(name => renamed.get(name.toLowerCase())!);
  notePlaces(step, { kind: 'columns', table: table.name, from, to });
}

/** Slicers find their column by its number, and tell its name. */
function renameSlicerSources(step: WorkbookStep, { part }: Table, columns: readonly string[]): void {
  const table = step.book.package.xml(part);
  // The ids stand in the order of the columns, so the place of an id is also the place of its
  // name. With the ids 1, 4, 2 a slicer on column 4 gets the second name; an unknown id gives -1
  // and thus no name.
  const ids = descendants(table, 'tableColumn').map(each => attr(each, 'id'));
  for (const cachePart of cachesOf(step.book, 'slicer')) {
    const place = descendants(step.book.package.xml(cachePart), 'tableSlicerCache')[0];
    const name = columns[ids.indexOf(attr(place, 'column'))];
    // Ids of columns are counted for each table on its own, so the table's id has to match as
    // well.
    if (!place || name === undefined || attr(place, 'tableId') !== attr(table, 'id')) continue;
    editPart(step, cachePart, entry => {
      const isRenamed = attribute(entry, 'sourceName') !== escapedText(name);
      setAttribute(entry, 'sourceName', escapedText(name));
      return isRenamed;
    });
  }
}

/** Some programs leave out the table's name in formulas of its own cells and columns. */
function followWithin(
  step: WorkbookStep,
  sheet: Sheet,
  { part, range }: Table,
  follow: (formula: string) => string,
): void {
  // Changed cells are gathered first and put only after the walk, so that the cells aren't written
  // to while they are gone through.
  const changed: Cell[] = [];
  step.sheet(sheet).cells.forEachFormula(cell => {
    if (!rangeHolds(range, cell.row, cell.column)) return;
    const formula = follow(cell.formula ?? '');
    if (formula !== cell.formula) changed.push({ ...cell, formula });
  });
  for (const cell of changed) step.putCell(sheet, cell);
  editPart(step, part, root => changeFormulas(root, follow));
}

/** What the headers say, each name once whatever its case; an empty header keeps the name that its column had. */
function columnNames(step: WorkbookStep, { cells }: Sheet, { columns, range }: Table): readonly string[] {
  const taken = new Set<string>();
  return columns.map((old, index) => {
    const text = headerText(step, cells.at(range.top, range.left + index));
    // An old name that an earlier header has taken isn't kept. With the columns A and B and the
    // headers "B" and "", the first becomes B, and the second is handed on as an empty text to get
    // another name.
    return freeColumnName(text || (taken.has(old.toLowerCase()) ? '' : old), taken);
  });
}
