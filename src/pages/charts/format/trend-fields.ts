// Trendlines and error bars.
import type { FormatField } from '#pages/shared/objects/panes/section.ts';
import { tr } from '#types/tr.ts';
import type { Choices, ElementFields } from './element-fields.ts';

/**
 * Builds the form fields for trendlines, their labels and error bars. Each function takes the set
 * of field makers and returns its fields in the order written here. Where the list depends on the
 * element, the present settings are read from `now`, and a field that fits only some of them is
 * spread in from an array that is otherwise empty.
 */
const trends: Choices = [
  ['linear', tr('Linear')],
  ['exp', tr('Exponential')],
  ['log', tr('Logarithmic')],
  ['poly', tr('Polynomial')],
  ['power', tr('Power')],
  ['movingAvg', tr('Moving Average')],
];

const amounts: Choices = [
  ['stdErr', tr('Standard Error')],
  ['stdDev', tr('Standard Deviation')],
  ['percentage', tr('Percentage')],
  ['fixedVal', tr('Fixed Value')],
  ['cust', tr('Custom')],
];

/**
 * The chosen kind decides about three fields: 'poly' brings Order and Intercept, 'movingAvg'
 * brings Period alone, and 'log' or 'power' none of them. With no kind set, the empty string
 * matches no name, so Intercept stays out.
 */
export const trendFields = (fields: ElementFields): readonly FormatField[] => {
  const { now } = fields;
  return [
    fields.choice('trend', tr('Kind'), trends),
    ...(now.trend === 'poly'
      ? [fields.number('order', tr('Order ¦of a polynomial'), { least: 2, most: 6 })]
      : []),
    ...(now.trend === 'movingAvg' ? [fields.number('period', tr('Period'), { least: 2, most: 255 })] : []),
    fields.number('forward', tr('Forward')),
    fields.number('backward', tr('Backward')),
    ...(['linear', 'poly', 'exp'].includes(now.trend ?? '')
      ? [fields.automatic('intercept', tr('Intercept'))]
      : []),
    fields.text('name', tr('Name')),
    fields.toggle('showEquation', tr('Show Equation')),
    fields.toggle('showRSquared', tr('Show R²')),
  ];
};

export const trendLabelFields = (fields: ElementFields): readonly FormatField[] => [
  fields.text('text', tr('Text'), 2),
  fields.numberFormat,
  fields.angle,
];

/**
 * The standard error needs no number, and custom amounts take two sources of cells instead of one
 * value. Any other amount, also one that isn't set, gets the number field.
 */
export const errorBarFields = (fields: ElementFields): readonly FormatField[] => {
  const { now } = fields;
  return [
    fields.choice('amount', tr('Amount'), amounts),
    ...(now.amount === 'stdErr' || now.amount === 'cust'
      ? []
      : [fields.number('value', tr('Value'), { most: 1e9 })]),
    ...(now.amount === 'cust'
      ? [
          fields.source('plus', tr('Positive Error Values')),
          fields.source('minus', tr('Negative Error Values')),
        ]
      : []),
    fields.choice('ends', tr('Direction'), [
      ['both', tr('Both')],
      ['plus', tr('Plus')],
      ['minus', tr('Minus')],
    ]),
    fields.toggle('hasCaps', tr('Caps')),
  ];
};
