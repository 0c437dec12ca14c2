// Tables: putting them in, and all that can be done with their rows, columns and cells.

import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { isCaret, type WordSelection } from '#docx/edit/document/positions.ts';
import type { WordEditRecord } from '#docx/edit/records/edit-kinds.ts';
import { mostColumns, mostRows } from '#docx/edit/tables/commands/create-table.ts';
import { fitTable, isHeaderRow, keepShownGrid } from '#docx/edit/tables/commands/sizes.ts';
import { separatorIn } from '#docx/edit/tables/commands/text-to-table.ts';
import { sum } from '#docx/edit/tables/grid/column-widths.ts';
import { cellsToChange, selectionOfCells } from '#docx/edit/tables/grid/table-at.ts';
import { type CellRange, columnCount } from '#docx/edit/tables/grid/table-grid.ts';
import { tableOptions } from '#docx/edit/tables/styles/apply-table-style.ts';
import type { TableOptions } from '#docx/read/tables/table-look.ts';
import { always, type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import type { TableLinesSource, TablePart, TableStyleSource } from '#pages/shared/commands/table-commands.ts';
import type { FormField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { lengthText, readLength } from '#pages/shared/settings/lengths.ts';
import { region } from '#pages/shared/settings/settings.ts';
import { apply, editable } from '#pages/word/commands/command-list.ts';
import { openTableProperties } from '#pages/word/dialogs/table-properties.ts';
import { openTableStyle } from '#pages/word/dialogs/table-style-dialog.ts';
import { heightsOfRows, rowHeightAt, shownColumns, shownWidthAt } from '#pages/word/tables/table-places.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { tr } from '#types/tr.ts';

/**
 * Turns what a person can do with tables into commands, mostly by handing an edit record to
 * `view.apply`. Short lists near the top yield both the ids that are exported for menus and the
 * commands themselves. Commands for existing tables share the facts from `tableFacts`, the cells
 * to change, while those that create a table need only an editable view. `tableLinesSource` and
 * `tableStyleSource` offer the same edits in the form that the shared table controls expect. Where
 * an edit depends on sizes on the page, these are measured first and passed along.
 */
const verticals = [
  ['top', tr('Top')],
  ['center', tr('Middle')],
  ['bottom', tr('Bottom')],
] as const;
const horizontals = [
  ['left', tr('Left')],
  ['center', tr('Center')],
  ['right', tr('Right')],
] as const;

/** Where text stands in cells. */
const cellPlaces = verticals.flatMap(([vertical, place]) =>
  horizontals.map(([horizontal, side]) => ({
    id: `table.align.${vertical}.${horizontal}`,
    label: tr('Align {place} {side}', { place, side }),
    vertical,
    horizontal,
  })),
);

/**
 * Columns come first, then rows: `[3, 1]` becomes `table.split.3x1` and makes three cells side by
 * side.
 */
const splits = [
  [2, 1],
  [3, 1],
  [4, 1],
  [1, 2],
  [1, 3],
  [2, 2],
] as const;

const separators = [
  ['tab', tr('Convert to Text (Tabs)')],
  ['comma', tr('Convert to Text (Commas)')],
  ['semicolon', tr('Convert to Text (Semicolons)')],
  ['paragraph', tr('Convert to Text (Paragraphs)')],
] as const;

/**
 * Nine ids, line by line from `table.align.top.left` to `table.align.bottom.right`.
 */
export const cellAlignCommands = cellPlaces.map(({ id }) => id);
/**
 * These ids are written out by hand, unlike the derived lists around them, so they must be kept
 * equal to those in `tableCommands`.
 */
export const deleteCommands = [
  'table.deleteCells',
  'table.deleteColumns',
  'table.deleteRows',
  'table.delete',
];
export const selectCommands = ['table.selectCell', 'table.selectColumn', 'table.selectRow', 'table.select'];
export const splitCommands = splits.map(([columns, rows]) => `table.split.${columns}x${rows}`);
export const fitCommands = ['table.fit.contents', 'table.fit.window', 'table.fit.fixed'];
export const textCommands = separators.map(([separator]) => `table.text.${separator}`);

const tableStyleOf = (table: LosslessNode) => attribute(first(first(table, 'tblPr'), 'tblStyle'), 'val');

const count = (id: string, label: string, value: number, most: number): FormField => ({
  id,
  label,
  kind: 'number',
  value,
  least: 1,
  most,
});

/**
 * The parameter `mostRows` hides the import of the same name, so each caller sets its own limit:
 * inserting passes the imported one, splitting passes 100. The limit for columns is the same for
 * both.
 */
const sizeFields = (columns: number, rows: number, mostRows: number) => [
  {
    fields: [
      count('columns', tr('Columns'), columns, mostColumns),
      count('rows', tr('Rows'), rows, mostRows),
    ],
  },
];

/**
 * The form and the size text can both carry fractions, so the numbers are rounded here, in the one
 * place both pass through.
 */
const insertTable = (view: WordWriting, columns: number, rows: number) =>
  view.apply({ op: 'insert_empty_table', rows: Math.round(rows), columns: Math.round(columns) });

/**
 * The defaults of 5 and 2 stand twice, as what the form shows and as what is used for a value it
 * doesn't hand back. Change them together.
 */
const openInsertTable = (view: WordWriting) =>
  openForm(view, tr('Insert Table'), sizeFields(5, 2, mostRows), ({ columns = 5, rows = 2 }) =>
    insertTable(view, Number(columns), Number(rows)),
  );

/** Paragraphs that nothing divides, such as those of pictures, may stand side by side. */
function convertText(view: WordWriting): void {
  const { session, selection } = view;
  // With a separator in the text, or just one paragraph, the edit goes off without a number of
  // columns. Otherwise nothing in the text tells how wide the table should be, so the form asks.
  if (separatorIn(session.document, selection) || isOneParagraph(selection)) {
    view.apply({ op: 'text_to_table' });
    return;
  }
  const fields = [count('columns', tr('Columns'), 1, mostColumns)];
  openForm(view, tr('Convert Text to Table'), [{ fields }], ({ columns = 1 }) =>
    view.apply({ op: 'text_to_table', columns: Math.round(Number(columns)) }),
  );
}

const isOneParagraph = ({ anchor, focus }: WordSelection) => anchor.paragraph === focus.paragraph;

export const insertTableCommands = commandTable(editable, [
  {
    id: 'insert.table',
    label: tr('Table'),
    icon: 'Table',
    run({ view }, size = '') {
      // The size is columns by rows: `4x3` gives four columns and three rows. A part that is
      // missing, zero or not a number falls back to 3 columns or 2 rows.
      const [columns, rows] = size.split('x').map(Number);
      insertTable(view, columns || 3, rows || 2);
    },
  },
  {
    id: 'insert.tableDialog',
    label: tr('Insert Table…'),
    icon: 'TableAdd',
    run: ({ view }) => openInsertTable(view),
  },
  {
    id: 'table.fromText',
    label: tr('Convert Text to Table'),
    icon: 'TableAdd',
    // Needs selected text outside a table: a mere caret leaves nothing to convert.
    now: ({ enabled, view }) => ({ enabled: enabled && !cellsOf(view) && !isCaret(view.selection) }),
    run: ({ view }) => convertText(view),
  },
]);

const cellsOf = (view: WordWriting) => cellsToChange(view.session.document, view.selection);

/** The selected cells, or the one with the caret. */
function tableFacts(view: WordWriting) {
  const cells = cellsOf(view);
  return cells && { view, cells, enabled: view.mayEdit };
}

type Facts = NonNullable<ReturnType<typeof tableFacts>>;
type Row = CommandRow<Facts>;

/**
 * `extent` names only the bounds that differ from the current range. For a selection in rows 1 to
 * 2, `wholeRows` replaces the column bounds and leaves rows 1 to 2 as they are, and an empty
 * object keeps the cells as they stand.
 */
const selects = (id: string, label: string, extent: (cells: Facts['cells']) => Partial<CellRange>): Row => ({
  id,
  label,
  now: always,
  run({ view, cells }) {
    view.select(selectionOfCells(view.session.document, cells, { ...cells.range, ...extent(cells) }));
    view.focus();
  },
});

/**
 * Ends of a range are inclusive, hence the minus one: four columns run from 0 to 3.
 */
const wholeRows = ({ grid }: Facts['cells']) => ({ columnStart: 0, columnEnd: columnCount(grid) - 1 });
const wholeColumns = ({ grid }: Facts['cells']) => ({ rowStart: 0, rowEnd: grid.length - 1 });

const edits = (id: string, label: string, edit: WordEditRecord, icon?: string): Row => ({
  id,
  label,
  icon,
  run: apply(edit),
});

const openSplitCells = (view: WordWriting) =>
  openForm(view, tr('Split Cells'), sizeFields(2, 1, 100), ({ columns = 2, rows = 1 }) =>
    view.apply({
      op: 'split_table_cells',
      rows: Math.round(Number(rows)),
      columns: Math.round(Number(columns)),
    }),
  );

/**
 * Maps the side that a person picks to the edit: above and left are both `before`, on different
 * axes.
 */
const sides = {
  above: { op: 'insert_rows', side: 'before' },
  below: { op: 'insert_rows', side: 'after' },
  left: { op: 'insert_columns', side: 'before' },
  right: { op: 'insert_columns', side: 'after' },
} as const;

/** Other programs go by the stored grid: it gets the widths that the page found for the text, in the same step. */
function fitContents(view: WordWriting): void {
  // Both edits below carry this same key, which makes them one step. The time in it keeps a later
  // run from joining this one.
  const joins = `fit ${performance.now()}`;
  view.edit(tr('AutoFit'), fitTable('contents'), { joins });
  // Read again after the first edit, so that the widths are measured on the table as fitted and
  // not on cells found before it.
  const cells = tableFacts(view)?.cells;
  if (cells) view.edit(tr('AutoFit'), keepShownGrid(shownColumns(view, cells)), { joins });
}

function distributeRows({ view, cells }: Facts): void {
  const { rowStart, rowEnd } = cells.range;
  const heights = heightsOfRows(view, cells);
  // A range within a single row means all rows of the table. Otherwise only the selected ones
  // count: rows 1 to 2 of heights 10, 20, 40 and 15 give 20 and 40, so each becomes 30 points.
  const some = rowStart === rowEnd ? heights : heights.slice(rowStart, rowEnd + 1);
  // The lower limit of one avoids a division by zero when no heights were found.
  view.apply({ op: 'distribute_rows', points: sum(some) / Math.max(1, some.length) });
}

/**
 * Gives nothing outside a table. The steps passed in are ignored, since the edits go by the view's
 * selection. `distribute` is the exception: it measures the cells that were found when the source
 * was made, so a source shouldn't be kept across a change of selection.
 */
export function tableLinesSource(view: WordWriting): TableLinesSource | undefined {
  const facts = tableFacts(view);
  return (
    facts && {
      enabled: facts.enabled,
      inCells: true,
      canMerge: true,
      insertLines: (_step, side) => view.apply(sides[side]),
      deleteLines: (_step, part) => view.apply({ op: 'delete_table_part', part }),
      merge: () => view.apply({ op: 'merge_table_cells' }),
      distribute: (_step, axis) =>
        axis === 'rows'
          ? distributeRows(facts)
          : view.apply({ op: 'distribute_columns', shown: shownColumns(view, facts.cells) }),
    }
  );
}

/** Bands are stored the other way round: as missing. */
const storedParts: Readonly<Record<TablePart, keyof TableOptions>> = {
  headerRow: 'firstRow',
  totalRow: 'lastRow',
  bandedRows: 'noHBand',
  firstColumn: 'firstColumn',
  lastColumn: 'lastColumn',
  bandedColumns: 'noVBand',
};

export function tableStyleSource(view: WordWriting): TableStyleSource | undefined {
  const cells = cellsOf(view);
  if (!cells) return undefined;
  const options = tableOptions(cells.table);
  // For names starting with `no` the comparison is with false: `noHBand: true` means that banded
  // rows are off, while `firstRow: true` means that the header row is on.
  const isOn = (stored: keyof TableOptions) => options[stored] === !stored.startsWith('no');
  return {
    enabled: view.mayEdit,
    parts: Object.fromEntries(
      Object.entries(storedParts).map(([part, stored]) => [part, isOn(stored)]),
    ) as Record<TablePart, boolean>,
    showPart: part => {
      const stored = storedParts[part];
      // Flipping needs no regard for the inverted names, because the stored value is turned over,
      // whichever way round it is meant.
      view.apply({ op: 'set_table_options', [stored]: !options[stored] });
    },
  };
}

/**
 * Rows made with `edits` carry a fixed record. Those written out have to read the page, the table
 * or a typed value at the time they run.
 */
export const tableCommands = commandTable(tableFacts, [
  edits('table.insertCells', tr('Insert Cells'), { op: 'insert_table_cells' }),
  edits(
    'table.deleteCells',
    tr('Delete Cells'),
    { op: 'delete_table_part', part: 'cells' },
    'TableCellsMerge',
  ),
  edits('table.delete', tr('Delete Table'), { op: 'delete_table_part', part: 'table' }, 'TableDismiss'),
  selects('table.selectCell', tr('Select Cell'), () => ({})),
  selects('table.selectColumn', tr('Select Column'), wholeColumns),
  selects('table.selectRow', tr('Select Row'), wholeRows),
  selects('table.select', tr('Select Table'), cells => ({ ...wholeRows(cells), ...wholeColumns(cells) })),
  ...splits.map(([columns, rows]) =>
    edits(`table.split.${columns}x${rows}`, tr('Split into {columns} × {rows}', { columns, rows }), {
      op: 'split_table_cells',
      rows,
      columns,
    }),
  ),
  {
    id: 'table.splitCells',
    label: tr('Split Cells…'),
    icon: 'TableCellsSplit',
    run: ({ view }) => openSplitCells(view),
  },
  edits('table.splitTable', tr('Split Table'), { op: 'split_table' }, 'TableSplit'),
  { id: 'table.fit.contents', label: tr('AutoFit Contents'), run: ({ view }) => fitContents(view) },
  edits('table.fit.window', tr('AutoFit Window'), { op: 'fit_table', to: 'window' }),
  edits('table.fit.fixed', tr('Fixed Column Width'), { op: 'fit_table', to: 'fixed' }),
  {
    id: 'table.width',
    label: tr('Column Width'),
    now: ({ view, cells }) => ({ value: lengthText(shownWidthAt(view, cells)) }),
    run({ view, cells }, text = '') {
      const points = readLength(text);
      // Both unreadable text and a width of zero are passed over. The shown widths go along, so
      // the edit can start from what the page displays.
      if (points) view.apply({ op: 'set_column_width', points, shown: shownColumns(view, cells) });
    },
  },
  {
    id: 'table.height',
    label: tr('Row Height'),
    now: ({ view, cells }) => ({ value: lengthText(rowHeightAt(view, cells)) }),
    run({ view }, text = '') {
      const points = readLength(text);
      // Unlike with the width, zero is let through here, and only text that can't be read is
      // dropped.
      if (points !== undefined) view.apply({ op: 'set_row_height', points });
    },
  },
  {
    id: 'table.headerRows',
    label: tr('Repeat Header Rows'),
    icon: 'TableFreezeRow',
    // The table's very first row decides the check mark, wherever the selection is. This relies on
    // the grid having at least one row with a cell.
    now: ({ cells }) => ({ checked: isHeaderRow(cells.grid[0]![0]!.row) }),
    run: apply({ op: 'repeat_header_rows' }),
  },
  edits('table.keepRows', tr('Keep Rows on One Page'), { op: 'break_rows', may: false }),
  edits('table.breakRows', tr('Rows May Break across Pages'), { op: 'break_rows', may: true }),
  edits('table.left', tr('Table at the Left'), { op: 'align_table', side: 'left' }, 'AlignLeft'),
  edits(
    'table.center',
    tr('Table in the Middle'),
    { op: 'align_table', side: 'center' },
    'AlignCenterHorizontal',
  ),
  edits('table.right', tr('Table at the Right'), { op: 'align_table', side: 'right' }, 'AlignRight'),
  ...cellPlaces.map(({ id, label, vertical, horizontal }) =>
    edits(id, label, { op: 'align_cells', vertical, horizontal }),
  ),
  edits(
    'table.turn.up',
    tr('Text Upwards'),
    { op: 'turn_cells', direction: 'btLr' },
    'TextDirectionRotate270Right',
  ),
  edits(
    'table.turn.down',
    tr('Text Downwards'),
    { op: 'turn_cells', direction: 'tbRl' },
    'TextDirectionRotate90Right',
  ),
  edits(
    'table.turn.none',
    tr('Text Upright'),
    { op: 'turn_cells', direction: 'lrTb' },
    'TextDirectionHorizontalLtr',
  ),
  {
    id: 'table.shading',
    label: tr('Shading'),
    icon: 'PaintBucket',
    // The control reports `none` whatever the cells are filled with.
    now: () => ({ value: 'none' }),
    run: ({ view }, color) => view.apply({ op: 'shade_cells', ...shadingOf(color) }),
  },
  {
    id: 'table.style',
    label: tr('Table Styles'),
    now: ({ cells }) => ({ value: tableStyleOf(cells.table) ?? '' }),
    run({ view }, style) {
      // Called without a style, it leaves the table as it is.
      if (style) view.apply({ op: 'apply_table_style', style });
    },
  },
  {
    id: 'table.modifyStyle',
    label: tr('Modify Table Style…'),
    icon: 'TableEdit',
    // Without a given style, the one that the table names is opened, looked up at each run.
    run: ({ view, cells }, style = tableStyleOf(cells.table)) => openTableStyle(view, cells, style),
  },
  sorts('table.sortUp', tr('Sort Ascending'), 'up', 'TextSortAscending'),
  sorts('table.sortDown', tr('Sort Descending'), 'down', 'TextSortDescending'),
  {
    id: 'table.properties',
    label: tr('Table Properties…'),
    icon: 'TableSettings',
    run: ({ view, cells }) => openTableProperties(view, cells),
  },
  ...separators.map(([separator, label]) =>
    edits(`table.text.${separator}`, label, { op: 'table_to_text', separator }),
  ),
]);

/**
 * Has to stay a function declaration: `tableCommands` calls it while the module is still loading,
 * before this line is reached, and a `const` would not be set by then.
 */
function sorts(id: string, label: string, direction: 'up' | 'down', icon: string): Row {
  return {
    id,
    label,
    icon,
    // The region is read when the command runs, so sorting follows the setting of that moment.
    run: ({ view }) => view.apply({ op: 'sort_table', direction, locale: region() }),
  };
}

/** Colors of the theme travel as slot, tint and what they look like now. */
function shadingOf(value: string | undefined) {
  if (!value || value === 'none') return { fill: 'none' };
  // For example, `accent1:-BF:2F5496` gives the fill `2F5496`, the slot `accent1` and the shade
  // `BF`. With `accent1:99:B4C6E7` the `99` becomes a tint, and with nothing between the colons
  // neither is set.
  const [slot, change = '', color] = value.split(':');
  // A plain color has no third piece and is passed on whole, without a slot of the theme.
  if (!color) return { fill: value };
  // Tint and shade share one place in the text; a leading minus marks the shade and is cut off
  // before it is stored.
  const isShade = change.startsWith('-');
  return {
    fill: color,
    fillTheme: slot!,
    ...(change && !isShade && { fillThemeTint: change }),
    ...(isShade && { fillThemeShade: change.slice(1) }),
  };
}
