// What somebody types over a label of a PivotTable: the value, field or item is called so from then on.
import { setAttribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { PivotTableError } from '#xlsx/edit/pivots/cache/source-columns.ts';
import { assertEditable } from '#xlsx/edit/pivots/limits.ts';
import { arrangementOf, arrangeReport } from '#xlsx/edit/pivots/report/arrange.ts';
import { formerReport, writeReport } from '#xlsx/edit/pivots/report/write-report.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import type { Position } from '#xlsx/model/address.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type PivotLayout, pivotLayouts } from '#xlsx/pivots/data/layouts.ts';
import { itemTexts } from '#xlsx/pivots/layout/item-texts.ts';
import { valuesField } from '#xlsx/pivots/model/definition.ts';
import { cacheOf, definitionOf } from '#xlsx/pivots/reports.ts';
import { changeField } from './field-options.ts';

/**
 * Finds out which label a cell of the report shows, and stores the typed text as the new name of
 * that thing. The place is compared with the report's layout: cells beside or above the values are
 * resolved by their line and level, the remaining header cells by the text they show. The result
 * decides the way of writing: values go through the arrangement, fields through their options, and
 * items and captions straight into the definition, after which the report is written again.
 */
type Label =
  | { readonly value: number }
  | { readonly field: number; readonly item?: number }
  | { readonly caption: 'rowHeaderCaption' | 'colHeaderCaption' | 'grandTotalCaption' };

/** Throws for cells that hold no label of their own. Call it within a step. */
export function nameLabel(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  place: Position,
  typed: string,
): void {
  const { book } = editor;
  const label = labelAt(book, editor.sheet(ref), part, place);
  const text = typed.trim();
  // Refused before anything is written: cells without a label, empty texts, and formulas, as a
  // name is plain text.
  if (!label || text === '' || text.startsWith('='))
    throw new PivotTableError(tr('This would change a part of a PivotTable.'));
  assertEditable(book, part);
  const definition = definitionOf(book, part);
  const cache = cacheOf(book, book.package.related(part, 'pivotCacheDefinition')!);
  if ('value' in label) {
    const arrangement = arrangementOf(definition, cache);
    const values = arrangement.values.map((value, at) =>
      at === label.value ? { ...value, name: text } : value,
    );
    arrangeReport(editor, ref, part, { ...arrangement, values });
  } else if ('caption' in label) {
    // The captions in `Label` are spelled like the attributes of the definition's root, so they
    // serve as attribute names here.
    rewrite(editor, ref, part, root => setAttribute(root, label.caption, escapedText(text)));
  } else if (label.item === undefined) {
    // The cell may show a caption, so the field is addressed by its name in the cache.
    changeField(editor, ref, part, cache.fields[label.field]!.name, { caption: text });
  } else {
    const { field, item } = label;
    // `item` is a place in the report's own list, `index` the item's number in the cache.
    // `itemTexts` goes by the latter, the markup below by the former, so the two mustn't be mixed
    // up. Leaving the item itself out lets "north" become "North".
    const own = definition.fields[field]!.items[item]!.index;
    const others = itemTexts(book, part, field, editor.options.locale).filter((_, at) => at !== own);
    if (others.some(other => other.toLowerCase() === text.toLowerCase()))
      throw new PivotTableError(tr('The field has an item called “{name}” already.', { name: text }));
    rewrite(editor, ref, part, root => {
      const element = elements(first(root, 'pivotFields'), 'pivotField')[field]!;
      setAttribute(elements(first(element, 'items'), 'item')[item]!, 'n', escapedText(text));
    });
  }
}

function rewrite(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  change: (root: LosslessNode) => unknown,
): void {
  // Taken before the edit, because `writeReport` needs the report as it was beside the new
  // definition.
  const before = formerReport(editor.book, editor.sheet(ref), part);
  editPart(editor, part, root => {
    change(root);
    return true;
  });
  writeReport(editor, ref, part, before);
}

function labelAt(book: Workbook, sheet: Sheet, part: string, { row, column }: Position): Label | undefined {
  const layout = pivotLayouts(book, sheet).find(each => each.part === part);
  const shown = sheet.cells.valueAt(row, column);
  if (!layout || shown === null) return undefined;
  const { area, firstRow, firstColumn, rows, columns, labelColumns } = layout;
  // Below and to the right of this corner stand the values, which are no labels.
  if (row >= firstRow && column >= firstColumn) return undefined;
  // Several levels can share a column, and the last of them is taken here. With `labelColumns` 0,
  // 0, 1, the first column gives level 1, which `itemLabel` cuts to 0 for a line whose path has
  // one entry. A column that isn't listed gives -1, which leads to no label.
  if (row >= firstRow) return itemLabel(rows, row - firstRow, labelColumns.lastIndexOf(column - area.left));
  // Each column field has a header row: with two of them and `firstRow` 5, row 3 is level 0 and
  // row 4 is level 1.
  const headerRow = firstRow - columns.fields.length;
  const isItem = row >= headerRow && column >= firstColumn && columns.fields.length > 0;
  return isItem
    ? itemLabel(columns, column - firstColumn, row - headerRow)
    : captionLabel(book, part, layout, String(shown), row);
}

function itemLabel({ lines, fields }: PivotLayout['rows'], at: number, level: number): Label | undefined {
  const { type, path, value } = lines[at] ?? { type: 'blank', path: [] };
  // Totals of several values carry the names of these.
  if (type === 'grand') return value === undefined ? { caption: 'grandTotalCaption' } : undefined;
  const depth = Math.min(level, path.length - 1);
  const [field, item] = [fields[depth], path[depth]];
  if (type !== 'data' || field === undefined || item === undefined) return undefined;
  // Where the names of values stand among the items, the path holds the number of the value.
  return field === valuesField ? { value: item } : { field, item };
}

/** Names of values and fields, and the words above all rows and columns. */
function captionLabel(
  book: Workbook,
  part: string,
  { firstRow }: PivotLayout,
  shown: string,
  row: number,
): Label | undefined {
  const { values, rows, columns, pages, fields, isCompact } = definitionOf(book, part);
  // Values come first, so a value wins over a field that shows the same text. The comparison is
  // exact, as the text comes from the cell itself.
  const value = values.findIndex(({ name }) => name === shown);
  if (value >= 0) return { value };
  const cache = cacheOf(book, book.package.related(part, 'pivotCacheDefinition')!);
  const field = [...rows, ...columns, ...pages.map(page => page.field)].find(
    at => (fields[at]?.caption ?? cache.fields[at]?.name) === shown,
  );
  if (field !== undefined) return { field };
  if (!isCompact) return undefined;
  // In the compact form, the row right above the first line holds the words for the rows; any
  // other row counts as that of the columns.
  return { caption: row === firstRow - 1 ? 'rowHeaderCaption' : 'colHeaderCaption' };
}
