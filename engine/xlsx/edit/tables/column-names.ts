// Names of a table's columns: each is there once, whatever its case.
import { tr } from '#types/tr.ts';
import { formatCell } from '#xlsx/display/cell-text.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import type { Cell } from '#xlsx/model/cell.ts';

/** What new columns are called, with a number behind it. */
export const newColumn = (): string => tr('Column ¦of a table');

/** The wanted name, with a number behind it where it is taken; "Column1" for none. Takes note of it in lower case. */
export function freeColumnName(wanted: string, taken: Set<string>): string {
  const stem = wanted || newColumn();
  let name = wanted || `${stem}1`;
  for (let number = 2; taken.has(name.toLowerCase()); number++) name = stem + number;
  taken.add(name.toLowerCase());
  return name;
}

/** What a header cell shows, and so its column's name; nothing for an empty one. */
export function headerText({ book, options }: WorkbookStep, cell: Cell | undefined): string {
  const text = cell ? formatCell(cell, { date1904: book.date1904, locale: options.locale }) : '';
  return text.trim() === '' ? '' : text;
}
