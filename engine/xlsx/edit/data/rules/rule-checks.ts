// Checks conditional formats that models and scripts write.
import { listOf, record } from '#core/checks/list-checks.ts';
import {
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

const color = must(value => /^#[\da-f]{6}$/i.test(String(value)), 'must be a color such as #FFC7CE');

const comparisons = [
  ...['equal', 'notEqual', 'greaterThan', 'greaterThanOrEqual', 'lessThan', 'lessThanOrEqual'],
  ...['between', 'notBetween'],
];
const contents = [
  ...['containsBlanks', 'notContainsBlanks', 'containsErrors', 'notContainsErrors'],
  ...['duplicateValues', 'uniqueValues'],
];
const periods = [
  ...['today', 'yesterday', 'tomorrow', 'last7Days', 'thisWeek', 'lastWeek', 'nextWeek'],
  ...['thisMonth', 'lastMonth', 'nextMonth'],
];

type Kinds = Readonly<Record<string, Readonly<Record<string, Check>>>>;

/** A record whose `kind` says which other fields it has. */
const byKind = (kinds: Kinds): Check => {
  const kind = oneOf(...Object.keys(kinds));
  return (errors, value, path) => {
    const given = isRecord(value) ? value.kind : undefined;
    const fields = typeof given === 'string' && Object.hasOwn(kinds, given) ? kinds[given] : undefined;
    if (fields) record({ kind, ...fields })(errors, value, path);
    else kind(errors, given, `${path}.kind`);
  };
};

const test = byKind({
  cell: { operator: oneOf(...comparisons), values: listOf(requireString) },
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

const stop = {
  type: oneOf('auto', 'min', 'max', 'num', 'percent', 'percentile', 'formula'),
  text: requireString,
};
const graphic = byKind({
  scale: { stops: listOf(record({ ...stop, color })) },
  bar: { color, stops: listOf(record(stop)), showsValue: requireBoolean },
  icons: {
    set: requireString,
    stops: listOf(record(stop)),
    reversed: requireBoolean,
    showsValue: requireBoolean,
  },
});

/** A new rule: a test with the format that it gives, or marks that grow with the values. */
export const newRule: Check = (errors, value, path) => {
  if (isRecord(value) && 'kind' in value) graphic(errors, value, path);
  else record({ test, format })(errors, value, path);
};
