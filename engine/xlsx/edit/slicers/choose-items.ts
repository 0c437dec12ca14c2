// What is chosen in a slicer: the same as the filter of its column, or of its field, says.
import type { Paced } from '#core/bytes/paced.ts';
import { filteringColumn, toggleTableFilter } from '#xlsx/edit/data/filters/filter-commands.ts';
import { filteringItems } from '#xlsx/edit/pivots/fields/change-items.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { tableFilter } from '#xlsx/filters/filter-place.ts';
import { type Slicer, type SlicerItem, slicerItems, type TableSlicer } from '#xlsx/slicers/read-slicers.ts';

/** Without items, or with all of them, nothing is left out. Call it within a step. */
export function* choosingItems(
  editor: WorkbookEditor,
  slicer: Slicer,
  isWanted: ((item: SlicerItem) => boolean) | undefined,
): Paced<void> {
  const items = slicerItems(editor.book, slicer, editor.options.locale);
  const chosen = isWanted ? items.filter(isWanted) : [];
  const isAll = chosen.length === 0 || chosen.length === items.length;
  if (slicer.kind === 'table') {
    yield* filteringTable(editor, slicer, isAll ? undefined : chosen);
    return;
  }
  const [report] = slicer.reports;
  const labels = isAll ? null : chosen.map(({ label }) => label);
  yield* filteringItems(editor, report!.sheet, report!.part, slicer.source, labels);
}

function* filteringTable(
  editor: WorkbookEditor,
  { sheet: ref, table: { part }, column }: TableSlicer,
  chosen: readonly SlicerItem[] | undefined,
): Paced<void> {
  const current = () => {
    const sheet = editor.sheet(ref);
    return { sheet, table: sheet.tables.find(each => each.part === part)! };
  };
  const { sheet, table } = current();
  if (!tableFilter(editor.book, table)) toggleTableFilter(editor, sheet, table);
  const now = current();
  const texts = chosen?.filter(({ isBlank }) => !isBlank).map(({ label }) => label);
  const blanks = chosen?.some(({ isBlank }) => isBlank) ?? false;
  const filter = texts && ({ kind: 'values', texts, blanks, dates: [] } as const);
  yield* filteringColumn(editor, now.sheet, tableFilter(editor.book, now.table)!, column, filter);
}

/** What a click on an item leaves chosen: that alone, or with `several` also what was chosen before. */
export function clickedItems(
  items: readonly SlicerItem[],
  clicked: SlicerItem,
  several: boolean,
): readonly SlicerItem[] {
  const isFiltered = items.some(({ isChosen }) => !isChosen);
  if (!several || !isFiltered) return [clicked];
  const next = items.filter(item => (item === clicked ? !item.isChosen : item.isChosen));
  return next.length > 0 ? next : [clicked];
}
