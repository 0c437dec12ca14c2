// Checks lists and records in operations, entry by entry.
import {
  type Check,
  type Fields,
  isNumber,
  isRecord,
  must,
  numberOrNull,
  type Passed,
  StrictFaults,
} from './value-checks.ts';

/**
 * The checks of a record's fields by name; any other value is told by `words`. Fields not named here pass, unless a model
 * or a script wrote them.
 */
export function record<Checks extends Readonly<Record<string, Check>>>(
  fields: Checks,
  words = `must be an object with ${Object.keys(fields).join(', ')}`,
): Check<{ readonly [Name in keyof Checks]: Passed<Checks[Name]> }> {
  return (errors, value, path) => {
    if (!isRecord(value)) errors.push(`${path} ${words}`);
    else {
      checkFields(errors, value, path, fields);
      if (errors instanceof StrictFaults) refuseOthers(errors, value, path, fields);
    }
  };
}

/** Runs the checks of fields by name on a record. */
export function checkFields(
  errors: string[],
  value: Fields,
  path: string,
  fields: Readonly<Record<string, Check>>,
): void {
  for (const [name, check] of Object.entries(fields)) check(errors, value[name], `${path}.${name}`);
}

/** Tells every field that a record has no use for: whoever gives one counts on it. */
export function refuseOthers(
  errors: string[],
  value: Fields,
  path: string,
  known: Readonly<Record<string, unknown>>,
): void {
  for (const [name, given] of Object.entries(value))
    if (given !== undefined && !Object.hasOwn(known, name))
      errors.push(`${path} has no field “${name}”, only ${Object.keys(known).join(', ')}`);
}

/** A list whose entries all pass a check. */
export function listOf<Value>(check: Check<Value>, words = 'must be an array'): Check<readonly Value[]> {
  return (errors, value, path) => {
    if (!Array.isArray(value)) errors.push(`${path} ${words}`);
    else for (const [index, entry] of value.entries()) check(errors, entry, `${path}[${index}]`);
  };
}

const nonEmptyText = must(
  (value): value is string => typeof value === 'string' && value !== '',
  'must be a string',
);

/** A list of texts, none of them empty. */
const stringArray = listOf(nonEmptyText);

/** As `stringArray`, with at least one text. */
export const nonEmptyStringArray: Check<readonly string[]> = (errors, value, path) => {
  if (Array.isArray(value) && value.length === 0) errors.push(`${path} must be a non-empty string array`);
  stringArray(errors, value, path);
};

/** Tells every text that an earlier entry of the list repeats; says nothing of other entries. */
export const uniqueStrings: Check = (errors, value, path) => {
  const seen = new Set<unknown>();
  for (const [index, entry] of Array.isArray(value) ? value.entries() : []) {
    if (typeof entry !== 'string' || entry === '') continue;
    if (seen.has(entry)) errors.push(`${path}[${index}] must be unique`);
    seen.add(entry);
  }
};

/** A record whose values are all numbers, or null. */
export const numberRecord: Check<Readonly<Record<string, number | null>>> = (errors, value, path) => {
  if (!isRecord(value)) errors.push(`${path} must be an object`);
  else for (const [key, entry] of Object.entries(value)) numberOrNull(errors, entry, `${path}.${key}`);
};

/** Rows of texts; rows may differ in length, but none is empty. */
export const stringMatrix: Check<readonly (readonly string[])[]> = (errors, value, path) => {
  if (!Array.isArray(value) || value.length === 0) {
    errors.push(`${path} must be a non-empty 2D string array`);
    return;
  }
  for (const [row, cells] of value.entries()) {
    if (!Array.isArray(cells) || cells.length === 0) {
      errors.push(`${path}[${row}] must be a non-empty string array`);
      continue;
    }
    for (const [column, cell] of cells.entries()) {
      if (typeof cell !== 'string') errors.push(`${path}[${row}][${column}] must be a string`);
    }
  }
};

/** A list of numbers above zero. */
export const positiveNumbers = must(
  (value): value is readonly number[] =>
    Array.isArray(value) && value.every(each => isNumber(each) && each > 0),
  'must be an array of positive numbers',
);

/** A list of numbers. */
export const numberArray = must(
  (value): value is readonly number[] => Array.isArray(value) && value.every(isNumber),
  'must be an array of numbers',
);
