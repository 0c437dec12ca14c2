// What can be clicked in a PivotTable: arrows of its fields, and signs that open and close items.
import { rememberedPairs } from '#core/lists/remembered.ts';
import { attr } from '#core/xml/node.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type PivotLayout, pivotLayouts } from '#xlsx/pivots/data/layouts.ts';
import { type PivotDefinition, placesOfFields, valuesField } from '#xlsx/pivots/model/definition.ts';
import { definitionOf } from '#xlsx/pivots/reports.ts';

/**
 * An arrow tells which fields it filters and whether items are left out; a sign, whether the item is open, and of which
 * field it is.
 */
export type PivotButton =
  | { readonly kind: 'arrow'; readonly fields: readonly number[]; readonly isFiltered: boolean }
  | {
      readonly kind: 'sign';
      readonly isOpen: boolean;
      readonly field: number;
      /**
       * The index of the item among the items of its field, not a position on the sheet.
       */
      readonly place: number;
      /**
       * The part that holds the report's definition; painting for paper looks up there whether
       * signs are printed.
       */
      readonly part: string;
    };

/**
 * A cell holds one button at most: a later one with the same key replaces the earlier.
 */
export type PivotButtons = ReadonlyMap<string, PivotButton>;

/**
 * Row first, then column: C5 is '5,3'. Whoever looks up a button has to build the key here too.
 */
export const cellKey = (row: number, column: number): string => `${row},${column}`;

/** By the keys of their cells; the same map until a part of the workbook changes. */
export const pivotButtons = (book: Workbook, sheet: Sheet): PivotButtons =>
  buttonsOn(book.package, sheet.id, book, sheet);

/**
 * The work needs only the book and the sheet; the package and the sheet's number are there for the
 * result to be remembered by.
 */
const buttonsOn = rememberedPairs((_package: object, _sheet: number, book: Workbook, sheet: Sheet) =>
  buttonsNow(book, sheet),
);

/** The same within a step, where parts of the workbook are still changing. */
export function buttonsNow(book: Workbook, sheet: Sheet): PivotButtons {
  const buttons = new Map<string, PivotButton>();
  for (const layout of pivotLayouts(book, sheet)) {
    const definition = definitionOf(book, layout.part);
    addArrows(buttons, layout, definition);
    // Signs show unless the attribute turns them off; a report without it counts as '1'.
    const showsSigns = attr(book.package.xml(layout.part), 'showDrill', '1');
    if (showsSigns !== '0' && showsSigns !== 'false') addSigns(buttons, layout, definition);
  }
  return buttons;
}

function addArrows(
  buttons: Map<string, PivotButton>,
  layout: PivotLayout,
  definition: PivotDefinition,
): void {
  for (const { row, column, fields } of arrowsOf(layout, definition)) {
    // An arrow that stands for several fields looks filtered as soon as one of them is.
    const isFiltered = fields.some(at => isAsked(definition, at));
    buttons.set(cellKey(row, column), { kind: 'arrow', fields, isFiltered });
  }
}

/** The cells with the names of fields that have an arrow, and those of values: files mark them all. */
export function fieldHeaders(layout: PivotLayout, definition: PivotDefinition): ReadonlySet<string> {
  const { area, firstRow, firstColumn } = layout;
  const { columns, values, showsHeaders, isCompact } = definition;
  const headers = new Set<string>();
  for (const { row, column } of arrowsOf(layout, definition)) {
    // The arrow of a report filter stands beside its name.
    headers.add(cellKey(row, row < area.top ? column - 1 : column));
    // With a single value, its name stands in the corner at the top left of the report, and that
    // cell counts as soon as a column field has its arrow in the top row.
    if (row === area.top && column >= firstColumn && values.length === 1)
      headers.add(cellKey(row, area.left));
  }
  // The values have no arrow, so the loop above misses their name among the columns. It has a cell
  // only if there are more rows above the data than column fields: with two column fields, a top
  // at row 3 and data from row 6, 6 - 3 = 3 is more than 2.
  const place = columns.indexOf(valuesField);
  const isNamed = place >= 0 && showsHeaders && firstRow - area.top > columns.length;
  if (isNamed) headers.add(cellKey(area.top, firstColumn + (isCompact ? 0 : place)));
  return headers;
}

interface FieldArrow {
  readonly row: number;
  readonly column: number;
  readonly fields: readonly number[];
}

