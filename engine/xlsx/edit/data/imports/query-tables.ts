// Query tables keep with a range from where its cells were filled. They know the range by a name of its sheet, and go by
// what becomes of that.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { keepChildren } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { attr, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { changeParts, editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { type Range, rangesMeet } from '#xlsx/model/address.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import type { DefinedName, Workbook } from '#xlsx/model/workbook.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { decodeXstring } from '#xlsx/read/cells/shared-strings.ts';
import { referencedRange } from '#xlsx/read/referenced-range.ts';
import { readOwnRows, storeOwnRows } from './own-lines.ts';
import { resizeNamed } from './range-name.ts';

export interface QueryTable {
  /** Its part, by which it is known. */
  readonly part: string;
  /** The sheet's id. */
  readonly sheet: number;
  readonly range: Range;
  /** Stands for the range, and follows it. */
  readonly name: DefinedName;
  /** The number of the connection that the data comes from. */
  readonly connection: number | undefined;
  /** Its element. */
  readonly settings: XmlNode;
}

/** Those whose range is still there. What fills a whole table is known by the table. */
export function queryTablesOn(book: Workbook, sheet: Sheet): readonly QueryTable[] {
  const { package: source } = book;
  return source.relationships(sheet.part).flatMap(({ type, target, external }): readonly QueryTable[] => {
    if (external || !type.endsWith('/queryTable') || !source.has(target)) return [];
    const settings = source.xml(target);
    const wanted = decodeXstring(attr(settings, 'name')).toLowerCase();
    const name = book.names.find(each => each.sheet === sheet.id && each.name.toLowerCase() === wanted);
    const place = name && referencedRange(book, sheet, name.formula);
    if (!name || place?.sheet !== sheet) return [];
    const connection = numberAttr(settings, 'connectionId');
    return [{ part: target, sheet: sheet.id, range: place.range, name, connection, settings }];
  });
}

/** The query tables that know their range by the name. */
export function queryTablesNamed({ book }: WorkbookEditor, name: DefinedName): readonly QueryTable[] {
  const sheet = book.sheets.find(({ id }) => id === name.sheet);
  return sheet ? queryTablesOn(book, sheet).filter(table => table.name === name) : [];
}

/** The range has another name from now on. Call it within a step. */
export function renameQueryTable(editor: WorkbookEditor, { part }: QueryTable, name: string): void {
  editPart(editor, part, root => {
    setAttribute(root, 'name', escapedText(name));
    return true;
  });
}

/** Forgets where the range was filled from, and the name for it; the cells stay. Call it within a step. */
export function removeQueryTable(
  editor: WorkbookEditor,
  { part, name, connection }: Omit<QueryTable, 'settings'>,
): void {
  editor.changeBook({ names: editor.book.names.filter(each => each !== name) });
  changeParts(editor, parts => {
    parts.remove(part);
    const list = parts.related(editor.book.part, 'connections');
    if (!list || connection === undefined || isConnectionUsed(parts, connection)) return;
    const root = parts.root(list);
    keepChildren(root, each => Number(attribute(each, 'id')) !== connection);
    if (elements(root).length > 0) return;
    parts.remove(list);
  });
}

/**
 * After a sort: lines of the person's own are known where they are now, also those that stood outside of the range. Where
 * only some of its columns were sorted among others, the range is forgotten: its source would take the place of these.
 * `source` tells where a row comes from. Call it within the step.
 */
export function followSortedRows(
  editor: WorkbookEditor,
  ref: SheetRef,
  sorted: Range,
  source: (row: number) => number | undefined,
): void {
  for (const table of queryTablesOn(editor.book, editor.sheet(ref))) {
    const { part, name, range, settings } = table;
    if (!rangesMeet(range, sorted)) continue;
    const from = (row: number) => (row < sorted.top || row > sorted.bottom ? row : (source(row) ?? row));
    const own = new Set(readOwnRows(settings, range));
    const isImported = (row: number) =>
      from(row) >= range.top && from(row) <= range.bottom && !own.has(from(row));
    const [first, last] = [Math.min(range.top, sorted.top), Math.max(range.bottom, sorted.bottom)];
    const rows = Array.from({ length: last - first + 1 }, (_, at) => first + at);
    const [top, bottom] = [rows.find(isImported) ?? range.top, rows.findLast(isImported) ?? range.bottom];
    const isWhole = sorted.left <= range.left && sorted.right >= range.right;
    if (!isWhole && rows.some(row => row >= range.top && row <= range.bottom && !isImported(row))) {
      removeQueryTable(editor, table);
      continue;
    }
    const now = { ...range, top, bottom };
    const between = rows.filter(row => row > top && row < bottom && !isImported(row));
    if (top !== range.top || bottom !== range.bottom) resizeNamed(editor, name, now);
    if (own.size > 0 || between.length > 0) storeOwnRows(editor, part, now, between);
  }
}

/** Other ranges and pivot tables may get their data from it too. */
const isConnectionUsed = (parts: WorkbookParts, connection: number): boolean =>
  parts
    .partNames()
    .filter(name => /\/(?:queryTable|pivotCacheDefinition)\d*\.xml$/i.test(name))
    .some(name => parts.text(name).includes(`connectionId="${connection}"`));
