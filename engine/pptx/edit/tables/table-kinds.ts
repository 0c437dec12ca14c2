// The operations on tables.
import { listOf, record, stringMatrix } from '#core/checks/list-checks.ts';
import { numberOrNull, optional, orNull, requireString, stringOrNull } from '#core/checks/value-checks.ts';
import { withColorNames } from '#drawing/colors/color-names.ts';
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
import type { CellPosition } from './cell-area.ts';
import { shareEdges, styleCell, type TableCellStyle } from './cell-style.ts';
import { type CellText, replaceTableValues, writeCellTexts } from './cell-text.ts';
import { insertTableIntoSlide, type TableInsert } from './new-table.ts';
import { cellAt, editTable } from './table-cells.ts';
import { resizeTable, type TableGeometry } from './table-size.ts';
import {
  restructureTable,
  type TableProperties,
  type TableStructure,
  writeTableProperties,
} from './table-structure.ts';

interface InTable {
  /** The shape id of the table's frame. */
  readonly frameId: string;
}

const sizes = optional(listOf(numberOrNull));

export const tableKinds = {
  'table.insert': kind<{
    readonly frameId?: string | null;
    readonly table: TableInsert;
    /** An empty placeholder that the table takes the place of. */
    readonly placeholderShapeId?: string | null;
  }>({
    fields: { frameId: stringOrNull, table: tableInsert, placeholderShapeId: stringOrNull },
    creates: ({ frameId }) => [frameId],
    run(scope, operation) {
      const { frameId, table, unit, placeholderShapeId } = operation;
      insertTableIntoSlide(scope, scope.partOf(operation), frameId, table, unit, placeholderShapeId);
    },
  }),
  'table.values': kind<
    InTable & {
      readonly values: readonly (readonly string[])[];
      readonly lockedCells?: readonly CellPosition[] | null;
    }
  >({
    fields: {
      frameId: requireString,
      values: stringMatrix,
      lockedCells: orNull(listOf(record(cellPosition))),
    },
    run(scope, operation) {
      const { frameId, values, lockedCells } = operation;
      replaceTableValues(scope, scope.partOf(operation), frameId, values, lockedCells ?? []);
    },
  }),
  'table.geometry': kind<InTable & TableGeometry>({
    fields: { frameId: requireString, columnWidths: sizes, rowHeights: sizes },
    run: (scope, operation) =>
      editTable(scope, scope.partOf(operation), operation.frameId, (table, frame) =>
        resizeTable(table, frame, operation, operation.unit),
      ),
  }),
  'table.structure': kind<InTable & TableStructure>({
    fields: {
      frameId: requireString,
      rows: tableLines,
      columns: tableLines,
      merge: orNull(cellArea),
      split: orNull(record(cellPosition)),
    },
    run: (scope, operation) =>
      editTable(scope, scope.partOf(operation), operation.frameId, (table, frame) =>
        restructureTable(table, frame, operation),
      ),
  }),
  'table.properties': kind<InTable & { readonly properties: TableProperties }>({
    fields: { frameId: requireString, properties: tableProperties },
    run: (scope, operation) =>
      editTable(scope, scope.partOf(operation), operation.frameId, table =>
        writeTableProperties(table, operation.properties),
      ),
  }),
  'table.cellText': kind<InTable & { readonly cells: readonly CellText[] }>({
    fields: { frameId: requireString, cells: listOf(record({ ...cellPosition, lines: textLines })) },
    run: (scope, operation) =>
      writeCellTexts(scope, scope.partOf(operation), operation.frameId, operation.cells),
  }),
  'table.cellStyle': kind<
    InTable & { readonly cells: readonly CellPosition[]; readonly style: TableCellStyle }
  >({
    fields: { frameId: requireString, cells: listOf(record(cellPosition)), style: tableCellStyle },
    run(scope, operation) {
      const part = scope.partOf(operation);
      const { frameId, cells } = operation;
      const style = withColorNames(operation.style, colorNames(scope.parts, part));
      const register = pictureRegister(scope.parts, part);
      editTable(scope, part, frameId, table => {
        for (const cell of cells) styleCell(cellAt(table, frameId, cell), style, register);
        if (style.borders !== undefined) shareEdges(table, cells);
      });
    },
  }),
};
