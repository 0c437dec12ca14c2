// The items of a PivotTable's field whose labels are selected.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { rangeHolds } from '#xlsx/model/address.ts';
import { pivotLayouts } from '#xlsx/pivots/data/layouts.ts';
import { itemTexts } from '#xlsx/pivots/layout/item-texts.ts';
import { valuesField } from '#xlsx/pivots/model/definition.ts';
import { cacheOf, definitionOf } from '#xlsx/pivots/reports.ts';

/**
 * Translates a selection of cells into the items of one PivotTable field, by name and text. The
 * active cell decides the report, the axis and the depth on it, and with these the field; the
 * selected ranges then only supply lines of that axis. Positions on the sheet become line numbers,
 * lines lead to items, and items to their texts.
 */
export interface SelectedItems {
  readonly field: string;
  readonly items: readonly string[];
}

/** Of the field in the active cell; nothing beside labels of rows and columns. */
export function selectedPivotItems({
  book,
  sheet,
  selection,
  options,
}: SheetSession): SelectedItems | undefined {
  const { active, ranges } = selection;
  const layout = pivotLayouts(book, sheet).find(({ area }) => rangeHolds(area, active.row, active.column));
  if (!layout) return undefined;
  const { firstRow, firstColumn, rows, columns, part } = layout;
  const onRows = active.row >= firstRow && active.column < firstColumn;
  const axis = onRows ? rows : columns;
  const lineAt = (place: number) => axis.lines[place - (onRows ? firstRow : firstColumn)];
  // The length of the path is the depth: a path of two items belongs to the second field, level 1.
  // An empty path or a missing line gives -1, and so no field.
  const level = (lineAt(onRows ? active.row : active.column)?.path.length ?? 0) - 1;
  const field = axis.fields[level];
  const cache = book.package.related(part, 'pivotCacheDefinition');
  // Tested against undefined because fields are numbers and 0 is a valid one.
  if (field === undefined || field === valuesField || !cache) return undefined;
  const texts = itemTexts(book, part, field, options.locale);
  const listed = definitionOf(book, part).fields[field]!.items;
  // The same item can stand under several outer ones, such as 2024 below both East and West; it
  // counts once.
  const items = new Set<string>();
  for (const range of ranges) {
    const [from, to] = onRows ? [range.top, range.bottom] : [range.left, range.right];
    for (let place = from; place <= Math.min(to, from + axis.lines.length); place++) {
      const line = lineAt(place);
      if (line?.type !== 'data' || line.path.length !== level + 1) continue;
      // Two steps: the path holds a place in the field's list of items, and the entry there holds
      // the index of the text. An entry without an index leads to -1, finds no text and is
      // skipped.
      const text = texts[listed[line.path[level]!]?.index ?? -1];
      if (text !== undefined) items.add(text);
    }
  }
  return { field: cacheOf(book, cache).fields[field]!.name, items: [...items] };
}
