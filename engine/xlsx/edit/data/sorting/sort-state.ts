// The order that a list was last sorted by, which the file keeps; filter buttons show it, and the next sort begins with it.
import { attribute, booleanAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { storedRoot } from '#core/package/stored-trees.ts';
import { dxfCriterionColor } from '#xlsx/edit/data/filters/row-test.ts';
import { addDifferential, sortColorElement } from '#xlsx/edit/data/formats/differential-formats.ts';
import { editPart, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetMarkup } from '#xlsx/markup/sheet-markup.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';
import type { SortedLook, SortLevel, SortOptions } from './sort-keys.ts';

/** In the table whose columns were sorted, else on the sheet. Call it within the step that sorts. */
export function writeSortState(
  editor: WorkbookEditor,
  ref: SheetRef,
  rows: Range,
  levels: readonly SortLevel[],
  { caseSensitive, columns }: SortOptions = {},
): void {
  // A table counts only if its left and right edges are those of the rows and it spans them from
  // top to bottom; `lastSort` looks it up in the same way, so both turn to the same part.
  const table = sortedTable(editor.sheet(ref), rows);
  // One condition for each level, in their order, as the first counts most. Its reference is the
  // sorted range narrowed to the deciding line: B2:D9 sorted by column C gives C2:C9, and columns
  // sorted by row 3 give B3:D3.
  const conditions = levels.map(({ line, descending, list, look }) => ({
    descending: descending ? 1 : undefined,
    ref: rangeText(columns ? { ...rows, top: line, bottom: line } : { ...rows, left: line, right: line }),
    customList: list?.join(','),
    ...storedLook(editor, look),
  }));
  // Serves both kinds of part, as table and sheet alike hold the state directly under their root.
  const write = (root: LosslessNode) => {
    const attrs = {
      columnSort: columns ? 1 : undefined,
      caseSensitive: caseSensitive ? 1 : undefined,
      ref: rangeText(rows),
    };
    const made = conditions.map(each => create(sameNamespace(root, 'sortCondition'), each));
    setChild(root, create(sameNamespace(root, 'sortState'), attrs, made));
    return true;
  };
  if (table) editPart(editor, table.part, write);
  else editSheetMarkup(editor, ref, write);
}

/**
 * The attributes that a look adds to its condition; a level that sorts by values adds none.
 */
function storedLook(
  editor: WorkbookEditor,
  look: SortLevel['look'],
): Record<string, string | number | undefined> {
  if (!look) return {};
  if (look.kind === 'icon') return { sortBy: 'icon', iconSet: look.set, iconId: look.index };
  // A condition can't name a color itself: it points to a differential format of the workbook by
  // its index, so that format has to be there first.
  const dxfId = addDifferential(editor, root => sortColorElement(root, look.kind === 'fill', look.color));
  return { sortBy: look.kind === 'fill' ? 'cellColor' : 'fontColor', dxfId };
}

/** The table whose columns are sorted. */
const sortedTable = ({ tables }: Sheet, { left, right, top, bottom }: Range) =>
  tables.find(
    ({ range }) => range.left === left && range.right === right && range.top <= top && range.bottom >= bottom,
  );

/**
 * What `lastSort` gives has at least one level.
 */
export interface LastSort extends SortOptions {
  readonly levels: readonly SortLevel[];
}

/** By what the rows of a list were sorted last; nothing where they never were, or are other columns by now. */
export function lastSort(book: Workbook, sheet: Sheet, rows: Range): LastSort | undefined {
  const table = sortedTable(sheet, rows);
  const { package: source } = book;
  const part = table?.part ?? sheet.part;
  // Without a stored part there is no markup to read a state from.
  if (!source.has(part)) return undefined;
  const root = table ? storedRoot(source, part) : sheetMarkup(source.partPeekBytes(part)).root;
  // The state under the root wins; the one within the filter is tried only if the first is absent,
  // belongs to another range or has no readable level.
  for (const state of [first(root, 'sortState'), first(first(root, 'autoFilter'), 'sortState')]) {
    const [range] = rangesIn(attribute(state, 'ref') ?? '');
    // The bottom isn't compared, so a list that got longer keeps its order: a state for A2:C9 is
    // still found for A2:C20, but not for A2:D9 or A3:C9.
    if (!state || range?.left !== rows.left || range.right !== rows.right || range.top !== rows.top) continue;
    const columns = booleanAttribute(state, 'columnSort') ?? false;
    // A condition without a readable range is dropped, and the others keep their order.
    const levels = elements(state, 'sortCondition').flatMap(each => readLevel(book, each, columns) ?? []);
    if (levels.length === 0) continue;
    return { levels, columns, caseSensitive: booleanAttribute(state, 'caseSensitive') ?? false };
  }
  return undefined;
}

/**
 * The reverse of the conditions in `writeSortState`: the line is the top or left edge of the
 * narrowed reference, depending on the direction of the sort.
 */
function readLevel(book: Workbook, element: LosslessNode, columns: boolean): SortLevel | undefined {
  const [range] = rangesIn(attribute(element, 'ref') ?? '');
  if (!range) return undefined;
  // "Jan,Feb,Mar" becomes three entries; without the attribute the level has no list at all and
  // compares by value.
  const list = attribute(element, 'customList')?.split(',');
  const look = readLook(book, element);
  return {
    line: columns ? range.top : range.left,
    descending: booleanAttribute(element, 'descending') ?? false,
    ...(list && { list }),
    ...(look && { look }),
  };
}

/**
 * Nothing for a level that sorts by values, whether it says so or leaves `sortBy` out.
 */
function readLook(book: Workbook, condition: LosslessNode): SortedLook | undefined {
  const by = attribute(condition, 'sortBy');
  if (by === 'icon') {
    const index = attribute(condition, 'iconId');
    // A missing index has to stay undefined, which stands for cells without an icon; `Number`
    // would turn it into NaN, which matches no icon.
    return {
      kind: 'icon',
      set: attribute(condition, 'iconSet') ?? '',
      index: index === undefined ? undefined : Number(index),
    };
  }
  if (by !== 'cellColor' && by !== 'fontColor') return undefined;
  const ofCell = by === 'cellColor';
  const color = dxfCriterionColor(book, {
    ofCell,
    format: Number(attribute(condition, 'dxfId')),
  })?.toUpperCase();
  // A fill may lack a color, which means cells without a fill, but a font look must have one, so
  // black steps in.
  return ofCell ? { kind: 'fill', color } : { kind: 'font', color: color ?? '#000000' };
}
