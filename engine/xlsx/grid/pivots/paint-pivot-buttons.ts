// Draws what can be clicked in PivotTables: arrows at the right of a cell, signs before its text.
import { booleanAttr } from '#core/xml/node.ts';
import type { Box, Primitive } from '#types/scene.ts';
import type { Decorator } from '#xlsx/grid/cells/cell-source.ts';
import { filterButton } from '#xlsx/grid/decorations/filter-buttons.ts';
import { indentStep } from '#xlsx/grid/text/cell-text.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { cellKey, pivotButtons } from './pivot-buttons.ts';

/** Nothing for a sheet without PivotTables. On paper, only signs stand, and only of reports that ask for it. */
export function paintedPivotButtons(book: Workbook, sheet: Sheet, onScreen = true): Decorator | undefined {
  const buttons = pivotButtons(book, sheet);
  if (buttons.size === 0) return undefined;
  return ({ scale }, row, column, box) => {
    const button = buttons.get(cellKey(row, column));
    const isPrinted =
      button?.kind === 'sign' && booleanAttr(book.package.xml(button.part), 'printDrill') === true;
    if (!button || !(onScreen || isPrinted)) return [];
    if (button.kind === 'arrow') return filterButton(button.isFiltered ? 'filtered' : 'dropdown', box, scale);
    return sign(signBox(sheet, row, column, box, scale), button.isOpen, scale);
  };
}

const size = 9;

/** Text stands one step further in than its own indent says, so that the sign has room. */
export function signBox(
  sheet: Sheet,
  row: number,
  column: number,
  { x, y, height }: Box,
  scale: number,
): Box {
  const indent = sheet.cells.at(row, column)?.style.indent ?? 0;
  const side = size * scale;
  return { x: x + (2 + indent * indentStep) * scale, y: y + (height - side) / 2, width: side, height: side };
}

function sign(box: Box, isOpen: boolean, scale: number): Primitive[] {
  const middle = (size * scale) / 2;
  const bar = (width: number, height: number): Primitive => ({
    kind: 'rect',
    x: box.x + middle - width / 2,
    y: box.y + middle - height / 2,
    width,
    height,
    fill: '#404040',
  });
  const frame: Primitive = { kind: 'rect', ...box, fill: '#FFFFFF', stroke: '#808080', strokeWidth: scale };
  return [frame, bar(5 * scale, scale), ...(isOpen ? [] : [bar(scale, 5 * scale)])];
}