/**
 * Works out the cells from the layout alone, for the buttons as well as for `fieldHeaders`, so
 * that arrows and marked names agree.
 */
function arrowsOf(layout: PivotLayout, definition: PivotDefinition): readonly FieldArrow[] {
  const { area, firstRow, firstColumn } = layout;
  const { rows, columns, pages, showsHeaders, isCompact, pageWrap, pagesGoOver } = definition;
  const arrows: FieldArrow[] = [];
  const put = (row: number, column: number, fields: readonly number[]) =>
    arrows.push({ row, column, fields });
  // Without a wrap all filters form one line; the 1 keeps a report without filters from dividing
  // by zero.
  const wrap = pageWrap || Math.max(pages.length, 1);
  const lines = Math.ceil(pages.length / wrap);
  const height = pagesGoOver ? lines : Math.min(wrap, pages.length);
  pages.forEach(({ field }, at) => {
    const [line, place] = [Math.floor(at / wrap), at % wrap];
    const [down, over] = pagesGoOver ? [line, place] : [place, line];
    put(area.top - height - 1 + down, area.left + over * 3 + 1, [field]);
  });
  // Report filters keep their arrows even where the headers of the other fields are turned off.
  if (!showsHeaders) return arrows;
  const [rowFields, columnFields] = [rows, columns].map(each => each.filter(at => at !== valuesField));
  const places = placesOfFields(definition);
  if (isCompact && rowFields!.length > 0) put(firstRow - 1, area.left, rowFields!);
  if (!isCompact)
    rows.forEach((at, place) => {
      // The values are skipped only here, not taken out of the list before, so that `place` still
      // counts them and the fields after them keep their columns.
      if (at !== valuesField) put(firstRow - 1, area.left + places[place]!.column, [at]);
    });
  if (isCompact && columnFields!.length > 0) put(area.top, firstColumn, columnFields!);
  if (!isCompact)
    columns.forEach((at, place) => {
      if (at !== valuesField) put(area.top, firstColumn + place, [at]);
    });
  return arrows;
}

/**
 * A field counts as filtered in three ways: an item of it is hidden, a report filter has one item
 * chosen, or a condition or top filter names it.
 */
const isAsked = ({ fields, pages, conditionFilters, topFilters }: PivotDefinition, at: number): boolean =>
  fields[at]?.items.some(({ isHidden }) => isHidden) === true ||
  pages.some(({ field, item }) => field === at && item !== undefined) ||
  [...conditionFilters, ...topFilters].some(({ field }) => field === at);

/** Items that hold others have a sign where they first show. */
function addSigns(buttons: Map<string, PivotButton>, layout: PivotLayout, definition: PivotDefinition): void {
  const { area, firstRow, firstColumn, part } = layout;
  const places = placesOfFields(definition);
  // Rows and columns are walked alike and differ only in how a line and a level become a cell:
  // along rows, lines go down and levels to the right; along columns, it is the other way round,
  // beginning below the top row.
  const axes = [
    [layout.rows, (line: number, level: number) => [firstRow + line, area.left + places[level]!.column]],
    [layout.columns, (line: number, level: number) => [area.top + 1 + level, firstColumn + line]],
  ] as const;
  for (const [{ lines, fields }, cellOf] of axes) {
    // Only levels before the last real field hold other items. Without such a field this is -1,
    // and no sign is set.
    const lastField = fields.findLastIndex(at => at !== valuesField);
    let before: readonly number[] = [];
    lines.forEach(({ type, path }, line) => {
      if (type === 'data') {
        let level = 0;
        // Skips the levels that go on from the line before. After [0, 1, 2], the path [0, 2, 0]
        // first differs at level 1; with the last field at level 2, only level 1 gets a sign. A
        // path [1, 0, 0] would get them at levels 0 and 1.
        while (level < path.length && path[level] === before[level]) level++;
        for (; level < Math.min(path.length, lastField); level++) {
          const field = fields[level]!;
          if (field === valuesField) continue;
          // An item that the definition doesn't list counts as open.
          const isOpen = !definition.fields[field]!.items[path[level]!]?.isCollapsed;
          const [row, column] = cellOf(line, level) as [number, number];
          buttons.set(cellKey(row, column), { kind: 'sign', isOpen, field, place: path[level]!, part });
        }
      }
      // Set for lines of every type, since an item counts as new only against the line directly
      // before it.
      before = path;
    });
  }
}
