// What only axes have.
import type { ElementFacts } from '#charts/edit/facts/element-facts.ts';
import type { ChartEditor } from '#pages/charts/chart-editor.ts';
import { type FormatField, formatField } from '#pages/shared/objects/panes/section.ts';
import { tr } from '#types/tr.ts';
import {
  between,
  type Choices,
  ElementFields,
  fieldsOf,
  type KnownFields,
  shownNumber,
  typedNumber,
} from './element-fields.ts';
import { binFields } from './newer-fields.ts';

/**
 * Builds the format pane's fields for one axis, in the order in which they are returned. Value
 * axes get limits, units and scale fields straight from the `isValue` branch, while names and
 * dates come through a table that lets a field in when the element has its key. Facts about the
 * whole chart decide the rest: whether the form is a newer one, and whether some element carries
 * bins. Nothing is stored here; each field reads the element's present value and sends its edit
 * through an `ElementFields`.
 */
const ticks: Choices = [
  ['none', tr('None')],
  ['in', tr('Inside')],
  ['out', tr('Outside')],
  ['cross', tr('Cross')],
];

/**
 * These are the names that an edit writes, and the values of `unitOf` must be spelled the same, or
 * the choice would show no match. The empty value becomes null in `choice`, which takes the units
 * away.
 */
const units: Choices = [
  ['', tr('None')],
  ['hundreds', tr('Hundreds')],
  ['thousands', tr('Thousands')],
  ['tenThousands', tr('Ten Thousands')],
  ['hundredThousands', tr('Hundred Thousands')],
  ['millions', tr('Millions')],
  ['tenMillions', tr('Ten Millions')],
  ['hundredMillions', tr('Hundred Millions')],
  ['billions', tr('Billions')],
  ['trillions', tr('Trillions')],
];

/**
 * From the size of a unit to its name in `units`. Keys such as 1e4 are property names, so they
 * become '10000', and a size of 10000 finds 'tenThousands'. A size that is not listed finds
 * nothing and is shown as none.
 */
const unitOf: Readonly<Record<string, string>> = {
  100: 'hundreds',
  1000: 'thousands',
  1e4: 'tenThousands',
  1e5: 'hundredThousands',
  1e6: 'millions',
  1e7: 'tenMillions',
  1e8: 'hundredMillions',
  1e9: 'billions',
  1e12: 'trillions',
};

/**
 * Has no automatic entry. The base unit puts an empty one in front of these itself, while the
 * major and minor counts offer just these three.
 */
const timeUnits: Choices = [
  ['days', tr('Days')],
  ['months', tr('Months')],
  ['years', tr('Years')],
];

/** Of names, or of dates. */
const namedAxisFields: KnownFields = [
  ['baseUnit', fields => fields.date('min', tr('Minimum'))],
  ['baseUnit', fields => fields.date('max', tr('Maximum'))],
  ['baseUnit', fields => fields.choice('baseUnit', tr('Base Unit'), [['', tr('Automatic')], ...timeUnits])],
  ['majorTimeUnit', fields => fields.automatic('majorUnit', tr('Major Unit'))],
  ['majorTimeUnit', fields => fields.choice('majorTimeUnit', tr('Major Unit Counts'), timeUnits)],
  ['minorTimeUnit', fields => fields.automatic('minorUnit', tr('Minor Unit'))],
  ['minorTimeUnit', fields => fields.choice('minorTimeUnit', tr('Minor Unit Counts'), timeUnits)],
  ['labelStep', fields => fields.automatic('labelStep', tr('Interval between Labels'), between(1, 31_999))],
  ['tickStep', fields => fields.automatic('tickStep', tr('Interval between Tick Marks'), between(1, 31_999))],
  [
    'labelDistance',
    fields => fields.number('labelDistance', tr('Distance from Axis'), { unit: '%', most: 1000 }),
  ],
  ['between', fields => fields.toggle('between', tr('Categories between Tick Marks'))],
  ['multiLevel', fields => fields.toggle('multiLevel', tr('Multi-level Category Labels'))],
];

