// Rows, columns and cells of the selected table.
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import type { TableLinesSource, TablePart, TableStyleSource } from '#pages/shared/commands/table-commands.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { lengthText, readLength } from '#pages/shared/settings/lengths.ts';
import { drawnTable } from '#pages/slides/shapes/drawn-height.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { SlideTable } from '#pptx/deck-model/table.ts';
import type { FieldsOf } from '#pptx/edit/batch/operation-kind.ts';
import { type CellArea, holdsCell } from '#pptx/edit/tables/cell-area.ts';
import type { tableKinds } from '#pptx/edit/tables/table-kinds.ts';
import type { TableProperties } from '#pptx/edit/tables/table-structure.ts';
import { tr } from '#types/tr.ts';

/**
 * What changes in a table's rows or columns. `restructure` adds which table it is.
 */
type Structure = Omit<FieldsOf<(typeof tableKinds)['table.structure']>, 'frameId'>;

/** The selected cells, or the one with the caret. */
function areaOf({ selection }: SlideEditor): CellArea | undefined {
  // Undefined means that the table is selected as a whole or not at all. Callers decide what that
  // stands for: `setSize` takes all lines, while splitting is not offered.
  if (selection.cells) return selection.cells;
  return selection.cell && { ...selection.cell, rows: 1, columns: 1 };
}

/**
 * Names old lines by their index, from `from` up to but not including `to`: `lines(2, 4)` gives
 * the sources 2 and 3. A new line has the source null instead.
 */
const lines = (from: number, to: number) =>
  Array.from({ length: to - from }, (_, index) => ({ source: from + index }));

/** All lines with new ones before `at`. */
const withNew = (count: number, at: number, added: number) => [
  ...lines(0, at),
  ...Array.from({ length: added }, () => ({ source: null })),
  ...lines(at, count),
];

/**
 * Leaves out `gone` lines beginning at `from`. Of 4 lines, with 2 gone from 1, the sources 0 and 3
 * remain.
 */
const without = (count: number, from: number, gone: number) => [
  ...lines(0, from),
  ...lines(from + gone, count),
];

/**
 * Used both to read the parts from a table and to write them, so each name must be a key of
 * `SlideTable` and of `TableProperties`. The `satisfies` clause checks this.
 */
const storedParts = {
  headerRow: 'firstRow',
  totalRow: 'lastRow',
  bandedRows: 'bandRow',
  firstColumn: 'firstCol',
  lastColumn: 'lastCol',
  bandedColumns: 'bandCol',
} as const satisfies Readonly<Record<TablePart, keyof TableProperties & keyof SlideTable>>;

/** The one table that is selected. */
function tableFacts(view: SlideEditor) {
  // Gives undefined when several shapes are selected, even if all are tables, so the commands
  // never have to choose between them.
  const { slide, selected, readOnly } = view;
  const [shape, ...others] = selected;
  const table = others.length === 0 ? shape?.tableData : undefined;
  if (!slide || !shape || !table) return undefined;
  return {
    view,
    table,
    frame: { slideIndex: slide.index, frameId: String(shape.id) },
    enabled: !readOnly,
    /** As a person sees them, in points. */
    sizes: (axis: 'rows' | 'columns'): readonly number[] =>
      axis === 'rows'
        ? drawnTable(view.session, slide, shape).rowData.map(({ height }) => height)
        : table.columnWidths,
  };
}

type Facts = NonNullable<ReturnType<typeof tableFacts>>;

const setProperties = ({ view, frame }: Facts, properties: TableProperties) =>
  view.edit([{ type: 'table.properties', ...frame, properties }]);

/**
 * Takes a name for the edit, unlike `setProperties`.
 */
const restructure = ({ view, frame }: Facts, name: string, structure: Structure) =>
  view.edit([{ type: 'table.structure', ...frame, ...structure }], { name });

/** Where new lines come, beside the selected cells and as many as these. */
function insertion({ table }: Facts, { row, column, rows, columns }: CellArea, side: Side): Structure {
  // In a table of 3 rows with row 1 selected, "below" puts one new row before index 2, which gives
  // the sources 0, 1, null, 2. "Above" would give 0, null, 1, 2.
  const [down, across] = [table.rowData.length, table.columnWidths.length];
  if (side === 'above') return { rows: withNew(down, row, rows) };
  if (side === 'below') return { rows: withNew(down, row + rows, rows) };
  if (side === 'left') return { columns: withNew(across, column, columns) };
  return { columns: withNew(across, column + columns, columns) };
}

