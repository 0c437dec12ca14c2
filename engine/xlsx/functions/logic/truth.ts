// AND, OR and their kin.
import { Arr } from '#xlsx/formula/values/arr.ts';
import { toBool } from '#xlsx/formula/values/coercion.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { boolean } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionTable,
  rangeFunction,
  scalarFunction,
} from '#xlsx/functions/contract.ts';

/** The truth values that AND, OR and XOR combine: texts and blanks in cells are passed over. */
function logicals(args: readonly FunctionArgument[]): boolean[] {
  // All values are gathered before any is judged, so a value that already decides the result
  // doesn't hide a later error.
  const found: boolean[] = [];
  for (const { value, fromRef } of args) {
    // Texts count differently by where they stand: the text in A1 is skipped, while the one in
    // AND("x",TRUE) goes on to toBool and ends as #VALUE!.
    const inCells = value instanceof Arr || fromRef;
    for (const element of value instanceof Arr ? value.data : [value]) {
      // The first error in argument order becomes the result: OR(A1:A4) is #N/A although A3 holds
      // a 1.
      if (element instanceof FormulaError) throw element;
      if (inCells && (element === null || typeof element === 'string')) continue;
      found.push(toBool(element));
    }
  }
  // A text and a blank cell, as in AND(A1:A2), leave nothing to combine. Without this line, every
  // would give TRUE for the empty list, and some FALSE.
  if (found.length === 0) throw ERR.value;
  return found;
}

export const truthFunctions: FunctionTable = {
  AND: {
    args: 'logical1, [logical2], …',
    purpose: 'TRUE when all conditions are true',
    family: 'logical',
    german: 'UND',
    body: rangeFunction(args => logicals(args).every(Boolean)),
  },
  OR: {
    args: 'logical1, [logical2], …',
    purpose: 'TRUE when any condition is true',
    family: 'logical',
    german: 'ODER',
    body: rangeFunction(args => logicals(args).some(Boolean)),
  },
  XOR: {
    args: 'logical1, [logical2], …',
    purpose: 'TRUE when an odd number of conditions is true',
    family: 'logical',
    german: 'XODER',
    stored: '_xlfn.',
    body: rangeFunction(args => logicals(args).filter(Boolean).length % 2 === 1),
  },
  NOT: {
    args: 'logical',
    purpose: 'TRUE for FALSE and FALSE for TRUE',
    family: 'logical',
    german: 'NICHT',
    body: scalarFunction(args => !boolean(args, 0)),
  },
  TRUE: {
    args: '',
    purpose: 'The truth value TRUE',
    family: 'logical',
    german: 'WAHR',
    body: scalarFunction(() => true),
  },
  FALSE: {
    args: '',
    purpose: 'The truth value FALSE',
    family: 'logical',
    german: 'FALSCH',
    body: scalarFunction(() => false),
  },
};
