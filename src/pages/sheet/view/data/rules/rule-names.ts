// What rules are called in dialogs, and stored rules as the dialog that made them would ask for them.
import { tr } from '#types/tr.ts';
import type { ListedRule } from '#xlsx/edit/data/rules/listed-rules.ts';
import type { Comparison, RuleTest, TextTest } from '#xlsx/edit/data/rules/new-rule.ts';

/**
 * The ids are the operators as rules store them. The same list offers the choices in the dialog
 * and gives the names for the list of rules, so both read alike.
 */
export const comparisons: readonly (readonly [Comparison, string])[] = [
  ['greaterThan', tr('greater than')],
  ['greaterThanOrEqual', tr('greater than or equal to')],
  ['lessThan', tr('less than')],
  ['lessThanOrEqual', tr('less than or equal to')],
  ['between', tr('between')],
  ['notBetween', tr('not between')],
  ['equal', tr('equal to')],
  ['notEqual', tr('not equal to')],
];

/**
 * These ids are also the stored types of such rules, and `ruleTest` recognizes a text rule by
 * finding its type here. The same holds for the tests of content below.
 */
export const textTests: readonly (readonly [TextTest, string])[] = [
  ['containsText', tr('containing')],
  ['notContainsText', tr('not containing')],
  ['beginsWith', tr('beginning with')],
  ['endsWith', tr('ending with')],
];

export const contentTests: readonly (readonly [Extract<RuleTest, { kind: 'content' }>['test'], string])[] = [
  ['duplicateValues', tr('Duplicate values')],
  ['uniqueValues', tr('Unique values')],
  ['containsBlanks', tr('Blank cells')],
  ['notContainsBlanks', tr('Cells that aren’t blank')],
  ['containsErrors', tr('Errors')],
  ['notContainsErrors', tr('Cells without errors')],
];

/**
 * An id that is missing here still gets a name, as `nameIn` falls back to the id itself.
 */
export const rulePeriods: readonly (readonly [string, string])[] = [
  ['yesterday', tr('Yesterday')],
  ['today', tr('Today')],
  ['tomorrow', tr('Tomorrow')],
  ['last7Days', tr('In the last 7 days')],
  ['lastWeek', tr('Last Week')],
  ['thisWeek', tr('This Week')],
  ['nextWeek', tr('Next Week')],
  ['lastMonth', tr('Last Month')],
  ['thisMonth', tr('This Month')],
  ['nextMonth', tr('Next Month')],
];

/**
 * A test of averages has up to three parts, but the dialog offers one choice. `averageId` and
 * `averageTest` translate between the two. Deviations go before equality in the id: below with
 * `orEqual` gives "belowOrEqual", above with 2 deviations gives "above2".
 */
type AverageTest = Extract<RuleTest, { kind: 'average' }>;

/** One word for each of the choices below. */
export const averageId = ({ above, orEqual, deviations }: AverageTest): string =>
  `${above ? 'above' : 'below'}${deviations || (orEqual ? 'OrEqual' : '')}`;

export function averageTest(id: string): AverageTest {
  // An id without a digit at its end, such as "aboveOrEqual", gives 0, and the key is then left
  // out below.
  const deviations = Number(/\d$/.exec(id)?.[0] ?? 0);
  // Optional keys are added only where they apply, as in `ruleTest`, so a test chosen again equals
  // the stored one when the dialog compares them.
  return {
    kind: 'average',
    above: id.startsWith('above'),
    ...(id.endsWith('OrEqual') && { orEqual: true }),
    ...(deviations > 0 && { deviations }),
  };
}

/**
 * The ids must be spelled as `averageId` builds them, or the current choice wouldn't be found. The
 * last entries come in the order above2, below2, above3, below3.
 */
export const averageTests: readonly (readonly [string, string])[] = [
  ['above', tr('Above Average')],
  ['below', tr('Below Average')],
  ['aboveOrEqual', tr('Equal to or above average')],
  ['belowOrEqual', tr('Equal to or below average')],
  ['above1', tr('1 standard deviation above average')],
  ['below1', tr('1 standard deviation below average')],
  ...[2, 3].flatMap(count => [
    [`above${count}`, tr('{count} standard deviations above average', { count })] as const,
    [`below${count}`, tr('{count} standard deviations below average', { count })] as const,
  ]),
];

const nameIn = (list: readonly (readonly [string, string])[], id: string) =>
  list.find(([each]) => each === id)?.[1] ?? id;

/** In a few words, for the list of rules. */
export function ruleName(rule: ListedRule): string {
  // Goes through the same reading as the dialog, so a name tells what editing the rule would show.
  const test = ruleTest(rule);
  switch (test?.kind) {
    case 'cell':
      // Two values are joined by a dash: 1 and 10 give "1 – 10".
      return tr('Value {comparison} {values}', {
        comparison: nameIn(comparisons, test.operator),
        values: test.values.join(' – '),
      });
    case 'text':
      return tr('Text {test} “{text}”', { test: nameIn(textTests, test.test), text: test.text });
    case 'period':
      return tr('Date: {period}', { period: nameIn(rulePeriods, test.period) });
    case 'content':
      return nameIn(contentTests, test.test);
    case 'top': {
      // Rank 10 gives "10", or "10 %" if it counts percent.
      const values = { rank: `${test.rank}${test.percent ? ' %' : ''}` };
      return test.bottom ? tr('Bottom {rank}', values) : tr('Top {rank}', values);
    }
    case 'average':
      return nameIn(averageTests, averageId(test));
    case 'formula':
      return test.formula;
    default:
      // Reached by rules without a readable test. Graphics get a name by their stored type, and an
      // unknown type is shown as it is.
      return (
        { colorScale: tr('Color Scale'), dataBar: tr('Data Bar'), iconSet: tr('Icon Set') }[rule.type] ??
        rule.type
      );
  }
}

/** Nothing for a rule without a test, such as a color scale. */
export function ruleTest(rule: ListedRule): RuleTest | undefined {
  // Sorts by the stored type. A result of undefined matters to callers: `ruleName` then goes by
  // the type, and the list allows editing only if there is a graphic.
  const { type, formulas, text, period, rank, percent, bottom, above } = rule;
  if (type === 'cellIs') {
    return { kind: 'cell', operator: rule.operator as Comparison, values: formulas };
  }
  if (textTests.some(([each]) => each === type)) return { kind: 'text', test: type as TextTest, text };
  if (type === 'timePeriod') return { kind: 'period', period };
  // Finds the entry and takes its id instead of casting `type`, which gives the narrow type that
  // the test needs.
  const content = contentTests.find(([each]) => each === type)?.[0];
  if (content) return { kind: 'content', test: content };
  if (type === 'top10') return { kind: 'top', rank, percent, bottom };
  if (type === 'aboveAverage') {
    const { orEqual, deviations } = rule;
    // Equality and deviations are left out when they are false or 0, which makes the test look
    // like one that `averageTest` builds.
    return { kind: 'average', above, ...(orEqual && { orEqual }), ...(deviations > 0 && { deviations }) };
  }
  // A formula rule without any formula gives an empty text, which the dialog treats as incomplete.
  return type === 'expression' ? { kind: 'formula', formula: formulas[0] ?? '' } : undefined;
}
