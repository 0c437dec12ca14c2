// Defined names as the Name Manager lists and changes them.
import { shownResult } from '#pages/sheet/formulas/value-text.ts';
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { nameTable } from '#xlsx/edit/tables/table-names.ts';
import {
  changeName,
  createNames,
  defineName,
  deleteName,
  knownName,
  type LabelEdge,
  labelEdges,
  type PlannedName,
  planNamesFromSelection,
  shownReference,
} from '#xlsx/edit/workbook/names.ts';
import { shownFormula } from '#xlsx/entry/typed-formula.ts';
import { absoluteText } from '#xlsx/model/address.ts';
import { bodyOf, type Sheet, type Table } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import type { DefinedName, Workbook } from '#xlsx/model/workbook.ts';
import { cacheNames } from '#xlsx/slicers/frame-parts.ts';

/** Tells a name from those of other sheets. */
export interface NameKey {
  readonly name: string;
  /** The id of its sheet; nothing for the whole workbook. */
  readonly sheet?: number;
}

export interface ListedName extends NameKey {
  /** As typed, with its equals sign. */
  readonly refersTo: string;
  readonly comment: string;
  /** What it gives now, cut short. */
  readonly value: string;
}

/** A table's name belongs to the whole workbook, whatever sheet the table stands on. */
export interface ListedTable extends Omit<ListedName, 'sheet'> {
  /** The part that tells it from others. */
  readonly table: string;
}

export interface NameList {
  readonly names: readonly ListedName[];
  readonly tables: readonly ListedTable[];
  readonly sheets: readonly { readonly id: number; readonly name: string }[];
  /** A reference to what is selected, for a new name. */
  readonly selected: string;
}

/** Those that a person gives; others belong to what the workbook shows. */
export function listedNames(book: Workbook): readonly DefinedName[] {
  const caches = cacheNames(book);
  return book.names.filter(
    ({ name, hidden }) => !hidden && !/^_xlnm\.(?!Print_)/i.test(name) && !caches.has(name),
  );
}

export function listNames(session: SheetSession): NameList {
  const { book, editor, selection } = session;
  const { active } = selection;
  const names = listedNames(book).map(each => ({
    name: knownName(each),
    ...(each.sheet !== undefined && { sheet: each.sheet }),
    refersTo: shownReference(editor, each, active),
    comment: each.comment ?? '',
    value: shownResult(session, each.formula, { sheet: each.sheet ?? session.sheet.id, ...active }),
  }));
  return {
    names,
    tables: book.sheets.flatMap(sheet => sheet.tables.map(table => listedTable(session, sheet, table))),
    sheets: book.sheets.map(({ id, name }) => ({ id, name })),
    selected: selectedCells(session),
  };
}

/** Formulas mean its rows between headers and totals. */
function listedTable(session: SheetSession, { id, name: sheetName }: Sheet, table: Table): ListedTable {
  const { name, part } = table;
  const rows = bodyOf(table);
  const cells = `${sheetPrefixText(sheetName)}!${absoluteText(rows)}`;
  return {
    name,
    table: part,
    refersTo: `=${cells}`,
    comment: '',
    value: shownResult(session, cells, { sheet: id, row: rows.top, column: rows.left }),
  };
}

export function renameTable({ editor }: SheetSession, part: string, name: string): void {
  const sheet = editor.book.sheets.find(({ tables }) => tables.some(table => table.part === part));
  const table = sheet?.tables.find(each => each.part === part);
  if (sheet && table) editor.transact(tr('Rename Table'), () => nameTable(editor, sheet, table, name));
}

/** The selection as a formula names it for good. */
export function selectedCells({ book, editor, sheet, selection }: SheetSession): string {
  const prefix = `${sheetPrefixText(sheet.name)}!`;
  const places = selection.ranges.map(range => prefix + absoluteText(range));
  return `=${shownFormula(places.join(','), book, editor.options)}`;
}

/** Defines a name, or changes the one with that key. */
export function saveName(
  { editor, sheet, selection }: SheetSession,
  given: Omit<ListedName, 'value'>,
  edited?: NameKey,
): void {
  const written = { ...given, from: { sheet: sheet.id, ...selection.active } };
  if (edited) changeName(editor, nameOf(editor.book.names, edited), written);
  else defineName(editor, written);
}

/** Those that a formula here can name as they are, in their order. */
export function usableNames(session: SheetSession): readonly ListedName[] {
  const home = session.typing?.sheet ?? session.sheet.id;
  const own = listNames(session).names.filter(each => each.sheet === undefined || each.sheet === home);
  // A name of the sheet hides that of the workbook.
  return own
    .filter(each => each.sheet !== undefined || !own.some(other => other !== each && isSameName(other, each)))
    .toSorted((one, other) => one.name.localeCompare(other.name, undefined, { sensitivity: 'base' }));
}

/**
 * The names that formulas of this sheet can use, and what they stand for, as texts from the active cell on. They are
 * selected then.
 */
export function pasteNames(session: SheetSession): void {
  const { editor, sheet, selection } = session;
  const { row, column } = selection.active;
  const names = usableNames(session);
  if (names.length === 0) throw new UserFacingError(tr('No formula of this sheet can use a name yet.'));
  session.change(tr('Paste Names'), () => {
    for (const [at, { name, refersTo }] of names.entries()) {
      setInput(editor, sheet, row + at, column, name);
      setInput(editor, sheet, row + at, column + 1, `'${refersTo}`);
    }
  });
  const written = { top: row, left: column, bottom: row + names.length - 1, right: column + 1 };
  session.select(selectedRange(written));
}

const isSameName = (one: NameKey, other: NameKey) => one.name.toLowerCase() === other.name.toLowerCase();

export function removeName({ editor }: SheetSession, key: NameKey): void {
  deleteName(editor, nameOf(editor.book.names, key));
}

/** Where the selection seems to have its labels. */
export const labeledEdges = ({ sheet, selection }: SheetSession) => labelEdges(sheet, selection.ranges[0]);

/** The names that labels at these edges of the selection would give to the cells between them. */
export const plannedNames = ({ editor, sheet, selection }: SheetSession, edges: readonly LabelEdge[]) =>
  planNamesFromSelection(editor, sheet, selection.ranges[0], edges);

/** Defines them, those that exist already too. */
export function makeNames({ editor }: SheetSession, planned: readonly PlannedName[]): void {
  createNames(
    editor,
    planned,
    planned.map(({ name }) => name),
  );
}

function nameOf(names: readonly DefinedName[], key: NameKey): DefinedName {
  const found = names.find(each => knownName(each) === key.name && each.sheet === key.sheet);
  if (!found) throw new Error(`The workbook has no name ${key.name}`);
  return found;
}
