// Cells that hold nothing, and how they look.
import { cellAddress } from './address.ts';
import type { Cell } from './cell.ts';
import type { Sheet } from './sheet.ts';

/** The format of cells that aren't stored: that of the row, else that of the column, else Normal. */
export const inheritedStyle = (
  { rowStyles, columnStyles }: Pick<Sheet, 'rowStyles' | 'columnStyles'>,
  row: number,
  column: number,
): number => rowStyles.get(row) ?? columnStyles.get(column) ?? 0;

/** The cell as it looks while none is stored there. */
export function blankCell(sheet: Sheet, row: number, column: number): Cell {
  const styleIndex = inheritedStyle(sheet, row, column);
  const style = sheet.cells.tables.formats.style(styleIndex);
  return { address: cellAddress(row, column), row, column, value: null, valueType: 'n', style, styleIndex };
}

/** A cell's place and format, without what it held. */
export const emptied = ({ address, row, column, style, styleIndex }: Cell): Cell => ({
  address,
  row,
  column,
  value: null,
  valueType: 'n',
  style,
  styleIndex,
});
