// Cells whose values others try: the input cells of data tables, and the changing cells of scenarios. Both are named
// without their sheet, so they can only follow to another place on it.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { walk } from '#core/lossless/find.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { cellAddress, positionIn, type Range, rangeHolds } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

/** Cells that were cut, and where they went. */
export interface Move {
  readonly source: Sheet;
  readonly home: Sheet;
  readonly range: Range;
  readonly target: Range;
}

/** Call it within the step that moves the cells, once they are in their place. */
export function followInputs(editor: WorkbookEditor, move: Move): void {
  for (const sheet of new Set([editor.sheet(move.source.id), editor.sheet(move.home.id)])) {
    const changed: Cell[] = [];
    sheet.cells.forEachDataTable(cell => {
      const next = withInputs(cell, sheet, move);
      if (next !== cell) changed.push(next);
    });
    for (const cell of changed) editor.putCell(sheet.id, cell);
  }
  if (move.home.id === move.source.id) followScenarios(editor, move);
}

function withInputs(cell: Cell, sheet: Sheet, move: Move): Cell {
  const { source, home, target } = move;
  const dataTable = cell.dataTable!;
  const cameAlong = sheet.id === home.id && rangeHolds(target, cell.row, cell.column);
  const before = cameAlong ? source.id : sheet.id;
  const followed = (input: string | undefined) => {
    const moved = before === source.id ? movedPlace(input, move) : undefined;
    const now = moved ? home.id : before;
    if (input !== undefined && now !== sheet.id) {
      throw new UserFacingError(tr('A data table and its input cells must stay on the same sheet.'));
    }
    return moved ?? input;
  };
  const [firstInput, secondInput] = [followed(dataTable.firstInput), followed(dataTable.secondInput)];
  if (firstInput === dataTable.firstInput && secondInput === dataTable.secondInput) return cell;
  return { ...cell, dataTable: { ...dataTable, firstInput, secondInput } };
}

/** Where the cell is now; nothing for one that didn't move. */
function movedPlace(address: string | undefined, { range, target }: Move): string | undefined {
  const place = positionIn(address?.replaceAll('$', ''));
  if (!place || !rangeHolds(range, place.row, place.column)) return undefined;
  return cellAddress(place.row + target.top - range.top, place.column + target.left - range.left);
}

function followScenarios(editor: WorkbookEditor, move: Move): void {
  editSheetMarkup(editor, move.source.id, root => {
    let isChanged = false;
    for (const each of walk(root, 'inputCells')) {
      const moved = movedPlace(attribute(each, 'r'), move);
      if (moved) setAttribute(each, 'r', moved);
      isChanged ||= moved !== undefined;
    }
    return isChanged;
  });
}
