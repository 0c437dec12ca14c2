// What series have, and what their group has in common.
import { classicForms, combinableForms } from '#charts/design/kinds.ts';
import { colorField, type FormatField, formatField } from '#pages/shared/objects/panes/section.ts';
import { tr } from '#types/tr.ts';
import { type Choices, type ElementFields, fieldsOf, type KnownFields } from './element-fields.ts';

/**
 * Lists what a series of a classic chart can have and makes the fields for it. `seriesFields` runs
 * through one long table, whose keys decide what is shown, and then adds the line around markers.
 * Most rows read and write a single key through `ElementFields`; markers, colors and the split
 * into two plots need functions of their own, because what they write has another shape than what
 * they show. The marker rows and the switch for the second plot are exported for single points.
 */
const pictureForms: Choices = [
  ['stretch', tr('Stretch')],
  ['stack', tr('Stack')],
  ['stackScale', tr('Stack and Scale')],
];

/**
 * 'none' is a value like the others and is written as a word, so it differs from a marker that is
 * not set at all.
 */
const markers: Choices = [
  ['none', tr('None')],
  ['circle', tr('Circle')],
  ['square', tr('Square')],
  ['diamond', tr('Diamond')],
  ['triangle', tr('Triangle')],
  ['x', tr('Cross')],
  ['dash', tr('Dash')],
  ['plus', tr('Plus')],
  ['star', tr('Star')],
  ['dot', tr('Dot')],
];

const barShapes: Choices = [
  ['box', tr('Box ¦of a column')],
  ['cylinder', tr('Cylinder')],
  ['cone', tr('Full Cone')],
  ['coneToMax', tr('Partial Cone')],
  ['pyramid', tr('Full Pyramid')],
  ['pyramidToMax', tr('Partial Pyramid')],
];

/**
 * 'cust' is treated apart in `splitField`: it is the one choice that is not written as `split`.
 */
const splits: Choices = [
  ['auto', tr('Automatic')],
  ['pos', tr('Position')],
  ['val', tr('Value')],
  ['percent', tr('Percentage')],
  ['cust', tr('Custom')],
];

/** Of a series, or of a single point. */
export const markerFields: KnownFields = [
  ['marker', fields => fields.choice('marker', tr('Marker'), markers)],
  ['markerSize', fields => fields.number('markerSize', tr('Marker Size'), { least: 2, most: 72 })],
];

/**
 * The order here is the order in the pane. `negativeColor` and `splitField` can be named before
 * they appear because function declarations are hoisted; as constants with arrow functions they
 * would fail when the module loads. `markerFields` is spread in, so it has to stand above this
 * table.
 */
const classicFields: KnownFields = [
  [
    'form',
    fields =>
      fields.choice(
        'form',
        tr('Chart Type'),
        combinableForms.map(name => [name, classicForms[name].label] as const),
      ),
  ],
  ['secondAxis', fields => fields.toggle('secondAxis', tr('Secondary Axis'))],
  ['varied', fields => fields.toggle('varied', tr('Vary Colors by Point'))],
  ['invertsNegative', fields => fields.toggle('invertsNegative', tr('Invert if Negative'))],
  ['negativeColor', negativeColor],
  ['pictureForm', fields => fields.choice('pictureForm', tr('Picture'), pictureForms)],
  [
    'pictureUnit',
    fields => fields.number('pictureUnit', tr('Units per Picture'), { least: 1e-9, most: 1e12 }),
  ],
  ['gapWidth', fields => fields.number('gapWidth', tr('Gap Width'), { unit: '%', most: 500 })],
  ['overlap', fields => fields.number('overlap', tr('Overlap'), { unit: '%', least: -100, most: 100 })],
  ['gapDepth', fields => fields.number('gapDepth', tr('Gap Depth'), { unit: '%', most: 500 })],
  ['barShape', fields => fields.choice('barShape', tr('Column Shape'), barShapes)],
  [
    'bubbleScale',
    fields => fields.number('bubbleScale', tr('Scale Bubble Size to'), { unit: '%', most: 300 }),
  ],
  ['isSizeWidth', fields => fields.toggle('isSizeWidth', tr('Size Is the Width of Bubbles'))],
  ['showsNegativeBubbles', fields => fields.toggle('showsNegativeBubbles', tr('Show Negative Bubbles'))],
  ...markerFields,
  ['smooth', fields => fields.toggle('smooth', tr('Smooth Line'))],
  [
    'firstSliceAngle',
    fields => fields.number('firstSliceAngle', tr('First Slice'), { unit: '°', most: 360 }),
  ],
  ['explosion', fields => fields.number('explosion', tr('Explosion'), { unit: '%', most: 400 })],
  ['holeSize', fields => fields.number('holeSize', tr('Hole Size'), { unit: '%', least: 10, most: 90 })],
  ['split', splitField],
  ['splitAt', fields => fields.automatic('splitAt', tr('Values in Second Plot'))],
  [
    'secondSize',
    fields => fields.number('secondSize', tr('Second Plot Size'), { unit: '%', least: 5, most: 200 }),
  ],
];

