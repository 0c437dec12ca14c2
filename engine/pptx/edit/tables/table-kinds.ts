// The operations on tables.
import { listOf, record, stringMatrix } from '#core/checks/list-checks.ts';
import {
  type Check,
  must,
  nullOr,
  optional,
  orNull,
  requireNumber,
  requireString,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { withColorNames } from '#drawing/colors/color-names.ts';
import { getSlideSize } from '#pptx/building/slide-size/resize-slides.ts';
import { toEmu } from '#pptx/edit/batch/operation.ts';
import { kind } from '#pptx/edit/batch/operation-kind.ts';
import {
  cellArea,
  cellPosition,
  tableCellStyle,
  tableInsert,
  tableLines,
  tableProperties,
} from '#pptx/edit/checks/tables/tables.ts';
import { textLines } from '#pptx/edit/checks/text/text-lines.ts';
import { pictureRegister } from '#pptx/edit/pictures/register-picture.ts';
import { colorNames } from '#pptx/edit/shapes/color-names.ts';
import { tr } from '#types/tr.ts';
import type { CellPosition } from './cell-area.ts';
import { shareEdges, styleCell, type TableCellStyle } from './cell-style.ts';
import { type CellText, replaceTableValues, writeCellTexts } from './cell-text.ts';
import { type CellDivision, divideCell } from './divide-cell.ts';
import { insertTableIntoSlide, type TableInsert } from './new-table.ts';
import { cellAt, editTable } from './table-cells.ts';
import { resizeTable, setFrameHeight, type TableGeometry } from './table-size.ts';
import {
  restructureTable,
  type TableProperties,
  type TableStructure,
  writeTableProperties,
} from './table-structure.ts';

/**
 * Shared by the operations that change a table already on a slide, which is why table.insert goes
 * without it: there the id may be missing. Where the id reaches editTable, the edit throws if the
 * shape isn't a graphic frame with a table in it.
 */
interface InTable {
  /** The shape id of the table's frame. */
  readonly frameId: string;
}

/** No table has more rows or columns than that in other programs. */
const divided = must(
  value => Number.isSafeInteger(value) && Number(value) >= 1 && Number(value) <= 75,
  'must be a number of cells from 1 to 75',
);
/**
 * Neither sign nor count is checked here. resizeTable passes over widths of 0 or less, negative
 * heights and entries past the last column or row, and lines without an entry keep their size.
 */
const sizes = optional(listOf(nullOr(requireNumber)));

/** Rows of texts; an empty cell may be null, as in workbooks. */
const cellValues: Check<readonly (readonly (string | number | null)[])[]> = (errors, value, path) => {
  // Null and numbers are allowed here but are no strings, so the check sees an empty text in their
  // place. Any other value, such as true, goes through unchanged for stringMatrix to judge.
  const isCell = (cell: unknown) => cell === null || typeof cell === 'number';
  const rows = Array.isArray(value) ? value : undefined;
  // Builds a copy for the check alone; the operation keeps its nulls and numbers until run turns
  // them into texts. A row that is no list is passed on as it is, so that its error is still
  // found.
  const texts = rows?.map(row => (Array.isArray(row) ? row.map(cell => (isCell(cell) ? '' : cell)) : row));
  stringMatrix(errors, texts ?? value, path);
};

export const tableKinds = {
  'table.insert': kind<{
    readonly frameId?: string | null;
    readonly table: TableInsert;
    /** An empty placeholder that the table takes the place of. */
    readonly placeholderShapeId?: string | null;
  }>({
    fields: { frameId: stringOrNull, table: tableInsert, placeholderShapeId: stringOrNull },
    // Gives just the id that was asked for, which may be null or missing. The id that insertFrame
    // settles on is not handed back by run.
    creates: ({ frameId }) => [frameId],
    step: () => tr('Insert Table'),
    run(scope, operation) {
      const { frameId, table, unit, placeholderShapeId } = operation;
      // Lengths are still in the operation's unit here; tableFrame turns them into EMU. Given
      // columnWidths count only if there are as many as the longest row has cells, otherwise the
      // width is split evenly: 600 over two columns makes 300 each. Shorter rows are filled up
      // with empty cells.
      insertTableIntoSlide(scope, scope.partOf(operation), frameId, table, unit, placeholderShapeId);
    },
    help: 'Adds a table.',
    example: {
      frameId: 'sales',
      table: {
        left: 60,
        top: 150,
        width: 600,
        height: 120,
        firstRow: true,
        bandRow: true,
        values: [
          ['Quarter', 'Sales'],
          ['Q1', '12'],
        ],
      },
    },
  }),
  'table.values': kind<
    InTable & {
      readonly values: readonly (readonly (string | number | null)[])[];
      readonly lockedCells?: readonly CellPosition[] | null;
    }
  >({
    fields: {
      frameId: requireString,
      values: cellValues,
      lockedCells: orNull(listOf(record(cellPosition))),
    },
    step: () => tr('Table'),
    run(scope, operation) {
      const { frameId, values, lockedCells } = operation;
      // Null must not become the text "null", since it means that the cell stays as it is. The
      // number 15 becomes "15", and an empty string stays one and empties the cell.
      const texts = values.map(row => row.map(value => (value === null ? null : String(value))));
      replaceTableValues(scope, scope.partOf(operation), frameId, texts, lockedCells ?? []);
    },
    help: 'Replaces the texts of a table; null leaves a cell as it is, “” empties it.',
    example: {
      frameId: 'sales',
      values: [
        ['Quarter', 'Sales'],
        ['Q2', '15'],
      ],
    },
  }),
  'table.geometry': kind<InTable & TableGeometry>({
    fields: { frameId: requireString, columnWidths: sizes, rowHeights: sizes },
    step: () => tr('Size'),
    // The whole operation serves as the geometry. The frame is fitted to the sums of widths and
    // heights afterwards, so it follows even when a single column changes.
    run: (scope, operation) =>
      editTable(scope, scope.partOf(operation), operation.frameId, (table, frame) =>
        resizeTable(table, frame, operation, operation.unit),
      ),
    help: 'Sets how wide the columns of a table are, and how high its rows; null leaves one as it is.',
    example: { frameId: 'sales', columnWidths: [200, null], rowHeights: [40] },
  }),
  'table.structure': kind<InTable & TableStructure>({
    fields: {
      frameId: requireString,
      rows: tableLines,
      columns: tableLines,
      merge: orNull(cellArea),
      split: orNull(record(cellPosition)),
    },
    step: () => tr('Table Layout'),
    // Rows and columns are rebuilt first, then the split and then the merge are done, so both name
    // places in the new table. The slide width limits growth by new columns: on a slide 1000 wide,
    // a table at 100 that grows from 700 to 950 is scaled down to 800. Without a known slide size
    // nothing is narrowed.
    run: (scope, operation) =>
      editTable(scope, scope.partOf(operation), operation.frameId, (table, frame) =>
        restructureTable(table, frame, operation, getSlideSize(scope.builder)?.widthEmu),
      ),
    help: 'Adds, deletes and moves rows and columns, by the place that each comes from (null: an empty one), and merges or splits cells.',
    example: { frameId: 'sales', rows: [{ source: 0 }, { source: null }, { source: 1 }] },
  }),
  'table.divideCell': kind<InTable & CellDivision>({
    fields: { frameId: requireString, ...cellPosition, columns: divided, rows: divided },
    step: () => tr('Split Cells'),
    // Dividing a single cell in two adds a column that halves the width of the old one, and cells
    // above and below span both. A cell that already spans three columns needs no new one: its
    // parts get one and two columns.
    run: (scope, operation) =>
      editTable(scope, scope.partOf(operation), operation.frameId, (table, frame) =>
        divideCell(table, frame, operation),
      ),
    help: 'Divides a cell into several beside and below each other; all others stay as they are.',
    example: { frameId: 'sales', row: 0, column: 1, columns: 2, rows: 1 },
  }),
  'table.properties': kind<InTable & { readonly properties: TableProperties }>({
    fields: { frameId: requireString, properties: tableProperties },
    step: () => tr('Table Style'),
    // True switches a flag on, false removes it and a missing one stays. A null tableStyleId takes
    // the style away, whereas a missing one keeps it.
    run: (scope, operation) =>
      editTable(scope, scope.partOf(operation), operation.frameId, table =>
        writeTableProperties(table, operation.properties),
      ),
    help: 'Gives a table a style, and says which of its rows and columns are set off.',
    example: { frameId: 'sales', properties: { firstCol: true, bandRow: false } },
  }),
  'table.cellText': kind<
    InTable & {
      readonly cells: readonly CellText[];
      /** How high the table is drawn with these texts. Its rows keep their own heights, below which they never shrink. */
      readonly height?: number;
    }
  >({
    fields: {
      frameId: requireString,
      cells: listOf(record({ ...cellPosition, lines: textLines })),
      height: optional(requireNumber),
    },
    step: () => tr('Table'),
    run(scope, operation) {
      const { frameId, cells, height, unit } = operation;
      const part = scope.partOf(operation);
      writeCellTexts(scope, part, frameId, cells);
      // Changes the height of the frame and no row. A later edit that calls fitFrame sets it back
      // to the sum of the row heights, if that is above 0.
      if (height !== undefined)
        editTable(scope, part, frameId, (_, frame) => setFrameHeight(frame, toEmu(height, unit)));
    },
    // table.values writes texts.
    help: false,
  }),
  'table.cellStyle': kind<
    InTable & { readonly cells: readonly CellPosition[]; readonly style: TableCellStyle }
  >({
    fields: { frameId: requireString, cells: listOf(record(cellPosition)), style: tableCellStyle },
    step: () => tr('Format'),
    run(scope, operation) {
      const part = scope.partOf(operation);
      const { frameId, cells } = operation;
      const style = withColorNames(operation.style, colorNames(scope.parts, part));
      const register = pictureRegister(scope.parts, part);
      editTable(scope, part, frameId, table => {
        // A place outside the table throws. Inside a merged area, the cell at exactly this place
        // is styled, not the first one of the area.
        for (const cell of cells) styleCell(cellAt(table, frameId, cell), style, register);
        // Runs once, after the loop, so that chosen cells lying side by side have all been styled
        // by then.
        if (style.borders !== undefined) shareEdges(table, cells);
      });
    },
    help: 'Fills and borders cells of a table, and says where text stands in them.',
    example: {
      frameId: 'sales',
      cells: [{ row: 0, column: 1 }],
      style: { fill: { type: 'solid', color: 'theme:accent2' }, verticalAlign: 'middle' },
    },
  }),
};
