// The edits of tables. Those of cells, rows and columns go by the paragraphs in them.

import { namedAs } from '#core/checks/file-names.ts';
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  all,
  keyOf,
  must,
  numberRange,
  oneOf,
  optional,
  optionalBoolean,
  optionalString,
  requireBoolean,
  requireNonNegative,
  requireNonNegativeInteger,
  requireNumber,
  requirePositive,
  requireString,
  strictly,
  wholeNumberFrom,
} from '#core/checks/value-checks.ts';
import { namedColorPattern } from '#docx/edit/format/named-color.ts';
import {
  type BesideParagraph,
  besideChecks,
  placeBeside,
  sideOf,
} from '#docx/edit/records/beside-paragraph.ts';
import { always, kind } from '#docx/edit/records/edit-kind.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { BorderSpec } from '#docx/model/new-content.ts';
import type { TableOptions } from '#docx/read/tables/table-look.ts';
import { tr } from '#types/tr.ts';
import {
  alignCells,
  type BorderPreset,
  borderCells,
  type CellAlignment,
  type Shading,
  shadeCells,
  turnCells,
} from './commands/borders.ts';
import { deleteCells, deleteColumns, insertCells, insertColumns } from './commands/columns.ts';
import { insertTable, mostColumns } from './commands/create-table.ts';
import { type CellSeparator, deleteTable, tableToText } from './commands/delete-table.ts';
import { mergeCells, splitCells } from './commands/merge-and-split.ts';
import { deleteRows, insertRows, moveRows } from './commands/rows.ts';
import {
  alignTable,
  breakRows,
  distributeColumns,
  distributeRows,
  fitTable,
  repeatHeaderRows,
  setColumnWidth,
  setRowHeight,
  type TableFit,
} from './commands/sizes.ts';
import { sortRows } from './commands/sort-rows.ts';
import { splitTable } from './commands/split-table.ts';
import { tableBeside } from './commands/table-beside.ts';
import { textToTable } from './commands/text-to-table.ts';
import { applyTableStyle, setTableOptions } from './styles/apply-table-style.ts';
import {
  changeTableStyle,
  type TablePartChange,
  type TableStylePart,
  tableStyleParts,
} from './styles/change-table-style.ts';

/**
 * Both checks are needed: the first alone would let 2.5 through, the second alone 0.
 */
const count = all(requirePositive, requireNonNegativeInteger);
const widths = optional(listOf(requireNumber));
const side = oneOf('before', 'after');
const edge = oneOf('left', 'center', 'right');

/**
 * An empty text gives a paragraph without runs, not a run without text. Each cell covers one
 * column and one row, so insert_table never makes merged cells.
 */
const plainCell = (text: string) => ({
  blocks: [{ kind: 'paragraph', runs: text === '' ? [] : [{ text }] } as const],
  columns: 1,
  rows: 1,
});

type TablePart = 'cells' | 'rows' | 'columns' | 'table';
/**
 * Label and command of a part stand together, and `delete_table_part` takes its permitted values
 * from these keys, so a new part is added here and in `TablePart` alone. The labels are functions
 * so that `tr` runs when a step is named, not once while the module loads.
 */
const removals: Readonly<Record<TablePart, readonly [() => string, WordCommand]>> = {
  cells: [() => tr('Delete Cells'), deleteCells],
  rows: [() => tr('Delete Rows'), deleteRows],
  columns: [() => tr('Delete Columns'), deleteColumns],
  table: [() => tr('Delete Table'), deleteTable],
};

/**
 * As with `removals`, the keys are also the values that `fit_table` accepts, and the type demands
 * a label for each `TableFit`.
 */
const fits: Readonly<Record<TableFit, () => string>> = {
  contents: () => tr('AutoFit Contents'),
  window: () => tr('AutoFit Window'),
  fixed: () => tr('Fixed Column Width'),
};