/** The line around markers. */
function markerLine(fields: ElementFields): readonly FormatField[] {
  const { markerOutline } = fields.now;
  // Without an outline in the values there are no markers to draw a line around, as far as the
  // pane is concerned, and both fields are left out.
  if (!markerOutline) return [];
  const label = tr('Marker Border');
  const width = tr('Marker Border Width');
  // A line that is switched off is shown with width 0, and one without a width with 0.75. Going
  // back, 0 writes `{ none: true }` and 1.5 writes `{ widthPt: 1.5 }`, so the width field also
  // switches the line off. Color and width are sent apart, each without the other.
  return [
    colorField(fields.editor, 'markerLine', label, markerOutline.color ?? undefined, color =>
      fields.change(label, { markerOutline: { color } }),
    ),
    formatField<number>(
      {
        id: 'markerLineWidth',
        label: width,
        kind: 'number',
        unit: 'pt',
        value: markerOutline.none ? 0 : (markerOutline.widthPt ?? 0.75),
        most: 100,
      },
      widthPt => fields.change(width, { markerOutline: widthPt > 0 ? { widthPt } : { none: true } }),
    ),
  ];
}

/**
 * Has the shape that the table asks for, so it can stand there without a wrapper.
 */
function negativeColor(fields: ElementFields): FormatField {
  const label = tr('Color below Zero');
  const take = (negativeColor: string) => fields.change(label, { negativeColor });
  return colorField(fields.editor, 'negativeColor', label, fields.now.negativeColor, take);
}

/** Those that stand in the second plot stay there when each may be chosen. */
function splitField(fields: ElementFields): FormatField {
  const label = tr('Split Series By');
  // A series without a split shows the automatic one, and one without a list of moved slices
  // counts as having none.
  const { split = 'auto', secondPoints = [] } = fields.now;
  const choices = splits.map(([value, name]) => ({ value, label: name }));
  // Choosing 'cust' sends the present list in place of the split: with slices 4 and 5 in the
  // second plot, `{ secondPoints: [4, 5] }` goes out and nothing moves. The other choices send
  // just the new `split`.
  return formatField<typeof split>(
    { id: 'chart split', label, kind: 'choice', value: split, choices },
    next => fields.change(label, next === 'cust' ? { secondPoints } : { split: next }),
  );
}

/** Of a slice, where each may be chosen; the first one that is moved makes it so. */
export function secondPlotField(series: ElementFields, index: number): FormatField {
  // `series` must be made for the series and not for the point, as the list belongs to the series.
  const label = tr('In the Second Plot');
  const { secondPoints = [] } = series.now;
  // The slice is taken out first in either case, so it can't end up in the list twice.
  const others = secondPoints.filter(point => point !== index);
  // With [4, 5] in the list, switching slice 2 on sends [4, 5, 2], added at the end and not
  // sorted, and switching slice 5 off sends [4]. Each edit replaces the whole list.
  return formatField<boolean>(
    { id: 'chart secondPlot', label, kind: 'switch', value: secondPoints.includes(index) },
    isThere => series.change(label, { secondPoints: isThere ? [...others, index] : others }),
  );
}

/**
 * The marker line is kept out of the table since it yields two fields or none, while a row yields
 * exactly one.
 */
export const seriesFields = (fields: ElementFields): readonly FormatField[] => [
  ...fieldsOf(fields, classicFields),
  ...markerLine(fields),
];