type Side = Parameters<TableLinesSource['insertLines']>[1];

/** Whoever puts in a line goes on in it. */
async function insertLines(facts: Facts, area: CellArea, name: string, side: Side): Promise<void> {
  const { view, frame } = facts;
  // Must be awaited, because the shape is looked up again below and has to have its new lines by
  // then.
  await restructure(facts, name, insertion(facts, area, side));
  const shape = view.slide?.shapes.find(({ id }) => String(id) === frame.frameId);
  // Above or to the left, the new lines take the index where the area began. Below or to the right
  // they begin behind it: with rows 1 and 2 selected, "below" leads to row 3.
  const cell = {
    row: area.row + (side === 'below' ? area.rows : 0),
    column: area.column + (side === 'right' ? area.columns : 0),
  };
  // If the table or the row is not there after the edit, no text is opened.
  if (shape?.tableData?.rowData[cell.row]) view.openText({ shape, cell });
}

/** A table without rows or columns goes as a whole. */
function deleteLines(
  facts: Facts,
  { row, column, rows, columns }: CellArea,
  name: string,
  axis: 'rows' | 'columns',
) {
  const { table, view } = facts;
  const [from, gone] = axis === 'rows' ? [row, rows] : [column, columns];
  const count = axis === 'rows' ? table.rowData.length : table.columnWidths.length;
  // Compares with the table's full count, so that no edit is sent that would leave it without a
  // line. The whole object is deleted through its own command instead.
  if (gone === count) view.run('object.delete');
  else void restructure(facts, name, { [axis]: without(count, from, gone) });
}

/**
 * Works on all rows or columns of the table, not only on the selected ones.
 */
function distribute({ view, frame, ...facts }: Facts, name: string, axis: 'rows' | 'columns'): void {
  const sizes = facts.sizes(axis);
  // The average keeps the total: rows of 20, 40 and 30 become 30 each. Rows are measured as they
  // are drawn, so those that grew with their text count at that height.
  const alike = sizes.map(() => sizes.reduce((sum, each) => sum + each, 0) / sizes.length);
  const change = axis === 'rows' ? { rowHeights: alike } : { columnWidths: alike };
  void view.edit([{ type: 'table.geometry', ...frame, ...change }], { name });
}

/** Gives the selected rows or columns a size; all where the table is selected as a whole. In points. */
function setSize({ view, table, frame }: Facts, name: string, axis: 'rows' | 'columns', size: number): void {
  const { row, column, rows, columns } = areaOf(view) ?? wholeOf(table);
  const [from, count] = axis === 'rows' ? [row, rows] : [column, columns];
  const { length } = axis === 'rows' ? table.rowData : table.columnWidths;
  // The list has an entry for each line of the table, with null where the size is not to change.
  // Setting row 1 of 3 to 40 gives null, 40, null.
  const changed = Array.from({ length }, (_, at) => (at >= from && at < from + count ? size : null));
  const change = axis === 'rows' ? { rowHeights: changed } : { columnWidths: changed };
  void view.edit([{ type: 'table.geometry', ...frame, ...change }], { name });
}

const wholeOf = ({ rowData, columnWidths }: SlideTable): CellArea => ({
  row: 0,
  column: 0,
  rows: rowData.length,
  columns: columnWidths.length,
});

/**
 * One row for heights and one for widths. The label also names the edit.
 */
const sizeRow = (id: string, label: string, axis: 'rows' | 'columns'): CommandRow<Facts> => ({
  id,
  label,
  now({ view, table, sizes }) {
    // Where several lines are selected, the size of the first one is shown, even if the others
    // differ. A line that has no size shows as 0.
    const { row, column } = areaOf(view) ?? wholeOf(table);
    return { value: lengthText(sizes(axis)[axis === 'rows' ? row : column] ?? 0) };
  },
  run(facts, text = '') {
    const points = readLength(text);
    // Text that gives no length is ignored, and so is zero.
    if (points) setSize(facts, label, axis, points);
  },
});

/**
 * Gathers what the shared table commands need, from the selection at the time of the call. Without
 * a single selected table there is no source.
 */
