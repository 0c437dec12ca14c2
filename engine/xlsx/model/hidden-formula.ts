// What a protected sheet keeps to itself.
import type { Cell } from './cell.ts';
import type { Sheet } from './sheet.ts';

/** Whether the sheet's protection keeps what the cell holds from being read. */
export const isFormulaHidden = ({ protection }: Pick<Sheet, 'protection'>, { style }: Cell): boolean =>
  protection !== undefined && style.protection.hidden;
