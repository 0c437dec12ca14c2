// The format pane's fields for a chart: which element is meant, and what only that kind of element has.
import { isNewerForm } from '#charts/design/forms.ts';
import type { ElementFacts, ElementKind } from '#charts/edit/facts/element-facts.ts';
import type { ChartEditor } from '#pages/charts/chart-editor.ts';
import { type FormatField, type FormatSection, formatField } from '#pages/shared/objects/panes/section.ts';
import { tr } from '#types/tr.ts';
import { axisFields } from './axis-fields.ts';
import { between, type Choices, ElementFields, fieldsOf } from './element-fields.ts';
import { labelFields } from './label-fields.ts';
import { letterFields } from './letter-fields.ts';
import { newerFields } from './newer-fields.ts';
import { markerFields, secondPlotField, seriesFields } from './series-fields.ts';
import { errorBarFields, trendFields, trendLabelFields } from './trend-fields.ts';

/**
 * Turns the editor's selected element into the sections of the format pane. `chartSections` wraps
 * the element in an `ElementFields`, looks up a maker by the element's kind and puts its fields
 * between the choice of element and the fields for letters. Makers test which keys the element
 * has, so two elements of one kind can show different fields. Some also look at the editor's
 * facts, as a point does to learn about its series.
 */
const sides: Choices = [
  ['r', tr('Right')],
  ['t', tr('Top')],
  ['l', tr('Left')],
  ['b', tr('Bottom')],
  ['tr', tr('Top Right')],
];

/** From where one looks at a solid chart. */
function viewFields(fields: ElementFields): readonly FormatField[] {
  // The presence of `isOblique` lets in perspective and depth as well, so the three come and go
  // together. A height outside 5 to 500 is clamped, and an empty one is left to the program.
  return [
    fields.number('turn', tr('X Rotation'), { unit: '°', most: 360 }),
    fields.number('tilt', tr('Y Rotation'), { unit: '°', least: -90, most: 90 }),
    ...(fields.has('isOblique')
      ? [
          fields.toggle('isOblique', tr('Right Angle Axes')),
          fields.number('perspective', tr('Perspective'), { unit: '°', most: 120 }),
          fields.number('depth', tr('Depth (% of Base)'), { unit: '%', least: 20, most: 2000 }),
        ]
      : []),
    fields.automatic('height', tr('Height (% of Base)'), between(5, 500)),
  ];
}

/**
 * Makers that need nothing but the element's own values can leave out the last two parameters.
 */
type Maker = (fields: ElementFields, editor: ChartEditor, element: ElementFacts) => readonly FormatField[];

/**
 * A kind without an entry gets no section of its own; `chartSections` falls back to an empty list.
 */
const makers: Readonly<Partial<Record<ElementKind, Maker>>> = {
  title: fields => [
    fields.text('text', tr('Text'), 2),
    fields.angle,
    ...(fields.has('overlay') ? [fields.toggle('overlay', tr('Over the Plot'))] : []),
  ],
  legend: fields => [
    fields.choice('position', tr('Position'), sides),
    fields.toggle('overlay', tr('Over the Plot')),
  ],
  drawing: fields => [
    ...(fields.has('text') ? [fields.text('text', tr('Text'), 2)] : []),
    fields.toggle('flipH', tr('Flip Horizontal')),
    fields.toggle('flipV', tr('Flip Vertical')),
  ],
  // `tilt` stands for the whole view: a plot without it shows none of the view fields.
  plot: fields => (fields.has('tilt') ? viewFields(fields) : []),
  dataTable: fields => [
    fields.toggle('horizontalLines', tr('Horizontal Borders')),
    fields.toggle('verticalLines', tr('Vertical Borders')),
    fields.toggle('frame', tr('Outline')),
    fields.toggle('keys', tr('Legend Keys')),
  ],
  bars: fields => [fields.number('gapWidth', tr('Gap Width'), { unit: '%', most: 500 })],
  axis: axisFields,
  // The form of the chart decides, not the series: newer forms have their own fields.
  series: (fields, editor) => (isNewerForm(editor.facts?.form) ? newerFields(fields) : seriesFields(fields)),
  labels: labelFields,
  totals: fields => [fields.numberFormat],
  // Marker fields come from the table that series use too, and the switch for the second plot
  // comes from the series that holds this point.
  point: (fields, editor, element) => [
    ...(fields.has('explosion')
      ? [fields.number('explosion', tr('Explosion'), { unit: '%', most: 400 })]
      : []),
    ...(fields.has('invertsNegative') ? [fields.toggle('invertsNegative', tr('Invert if Negative'))] : []),
    ...fieldsOf(fields, markerFields),
    ...secondPlot(editor, element),
    ...(fields.has('isTotal') ? [fields.toggle('isTotal', tr('Set as Total'))] : []),
  ],
  trendline: trendFields,
  trendLabel: trendLabelFields,
  errorBars: errorBarFields,
};

/** Whether a slice of a pie with a second one stands there. */
function secondPlot(editor: ChartEditor, { name }: ElementFacts): readonly FormatField[] {
  // A point's name is its series' name, then '/point:' and its index. 'a/point:3' gives 'a' and
  // '3', and the index is made a number before use.
  const [series, point] = name.split('/point:');
  const facts = editor.facts?.elements.find(each => each.name === series);
  // An empty list counts as present, so the switch also shows while no slice has been moved. The
  // field is made for the series, because the list of moved slices is kept there and not at the
  // point.
  return facts?.now.secondPoints ? [secondPlotField(new ElementFields(editor, facts), Number(point))] : [];
}

/** None where no chart is selected. */
export function chartSections(editor: ChartEditor): readonly FormatSection[] {
  // Reads the selection anew at each call, so the fields describe the chart as it was at that
  // moment.
  const { facts, element } = editor;
  if (!facts || !element) return [];
  // The selected element is added at the end if the facts don't list it, or else the choice would
  // have a value without an entry. Choosing another one just tells the editor; no edit of the
  // chart is made here.
  const choice = formatField<string>(
    {
      id: 'element',
      label: tr('Chart Element'),
      kind: 'choice',
      value: element.name,
      choices: [
        ...facts.elements,
        ...(facts.elements.some(({ name }) => name === element.name) ? [] : [element]),
      ].map(({ name, label }) => ({ value: name, label })),
      isWide: true,
    },
    name => editor.choose(name),
  );
  // The own fields and the letters share this one object, so both read the same values and write
  // to the same element.
  const fields = new ElementFields(editor, element);
  const own = makers[element.kind]?.(fields, editor, element) ?? [];
  const letters = letterFields(fields);
  // The choice stays even when the element has nothing else to offer, so that one can move on to
  // another. The other two sections are left out when empty, which avoids headings with nothing
  // below them.
  return [
    { label: tr('Chart'), fields: [choice] },
    ...(own.length > 0 ? [{ label: element.label, fields: own }] : []),
    ...(letters.length > 0 ? [{ label: tr('Text'), fields: letters }] : []),
  ];
}
