// Tables: putting them in, and all that can be done with their rows, columns and cells.
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { isCaret } from '#docx/edit/document/positions.ts';
import type { WordEditRecord } from '#docx/edit/records/edit-kinds.ts';
import { mostColumns, mostRows } from '#docx/edit/tables/commands/create-table.ts';
import { isHeaderRow } from '#docx/edit/tables/commands/sizes.ts';
import { gridWidths, sum } from '#docx/edit/tables/grid/column-widths.ts';
import { cellsToChange, selectionOfCells } from '#docx/edit/tables/grid/table-at.ts';
import { type CellRange, columnCount } from '#docx/edit/tables/grid/table-grid.ts';
import { tableOptions } from '#docx/edit/tables/styles/apply-table-style.ts';
import type { TableOptions } from '#docx/read/tables/table-look.ts';
import { command } from '#pages/shared/commands/command.ts';
import type { FormField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { lengthText, readLength } from '#pages/shared/lengths.ts';
import type { CommandArea } from '#pages/word/commands/command-list.ts';
import { openTableProperties } from '#pages/word/dialogs/table-properties.ts';
import { heightsOfRows, rowHeightAt, shownColumns } from '#pages/word/tables/table-places.ts';
import { tr } from '#types/tr.ts';

/** Bands are stored the other way round: as missing. */
const styleOptions: readonly (readonly [string, string, keyof TableOptions])[] = [
  ['table.options.firstRow', tr('Header Row'), 'firstRow'],
  ['table.options.lastRow', tr('Total Row'), 'lastRow'],
  ['table.options.bands', tr('Banded Rows'), 'noHBand'],
  ['table.options.firstColumn', tr('First Column'), 'firstColumn'],
  ['table.options.lastColumn', tr('Last Column'), 'lastColumn'],
  ['table.options.columnBands', tr('Banded Columns'), 'noVBand'],
];

const places = [
  ['top', tr('Top')],
  ['center', tr('Middle')],
  ['bottom', tr('Bottom')],
] as const;
const sides = [
  ['left', tr('Left')],
  ['center', tr('Center')],
  ['right', tr('Right')],
] as const;

export const cellAlignCommands = places.flatMap(([place]) =>
  sides.map(([side]) => `table.align.${place}.${side}`),
);
export const deleteCommands = [
  'table.deleteCells',
  'table.deleteColumns',
  'table.deleteRows',
  'table.delete',
];
export const selectCommands = ['table.selectCell', 'table.selectColumn', 'table.selectRow', 'table.select'];
export const splitCommands = ['2x1', '3x1', '4x1', '1x2', '1x3', '2x2'].map(size => `table.split.${size}`);
export const fitCommands = ['table.fit.contents', 'table.fit.window', 'table.fit.fixed'];
export const textCommands = ['tab', 'comma', 'semicolon', 'paragraph'].map(mark => `table.text.${mark}`);

const tableStyleOf = (table: LosslessNode) => attribute(first(first(table, 'tblPr'), 'tblStyle'), 'val');

const count = (id: string, label: string, value: number, most: number): FormField => ({
  id,
  label,
  kind: 'number',
  value,
  least: 1,
  most,
});

export const tableCommands: CommandArea = view => {
  const { document } = view.session;
  const canEdit = !view.readOnly;
  const cells = cellsToChange(document, view.selection);
  const enabled = canEdit && cells !== undefined;
  const insert = command(
    'insert.table',
    tr('Table'),
    size => {
      const [columns = 3, rows = 2] = (size ?? '').split('x').map(Number);
      view.apply({ op: 'insert_empty_table', rows: rows || 2, columns: columns || 3 });
    },
    { icon: 'Table', enabled: canEdit },
  );
  const fromText = command(
    'table.fromText',
    tr('Convert Text to Table'),
    () => view.apply({ op: 'text_to_table' }),
    { icon: 'TableAdd', enabled: canEdit && !cells && !isCaret(view.selection) },
  );
  const insertDialog = command(
    'insert.tableDialog',
    tr('Insert Table…'),
    () =>
      openForm(
        view,
        tr('Insert Table'),
        [
          {
            fields: [count('columns', tr('Columns'), 5, mostColumns), count('rows', tr('Rows'), 2, mostRows)],
          },
        ],
        ({ columns = 5, rows = 2 }) =>
          view.apply({
            op: 'insert_empty_table',
            rows: Math.round(Number(rows)),
            columns: Math.round(Number(columns)),
          }),
      ),
    { icon: 'TableAdd', enabled: canEdit },
  );
  if (!cells) return [insert, insertDialog, fromText];
  const { range, grid, table } = cells;
  const select = (id: string, label: string, more: Partial<CellRange>) =>
    command(id, label, () => {
      view.select(selectionOfCells(document, cells, { ...range, ...more }));
      view.focus();
    });
  const step = (id: string, label: string, edit: WordEditRecord, icon?: string) =>
    command(id, label, () => view.apply(edit), { enabled, ...(icon && { icon }) });
  const wholeRows = { columnStart: 0, columnEnd: columnCount(grid) - 1 };
  const wholeColumns = { rowStart: 0, rowEnd: grid.length - 1 };
  const width = sum(gridWidths(table).slice(range.columnStart, range.columnStart + 1)) / 20;
  const options = tableOptions(table);
  const firstRow = grid[0]![0]!.row;
  return [
    insert,
    insertDialog,
    fromText,
    step('table.rowAbove', tr('Insert Above'), { op: 'insert_rows', side: 'before' }, 'TableStackAbove'),
    step('table.rowBelow', tr('Insert Below'), { op: 'insert_rows', side: 'after' }, 'TableStackBelow'),
    step('table.columnLeft', tr('Insert Left'), { op: 'insert_columns', side: 'before' }, 'TableStackLeft'),
    step('table.columnRight', tr('Insert Right'), { op: 'insert_columns', side: 'after' }, 'TableStackRight'),
    step('table.insertCells', tr('Insert Cells'), { op: 'insert_table_cells' }),
    step(
      'table.deleteCells',
      tr('Delete Cells'),
      { op: 'delete_table_part', part: 'cells' },
      'TableCellsMerge',
    ),
    step(
      'table.deleteColumns',
      tr('Delete Columns'),
      { op: 'delete_table_part', part: 'columns' },
      'TableDeleteColumn',
    ),
    step('table.deleteRows', tr('Delete Rows'), { op: 'delete_table_part', part: 'rows' }, 'TableDeleteRow'),
    step('table.delete', tr('Delete Table'), { op: 'delete_table_part', part: 'table' }, 'TableDismiss'),
    select('table.selectCell', tr('Select Cell'), {}),
    select('table.selectColumn', tr('Select Column'), wholeColumns),
    select('table.selectRow', tr('Select Row'), wholeRows),
    select('table.select', tr('Select Table'), { ...wholeRows, ...wholeColumns }),
    step('table.merge', tr('Merge Cells'), { op: 'merge_table_cells' }, 'TableCellsMerge'),
    ...splitCommands.map(id => {
      const [columns = 2, rows = 1] = id.split('.')[2]!.split('x').map(Number);
      const label = tr('Split into {columns} × {rows}', { columns, rows });
      return command(id, label, () => view.apply({ op: 'split_table_cells', rows, columns }), { enabled });
    }),
    command(
      'table.splitCells',
      tr('Split Cells…'),
      () =>
        openForm(
          view,
          tr('Split Cells'),
          [{ fields: [count('columns', tr('Columns'), 2, mostColumns), count('rows', tr('Rows'), 1, 100)] }],
          ({ columns = 2, rows = 1 }) =>
            view.apply({
              op: 'split_table_cells',
              rows: Math.round(Number(rows)),
              columns: Math.round(Number(columns)),
            }),
        ),
      { enabled, icon: 'TableCellsSplit' },
    ),
    step('table.splitTable', tr('Split Table'), { op: 'split_table' }, 'TableSplit'),
    command(
      'table.distributeColumns',
      tr('Distribute Columns'),
      () => view.apply({ op: 'distribute_columns', shown: shownColumns(view, cells) }),
      { enabled, icon: 'TableResizeColumn' },
    ),
    command(
      'table.distributeRows',
      tr('Distribute Rows'),
      () => {
        const heights = heightsOfRows(view, cells);
        const isOne = range.rowStart === range.rowEnd;
        const some = isOne ? heights : heights.slice(range.rowStart, range.rowEnd + 1);
        view.apply({ op: 'distribute_rows', points: sum(some) / Math.max(1, some.length) });
      },
      { enabled, icon: 'TableResizeRow' },
    ),
    step('table.fit.contents', tr('AutoFit Contents'), { op: 'fit_table', to: 'contents' }),
    step('table.fit.window', tr('AutoFit Window'), { op: 'fit_table', to: 'window' }),
    step('table.fit.fixed', tr('Fixed Column Width'), { op: 'fit_table', to: 'fixed' }),
    command(
      'table.width',
      tr('Column Width'),
      text => {
        const points = readLength(text ?? '');
        if (points) view.apply({ op: 'set_column_width', points, shown: shownColumns(view, cells) });
      },
      { enabled, value: lengthText(width) },
    ),
    command(
      'table.height',
      tr('Row Height'),
      text => {
        const points = readLength(text ?? '');
        if (points !== undefined) view.apply({ op: 'set_row_height', points });
      },
      { enabled, value: lengthText(rowHeightAt(view, cells)) },
    ),
    command('table.headerRows', tr('Repeat Header Rows'), () => view.apply({ op: 'repeat_header_rows' }), {
      enabled,
      icon: 'TableFreezeRow',
      checked: isHeaderRow(firstRow),
    }),
    step('table.keepRows', tr('Keep Rows on One Page'), { op: 'break_rows', may: false }),
    step('table.breakRows', tr('Rows May Break across Pages'), { op: 'break_rows', may: true }),
    step('table.left', tr('Table at the Left'), { op: 'align_table', side: 'left' }, 'AlignLeft'),
    step(
      'table.center',
      tr('Table in the Middle'),
      { op: 'align_table', side: 'center' },
      'AlignCenterHorizontal',
    ),
    step('table.right', tr('Table at the Right'), { op: 'align_table', side: 'right' }, 'AlignRight'),
    ...places.flatMap(([place, down]) =>
      sides.map(([side, across]) =>
        step(`table.align.${place}.${side}`, tr('Align {place} {side}', { place: down, side: across }), {
          op: 'align_cells',
          vertical: place,
          horizontal: side,
        }),
      ),
    ),
    step(
      'table.turn.up',
      tr('Text Upwards'),
      { op: 'turn_cells', direction: 'btLr' },
      'TextDirectionRotate270Right',
    ),
    step(
      'table.turn.down',
      tr('Text Downwards'),
      { op: 'turn_cells', direction: 'tbRl' },
      'TextDirectionRotate90Right',
    ),
    step(
      'table.turn.none',
      tr('Text Upright'),
      { op: 'turn_cells', direction: 'lrTb' },
      'TextDirectionHorizontalLtr',
    ),
    command('table.shading', tr('Shading'), value => view.apply({ op: 'shade_cells', ...shadingOf(value) }), {
      enabled,
      icon: 'PaintBucket',
      value: 'none',
    }),
    command(
      'table.style',
      tr('Table Styles'),
      id => {
        if (id) view.apply({ op: 'apply_table_style', style: id });
      },
      { enabled, value: tableStyleOf(table) ?? '' },
    ),
    ...styleOptions.map(([id, label, name]) => {
      const isOn = name.startsWith('no') ? !options[name] : options[name];
      const change = { [name]: !options[name] };
      return command(id, label, () => view.apply({ op: 'set_table_options', ...change }), {
        enabled,
        checked: isOn,
        icon: isOn ? 'CheckboxChecked' : 'CheckboxUnchecked',
      });
    }),
    step(
      'table.sortUp',
      tr('Sort Ascending'),
      { op: 'sort_table', direction: 'up', locale: navigator.language },
      'TextSortAscending',
    ),
    step(
      'table.sortDown',
      tr('Sort Descending'),
      { op: 'sort_table', direction: 'down', locale: navigator.language },
      'TextSortDescending',
    ),
    command('table.properties', tr('Table Properties…'), () => openTableProperties(view, cells), {
      enabled,
      icon: 'TableSettings',
    }),
    step('table.text.tab', tr('Convert to Text (Tabs)'), { op: 'table_to_text', separator: 'tab' }),
    step('table.text.comma', tr('Convert to Text (Commas)'), { op: 'table_to_text', separator: 'comma' }),
    step('table.text.semicolon', tr('Convert to Text (Semicolons)'), {
      op: 'table_to_text',
      separator: 'semicolon',
    }),
    step('table.text.paragraph', tr('Convert to Text (Paragraphs)'), {
      op: 'table_to_text',
      separator: 'paragraph',
    }),
  ];
};

/** Colors of the theme travel as slot, tint and what they look like now. */
export function shadingOf(value: string | undefined) {
  if (!value || value === 'none') return { fill: 'none' };
  const [slot, change = '', color] = value.split(':');
  if (!color) return { fill: value };
  const isShade = change.startsWith('-');
  return {
    fill: color,
    fillTheme: slot!,
    ...(change && !isShade && { fillThemeTint: change }),
    ...(isShade && { fillThemeShade: change.slice(1) }),
  };
}