export function tableLinesSource(view: SlideEditor): TableLinesSource | undefined {
  const facts = tableFacts(view);
  const area = areaOf(view);
  if (!facts) return undefined;
  // With the table selected as a whole, the commands work from its first cell. `inCells` tells
  // that no cell was really chosen, and `canMerge` is false as 1 × 1 is not more than one cell.
  const { row, column, rows, columns } = area ?? { row: 0, column: 0, rows: 1, columns: 1 };
  const cells = { row, column, rows, columns };
  return {
    enabled: facts.enabled,
    inCells: area !== undefined,
    canMerge: rows * columns > 1,
    insertLines: (name, side) => {
      // The repetition asks for a new source, because the facts and cells held here belong to the
      // table before the edit. If no table is selected by then, nothing is done.
      view.repeatBy(name, () => tableLinesSource(view)?.insertLines(name, side));
      // Hands over the whole insertion, which ends only after the caret has been sent to the new
      // line.
      return view.keepKeysFor(insertLines(facts, cells, name, side));
    },
    deleteLines: (name, axis) => deleteLines(facts, cells, name, axis),
    merge: name => {
      view.repeatBy(name, () => tableLinesSource(view)?.merge(name));
      return restructure(facts, name, { merge: cells });
    },
    distribute: (name, axis) => distribute(facts, name, axis),
  };
}

export function tableStyleSource(view: SlideEditor): TableStyleSource | undefined {
  const facts = tableFacts(view);
  if (!facts) return undefined;
  // Only a stored true counts as on, so a property that is missing shows as off.
  const shown = Object.entries(storedParts).map(([part, stored]) => [part, facts.table[stored] === true]);
  return {
    enabled: facts.enabled,
    parts: Object.fromEntries(shown) as Record<TablePart, boolean>,
    // Goes from the part to its stored name: switching on `totalRow` sets `lastRow`.
    showPart: (part, on) => setProperties(facts, { [storedParts[part]]: on }),
  };
}

/** A merged cell becomes again what it was, unless the person wants something else. */
function openSplitCells(facts: Facts): void {
  const { view, table, frame } = facts;
  // Relies on the command being enabled only while there are selected cells or a caret, as
  // `table.splitCells` makes sure of.
  const area = areaOf(view)!;
  // Collects the cells in the area and passes over those marked `isMerged`, so that each undivided
  // cell gets a single operation.
  const origins = table.rowData.flatMap(({ cells }, row) =>
    cells.flatMap((cell, column) =>
      holdsCell(area, { row, column }) && !cell.isMerged ? [{ row, column, cell }] : [],
    ),
  );
  // The first of these cells sets the numbers offered. One that spans 3 columns and 2 rows offers
  // 3 and 2, which undoes the merge. An ordinary cell offers 2 columns and 1 row.
  const { colspan = 1, rowspan = 1 } = origins[0]?.cell ?? {};
  const isMerged = colspan > 1 || rowspan > 1;
  const count = { kind: 'number', least: 1, most: 75 } as const;
  const fields = [
    { ...count, id: 'columns', label: tr('Columns'), value: isMerged ? colspan : 2 },
    { ...count, id: 'rows', label: tr('Rows'), value: rowspan },
  ];
  openForm(view, tr('Split Cells'), [{ fields }], changed => {
    // The offered values lie beneath the changed ones, so a field the person left alone still
    // counts.
    const { columns, rows } = { columns: fields[0]!.value, rows: fields[1]!.value, ...changed };
    // Every cell is divided into the same whole numbers of columns and rows.
    const into = { columns: Math.round(Number(columns)), rows: Math.round(Number(rows)) };
    // From behind, so that the places of those before them stay.
    const operations = origins
      .toReversed()
      .map(({ row, column }) => ({ type: 'table.divideCell', ...frame, row, column, ...into }) as const);
    return view.edit(operations, { name: tr('Split Cells') });
  });
}

export const tableCommands = commandTable(tableFacts, [
  sizeRow('table.height', tr('Row Height'), 'rows'),
  sizeRow('table.width', tr('Column Width'), 'columns'),
  {
    id: 'table.splitCells',
    label: tr('Split Cells…'),
    icon: 'TableCellsSplit',
    // Overrides the general `enabled`, since a table selected as a whole has no cell to split.
    now: ({ view, enabled }) => ({ enabled: enabled && areaOf(view) !== undefined }),
    run: openSplitCells,
  },
  {
    id: 'table.style',
    label: tr('Table Styles'),
    icon: 'Table',
    // In capitals, so that an id matches however the table has it written. A table without a style
    // gives an empty value.
    now: ({ table }) => ({ value: table.tableStyleId?.toUpperCase() ?? '' }),
    // Without an id nothing is edited, so an empty choice does not clear the style.
    run: (facts, tableStyleId) => (tableStyleId ? setProperties(facts, { tableStyleId }) : undefined),
  },
]);
