// Whether a typed formula is a dynamic array: calculated cell by cell of its ranges, so that its result may spill.

import { WorkbookHost } from '#xlsx/calculation/workbook-host.ts';
import { isScalarArg } from '#xlsx/formula/evaluate/call.ts';
import { areasOf } from '#xlsx/formula/evaluate/evaluator.ts';
import type { FormulaReference } from '#xlsx/formula/language/reference.ts';
import type { FormulaNode } from '#xlsx/formula/parser/node.ts';
import { parse } from '#xlsx/formula/parser/parse.ts';
import {
  arrayContextFunctions,
  arrayResultFunctions,
  knownFunctions,
  lookup,
} from '#xlsx/functions/registry.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

export interface FormulaPlace {
  readonly book: Workbook;
  readonly sheet: number;
  readonly row: number;
  readonly column: number;
}

/**
 * True when somewhere a range or an array stands where one value is wanted. Such a formula is stored as an array
 * formula; all others mean the same in programs that know no spilling.
 */
export function spillsArray(formula: string, place: FormulaPlace): boolean {
  try {
    return isArray(parse(formula), severalAt(place));
  } catch {
    return false;
  }
}

/** Whether a name or a table's reference means more than one cell, seen from a place. */
export type SeveralTest = (node: FormulaNode) => boolean;

export function severalAt({ book, ...site }: FormulaPlace): SeveralTest {
  let host: WorkbookHost | undefined;
  return node => {
    try {
      host ??= new WorkbookHost(book);
      const areas = areasOf(node, host, site);
      return areas !== undefined && (areas.length > 1 || isWide(areas[0]));
    } catch {
      return false;
    }
  };
}

const isWide = ({ top, left, bottom, right }: Range): boolean => top !== bottom || left !== right;

function isSeveral({ start, end }: FormulaReference): boolean {
  return (
    end !== undefined && (start.row !== end.row || start.column !== end.column || start.row === undefined)
  );
}

/** For a node that stands where one value is wanted. */
export function isArray(node: FormulaNode, several: SeveralTest): boolean {
  switch (node.k) {
    case 'array':
      return node.v.data.length > 1;
    case 'ref':
      return isSeveral(node.ref);
    case 'name':
    case 'struct':
      return several(node);
    case 'paren':
      return isArray(node.e, several);
    case 'un':
      if (node.op === '@' && node.e.k === 'call' && takesWhole(node.e.name)) {
        return node.e.args.some(arg => isArrayInside(arg, several));
      }
      return node.op === '#' || (node.op === '@' ? isArrayInside(node.e, several) : isArray(node.e, several));
    case 'bin':
      if (node.op === ':' || node.op === ',' || node.op === ' ') return true;
      return isArray(node.a, several) || isArray(node.b, several);
    case 'invoke':
      return true;
    case 'call':
      return callIsArray(node.name, node.args, several);
    default:
      return false;
  }
}

/** Functions that take a range as it is and may give an array; those that nobody knows count too. */
const takesWhole = (name: string) => name === 'ROW' || name === 'COLUMN' || !knownFunctions.has(name);

/** For a node that is taken whole, as a range is by SUM: only what it calculates itself counts. */
function isArrayInside(node: FormulaNode, several: SeveralTest): boolean {
  if (node.k === 'paren') return isArrayInside(node.e, several);
  const isReference =
    ['ref', 'name', 'struct', 'array'].includes(node.k) || (node.k === 'un' && node.op === '#');
  if (isReference || (node.k === 'bin' && [':', ',', ' '].includes(node.op))) return false;
  if (node.k === 'call' && (arrayResultFunctions.has(node.name) || /^(?:INDEX|XLOOKUP)$/.test(node.name))) {
    return node.args.some(arg => isArrayInside(arg, several));
  }
  // They give a range; only offsets or texts that are several themselves make more of it.
  if (node.k === 'call' && (node.name === 'OFFSET' || node.name === 'INDIRECT')) {
    const texts = node.name === 'OFFSET' ? node.args.slice(1) : node.args;
    return texts.some(arg => isArray(arg, several));
  }
  return isArray(node, several);
}

/** A number other than 0, or a position found by MATCH: it picks a single row or column. */
function picksOne(node: FormulaNode | undefined): boolean {
  if (node?.k === 'paren') return picksOne(node.e);
  if (node?.k === 'num') return Math.trunc(node.v) !== 0;
  return node?.k === 'call' && (node.name === 'MATCH' || node.name === 'XMATCH' || node.name === 'ROW');
}

/** Whether a range has several rows and several columns, so that one line of it is more than a cell. */
function isBlock(node: FormulaNode | undefined, several: SeveralTest): boolean {
  if (node?.k === 'paren') return isBlock(node.e, several);
  if (node?.k === 'struct') return node.ref.columns === undefined || node.ref.columns[1] !== undefined;
  if (node?.k !== 'ref') return node !== undefined && isArray(node, several);
  const { start, end = start } = node.ref;
  const oneRow = start.row !== undefined && start.row === end.row;
  const oneColumn = start.column !== undefined && start.column === end.column;
  return !oneRow && !oneColumn;
}

/** Whether a range has several rows, for ROW, or several columns. */
function hasLines(node: FormulaNode, name: 'ROW' | 'COLUMN', several: SeveralTest): boolean {
  if (node.k === 'paren') return hasLines(node.e, name, several);
  if (node.k !== 'ref') return isArray(node, several);
  const { start, end = start } = node.ref;
  const [first, last] = name === 'ROW' ? [start.row, end.row] : [start.column, end.column];
  return first === undefined || first !== last;
}

function callIsArray(name: string, args: readonly FormulaNode[], several: SeveralTest): boolean {
  if (arrayResultFunctions.has(name) || name === 'INDIRECT' || name === 'OFFSET') return true;
  if (name === 'INDEX') {
    const cell = args[2]
      ? picksOne(args[1]) && picksOne(args[2])
      : picksOne(args[1]) && !isBlock(args[0], several);
    return !cell || args.slice(1).some(arg => isArray(arg, several));
  }
  if (name === 'ROW' || name === 'COLUMN') return args[0] !== undefined && hasLines(args[0], name, several);
  if (name === 'LET')
    return args.some((arg, index) => (index % 2 === 1 || index === args.length - 1) && isArray(arg, several));
  if (name === 'XMATCH' || name === 'XLOOKUP') {
    return isArray(args[0], several) || (name === 'XLOOKUP' && isBlock(args[2], several));
  }
  // These calculate with arrays in every program.
  if (arrayContextFunctions.has(name)) return false;
  const spec = lookup(name);
  return args.some((arg, index) => {
    const single = spec
      ? isScalarArg(spec, index)
      : !['ROWS', 'COLUMNS', 'SUBTOTAL', 'AGGREGATE', 'AREAS'].includes(name);
    return single ? isArray(arg, several) : isArrayInside(arg, several);
  });
}
