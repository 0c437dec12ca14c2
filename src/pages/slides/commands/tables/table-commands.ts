// Rows, columns and cells of the selected table.
import { command } from '#pages/shared/commands/command.ts';
import type { CommandArea } from '#pages/slides/commands/command-list.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { SlideTable } from '#pptx/deck-model/table.ts';
import type { FieldsOf } from '#pptx/edit/batch/operation-kind.ts';
import type { CellArea } from '#pptx/edit/tables/cell-area.ts';
import type { tableKinds } from '#pptx/edit/tables/table-kinds.ts';
import type { TableProperties } from '#pptx/edit/tables/table-structure.ts';
import { tr } from '#types/tr.ts';

type Structure = Omit<FieldsOf<(typeof tableKinds)['table.structure']>, 'frameId'>;

/** The selected cells, or the one with the caret. */
function areaOf({ selection }: SlidesView): CellArea | undefined {
  if (selection.cells) return selection.cells;
  return selection.cell && { ...selection.cell, rows: 1, columns: 1 };
}

const lines = (from: number, to: number) =>
  Array.from({ length: to - from }, (_, index) => ({ source: from + index }));

/** All lines with new ones before `at`. */
const withNew = (count: number, at: number, added: number) => [
  ...lines(0, at),
  ...Array.from({ length: added }, () => ({ source: null })),
  ...lines(at, count),
];

const without = (count: number, from: number, gone: number) => [
  ...lines(0, from),
  ...lines(from + gone, count),
];

const styleParts: readonly (readonly [keyof TableProperties & keyof SlideTable, string])[] = [
  ['firstRow', tr('Header Row')],
  ['lastRow', tr('Total Row')],
  ['bandRow', tr('Banded Rows')],
  ['firstCol', tr('First Column')],
  ['lastCol', tr('Last Column')],
  ['bandCol', tr('Banded Columns')],
];

export const tableCommands: CommandArea = view => {
  const { slide, selected, readOnly } = view;
  const [shape] = selected;
  const table = selected.length === 1 ? shape?.tableData : undefined;
  const area = areaOf(view);
  const enabled = table !== undefined && !readOnly;
  const inCells = enabled && area !== undefined;
  const { row = 0, column = 0, rows = 1, columns = 1 } = area ?? {};
  const rowCount = table?.rowData.length ?? 0;
  const columnCount = table?.columnWidths.length ?? 0;
  const frame = { slideIndex: slide?.index ?? 0, frameId: String(shape?.id) };
  const restructure = (name: string, structure: Structure) =>
    view.edit(name, [{ type: 'table.structure', ...frame, ...structure }]);
  const change = (id: string, label: string, icon: string, structure: () => Structure, isOn = inCells) =>
    command(
      id,
      label,
      () => {
        view.repeatBy(label, () => view.run(id));
        return restructure(label, structure());
      },
      { icon, enabled: isOn },
    );
  const cell = table?.rowData[row]?.cells[column];
  const isMerged = cell !== undefined && (cell.rowspan > 1 || cell.colspan > 1);
  return [
    change('table.rowAbove', tr('Insert Above'), 'TableStackAbove', () => ({
      rows: withNew(rowCount, row, rows),
    })),
    change('table.rowBelow', tr('Insert Below'), 'TableStackBelow', () => ({
      rows: withNew(rowCount, row + rows, rows),
    })),
    change('table.columnLeft', tr('Insert Left'), 'TableStackLeft', () => ({
      columns: withNew(columnCount, column, columns),
    })),
    change('table.columnRight', tr('Insert Right'), 'TableStackRight', () => ({
      columns: withNew(columnCount, column + columns, columns),
    })),
    command(
      'table.deleteRows',
      tr('Delete Rows'),
      () =>
        rows === rowCount
          ? view.run('object.delete')
          : void restructure(tr('Delete Rows'), { rows: without(rowCount, row, rows) }),
      { icon: 'TableDeleteRow', enabled: inCells },
    ),
    command(
      'table.deleteColumns',
      tr('Delete Columns'),
      () =>
        columns === columnCount
          ? view.run('object.delete')
          : void restructure(tr('Delete Columns'), { columns: without(columnCount, column, columns) }),
      { icon: 'TableDeleteColumn', enabled: inCells },
    ),
    change(
      'table.merge',
      tr('Merge Cells'),
      'TableCellsMerge',
      () => ({ merge: { row, column, rows, columns } }),
      inCells && rows * columns > 1,
    ),
    change(
      'table.split',
      tr('Split Cells'),
      'TableCellsSplit',
      () => ({ split: { row, column } }),
      inCells && isMerged,
    ),
    ...styleParts.map(([part, label]) =>
      command(
        `table.${part}`,
        label,
        () =>
          view.edit(tr('Table Style'), [
            { type: 'table.properties', ...frame, properties: { [part]: !table?.[part] } },
          ]),
        { enabled, checked: Boolean(table?.[part]) },
      ),
    ),
    command(
      'table.style',
      tr('Table Styles'),
      tableStyleId => {
        if (!tableStyleId) return;
        void view.edit(tr('Table Style'), [
          { type: 'table.properties', ...frame, properties: { tableStyleId } },
        ]);
      },
      { icon: 'Table', enabled, value: table?.tableStyleId?.toUpperCase() ?? '' },
    ),
    command(
      'table.distributeRows',
      tr('Distribute Rows'),
      () => {
        const height = (table?.rowData.reduce((sum, each) => sum + each.height, 0) ?? 0) / rowCount;
        const rowHeights = table?.rowData.map(() => height) ?? [];
        void view.edit(tr('Distribute Rows'), [{ type: 'table.geometry', ...frame, rowHeights }]);
      },
      { icon: 'TextLineSpacing', enabled },
    ),
    command(
      'table.distribute',
      tr('Distribute Columns'),
      () => {
        const width = (table?.columnWidths.reduce((sum, each) => sum + each, 0) ?? 0) / columnCount;
        const columnWidths = table?.columnWidths.map(() => width) ?? [];
        void view.edit(tr('Distribute Columns'), [{ type: 'table.geometry', ...frame, columnWidths }]);
      },
      { icon: 'TextColumnThree', enabled },
    ),
  ];
};