/** Where the other axis crosses this one: at a side, or at a number. */
function crossingField(fields: ElementFields): FormatField {
  // Names the field and also the edit that it makes.
  const label = tr('Other Axis Crosses At');
  const { crossing } = fields.now;
  // The automatic crossing is shown as an empty text, so clearing the field and seeing it empty
  // mean the same.
  const names = { autoZero: '', min: tr('Minimum'), max: tr('Maximum') };
  // Without any crossing the field shows 0. A crossing of 2.5 is shown as a number in the region's
  // writing, and 'max' as the translated word.
  const value = typeof crossing === 'string' ? names[crossing] : shownNumber(crossing ?? 0);
  return formatField<string>({ id: 'crossing', label, kind: 'text', value, optional: true }, text => {
    const number = typedNumber(text);
    // The words are compared as translated and without regard to case, so they must be typed in
    // the language of the pane. The automatic one is left out, as its name is the empty text.
    const side = (['min', 'max'] as const).find(
      each => names[each].toLowerCase() === text.trim().toLowerCase(),
    );
    // A text that is neither empty, a side nor a number makes no edit. The test against undefined
    // lets 0 through, which is a valid place to cross.
    if (text.trim() === '') fields.change(label, { crossing: 'autoZero' });
    else if (side || number !== undefined) fields.change(label, { crossing: side ?? number! });
  });
}

/**
 * Joins fixed fields with those that depend on the kind of axis. `fields` and `element` must
 * belong to the same element, since one field is made from a copy of `element` and the others from
 * `fields`.
 */
export function axisFields(
  fields: ElementFields,
  editor: ChartEditor,
  element: ElementFacts,
): readonly FormatField[] {
  const { axes = [], isNewer = false } = editor.facts ?? {};
  // Undefined when the axis is not among the facts; it is then treated like an axis of names.
  const isValue = axes.find(({ name }) => name === element.name)?.isValue;
  // The axis of a histogram tells its bins.
  const counted = isValue ? undefined : editor.facts?.elements.find(({ now }) => now.bins);
  // The element holds its units as a size, but the choice needs a name: 1000000 becomes
  // 'millions'. The copy keeps the element's name, so an edit still reaches the real axis, and it
  // serves just this one field.
  const shown = {
    ...element,
    now: { ...element.now, displayUnits: unitOf[element.now.displayUnits ?? ''] ?? '' },
  };
  // The bin fields come first and are made from the element that has the bins, so they change that
  // element and not the axis.
  return [
    ...(counted ? binFields(new ElementFields(editor, counted)) : []),
    ...(isValue
      ? [
          fields.automatic('min', tr('Minimum')),
          fields.automatic('max', tr('Maximum')),
          fields.automatic('majorUnit', tr('Major Unit')),
          fields.automatic('minorUnit', tr('Minor Unit')),
          ...(isNewer
            ? []
            : [
                fields.automatic('logBase', tr('Logarithmic Base'), between(2, 1000)),
                new ElementFields(editor, shown).choice('displayUnits', tr('Display Units'), units),
                ...(fields.has('showsUnit') ? [fields.toggle('showsUnit', tr('Show Display Units'))] : []),
              ]),
        ]
      : []),
    ...(fields.has('axisType')
      ? [
          fields.choice('axisType', tr('Axis Type'), [
            ['automatic', tr('Automatic')],
            ['names', tr('Text Axis')],
            ['dates', tr('Date Axis')],
          ]),
        ]
      : []),
    ...fieldsOf(fields, namedAxisFields),
    ...(fields.has('crossing') && !isNewer ? [crossingField(fields)] : []),
    fields.numberFormat,
    fields.angle,
    ...(isNewer ? [] : [fields.toggle('reversed', tr('In Reverse Order'))]),
    fields.choice('labels', tr('Labels'), [
      ['nextTo', tr('Next to Axis')],
      ...(isNewer
        ? []
        : ([
            ['high', tr('High')],
            ['low', tr('Low')],
          ] as const)),
      ['none', tr('None')],
    ]),
    fields.choice('majorTicks', tr('Major Ticks'), ticks),
    fields.choice('minorTicks', tr('Minor Ticks'), ticks),
  ];
}
