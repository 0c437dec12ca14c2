// What labels tell, and where they stand.
import { labelPositions } from '#charts/design/change-form.ts';
import { type ClassicFormName, classicForms } from '#charts/design/kinds.ts';
import type { ElementFacts } from '#charts/edit/facts/element-facts.ts';
import type { ChartEditor } from '#pages/charts/chart-editor.ts';
import type { FormatField } from '#pages/shared/objects/panes/section.ts';
import { tr } from '#types/tr.ts';
import type { Choices, ElementFields } from './element-fields.ts';

/**
 * Makes the fields for data labels: what they tell, their shape and where they may stand. The
 * label's series is found by name, and its form decides whether percentages make sense and which
 * positions are offered. Charts of newer forms skip that and get a shorter list with fixed
 * positions. What the element itself has decides on a few further fields, such as bubble sizes and
 * leader lines.
 */
const shapes: Choices = [
  ['rect', tr('Rectangle')],
  ['roundRect', tr('Rounded Rectangle')],
  ['ellipse', tr('Oval')],
  ['wedgeRectCallout', tr('Callout')],
  ['wedgeRoundRectCallout', tr('Rounded Callout')],
  ['wedgeEllipseCallout', tr('Oval Callout')],
];

/**
 * The values are the separating texts themselves. A lone space is not empty, so it is written as
 * it is and not as null.
 */
const separators: Choices = [
  [', ', tr('Comma')],
  ['; ', tr('Semicolon')],
  ['. ', tr('Dot')],
  ['\n', tr('New Line')],
  [' ', tr('Space')],
];

/**
 * Each position that can be offered needs an entry here, since `labelFields` looks them up without
 * a fallback.
 */
const labelPlaces: Readonly<Record<string, string>> = {
  ctr: tr('Center'),
  inEnd: tr('Inside End'),
  inBase: tr('Inside Base'),
  outEnd: tr('Outside End'),
  bestFit: tr('Best Fit'),
  t: tr('Above'),
  b: tr('Below'),
  l: tr('Left'),
  r: tr('Right'),
};

const newerPositions = ['ctr', 'inEnd', 'outEnd'];

/**
 * The grouping is read from the form's head, a list of pairs. A form without one passes the text
 * 'undefined', so `labelPositions` has to cope with that.
 */
function positionsOf(form: ClassicFormName): readonly string[] {
  const { element, head } = classicForms[form];
  return labelPositions(element, String(head.find(([name]) => name === 'grouping')?.[1]));
}

/** Slices are parts of a whole, and so are the pieces of a pile. */
const hasShares = (form: ClassicFormName) =>
  classicForms[form].axes === 'none' ||
  classicForms[form].head.some(([, value]) => /stacked/i.test(String(value)));

export function labelFields(
  fields: ElementFields,
  editor: ChartEditor,
  element: ElementFacts,
): readonly FormatField[] {
  const { series = [], isNewer = false } = editor.facts ?? {};
  // The slash belongs to the comparison: labels named 'a10/x' would otherwise also match a series
  // named 'a1'.
  const form = series.find(({ name }) => element.name.startsWith(`${name}/`))?.form;
  // If no series is found, the list is empty and the position field is left out, though the other
  // fields remain.
  const allowed = isNewer ? newerPositions : form ? positionsOf(form) : [];
  // The switches for value, category and series are shown for each chart, whatever the element
  // has. The empty position in front of the allowed ones writes null and so leaves the place to
  // the program.
  return [
    ...(fields.has('text') && !isNewer ? [fields.text('text', tr('Text'), 2)] : []),
    fields.toggle('showValue', tr('Value')),
    fields.toggle('showCategory', tr('Category Name')),
    fields.toggle('showSeries', tr('Series Name')),
    ...(isNewer
      ? []
      : [
          ...(form && hasShares(form) ? [fields.toggle('showPercent', tr('Percentage'))] : []),
          fields.toggle('showKey', tr('Legend Key')),
          ...(fields.has('showSize') ? [fields.toggle('showSize', tr('Bubble Size'))] : []),
          ...(fields.has('cellTexts') ? [fields.source('cellTexts', tr('Value From Cells'))] : []),
          ...(fields.has('leaderLines') ? [fields.toggle('leaderLines', tr('Leader Lines'))] : []),
          fields.choice('shape', tr('Shape'), shapes),
        ]),
    ...(allowed.length > 0
      ? [
          fields.choice('position', tr('Position'), [
            ['', tr('Automatic')],
            ...allowed.map(place => [place, labelPlaces[place]!] as const),
          ]),
        ]
      : []),
    fields.numberFormat,
    ...(isNewer ? [] : [fields.choice('separator', tr('Separator'), separators), fields.angle]),
  ];
}
