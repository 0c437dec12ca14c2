// Changes the paragraphs of a shape or table cell as the deck model has them, wherever they are stored.
import type { SlideTextLine } from '#drawing/model/text.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import type { OperationHead } from '#pptx/edit/batch/operation.ts';
import { lendLooksToSlides } from '#pptx/edit/masters/level-styles.ts';
import { shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { readShapeView } from '#pptx/edit/shapes/shape-view.ts';
import type { CellPosition } from '#pptx/edit/tables/cell-area.ts';
import { writeCellTexts } from '#pptx/edit/tables/cell-text.ts';
import type { ParagraphRange } from './paragraph-edits.ts';
import { type Levels, levelsOf } from './paragraphs/other-level.ts';
import { writeShapeText } from './write-shape-text.ts';

/** Which paragraphs are meant. */
export interface TextPlaces {
  readonly shapeId: string;
  /** Of a table. */
  readonly cell?: CellPosition;
  /** The first and the last one; all without it. */
  readonly paragraphs?: ParagraphRange;
}

type Lines = readonly SlideTextLine[];

/** Hands over the paragraphs that are meant, and what text looks like on each level; writes what comes back. */
export function changeLines(
  scope: EditScope,
  operation: OperationHead & TextPlaces,
  change: (lines: Lines, levels: Levels) => Lines,
): void {
  const part = scope.partOf(operation);
  const { shapeId, cell, paragraphs, target } = operation;
  const text = scope.text(part);
  const shape = readShapeView(scope.parts, part, text, shapeWithId(text, scope.shapeId(part, shapeId)));
  if (shape.tableData && !cell && !paragraphs) {
    const cells = shape.tableData.rowData.flatMap((each, row) =>
      each.cells.flatMap(({ paragraphs: lines, isMerged }, column) =>
        isMerged || lines.length === 0 ? [] : [{ row, column, lines: change(lines, levelsOf(shape, lines)) }],
      ),
    );
    writeCellTexts(scope, part, shapeId, cells);
    return;
  }
  const lines = cell
    ? shape.tableData?.rowData[cell.row]?.cells[cell.column]?.paragraphs
    : shape.tableData
      ? undefined
      : shape.textLines;
  if (!lines) throw new Error(cell ? `Shape ${shapeId} has no such cell` : `Shape ${shapeId} holds no text`);
  const [first, last] = paragraphs ?? [0, lines.length - 1];
  if (last < first || last >= lines.length)
    throw new Error(`Shape ${shapeId} has the paragraphs 0 to ${lines.length - 1}`);
  const changed = change(lines.slice(first, last + 1), levelsOf(shape, lines));
  const next = [...lines.slice(0, first), ...changed, ...lines.slice(last + 1)];
  if (cell) writeCellTexts(scope, part, shapeId, [{ ...cell, lines: next }]);
  else writeShapeText(scope, part, shapeId, next);
  if (target && !cell) lendLooksToSlides(scope, part, shapeId);
}