/**
 * Shared by `border_cells` and by the `lines` of `change_table_style`, so both take the same
 * words. `as const` keeps the literal types, which `oneOf` needs to yield more than plain strings.
 */
const presets = [
  'all',
  'none',
  'outside',
  'inside',
  'top',
  'left',
  'bottom',
  'right',
  'insideH',
  'insideV',
] as const;
/**
 * Six digits behind a # are needed, in capitals or not: #fff2cc passes, while #FFC and FFF2CC
 * fail. The anchors keep longer texts out that merely contain a color.
 */
const fill = must(
  value => /^(?:none|#[\da-f]{6})$/i.test(String(value)),
  'must be a color such as #FFF2CC, or none',
);
/**
 * Here the word must match exactly, so Auto isn't taken for auto, unlike in the two patterns that
 * ignore case. What else passes is up to `namedColorPattern`.
 */
const colorOr = (word: string) =>
  must(
    value => value === word || namedColorPattern.test(String(value)),
    `must be a color such as #1F4E79, or ${word}`,
  );
/**
 * Colors of lines stand without the # that `fill` demands, as borders store them in documents:
 * 1F4E79. Whatever `namedColorPattern` matches passes too.
 */
const lineColor = must(
  value => /^(?:auto|[\da-f]{6})$/i.test(String(value)) || namedColorPattern.test(String(value)),
  'must be a color such as 1F4E79, or auto',
);
/**
 * `sz` counts eighths of a point and must be whole, so 4 is half a point and the thinnest step is
 * an eighth. `requireString` stands before `strictly` because the patterns test String(value),
 * which would turn a number such as 123456 into a fitting text.
 */
const lineSpec = record({
  style: all(requireString, namedAs('Border')),
  sz: requireNonNegativeInteger,
  color: all(requireString, strictly(lineColor)),
});

/**
 * Each key is the `op` of a record, as in { op: 'insert_columns', paragraph: 2, side: 'after' }.
 * `fields` checks the values that belong to the kind, `step` names the edit for people, and
 * `command` turns the values into what the session runs. A field that is added to the type needs
 * its check in `fields` as well.
 */
export const tableKinds = {
  insert_table: kind<{ readonly cells: readonly (readonly string[])[] } & BesideParagraph>({
    fields: { cells: listOf(listOf(requireString)), ...besideChecks },
    step: () => tr('Insert Table'),
    // What remains beside `cells` tells the place, and `sideOf` reads it from there. The texts
    // become cells row by row, in the order given.
    command: ({ cells, ...beside }) =>
      tableBeside(
        cells.map(row => row.map(plainCell)),
        sideOf(beside),
      ),
    place: placeBeside,
    help: 'Puts a table behind paragraph “after”, or in front of paragraph “before”; “cells” holds the texts of its rows.',
  }),
  insert_empty_table: kind<{ readonly rows: number; readonly columns: number }>({
    fields: { rows: count, columns: all(count, numberRange(1, 63)) },
    // Both numbers start at 1. The columns end at 63, the most that Word allows in a table; the
    // rows have no upper limit here.
    step: () => tr('Insert Table'),
    command: ({ rows, columns }) => insertTable(rows, columns),
    before: true,
    repeats: true,
    // insert_table makes it with texts.
    help: false,
  }),
  insert_rows: kind<{ readonly side: 'before' | 'after'; readonly count?: number }>({
    fields: { side, count: optional(count) },
    // The record speaks of before and after, while people read of above and below.
    step: ({ side }) => (side === 'before' ? tr('Insert Above') : tr('Insert Below')),
    // Without `count` the command gets undefined and goes by the selection: with two rows selected
    // it adds two.
    command: ({ side, count }) => insertRows(side, count),
    repeats: true,
    help: 'Adds rows to a table, before or after that of “paragraph”.',
  }),
  insert_columns: kind<{ readonly side: 'before' | 'after' }>({
    fields: { side },
    // For columns the same two words mean left and right.
    step: ({ side }) => (side === 'before' ? tr('Insert Left') : tr('Insert Right')),
    command: ({ side }) => insertColumns(side),
    repeats: true,
    help: 'Adds a column to a table, before or after that of “paragraph”.',
  }),
  insert_table_cells: kind({
    fields: {},
    step: () => tr('Insert Cells'),
    // `insertCells` is a command already and is handed over as it stands, whereas `insertRows` and
    // `insertColumns` have to be called to make one.
    command: () => insertCells,
    repeats: true,
    help: 'Pushes the cells down in which the paragraphs stand, and puts empty ones there.',
  }),
  delete_table_part: kind<{ readonly part: TablePart }>({
    fields: { part: keyOf(removals) },
    // The lookup can't miss, since `keyOf` admits just the keys of `removals`. The first entry is
    // a function and has to be called for its label.
    step: ({ part }) => removals[part][0](),
    // The second entry is the command itself, so it isn't called here.
    command: ({ part }) => removals[part][1],
    repeats: true,
    help: 'Deletes the rows, columns or cells of a table in which the paragraphs stand, or the whole table.',
  }),
  merge_table_cells: kind({
    fields: {},
    step: () => tr('Merge Cells'),
    // The range comes from the selection, not from a field, which is why `fields` is empty.
    command: () => mergeCells,
    repeats: true,
    help: 'Makes the cells from “paragraph” to “through” one.',
  }),
  split_table_cells: kind<{ readonly rows: number; readonly columns: number }>({
    fields: { rows: count, columns: count },
    step: () => tr('Split Cells'),
    // Rows come first: 1 and 2 put two cells side by side, 2 and 1 put one above the other. In the
    // first case, cells above or below in that column widen to two columns, so that the grid stays
    // whole.
    command: ({ rows, columns }) => splitCells(rows, columns),
    repeats: true,
    help: 'Divides the cell of the paragraph into rows and columns.',
  }),
  split_table: kind({
    fields: {},
    step: () => tr('Split Table'),
    // This one is called although it takes nothing: `splitTable` makes a command, while
    // `mergeCells` is one.
    command: () => splitTable(),
    repeats: true,
    help: 'Begins another table with the row of the paragraph.',
  }),
  move_rows: kind<{ readonly to: 'up' | 'down' }>({
    fields: { to: oneOf('up', 'down') },
    // Both directions are one kind, so the label has to follow the value.
    step: ({ to }) => (to === 'up' ? tr('Move Rows Up') : tr('Move Rows Down')),
    // A row that is tied to the next by a merged cell stays where it is.
    command: ({ to }) => moveRows(to),
    repeats: true,
    help: 'Takes table rows over the one before or behind them.',
  }),
  fit_table: kind<{ readonly to: TableFit }>({
    fields: { to: keyOf(fits) },
    // `to` picks the label here and is passed on unchanged to the command below, so the keys of
    // `fits` have to be the words that `fitTable` knows.
    step: ({ to }) => fits[to](),
    command: ({ to }) => fitTable(to),
    repeats: true,
    help: 'Has columns follow their contents or the window, or keep their widths.',
  }),
  /** `shown` are the widths that the columns have on the page, in points. */
  set_column_width: kind<{ readonly points: number; readonly shown?: readonly number[] }>({
    fields: { points: requirePositive, shown: widths },
    step: () => tr('Column Width'),
    // `shown` may be missing, and `setColumnWidth` then gets undefined. A record that is written
    // by hand can therefore leave it out, while a caller that knows the page can pass what it
    // measured.
    command: ({ points, shown }) => setColumnWidth(points, shown),
    repeats: true,
    help: 'Sets how wide the table column of the paragraph is.',
  }),
  set_row_height: kind<{ readonly points: number }>({
    fields: { points: requireNonNegative },
    step: () => tr('Row Height'),
    // 0 has a meaning of its own here, hence `requireNonNegative`; a column can't be 0 wide, so
    // `set_column_width` asks for a positive number.
    command: ({ points }) => setRowHeight(points),
    repeats: true,
    help: 'Sets how high the table rows of the paragraphs are at least; 0: as high as their text.',
  }),
  distribute_columns: kind<{ readonly shown?: readonly number[] }>({
    fields: { shown: widths },
    step: () => tr('Distribute Columns'),
    command: ({ shown }) => distributeColumns(shown),
    help: 'Makes the columns of a table equally wide.',
  }),
  distribute_rows: kind<{ readonly points: number }>({
    fields: { points: requirePositive },
    step: () => tr('Distribute Rows'),
    // Unlike in `set_row_height`, 0 is refused: a common height has to be a real one.
    command: ({ points }) => distributeRows(points),
    help: 'Makes table rows equally high.',
  }),
  repeat_header_rows: kind({
    fields: {},
    step: () => tr('Repeat Header Rows'),
    // The command goes by the table more than by the caret: with the caret in the third of three
    // rows, the first row is the one that is marked.
    command: () => repeatHeaderRows,
    repeats: true,
    help: 'Shows the table rows of the paragraphs, the first of their table, at the top of each page; or no longer.',
  }),
  break_rows: kind<{ readonly may: boolean }>({
    fields: { may: requireBoolean },
    // The label names the state that the edit brings about, so false reads as keeping rows on one
    // page.
    step: ({ may }) => (may ? tr('Rows May Break across Pages') : tr('Keep Rows on One Page')),
    command: ({ may }) => breakRows(may),
    repeats: true,
    help: 'Says whether table rows may be divided between two pages.',
  }),
  align_table: kind<{ readonly side: 'left' | 'center' | 'right' }>({
    fields: { side: edge },
    step: () => tr('Table Alignment'),
    command: ({ side }) => alignTable(side),
    repeats: true,
    help: 'Puts a table to one side of the page or in the middle.',
  }),
  align_cells: kind<{
    readonly vertical: CellAlignment;
    readonly horizontal: 'left' | 'center' | 'right';
  }>({
    fields: { vertical: oneOf('top', 'center', 'bottom'), horizontal: edge },
    step: () => tr('Cell Alignment'),
    // Both directions are required, so one record sets one of nine positions; a caller that wants
    // to change just one has to give the other as it is.
    command: ({ vertical, horizontal }) => alignCells(vertical, horizontal),
    repeats: true,
    help: 'Says where text stands in its table cells.',
  }),
  turn_cells: kind<{ readonly direction: 'lrTb' | 'btLr' | 'tbRl' }>({
    fields: { direction: oneOf('lrTb', 'btLr', 'tbRl') },
    step: () => tr('Text Direction'),
    command: ({ direction }) => turnCells(direction),
    repeats: true,
    help: 'Turns the text in table cells; lrTb isn’t turned.',
  }),
  shade_cells: kind<Shading>({
    fields: {
      fill: optional(all(requireString, strictly(fill))),
      fillPattern: optional(all(requireString, namedAs('Shd'))),
      fillPatternColor: optional(all(requireString, strictly(lineColor))),
      fillTheme: optional(all(requireString, namedAs('ThemeColor'))),
      fillThemeTint: optionalString,
      fillThemeShade: optionalString,
    },
    step: () => tr('Shading'),
    // The record is passed whole, because its fields are those of `Shading`. A new field of that
    // type reaches `shadeCells` without a change here, but needs a check above.
    command: shading => shadeCells(shading),
    repeats: true,
    help: 'Fills the cells in which the paragraphs stand: “fill” as #rrggbb or none.',
  }),
  border_cells: kind<{ readonly preset: BorderPreset; readonly line?: BorderSpec }>({
    fields: {
      preset: oneOf(...presets),
      line: optional(lineSpec),
    },
    step: () => tr('Borders'),
    // The line may be left out with any preset; `borderCells` then gets undefined in its place.
    command: ({ preset, line }) => borderCells(preset, line),
    repeats: true,
    help: 'Draws lines around table cells; “line” is such as { style: single, sz: 4 (eighths of a point), color: 1F4E79 }.',
  }),
  apply_table_style: kind<{ readonly style: string }>({
    fields: { style: requireString },
    step: () => tr('Table Style'),
    // The style is given by its name, not its id: “List Table 3 Accent 2” leads to
    // ListTable3-Accent2. `requireString` doesn't know the names; one that can't be found makes
    // the command throw a UserFacingError.
    command: ({ style }) => applyTableStyle(style),
    repeats: true,
    help: 'Gives the table of “paragraph” a style: one of the document’s own, Table Grid, Plain Table 1 to 5, or, with accents from 1 to 6, such as “Grid Table 4 Accent 1”, Grid Table or List Table 1 Light, 2, 3, 4, 5 Dark, 6 Colorful, 7 Colorful.',
  }),
  change_table_style: kind<TablePartChange & { readonly style: string; readonly part: TableStylePart }>({
    fields: {
      style: requireString,
      part: oneOf(...tableStyleParts),
      bold: optionalBoolean,
      italic: optionalBoolean,
      color: optional(colorOr('auto')),
      fill: optional(colorOr('none')),
      lines: optional(oneOf(...presets)),
      line: optional(lineSpec),
    },
    step: () => tr('Modify Table Style'),
    // `change` gathers what remains beside `style` and `part`. A value of false stays in it, so
    // “bold: false” is something else than no `bold` at all.
    command: ({ style, part, ...change }) => changeTableStyle(style, part, change),
    help: 'Changes a table style in all tables that have it. “part” is whole, firstRow, lastRow, firstCol, lastCol, a band such as band1Horz, or a corner such as nwCell; “lines” and “line” are those of border_cells.',
    anywhere: always,
  }),
  set_table_options: kind<Partial<TableOptions>>({
    fields: {
      firstRow: optionalBoolean,
      lastRow: optionalBoolean,
      firstColumn: optionalBoolean,
      lastColumn: optionalBoolean,
      noHBand: optionalBoolean,
      noVBand: optionalBoolean,
    },
    step: () => tr('Table Style Options'),
    // Each option is optional, and those that the record leaves out are missing from `change` too.
    command: change => setTableOptions(change),
    repeats: true,
    help: 'Says which parts of a table its style sets off; “noHBand” and “noVBand” take the stripes away.',
  }),
  sort_table: kind<{ readonly direction: 'up' | 'down'; readonly locale?: string }>({
    fields: { direction: oneOf('up', 'down'), locale: optionalString },
    step: ({ direction }) => (direction === 'up' ? tr('Sort Ascending') : tr('Sort Descending')),
    // The locale decides how texts are ordered, as with letters that carry accents. Without one,
    // American English is used, so the result doesn't depend on the machine.
    command: ({ direction, locale = 'en-US' }) => sortRows(direction, locale),
    repeats: true,
    help: 'Sorts the rows of a table by the column of “paragraph”.',
  }),
  table_to_text: kind<{ readonly separator: CellSeparator }>({
    fields: { separator: oneOf('tab', 'comma', 'semicolon', 'paragraph') },
    step: () => tr('Convert to Text'),
    command: ({ separator }) => tableToText(separator),
    repeats: true,
    help: 'Makes the table of the paragraph plain text, its cells divided by the separator.',
  }),
  text_to_table: kind<{ readonly columns?: number }>({
    fields: { columns: optional(wholeNumberFrom(1, mostColumns)) },
    step: () => tr('Convert Text to Table'),
    // The upper limit `mostColumns` is imported from the command for new tables, so both ways of
    // making a table share it. With 2 columns, three undivided paragraphs fill a row of two and a
    // row of one.
    command: ({ columns }) => textToTable(columns),
    repeats: true,
    help: 'Makes a table of paragraphs whose columns are divided by tabs, semicolons or commas; undivided ones fill rows of so many “columns”.',
  }),
};
