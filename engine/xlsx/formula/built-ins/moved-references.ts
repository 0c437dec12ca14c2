// OFFSET and INDIRECT: references that are calculated.
import { type BuiltIn, type Evaluation, type RawValue, Ref } from '#xlsx/formula/evaluate/context.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import type { FormulaNode } from '#xlsx/formula/parser/node.ts';
import { parse } from '#xlsx/formula/parser/parse.ts';
import { toNumber, tryBool, tryText } from '#xlsx/formula/values/coercion.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { columnName, lastColumn, lastRow } from '#xlsx/model/address.ts';

/** The argument as a whole number; the default when it isn't given. Throws the error of one that is no number. */
export function argNum(
  evaluation: Evaluation,
  args: readonly FormulaNode[],
  index: number,
  fallback: number,
): number {
  const node = args[index];
  // Fractions are cut toward zero, so -1.7 becomes -1. An argument left empty between commas
  // counts as not given.
  return node && node.k !== 'missing' ? Math.trunc(toNumber(evaluation.single(node))) : fallback;
}

/**
 * The base is evaluated as a reference only, and its cells aren't read here. Left-out sizes are
 * those of the base.
 */
export const offset: BuiltIn = (evaluation, args) => {
  if (args.length < 3 || args.length > 5) return ERR.value;
  const base = evaluation.eval(args[0]);
  if (base instanceof FormulaError) return base;
  if (!(base instanceof Ref) || base.areas.length !== 1) return ERR.value;
  const [{ sheet, top, left, bottom, right }] = base.areas;
  const row = top + argNum(evaluation, args, 1, 0);
  const column = left + argNum(evaluation, args, 2, 0);
  const height = argNum(evaluation, args, 3, bottom - top + 1);
  const width = argNum(evaluation, args, 4, right - left + 1);
  if (height === 0 || width === 0) return ERR.ref;
  // A negative size reaches up or to the left from the corner, which belongs to it.
  const area = {
    sheet,
    top: height > 0 ? row : row + height + 1,
    bottom: height > 0 ? row + height - 1 : row,
    left: width > 0 ? column : column + width + 1,
    right: width > 0 ? column + width - 1 : column,
  };
  // OFFSET(C5,0,0,-3,1) has row 5 and height -3, so its top is 5-3+1=3 and the result is C3:C5. An
  // area that leaves the sheet on any side isn't trimmed but gives #REF!.
  const inside = area.top >= 1 && area.left >= 1 && area.bottom <= lastRow && area.right <= lastColumn;
  return inside ? new Ref([area]) : ERR.ref;
};

export const indirect: BuiltIn = (evaluation, args) => {
  if (args.length < 1 || args.length > 2) return ERR.value;
  const text = tryText(evaluation.single(args[0]));
  if (text instanceof FormulaError) return text;
  const style = args[1] && args[1].k !== 'missing' ? tryBool(evaluation.single(args[1])) : true;
  const { row, column } = evaluation.site;
  // The conversion has three outcomes: A1 text, an error for a place off the sheet, or undefined
  // for text that isn't written as R1C1.
  const converted = style === false ? r1c1ToA1(text, row, column) : text;
  if (converted instanceof FormulaError) return converted;
  // Text that was to be R1C1 but isn't may still be a defined name or a table reference. A plain
  // A1 reference is refused there, so INDIRECT("A1",FALSE) gives #REF!.
  return referenceIn(evaluation, converted ?? text, style === false && converted === undefined);
};

function referenceIn(evaluation: Evaluation, text: string, onlyNames: boolean): RawValue {
  let node: FormulaNode;
  try {
    node = parse(text.trim());
  } catch (error) {
    // Text that can't be parsed is an ordinary #REF!; any other exception is passed on.
    if (error instanceof FormulaSyntaxError) return ERR.ref;
    throw error;
  }
  // The text must be one reference or name and nothing more: "A1+1" parses but is refused.
  const allowed = node.k === 'name' || node.k === 'struct' || (node.k === 'ref' && !onlyNames);
  if (!allowed) return ERR.ref;
  const absolute = node.k === 'ref' ? { ...node, ref: fixed(node.ref) } : node;
  const value = evaluation.eval(absolute);
  // A name may also stand for a constant or a calculated value, which is no reference.
  return value instanceof Ref ? value : ERR.ref;
}

/** The text names its cells as they are, wherever the formula was copied from. */
function fixed(reference: Extract<FormulaNode, { k: 'ref' }>['ref']) {
  const part = (each: typeof reference.start) => ({ ...each, absColumn: true, absRow: true });
  return { ...reference, start: part(reference.start), end: reference.end && part(reference.end) };
}

/**
 * Each half is an offset in brackets, a plain number or nothing. Both halves are required, so R5
 * alone doesn't match.
 */
const r1c1Cell = /^r(\[-?\d+\]|\d*)c(\[-?\d+\]|\d*)$/i;

/** A reference such as R[1]C3 as A1 text, seen from a cell; nothing for text that is none. */
function r1c1ToA1(text: string, row: number, column: number): string | FormulaError | undefined {
  // Everything up to the last exclamation mark is the sheet's part and is put back unchanged.
  // Without a mark this is 0 and the part is empty.
  const mark = text.lastIndexOf('!') + 1;
  const cells = text.slice(mark).split(':');
  const converted = cells.map(cell => {
    const found = r1c1Cell.exec(cell.trim());
    if (!found) return undefined;
    const r = line(found[1], row);
    const c = line(found[2], column);
    if (r < 1 || r > lastRow || c < 1 || c > lastColumn) return ERR.ref;
    // Plain numbers are absolute and get a dollar sign, offsets don't: seen from B5, R[1]C3
    // becomes $C6.
    const absolute = (part: string) => (/^\d/.test(part) ? '$' : '');
    return `${absolute(found[2])}${columnName(c)}${absolute(found[1])}${r}`;
  });
  // This comes before the search for errors, so text that is only partly R1C1 counts as not
  // converted even when its other half lies off the sheet.
  if (cells.length > 2 || converted.includes(undefined)) return undefined;
  const error = converted.find(cell => cell instanceof FormulaError);
  return error ?? text.slice(0, mark) + converted.join(':');
}

/**
 * Seen from row 7, nothing gives 7, [-2] gives 5 and 3 gives 3. The caller checks that the result
 * is on the sheet.
 */
function line(part: string, own: number): number {
  if (part === '') return own;
  return part.startsWith('[') ? own + Number(part.slice(1, -1)) : Number(part);
}
