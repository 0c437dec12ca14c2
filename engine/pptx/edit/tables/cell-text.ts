// Writes the texts of table cells.
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { SlideTextLine } from '#drawing/model/text.ts';
import { getSlideSize } from '#pptx/building/slide-size/resize-slides.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { readShapeView } from '#pptx/edit/shapes/shape-view.ts';
import type { EditedLine } from '#pptx/edit/text/body/edited-line.ts';
import { withEquationCopy } from '#pptx/edit/text/body/equations.ts';
import { writeLines } from '#pptx/edit/text/body/write-lines.ts';
import type { TextPart } from '#pptx/edit/text/runs/run-values.ts';
import { textPartOf } from '#pptx/edit/text/text-part.ts';
import type { CellPosition } from './cell-area.ts';
import { cellAt, cellsOf, editTable } from './table-cells.ts';
import { restructureTable, type TableLine } from './table-structure.ts';

/** The new paragraphs of a cell. */
export interface CellText extends CellPosition {
  readonly lines: readonly EditedLine[];
}

/** Writes cells; what stayed of their texts keeps its markup. */
export function writeCellTexts(
  scope: EditScope,
  part: string,
  frameId: string,
  texts: readonly CellText[],
): void {
  const text = scope.text(part);
  const owner = shapeWithId(text, scope.shapeId(part, frameId));
  // The old paragraphs are read before the table is edited, as `writeCell` needs them beside the
  // new lines to keep the markup of what stayed. A frame without table data gives no rows.
  const rows = readShapeView(scope.parts, part, text, owner).tableData?.rowData ?? [];
  const surroundings = textPartOf(scope, part);
  editTable(scope, part, frameId, table => {
    for (const { row, column, lines } of texts) {
      const cell = cellAt(table, frameId, { row, column });
      writeCell(cell, rows[row]?.cells[column]?.paragraphs ?? [], lines, surroundings);
    }
  });
  // Runs after the cells are written, because it works on the part's new text.
  scope.rewrite(part, next => withEquationCopy(next, owner.id));
}

function writeCell(
  cell: LosslessNode,
  before: readonly SlideTextLine[],
  lines: readonly EditedLine[],
  part: TextPart,
): void {
  // A cell without a body, or with one that has no paragraph, gets a fresh body as its first
  // child. The old lines are then given as one empty line, to match the single `a:p` just created.
  let body = first(cell, 'txBody');
  if (body === undefined || elements(body, 'p').length === 0) {
    const rest = cell.children.filter(each => each !== body);
    body = create('a:txBody', {}, [create('a:bodyPr'), create('a:lstStyle'), create('a:p')]);
    cell.children = [body, ...rest];
    writeLines(body, [{ text: '', level: 0, runs: [] }], lines, part);
  } else writeLines(body, before, lines, part);
}

/**
 * Fills a table from a matrix of texts; null leaves a cell as it is. Without locked cells it gets as many rows and columns as
 * the matrix has.
 */
export function replaceTableValues(
  scope: EditScope,
  part: string,
  frameId: string,
  values: readonly (readonly (string | null)[])[],
  locked: readonly CellPosition[] = [],
): void {
  // With locked cells the table keeps its size. Values beyond its edge are then left out, since
  // the loop below goes over the table's cells and not over the matrix.
  if (locked.length === 0) fitTo(scope, part, frameId, values);
  const isLocked = (row: number, column: number) =>
    locked.some(cell => cell.row === row && cell.column === column);
  const texts: CellText[] = [];
  // This pass only collects the texts; `writeCellTexts` then writes them in an edit of its own.
  editTable(scope, part, frameId, table => {
    cellsOf(table).forEach((cells, row) => {
      cells.forEach((_, column) => {
        // A place that the matrix lacks counts as an empty text and clears the cell, while null
        // leaves the cell alone.
        const { [column]: text = '' } = values[row] ?? [];
        if (text === null || isLocked(row, column)) return;
        // The pair \r\n comes first in the pattern so that it counts as one break: "a\r\nb" gives
        // two lines, not three. An empty text gives one empty line.
        const lines = text.split(/\r\n|\r|\n/);
        texts.push({ row, column, lines: lines.map(line => ({ text: line })) });
      });
    });
  });
  writeCellTexts(scope, part, frameId, texts);
}

function fitTo(
  scope: EditScope,
  part: string,
  frameId: string,
  values: readonly (readonly (string | null)[])[],
): void {
  // Growing from 2 to 3 gives the sources 0, 1 and null, where null stands for a new line;
  // shrinking from 3 to 2 gives 0 and 1, so lines are dropped at the end.
  const lines = (count: number, wanted: number): TableLine[] =>
    Array.from({ length: wanted }, (_, index) => ({ source: index < count ? index : null }));
  editTable(scope, part, frameId, (table, frame) => {
    const cells = cellsOf(table);
    const columnCount = cells[0]?.length ?? 0;
    // The widest row sets the number of columns; shorter rows are filled up with empty cells.
    const wanted = Math.max(...values.map(row => row.length));
    // A table that already has the right size isn't restructured.
    if (cells.length === values.length && columnCount === wanted) return;
    const structure = {
      rows: lines(cells.length, values.length),
      columns: lines(columnCount, wanted),
    };
    restructureTable(table, frame, structure, getSlideSize(scope.builder)?.widthEmu);
  });
}
