// The commands of the Name Manager.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { rewriteFormulas } from '#xlsx/edit/cells/rewrite-formulas.ts';
import {
  queryTablesNamed,
  removeQueryTable,
  renameQueryTable,
} from '#xlsx/edit/data/imports/query-tables.ts';
import { booksIn, removeUnread } from '#xlsx/edit/links/break-links.ts';
import { notePlaces } from '#xlsx/edit/links/follow-places.ts';
import { rewriteStoredFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import { replaceNamedSource } from '#xlsx/edit/pivots/cache/named-sources.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { shownFormula, storedFormula } from '#xlsx/entry/typed-formula.ts';
import { parseNamed } from '#xlsx/formula/parser/parse.ts';
import { renameNameInFormula } from '#xlsx/formula/rewrite/rename-name.ts';
import { absoluteText, type Position, type Range } from '#xlsx/model/address.ts';
import type { CellValue } from '#xlsx/model/cell.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import type { DefinedName, Workbook } from '#xlsx/model/workbook.ts';
import { printAreaName, printTitlesName } from '#xlsx/print/page-setup.ts';
import { nameFormulaAt, storedForName } from './relative-names.ts';

/** A name that can't be used, or a formula that it can't stand for. */
class NameError extends UserFacingError {
  override name = 'NameError';
}

export interface NewName {
  readonly name: string;
  /** As typed, with or without its equals sign. */
  readonly refersTo: string;
  /** The id of the sheet that the name belongs to; nothing for the whole workbook. */
  readonly sheet?: number;
  readonly comment?: string;
  /** The cell for which it was written: relative references are meant as seen from there. A1 without it. */
  readonly from?: NamePlace;
}

/** A cell, and the id of its sheet. */
export interface NamePlace extends Position {
  readonly sheet: number;
}

/** What a name stands for as people read it in a cell, with its equals sign. */
export function shownReference(editor: WorkbookEditor, { formula }: DefinedName, from: Position): string {
  return `=${shownFormula(nameFormulaAt(formula, from), editor.book, editor.options)}`;
}

const sameName = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();
const allowed = /^[A-Za-z_\\\u00C0-\uFFFF][A-Za-z0-9_.\\\u00C0-\uFFFF]*$/;
const looksLikeReference = /^(?:[A-Za-z]{1,3}\d+|[RrCc]|[Rr]\d*[Cc]\d*)$/;

/** Why the name can't be given, or nothing. `edited` is the entry that gets it: it may keep its own. */
export function validateDefinedName(
  book: Workbook,
  name: string,
  sheet?: number,
  edited?: DefinedName,
): string | undefined {
  if (!allowed.test(name) || looksLikeReference.test(name) || name.length > 255) {
    return tr('The name that you entered is not valid.');
  }
  const taken = book.names.some(each => each !== edited && each.sheet === sheet && sameName(each.name, name));
  return taken ? tr('The name already exists. Enter a unique name.') : undefined;
}

const printName = /^(?:_xlnm\.)?(Print_(?:Area|Titles))$/i;

/** The names of what is printed belong to a sheet, and are stored with a mark. */
function printedName({ name, sheet, from }: NewName, { sheets }: Workbook): Pick<NewName, 'name' | 'sheet'> {
  const found = [printAreaName, printTitlesName].find(each =>
    sameName(each, `_xlnm.${printName.exec(name)?.[1]}`),
  );
  return found ? { name: found, sheet: sheet ?? from?.sheet ?? sheets[0]?.id } : { name, sheet };
}

/** The name as people know it. */
export const knownName = ({ name }: DefinedName): string => printName.exec(name)?.[1] ?? name;

function definitionOf(editor: WorkbookEditor, given: NewName, edited?: DefinedName) {
  const { refersTo, comment, from } = given;
  const { name, sheet } = printedName(given, editor.book);
  const refusal = validateDefinedName(editor.book, name, sheet, edited);
  if (refusal) throw new NameError(refusal);
  if (sheet !== undefined) editor.sheet(sheet);
  const isSame = edited && from && refersTo.trim() === shownReference(editor, edited, from);
  const typed = () =>
    storedFormula(refersTo.trim().replace(/^=/, ''), editor.book, editor.options, undefined, parseNamed);
  const written = () => (from ? storedForName(typed(), from, editor.sheet(from.sheet).name) : typed());
  const formula = isSame ? edited.formula : written();
  return { name, formula, sheet, comment: comment || undefined, hidden: edited?.hidden ?? false };
}

/** In the order in which names are stored and listed. */
function sorted(names: readonly DefinedName[]): DefinedName[] {
  const collator = new Intl.Collator(undefined, { sensitivity: 'base' });
  return names.toSorted((one, other) => collator.compare(one.name, other.name));
}

/** Adds a name; formulas that miss it are calculated. */
export function defineName(editor: WorkbookEditor, given: NewName): void {
  const added = definitionOf(editor, given);
  editor.transact(tr('Define Name'), () => {
    editor.changeBook({ names: sorted([...editor.book.names, added]) });
  });
}

/** Gives a name another text, formula or comment; formulas that use it follow. */
export function changeName(editor: WorkbookEditor, edited: DefinedName, given: Omit<NewName, 'sheet'>): void {
  const changed = definitionOf(editor, { ...given, sheet: edited.sheet }, edited);
  editor.transact(tr('Edit Name'), () => {
    for (const table of queryTablesNamed(editor, edited)) renameQueryTable(editor, table, changed.name);
    const names = editor.book.names.map(each => (each === edited ? changed : each));
    editor.changeBook({ names: sorted(names) });
    if (changed.name === edited.name) return;
    const { sheets } = editor.book;
    const idOf = (name: string | undefined) =>
      name === undefined ? undefined : sheets.find(sheet => sameName(sheet.name, name))?.id;
    const owners = new Set(names.filter(each => sameName(each.name, edited.name)).map(each => each.sheet));
    const means = (sheet: string | undefined) =>
      edited.sheet === undefined
        ? !owners.has(idOf(sheet)) || idOf(sheet) === undefined
        : idOf(sheet) === edited.sheet;
    const rename = (formula: string, sheet: Sheet | undefined) =>
      renameNameInFormula(formula, sheet?.name, edited.name, changed.name, means);
    rewriteFormulas(editor, rename);
    rewriteStoredFormulas(editor, edited.name, rename);
    notePlaces(editor, {
      kind: 'name',
      from: edited.name,
      to: changed.name,
      isOfBook: means(undefined),
      sheets: sheets.map(({ name }) => name).filter(means),
    });
    if (edited.sheet === undefined) replaceNamedSource(editor, edited.name, { name: changed.name });
  });
}

/** Takes a name away; formulas that use it show #NAME?. */
export function deleteName(editor: WorkbookEditor, name: DefinedName): void {
  editor.transact(tr('Delete Name'), () => {
    for (const table of queryTablesNamed(editor, name)) removeQueryTable(editor, table);
    editor.changeBook({ names: editor.book.names.filter(each => each !== name) });
    const links = new Set(booksIn(name.formula));
    if (links.size > 0) removeUnread(editor, links);
  });
}

/** Where the labels of a selection stand. */
export type LabelEdge = 'top' | 'left' | 'bottom' | 'right';

export interface PlannedName {
  readonly name: string;
  readonly refersTo: string;
  /** The workbook has that name; somebody has to agree before it is redefined. */
  readonly existing: boolean;
}

/** The edges at which a selection has texts alone; the corner tells nothing. The top one where there are none. */
export function labelEdges({ cells }: Sheet, { top, left, bottom, right }: Range): readonly LabelEdge[] {
  const end = Math.min(bottom, cells.rowsEnd);
  const upper = numbersFrom(Math.min(left + 1, right), right).map(column => cells.valueAt(top, column));
  const first = numbersFrom(Math.min(top + 1, end), end).map(row => cells.valueAt(row, left));
  const edges: LabelEdge[] = [];
  if (bottom > top && areLabels(upper)) edges.push('top');
  if (right > left && areLabels(first)) edges.push('left');
  return edges.length > 0 ? edges : ['top'];
}

const areLabels = (values: readonly CellValue[]): boolean =>
  values.some(value => value !== null) && values.every(value => value === null || typeof value === 'string');

const numbersFrom = (first: number, last: number): readonly number[] =>
  Array.from({ length: Math.max(last - first + 1, 0) }, (_, at) => first + at);

/** The names that labels at these edges of the selection give to the cells between them. */
export function planNamesFromSelection(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  edges: readonly LabelEdge[],
): PlannedName[] {
  const sheet = editor.sheet(ref);
  const has = (edge: LabelEdge) => edges.includes(edge);
  const inner = {
    top: range.top + (has('top') ? 1 : 0),
    left: range.left + (has('left') ? 1 : 0),
    bottom: range.bottom - (has('bottom') ? 1 : 0),
    right: range.right - (has('right') ? 1 : 0),
  };
  if (inner.bottom < inner.top || inner.right < inner.left) return [];
  const plan = (label: CellValue, cells: Range): PlannedName[] => {
    const name = nameFromLabel(label);
    if (!name) return [];
    const existing = editor.book.names.some(each => each.sheet === undefined && sameName(each.name, name));
    return [{ name, refersTo: `${sheetPrefixText(sheet.name)}!${absoluteText(cells)}`, existing }];
  };
  return edges.flatMap(edge => {
    const byColumn = edge === 'top' || edge === 'bottom';
    const [first, last] = byColumn ? [inner.left, inner.right] : [inner.top, inner.bottom];
    return numbersFrom(first, last).flatMap(line =>
      byColumn
        ? plan(sheet.cells.valueAt(range[edge], line), { ...inner, left: line, right: line })
        : plan(sheet.cells.valueAt(line, range[edge]), { ...inner, top: line, bottom: line }),
    );
  });
}

/** Defines the planned names; existing ones only where `replace` names them. Gives those that were written. */
export function createNames(
  editor: WorkbookEditor,
  planned: readonly PlannedName[],
  replace: readonly string[] = [],
): readonly string[] {
  const agreed = new Set(replace.map(name => name.toLowerCase()));
  const written = planned.filter(({ name, existing }) => !existing || agreed.has(name.toLowerCase()));
  if (written.length === 0) return [];
  editor.transact(tr('Create Names'), () => {
    const isReplaced = (each: DefinedName) =>
      each.sheet === undefined && written.some(({ name }) => sameName(name, each.name));
    const added = written.map(({ name, refersTo }) => ({ name, formula: refersTo, hidden: false }));
    editor.changeBook({ names: sorted([...editor.book.names.filter(each => !isReplaced(each)), ...added]) });
  });
  return written.map(each => each.name);
}

/** A label as a name: what names can’t hold becomes "_". Nothing for a blank one. */
export function nameFromLabel(label: unknown): string | undefined {
  if (typeof label !== 'string' || label.trim() === '') return undefined;
  const name = label.trim().replace(/[^A-Za-z0-9_.\\\u00C0-\uFFFF]/g, '_');
  const safe = allowed.test(name) && !looksLikeReference.test(name) ? name : `_${name}`;
  return safe.slice(0, 255);
}
