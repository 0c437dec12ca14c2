// What is told of a table beside its cells: its look, its buttons, and the texts for people who can't see it.
import { attribute, attributeEntries, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild, setChild } from '#core/lossless/child-order.ts';
import { create, keepChildren } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { attr, child, children } from '#core/xml/node.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { toggleTableFilter } from '#xlsx/edit/data/filters/filter-commands.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { tableFilter } from '#xlsx/filters/filter-place.ts';
import type { SheetRef, Table, TableLook } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { storedLook } from '#xlsx/read/tables.ts';
import { changeTable, tableNow } from './write-table.ts';

/**
 * Ties the fields of a look to the attributes of tableStyleInfo; lookTable writes exactly these
 * beside the style's name.
 */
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
  // Read from the markup and not from the table in the model, whose look is undefined without a
  // style, so that the remembered stripes would be lost.
  const info = lookOf(editor.book, part);
  // A key that is present but undefined would override the stored value here, so callers leave out
  // what they don't change.
  const next = { ...info, ...change };
  editPart(editor, part, root => {
    const element = first(root, 'tableStyleInfo') ?? create(sameNamespace(root, 'tableStyleInfo'));
    setAttribute(element, 'name', next.style || undefined);
    for (const [key, name] of Object.entries(lookAttributes)) {
      // All four are written out, the ones that are off as "0", so a look is stored whole even
      // when only one field changes.
      setAttribute(element, name, next[key as keyof typeof lookAttributes] ? '1' : '0');
    }
    // A newly created element belongs to no tree until this call.
    setChild(root, element);
    return true;
  });
  // The model drops the look when there is no style, while the markup above keeps the flags for
  // the next style.
  changeTable(editor, ref, part, { look: next.style ? next : undefined });
}

/** Also what a table without a style remembers. */
export const lookOf = ({ package: source }: Workbook, part: string): TableLook =>
  storedLook(child(source.xml(part), 'tableStyleInfo'));

/** Whether headers show the buttons of the table's filter. */
export function hasFilterButtons(book: Workbook, table: Table): boolean {
  const filter = tableFilter(book, table);
  // One column with a button is enough: of 4 columns with 3 bare ones the answer is true, with 4
  // bare ones false.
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
  // This also ends the case of hiding buttons where there is no filter. A missing filter below
  // therefore means that buttons are wanted, and the toggle can only add one.
  if (hasFilterButtons(editor.book, table) === shown) return;
  if (!tableFilter(editor.book, table)) {
    toggleTableFilter(editor, ref, table);
    return;
  }
  editPart(editor, part, root => {
    const filter = first(root, 'autoFilter');
    if (!filter) return false;
    if (shown) showButtons(filter);
    else hideButtons(filter, table.columns.length);
    return true;
  });
  // No field is named because only the filter's markup has changed.
  changeTable(editor, ref, part, {});
}

function showButtons(filter: LosslessNode): void {
  // Either attribute can hide a button, so both go.
  for (const entry of elements(filter, 'filterColumn')) {
    removeAttribute(entry, 'hiddenButton');
    removeAttribute(entry, 'showButton');
  }
  // Entries that were there only to hide a button are empty now and go. Those with children hold
  // the conditions of a column and stay, as does whatever else the filter contains.
  keepChildren(filter, each => !each.name.endsWith('filterColumn') || each.children.length > 0);
}

/**
 * Every column needs an entry of its own to hide its button. With 3 columns and a stored entry for
 * colId 1, that one is reused with its conditions, and entries 0 and 2 are made.
 */
function hideButtons(filter: LosslessNode, count: number): void {
  // The keys are attribute texts, which is why the lookup below turns the index into a string.
  const stored = new Map(elements(filter, 'filterColumn').map(each => [attribute(each, 'colId'), each]));
  // What isn't a column entry, such as a sort state, has to follow the entries in the markup, so
  // it is set aside and put back behind them.
  const others = elements(filter).filter(each => !each.name.endsWith('filterColumn'));
  const columns = Array.from(
    { length: count },
    (_, at) => stored.get(String(at)) ?? create(sameNamespace(filter, 'filterColumn'), { colId: at }),
  );
  for (const entry of columns) setAttribute(entry, 'hiddenButton', '1');
  filter.children.splice(0, filter.children.length, ...columns, ...others);
}

/**
 * When read, a missing field means that no text is stored; in a change it means that the stored
 * text stays.
 */
export interface AlternativeText {
  readonly title?: string;
  readonly description?: string;
}

/**
 * Written on the ext element that holds the texts. Reading doesn't compare it: the first table
 * element in the extension list counts.
 */
const extension = '{504A1905-F514-4f6f-8877-14C23A59335A}';
const newer = 'http://schemas.microsoft.com/office/spreadsheetml/2009/9/main';
const textAttributes = { title: 'altText', description: 'altTextSummary' } as const;

export function alternativeText({ package: source }: Workbook, part: string): AlternativeText {
  const [table] = children(child(source.xml(part), 'extLst'), 'ext').flatMap(each => children(each, 'table'));
  const title = attr(table, textAttributes.title);
  const description = attr(table, textAttributes.description);
  // Empty texts are left out, so callers see them just as missing ones.
  return { ...(title && { title }), ...(description && { description }) };
}

const described = (root: LosslessNode): LosslessNode | undefined => walk(first(root, 'extLst'), 'table')[0];

/** An empty text takes the stored one away; one that isn't named stays. Call it within a step. */
export function describeTable(editor: WorkbookEditor, part: string, text: AlternativeText): void {
  editPart(editor, part, root => {
    let element = described(root);
    if (!element) {
      element = create('x14:table', {});
      const list = ensureChild(root, 'extLst');
      // The x14 prefix is declared on the ext element, so that the table element inside can use
      // it.
      const held = { uri: extension, 'xmlns:x14': newer };
      list.children.push(create(sameNamespace(root, 'ext'), held, [element]));
    }
    for (const key of ['title', 'description'] as const) {
      const value = text[key];
      if (value === '') removeAttribute(element, textAttributes[key]);
      else if (value !== undefined) setAttribute(element, textAttributes[key], value);
    }
    // Also undoes an element made above for nothing: with only an empty title on a table without
    // texts, no attribute is set, the test holds for the empty list, and the new extension goes
    // again.
    if (attributeEntries(element).every(([name]) => name.startsWith('xmlns'))) dropDescription(root, element);
    return true;
  });
}

/**
 * Takes away only the extension that directly holds this very element. Other extensions stay, and
 * the list goes once it has none left.
 */
function dropDescription(root: LosslessNode, element: LosslessNode): void {
  const list = first(root, 'extLst')!;
  keepChildren(list, each => !each.children.includes(element));
  if (elements(list).length === 0) keepChildren(root, each => each !== list);
}
