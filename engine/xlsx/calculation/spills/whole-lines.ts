// Arrays as high as the sheet, or as wide: only beginning in its first row or column do they have room.
import { builtIns } from '#xlsx/formula/built-ins/table.ts';
import { isScalarArg } from '#xlsx/formula/evaluate/call.ts';
import type { FormulaNode } from '#xlsx/formula/parser/node.ts';
import { lookup } from '#xlsx/functions/registry.ts';
import { lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';

/** These give as many lines as they take. */
const keepingLines: ReadonlySet<string> = new Set(['IF', 'IFERROR', 'IFNA', 'SORT', 'SORTBY', 'HSTACK']);
/** Each value that they look for has a result. */
const lookUps: ReadonlySet<string> = new Set(['VLOOKUP', 'HLOOKUP', 'XLOOKUP']);

/** Whether the result has a value for each one of that argument. */
function followsArgument(name: string, index: number): boolean {
  if (keepingLines.has(name)) return true;
  if (lookUps.has(name)) return index === 0;
  const spec = builtIns.has(name) ? undefined : lookup(name);
  return spec !== undefined && isScalarArg(spec, index);
}

/**
 * Whether the result goes past the sheet's end from that cell on, as that of =A:A*2 in the second row does. Only the used
 * part of such columns is calculated, so the result itself doesn't tell.
 */
export function leavesSheet(node: FormulaNode, row: number, column: number): boolean {
  return (row > 1 && isWhole(node, 'row')) || (column > 1 && isWhole(node, 'column'));
}

/** The cells that the result takes up, also where nothing shows because the used part of its columns or rows ends before. */
export function wholeReach(node: FormulaNode, range: Range): Range {
  const [down, across] = [isWhole(node, 'row'), isWhole(node, 'column')];
  if (!down && !across) return range;
  return { ...range, ...(down && { bottom: lastRow }), ...(across && { right: lastColumn }) };
}

/** Whether there is a value for each row, or each column, of a sheet. */
function isWhole(node: FormulaNode, axis: 'row' | 'column'): boolean {
  switch (node.k) {
    case 'ref':
      return node.ref.end !== undefined && node.ref.start[axis] === undefined;
    case 'paren':
      return isWhole(node.e, axis);
    case 'un':
      return node.op !== '@' && node.op !== '#' && isWhole(node.e, axis);
    case 'bin':
      return !/^[:, ]$/.test(node.op) && (isWhole(node.a, axis) || isWhole(node.b, axis));
    case 'call':
      return node.args.some((arg, index) => followsArgument(node.name, index) && isWhole(arg, axis));
    default:
      return false;
  }
}
