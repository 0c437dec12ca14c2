// The records of a table that a range of criteria chooses. Its rows are alternatives; within a row all must be met.
import { type Arr, type Scalar, scalarOf } from '#xlsx/formula/values/arr.ts';
import { toText, tryNumber } from '#xlsx/formula/values/coercion.ts';
import { ERR, FormulaError, parseError } from '#xlsx/formula/values/errors.ts';
import { array, has } from '#xlsx/functions/arguments.ts';
import type { FunctionArgument, FunctionContext } from '#xlsx/functions/contract.ts';
import { type Criterion, criterionOf } from '#xlsx/functions/criteria/criterion.ts';

interface Condition {
  /** Its place in the range of criteria. */
  readonly row: number;
  readonly column: number;
  /** The column of the database; nothing where the label names none. */
  readonly field: number | undefined;
  readonly criterion: Criterion;
}

function columnNamed(database: Arr, label: string): number | undefined {
  const wanted = label.trim().toLowerCase();
  const at = database.rowAt(0).findIndex(each => {
    return !(each instanceof FormulaError) && toText(each).trim().toLowerCase() === wanted;
  });
  return at < 0 || wanted === '' ? undefined : at;
}

/** Plain text is met by all texts that begin with it. */
function cellCriterion(value: Scalar): Criterion {
  const isPlain =
    typeof value === 'string' &&
    !/^[=<>]|\*$|^(?:true|false)$/i.test(value) &&
    typeof tryNumber(value) !== 'number' &&
    !parseError(value);
  return criterionOf(isPlain ? `${value}*` : value);
}

function conditionsOf(database: Arr, criteria: Arr, row: number): Condition[] {
  return criteria.rowAt(row).flatMap((value, column): Condition[] => {
    if (value === null) return [];
    const label = criteria.get(0, column) ?? null;
    const isLabel = typeof label === 'string' || typeof label === 'number';
    const field = isLabel ? columnNamed(database, toText(label)) : undefined;
    return [{ row, column, field, criterion: cellCriterion(value) }];
  });
}

/** The field's column from 0; nothing when no field is given. */
function fieldOf(database: Arr, args: readonly FunctionArgument[]): number | undefined {
  const field = has(args, 1) ? scalarOf(args[1].value) : null;
  if (field instanceof FormulaError) throw field;
  if (field === null) return undefined;
  const column =
    typeof field === 'number'
      ? Math.trunc(field) - 1
      : typeof field === 'string'
        ? columnNamed(database, field)
        : undefined;
  if (column === undefined || column < 0 || column >= database.cols) throw ERR.value;
  return column;
}

export interface Selection {
  /** The chosen field of each record; nothing when no field is given. */
  readonly values: readonly Scalar[] | undefined;
  readonly count: number;
}

/** The records of `database, field, criteria`. */
export function select(args: readonly FunctionArgument[], context: FunctionContext): Selection {
  for (const index of [0, 2]) {
    if (!has(args, index)) throw ERR.value;
    const { value } = args[index];
    if (value instanceof FormulaError) throw value;
  }
  const [database, criteria] = [array(args, 0), array(args, 2)];
  const field = fieldOf(database, args);
  const alternatives = Array.from({ length: criteria.rows - 1 }, (_, row) =>
    conditionsOf(database, criteria, row + 1),
  );
  const meets = (record: number) => (condition: Condition) => {
    const { row, column, field: at, criterion } = condition;
    if (at !== undefined) return criterion.matches(database.get(record, at) ?? null);
    return context.computedCriterion?.(row, column, database, record) === true;
  };
  const records = Array.from({ length: database.rows - 1 }, (_, index) => index + 1).filter(
    record => alternatives.length === 0 || alternatives.some(conditions => conditions.every(meets(record))),
  );
  return {
    values: field === undefined ? undefined : records.map(record => database.get(record, field) ?? null),
    count: records.length,
  };
}
