// Checks single values of operations: each adds what is wrong to the batch's list, and never fails.

/**
 * Adds a message for each fault of a value; every message begins with the path of the value at fault. A field that is
 * missing reads as undefined. `Value` is what passes, so that an edit can't ask for a number and let null through.
 */
// biome-ignore lint/suspicious/noExplicitAny: a check that names no type is taken at its word
export interface Check<out Value = any> {
  (errors: string[], value: unknown, path: string): void;
  /** Carries the type alone. */
  readonly passes?: Value;
}

/** What passes a check. */
export type Passed<Given> = Given extends Check<infer Value> ? Value : never;

export type Fields = Readonly<Record<string, unknown>>;

/**
 * Faults of what a model or a script wrote. There, a field that nobody reads is a fault, and so is a name that files don't
 * know. The window sends back what was read from a file with one thing changed, whatever odd things that has.
 */
export class StrictFaults extends Array<string> {}

/** Whether a value is a record of named fields; lists and null are none. */
export function isRecord(value: unknown): value is Fields {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

export function isNumber(value: unknown): value is number {
  return typeof value === 'number' && Number.isFinite(value);
}

/** A check by a test and the words that follow the path when it fails. */
export function must<Value>(test: (value: unknown) => value is Value, words: string): Check<Value>;
export function must(test: (value: unknown) => boolean, words: string): Check;
export function must(test: (value: unknown) => boolean, words: string): Check {
  return (errors, value, path) => {
    if (!test(value)) errors.push(`${path} ${words}`);
  };
}

/** The check, for a field that may be missing. */
export function optional<Value>(check: Check<Value>): Check<Value | undefined> {
  return (errors, value, path) => {
    if (value !== undefined) check(errors, value, path);
  };
}

/** The check, for a field that may be missing or null. */
export function orNull<Value>(check: Check<Value>): Check<Value | null | undefined> {
  return (errors, value, path) => {
    if (value !== undefined && value !== null) check(errors, value, path);
  };
}

/** The check, for a field that may be null, but has to be there: who leaves it out hasn't said what is wanted. */
export function nullOr<Value>(check: Check<Value>): Check<Value | null> {
  return (errors, value, path) => {
    if (value !== null) check(errors, value, path);
  };
}

/** Several checks of one value, in order. */
export function all<const Checks extends readonly Check[]>(...checks: Checks): Check<PassedAll<Checks>> {
  return (errors, value, path) => {
    for (const check of checks) check(errors, value, path);
  };
}

/** What passes each check of a list. */
type PassedAll<Checks extends readonly Check[]> = Checks extends readonly [
  infer First,
  ...infer Rest extends readonly Check[],
]
  ? Passed<First> & PassedAll<Rest>
  : unknown;

const isText = (value: unknown) => typeof value === 'string';
const isFlag = (value: unknown) => typeof value === 'boolean';
const isPositive = (value: unknown): value is number => isNumber(value) && value > 0;

export const requireString = must(isText, 'must be a string');
export const requireObject = must(isRecord, 'must be an object');
export const requireNumber = must(isNumber, 'must be a number');
export const requirePositive = must(isPositive, 'must be a positive number');
export const requireNonNegative = must(
  (value): value is number => isNumber(value) && value >= 0,
  'must be a non-negative number',
);
export const requireNonNegativeInteger = must(
  (value): value is number => Number.isSafeInteger(value) && Number(value) >= 0,
  'must be a non-negative integer',
);
export const requireBoolean = must(isFlag, 'must be a boolean');
export const requireTrue = must((value): value is true => value === true, 'must be true');

export const optionalString = optional(requireString);
export const optionalBoolean = optional(requireBoolean);
export const stringOrNull = orNull(must(isText, 'must be a string or null'));
export const booleanOrNull = orNull(must(isFlag, 'must be a boolean or null'));
export const numberOrNull = orNull(must(isNumber, 'must be a number or null'));
export const nonNegativeOrNull = all(numberOrNull, orNull(atLeast(0)));
export const positiveOrNull = orNull(must(isPositive, 'must be a positive number'));

/** For a value that another check found to be a number. */
function atLeast(least: number): Check<unknown> {
  return must((value): value is unknown => !isNumber(value) || value >= least, `must be at least ${least}`);
}

/** A number between two bounds, both included. */
export function numberFrom(least: number, most: number): Check<number> {
  return must(
    (value): value is number => isNumber(value) && value >= least && value <= most,
    `must be a number from ${least} to ${most}`,
  );
}

/** The same for what is counted: files have no half levels. */
export function wholeNumberFrom(least: number, most: number): Check<number> {
  return must(
    (value): value is number => Number.isInteger(value) && Number(value) >= least && Number(value) <= most,
    `must be a whole number from ${least} to ${most}`,
  );
}

/** As `numberFrom`; missing and null pass. */
export const numberRange = (least: number, most: number): Check<number | null | undefined> =>
  orNull(numberFrom(least, most));

/** The check, where a model or a script wrote the value; the window's records have their type already. */
export const strictly = <Value>(check: Check<Value>): Check<Value> => {
  return (errors, value, path) => {
    if (errors instanceof StrictFaults && value !== undefined && value !== null) check(errors, value, path);
  };
};

const mostNamed = 12;

/**
 * One of these names, where a model or a script wrote it: what came from a file passes. Says which there are, or of many
 * those that come closest.
 */
export function named(names: readonly string[]): Check<unknown> {
  return strictly((errors, value, path) => {
    if (typeof value !== 'string' || names.includes(value)) return;
    errors.push(
      names.length <= mostNamed
        ? `${path} must be one of ${names.join(', ')}`
        : `${path} can’t be “${value}”. The closest names are ${closest(names, value).join(', ')}`,
    );
  });
}

/** What people call things that files call quite differently. */
const usualNames: Readonly<Record<string, string>> = {
  solid: 'single',
  fat: 'thick',
  circle: 'ellipse',
  oval: 'ellipse',
  square: 'rect',
  box: 'rect',
  arrow: 'rightArrow',
  star: 'star5',
  speechBubble: 'wedgeRoundRectCallout',
  decimal: 'arabicPeriod',
  numbered: 'arabicPeriod',
  dots: 'pct20',
  single: 'sng',
  double: 'dbl',
};

function closest(names: readonly string[], wrong: string): readonly string[] {
  const pairs = (text: string) => {
    const letters = ` ${text.toLowerCase()} `;
    return new Set(Array.from({ length: letters.length - 1 }, (_, at) => letters.slice(at, at + 2)));
  };
  const wanted = pairs(wrong);
  const likeness = (name: string) => {
    const own = pairs(name);
    return own.intersection(wanted).size / own.union(wanted).size;
  };
  const usual = usualNames[wrong];
  const likely = names.toSorted((one, other) => likeness(other) - likeness(one));
  const first = usual !== undefined && names.includes(usual) ? [usual] : [];
  return [...new Set([...first, ...likely])].slice(0, mostNamed);
}

/** One of these texts. */
export function oneOf<const Text extends string>(...allowed: readonly Text[]): Check<Text> {
  return must(
    (value): value is Text => allowed.includes(value as Text),
    `must be one of ${allowed.join(', ')}`,
  );
}

/** A name of one of a table's entries. */
export const keyOf = <Table extends object>(table: Table): Check<keyof Table & string> =>
  oneOf(...(Object.keys(table) as (keyof Table & string)[]));
