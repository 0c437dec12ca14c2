// What series of the younger kinds have: steps of histograms, maps, boxes with whiskers.
import type { BinChange } from '#charts/edit/element-change.ts';
import { colorField, type FormatField, formatField } from '#pages/shared/objects/panes/section.ts';
import { tr } from '#types/tr.ts';
import {
  type ElementFields,
  fieldsOf,
  type KnownFields,
  shownNumber,
  typedNumber,
} from './element-fields.ts';

/** What the younger kinds have, each as far as it is drawn with it. */
export function newerFields(fields: ElementFields): readonly FormatField[] {
  // Pairs the key that must be present with the field to make. Here the makers use the `fields`
  // from outside and take no argument, and they run only for keys that the series has.
  const known: KnownFields = [
    ['gapWidth', () => fields.number('gapWidth', tr('Gap Width'), { unit: '%', most: 500 })],
    ['connectorLines', () => fields.toggle('connectorLines', tr('Connector Lines'))],
    [
      'branchNames',
      () =>
        fields.choice('branchNames', tr('Names of Branches'), [
          ['none', tr('None')],
          ['overlapping', tr('Overlapping')],
          ['banner', tr('Banner')],
        ]),
    ],
    [
      'quartiles',
      () =>
        fields.choice('quartiles', tr('Quartiles'), [
          ['exclusive', tr('Without the Median')],
          ['inclusive', tr('With the Median')],
        ]),
    ],
    ['meanMarkers', () => fields.toggle('meanMarkers', tr('Mean Markers'))],
    ['meanLine', () => fields.toggle('meanLine', tr('Mean Line'))],
    ['outliers', () => fields.toggle('outliers', tr('Outliers'))],
    ['innerPoints', () => fields.toggle('innerPoints', tr('Inner Points'))],
  ];
  // A map is told by its projection and returns at once, so neither the list above nor the bins
  // are shown for it.
  if (fields.has('projection')) return mapFields(fields);
  const own = fieldsOf(fields, known);
  // Bins are four fields under one key, so they can't be a row of the table, which makes one field
  // per row.
  return fields.has('bins') ? [...own, ...binFields(fields)] : own;
}

/** Empty for steps that fit the numbers. */
export function binFields(fields: ElementFields): readonly FormatField[] {
  // Without bins each field starts empty. An axis calls this too, with the fields of the element
  // that holds the bins.
  const { bins = {} } = fields.now;
  // Makes the field for one property of the bins. An edit goes to `bins` as a whole, so
  // `automatic`, which writes a key of the element itself, can't be used.
  const of = (key: keyof BinChange, label: string) =>
    formatField<string>(
      // The chart has a width, too.
      {
        id: `bin ${key}`,
        label,
        kind: 'text',
        value: bins[key] == null ? '' : shownNumber(bins[key]),
        optional: true,
      },
      text => {
        // There are three outcomes: null for an empty text, a number for a readable one and
        // undefined for any other. Only undefined is dropped; null must get through, as it makes
        // the steps automatic again. With '5' for the width, `{ bins: { width: 5 } }` is sent.
        const value = text.trim() === '' ? null : typedNumber(text);
        if (value !== undefined) fields.change(label, { bins: { [key]: value } });
      },
    );
  return [
    of('width', tr('Bin Width')),
    of('count', tr('Number of Bins')),
    of('underflow', tr('Underflow Bin')),
    of('overflow', tr('Overflow Bin')),
  ];
}

/** Of a map: what of the earth it shows, and the colors between which its numbers lie. */
function mapFields(fields: ElementFields): readonly FormatField[] {
  // Holds one entry per color, null where none was chosen. Its length tells the kind of scale, two
  // or three colors.
  const { mapColors } = fields.now;
  const label = tr('Series Color');
  // Must have as many names as there are colors, as they are matched by index. The middle of three
  // is the midpoint, so the maximum moves from index 1 to 2.
  const ends =
    mapColors?.length === 3 ? [tr('Minimum'), tr('Midpoint'), tr('Maximum')] : [tr('Minimum'), tr('Maximum')];
  // A change writes the whole list, with one entry replaced in a copy; the list in `now` stays
  // untouched. Setting the second of [null, null] sends null and the new color.
  const colors = (mapColors ?? []).map((color, at) =>
    colorField(fields.editor, `mapColor${at}`, ends[at]!, color ?? undefined, next =>
      fields.change(label, { mapColors: mapColors!.with(at, next) }),
    ),
  );
  // Automatic has a value of its own in the first two choices, so it is written as a word and not
  // as null. Changing the number of colors writes a list of nulls in the new length: '3' sends
  // [null, null, null], and the colors chosen before are given up.
  return [
    fields.choice('projection', tr('Map Projection'), [
      ['automatic', tr('Automatic')],
      ['mercator', 'Mercator'],
      ['miller', 'Miller'],
      ['robinson', 'Robinson'],
      ['albers', 'Albers'],
    ]),
    fields.choice('mapArea', tr('Map Area'), [
      ['automatic', tr('Automatic')],
      ['dataOnly', tr('Only Regions with Data')],
      ['countryRegion', tr('Country/Region')],
      ['world', tr('World')],
    ]),
    fields.choice('regionNames', tr('Map Labels'), [
      ['none', tr('None')],
      ['bestFitOnly', tr('Best Fit Only')],
      ['showAll', tr('Show All')],
    ]),
    ...(mapColors
      ? [
          formatField<string>(
            {
              id: 'mapColors',
              label,
              kind: 'choice',
              value: String(mapColors.length),
              choices: [
                { value: '2', label: tr('Sequential (2-color)') },
                { value: '3', label: tr('Diverging (3-color)') },
              ],
            },
            count => fields.change(label, { mapColors: new Array(Number(count)).fill(null) }),
          ),
          ...colors,
        ]
      : []),
  ];
}
