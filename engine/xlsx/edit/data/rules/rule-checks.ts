// Checks conditional formats that models and scripts write.
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  all,
  type Check,
  isRecord,
  must,
  numberOrNull,
  oneOf,
  optional,
  optionalBoolean,
  optionalString,
  requireBoolean,
  requirePositive,
  requireString,
} from '#core/checks/value-checks.ts';

/**
 * Exactly six digits behind the sign, since `graphicElement` cuts off the first character and puts
 * an opaque `FF` before the rest.
 */
export const color = must(value => /^#[\da-f]{6}$/i.test(String(value)), 'must be a color such as #FFC7CE');

/** Models write numbers as such. */
const typed = must(
  value => typeof value === 'string' || typeof value === 'number',
  'must be a text or a number',
);

/**
 * The same words as in the type `Comparison`. They are written into the markup unchanged as the
 * operator.
 */
const comparisons = [
  ...['equal', 'notEqual', 'greaterThan', 'greaterThanOrEqual', 'lessThan', 'lessThanOrEqual'],
  ...['between', 'notBetween'],
];
const contents = [
  ...['containsBlanks', 'notContainsBlanks', 'containsErrors', 'notContainsErrors'],
  ...['duplicateValues', 'uniqueValues'],
];
/**
 * Each has its formula in `periodFormula`, which answers with the one for today when it doesn't
 * know a name. A period added here needs its formula there.
 */
const periods = [
  ...['today', 'yesterday', 'tomorrow', 'last7Days', 'thisWeek', 'lastWeek', 'nextWeek'],
  ...['thisMonth', 'lastMonth', 'nextMonth'],
];

/**
 * For each kind, the checks of its other fields.
 */
type Kinds = Readonly<Record<string, Readonly<Record<string, Check>>>>;

/** A record whose `kind` says which other fields it has. */
export const byKind = (kinds: Kinds): Check => {
  // The allowed kinds are the keys themselves, so a kind can't be listed without its fields.
  const kind = oneOf(...Object.keys(kinds));
  return (errors, value, path) => {
    const given = isRecord(value) ? value.kind : undefined;
    // Own keys alone count: a kind such as "constructor" would otherwise find something that every
    // object inherits.
    const fields = typeof given === 'string' && Object.hasOwn(kinds, given) ? kinds[given] : undefined;
    // With an unknown kind nobody can say which fields belong there, so the kind is the one thing
    // reported.
    if (fields) record({ kind, ...fields })(errors, value, path);
    else kind(errors, given, `${path}.kind`);
  };
};

/**
 * Follows the type `RuleTest`, except that values to compare with may also be numbers, which
 * `valueFormula` accepts too.
 */
const test = byKind({
  cell: { operator: oneOf(...comparisons), values: listOf(typed) },
  text: {
    test: oneOf('containsText', 'notContainsText', 'beginsWith', 'endsWith'),
    text: requireString,
  },
  period: { period: oneOf(...periods) },
  content: { test: oneOf(...contents) },
  top: { rank: requirePositive, percent: optionalBoolean, bottom: optionalBoolean },
  average: { above: requireBoolean, orEqual: optionalBoolean, deviations: numberOrNull },
  formula: { formula: requireString },
});

const format = record({
  bold: optionalBoolean,
  italic: optionalBoolean,
  strike: optionalBoolean,
  underline: optionalBoolean,
  color: optional(color),
  fill: optional(color),
  border: optional(color),
  numberFormat: optionalString,
});

/**
 * The text is required even for `min` and `max`, where `graphicElement` ignores it; an empty one
 * will do.
 */
const stop = {
  type: oneOf('auto', 'min', 'max', 'num', 'percent', 'percentile', 'formula'),
  text: requireString,
};
/**
 * The digit in front is read by `newRule` as the number of icons, so a name without it would never
 * match its stops.
 */
export const iconSets = [
  ...['3Arrows', '3ArrowsGray', '3Flags', '3TrafficLights1', '3TrafficLights2', '3Signs', '3Symbols'],
  ...['3Symbols2', '4Arrows', '4ArrowsGray', '4RedToBlack', '4Rating', '4TrafficLights'],
  ...['5Arrows', '5ArrowsGray', '5Rating', '5Quarters'],
];

/** That many places where the marks change. */
const stops = (least: number, most: number, fields: Readonly<Record<string, Check>> = stop): Check => {
  // For a bar, 2 and 2 give "must hold 2 stops"; for a scale, 2 and 3 give "must hold 2 to 3
  // stops".
  const words = least === most ? `must hold ${least} stops` : `must hold ${least} to ${most} stops`;
  const isWithin = (value: unknown) => Array.isArray(value) && value.length >= least && value.length <= most;
  return all(must(isWithin, words), listOf(record(fields)));
};

/**
 * Three to five stops is the outer limit for icons; `newRule` then compares them with the chosen
 * set.
 */
const graphic = byKind({
  scale: { stops: stops(2, 3, { ...stop, color }) },
  bar: { color, stops: stops(2, 2), showsValue: requireBoolean, isSolid: optionalBoolean },
  icons: {
    set: oneOf(...iconSets),
    stops: stops(3, 5),
    reversed: requireBoolean,
    showsValue: requireBoolean,
  },
});

/** A new rule: a test with the format that it gives, or marks that grow with the values. */
export const newRule: Check = (errors, value, path) => {
  // A `kind` at the top marks a graphic rule, as in `ruleElement`; the kind of a test lies one
  // level deeper, in `test`.
  if (isRecord(value) && 'kind' in value) {
    graphic(errors, value, path);
    // "4Rating" asks for four stops. A set without a leading number gives NaN, which equals no
    // length, so this error comes as well as the one about the set.
    const { kind, set, stops: given } = value;
    // A set is called by the number of its icons.
    if (kind === 'icons' && Array.isArray(given) && given.length !== Number.parseInt(String(set), 10))
      errors.push(`${path}.stops must hold one stop for each icon of the set`);
  } else {
    record({ test, format })(errors, value, path);
    // If the test isn't a record, all three are undefined and the check ends at the next line, as
    // the error is already noted.
    const { kind, operator, values } = isRecord(value) && isRecord(value.test) ? value.test : {};
    if (kind !== 'cell' || !Array.isArray(values)) return;
    // Matches both `between` and `notBetween`, which need a lower and an upper value.
    const wanted = /between$/i.test(String(operator)) ? 2 : 1;
    // An empty text counts as a missing value, but the number 0 is a value.
    if (values.length !== wanted || values.includes(''))
      errors.push(`${path}.test.values must hold ${wanted === 1 ? 'one value' : 'two values'}`);
  }
};
