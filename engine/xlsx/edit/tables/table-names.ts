// The names by which formulas refer to tables.
import { setAttribute } from '#core/lossless/attributes.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { rewriteFormulas } from '#xlsx/edit/cells/rewrite-formulas.ts';
import { notePlaces } from '#xlsx/edit/links/follow-places.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { rewriteStoredFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import { replaceNamedSource } from '#xlsx/edit/pivots/cache/named-sources.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { renameTable } from '#xlsx/formula/rewrite/rename-table.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import type { SheetRef, Table } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { changeTable } from './write-table.ts';

const allowed = /^[\p{L}_\\][\p{L}\p{M}\p{Nd}_.\\]*$/u;
/** Other programs take such a name for cells. */
const looksLikeReference = /^(?:[A-Za-z]{1,3}\d+|[RrCc]|[Rr]\d*[Cc]\d*)$/;
const same = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

/** Why the table can't have the name, or nothing: tables and defined names share one list. */
export function refusedTableName(book: Workbook, name: string, part?: string): string | undefined {
  if (!allowed.test(name) || looksLikeReference.test(name) || name.length > 255) {
    return tr('The name that you entered is not valid.');
  }
  const isTaken =
    book.names.some(each => same(each.name, name)) ||
    book.sheets.some(({ tables }) => tables.some(each => each.part !== part && same(each.name, name)));
  return isTaken ? tr('The name already exists. Enter a unique name.') : undefined;
}

/** The first of Table1, Table2 … that nothing has. */
export function freeTableName(book: Workbook): string {
  for (let number = 1; ; number++) {
    const name = `${tr('Table')}${number}`;
    if (!refusedTableName(book, name)) return name;
  }
}

/** The name for a copy of a table: the same with the next free number behind it. */
export function copiedTableName(book: Workbook, name: string, others: Iterable<string> = []): string {
  const tables = book.sheets.flatMap(sheet => sheet.tables);
  const taken = new Set([...tables, ...book.names].map(each => each.name.toLowerCase()));
  for (const other of others) taken.add(other.toLowerCase());
  const stem = name.replace(/\d+$/, '');
  // With a number behind it, "Jan" would be a cell.
  const begin = looksLikeReference.test(`${stem}2`) ? `${stem}_` : stem;
  let number = 2;
  while (taken.has(`${begin}${number}`.toLowerCase())) number++;
  return `${begin}${number}`;
}

/** Formulas, rules, charts and PivotTables follow. Call it within a step. */
export function nameTable(step: WorkbookStep, ref: SheetRef, table: Table, name: string): void {
  if (name === table.name) return;
  const refusal = refusedTableName(step.book, name, table.part);
  if (refusal) throw new UserFacingError(refusal);
  editPart(step, table.part, root => {
    setAttribute(root, 'name', escapedText(name));
    setAttribute(root, 'displayName', escapedText(name));
    return true;
  });
  changeTable(step, ref, table.part, { name });
  const follow = (formula: string) => renameTable(formula, table.name, name);
  rewriteFormulas(step, follow);
  rewriteStoredFormulas(step, table.name, follow);
  notePlaces(step, { kind: 'table', from: table.name, to: name });
  replaceNamedSource(step, table.name, { name });
}
