// What is told of a table beside its cells: its look, its buttons, and the texts for people who can't see it.
import { attr, child, children } from '#core/xml/node.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { toggleTableFilter } from '#xlsx/edit/data/filters/filter-commands.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { tableFilter } from '#xlsx/filters/filter-place.ts';
import type { SheetRef, Table, TableLook } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import {
  elementChildren,
  ensureChild,
  findDescendants,
  keepChildren,
  type RawElement,
  rawChild,
  rawChildren,
  rawElement,
  sameNamespace,
  setRawChild,
} from '#xlsx/raw-xml/element.ts';
import { tableOrder } from '#xlsx/raw-xml/schema-order.ts';
import { storedLook } from '#xlsx/read/tables.ts';
import { changeTable, tableNow } from './write-table.ts';

const lookAttributes = {
  firstColumn: 'showFirstColumn',
  lastColumn: 'showLastColumn',
  rowStripes: 'showRowStripes',
  columnStripes: 'showColumnStripes',
} as const;

/** An empty style is none; stripes and set off columns stay remembered. Call it within a step. */
export function lookTable(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  change: Partial<TableLook>,
): void {
  const info = lookOf(editor.book, part);
  const next = { ...info, ...change };
  editPart(editor, part, root => {
    const element = rawChild(root, 'tableStyleInfo') ?? rawElement(sameNamespace(root, 'tableStyleInfo'));
    const others = [...element.attrs].filter(([name]) => name !== 'name');
    element.attrs.clear();
    if (next.style) element.attrs.set('name', next.style);
    for (const [name, value] of others) element.attrs.set(name, value);
    for (const [key, name] of Object.entries(lookAttributes)) {
      element.attrs.set(name, next[key as keyof typeof lookAttributes] ? '1' : '0');
    }
    setRawChild(root, element, 'tableStyleInfo', tableOrder);
    return true;
  });
  changeTable(editor, ref, part, { look: next.style ? next : undefined });
}

/** Also what a table without a style remembers. */
export const lookOf = ({ package: source }: Workbook, part: string): TableLook =>
  storedLook(child(source.xml(part), 'tableStyleInfo'));

/** Whether headers show the buttons of the table's filter. */
export function hasFilterButtons(book: Workbook, table: Table): boolean {
  const filter = tableFilter(book, table);
  return filter !== undefined && filter.bare.size < table.columns.length;
}

/** Hidden buttons leave the filter as it is. Call it within a step. */
export function showFilterButtons(editor: WorkbookEditor, ref: SheetRef, part: string, shown: boolean): void {
  const table = tableNow(editor, ref, part);
  if (table.headerRows === 0 && shown) {
    throw new UserFacingError(
      tr('A table without a header row has no filter buttons. Show its header row first.'),
    );
  }
  if (hasFilterButtons(editor.book, table) === shown) return;
  if (!tableFilter(editor.book, table)) {
    toggleTableFilter(editor, ref, table);
    return;
  }
  editPart(editor, part, root => {
    const filter = rawChild(root, 'autoFilter');
    if (!filter) return false;
    if (shown) showButtons(filter);
    else hideButtons(filter, table.columns.length);
    return true;
  });
  changeTable(editor, ref, part, {});
}

function showButtons(filter: RawElement): void {
  for (const { attrs } of rawChildren(filter, 'filterColumn')) {
    attrs.delete('hiddenButton');
    attrs.delete('showButton');
  }
  keepChildren(filter, each => !each.name.endsWith('filterColumn') || each.children.length > 0);
}

function hideButtons(filter: RawElement, count: number): void {
  const stored = new Map(rawChildren(filter, 'filterColumn').map(each => [each.attrs.get('colId'), each]));
  const others = elementChildren(filter).filter(each => !each.name.endsWith('filterColumn'));
  const columns = Array.from(
    { length: count },
    (_, at) => stored.get(String(at)) ?? rawElement(sameNamespace(filter, 'filterColumn'), { colId: at }),
  );
  for (const { attrs } of columns) attrs.set('hiddenButton', '1');
  filter.children.splice(0, filter.children.length, ...columns, ...others);
}

export interface AlternativeText {
  readonly title?: string;
  readonly description?: string;
}

const extension = '{504A1905-F514-4f6f-8877-14C23A59335A}';
const newer = 'http://schemas.microsoft.com/office/spreadsheetml/2009/9/main';
const textAttributes = { title: 'altText', description: 'altTextSummary' } as const;

export function alternativeText({ package: source }: Workbook, part: string): AlternativeText {
  const [table] = children(child(source.xml(part), 'extLst'), 'ext').flatMap(each => children(each, 'table'));
  const title = attr(table, textAttributes.title);
  const description = attr(table, textAttributes.description);
  return { ...(title && { title }), ...(description && { description }) };
}

const described = (root: RawElement): RawElement | undefined =>
  findDescendants(rawChild(root, 'extLst'), 'table')[0];

/** An empty text takes the stored one away; one that isn't named stays. Call it within a step. */
export function describeTable(editor: WorkbookEditor, part: string, text: AlternativeText): void {
  editPart(editor, part, root => {
    let element = described(root);
    if (!element) {
      element = rawElement('x14:table', {});
      const list = ensureChild(root, 'extLst', tableOrder);
      const held = { uri: extension, 'xmlns:x14': newer };
      list.children.push(rawElement(sameNamespace(root, 'ext'), held, [element]));
    }
    for (const key of ['title', 'description'] as const) {
      const value = text[key];
      if (value === '') element.attrs.delete(textAttributes[key]);
      else if (value !== undefined) element.attrs.set(textAttributes[key], value);
    }
    if ([...element.attrs.keys()].every(name => name.startsWith('xmlns'))) dropDescription(root, element);
    return true;
  });
}

function dropDescription(root: RawElement, element: RawElement): void {
  const list = rawChild(root, 'extLst')!;
  keepChildren(list, each => !each.children.includes(element));
  if (elementChildren(list).length === 0) keepChildren(root, each => each !== list);
}
