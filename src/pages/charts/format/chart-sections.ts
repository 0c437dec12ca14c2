// The format pane's fields for a chart: which element is meant, and what only that kind of element has.
import { labelPositions } from '#charts/design/change-form.ts';
import { isNewerForm } from '#charts/design/forms.ts';
import { type ClassicFormName, classicForms, combinableForms } from '#charts/design/kinds.ts';
import type { AnyChange, BinChange } from '#charts/edit/element-change.ts';
import type { ElementFacts, ElementKind } from '#charts/edit/facts/element-facts.ts';
import type { ShownScale } from '#charts/model/places.ts';
import { punctuationOf } from '#formats/locale/punctuation.ts';
import { regionalDate } from '#formats/locale/regional-dates.ts';
import { formatNumberValueWithFill } from '#formats/number-format/display-text.ts';
import { withoutMarks } from '#formats/number-format/marks.ts';
import { parseNumeric } from '#formats/typed/typed-number.ts';
import type { ChartEditor } from '#pages/charts/chart-editor.ts';
import {
  colorField,
  type FormatField,
  type FormatSection,
  formatField,
} from '#pages/shared/objects/panes/section.ts';
import { region } from '#pages/shared/settings/settings.ts';
import { tr } from '#types/tr.ts';

type Key = keyof AnyChange;
type Choices = readonly (readonly [value: string, label: string])[];

const shownNumber = (value: number) =>
  String(Number(value.toPrecision(12))).replace('.', punctuationOf(region()).decimal);

/** As the region writes numbers; nothing for other texts. */
const typedNumber = (text: string): number | undefined => parseNumeric(text.trim(), 1900, region())?.value;

/** Programs refuse files with numbers beyond these. */
const between = (least: number, most: number) => (value: number) => Math.min(Math.max(value, least), most);

/** The chart itself has a height and other things by the same names, in the same form. */
const idOf = (key: string) => `chart ${key}`;

/** Makes fields of one element; each changes one value of it. */
class Fields {
  readonly #editor: ChartEditor;
  readonly #element: ElementFacts;
  readonly #now: AnyChange;

  constructor(editor: ChartEditor, element: ElementFacts) {
    this.#editor = editor;
    this.#element = element;
    this.#now = element.now;
  }

  /** Also of an element beside the chosen one. */
  #change(label: string, change: AnyChange): void {
    this.#editor.host.edit(label, { elements: { [this.#element.name]: change } });
  }

  #take(label: string, key: Key) {
    return (value: unknown) => this.#change(label, { [key]: value } as AnyChange);
  }

  has(key: Key): boolean {
    return key in this.#now;
  }

  toggle(key: Key, label: string): FormatField {
    const value = this.#now[key] === true;
    return formatField<boolean>({ id: idOf(key), label, kind: 'switch', value }, this.#take(label, key));
  }

  number(key: Key, label: string, range: { least?: number; most?: number; unit?: string } = {}): FormatField {
    const value = typeof this.#now[key] === 'number' ? (this.#now[key] as number) : undefined;
    return formatField<number>(
      { id: idOf(key), label, kind: 'number', value, ...range },
      this.#take(label, key),
    );
  }

  /** What the program found for an axis. */
  #usual(key: Key): number | undefined {
    return this.#editor.scale?.[key as keyof ShownScale];
  }

  /** Empty for the value that the program finds. */
  automatic(key: Key, label: string, within: (value: number) => number = value => value): FormatField {
    const value = this.#now[key] as number | null | undefined;
    const usual = this.#usual(key);
    return formatField<string>(
      {
        id: idOf(key),
        label,
        kind: 'text',
        value: value == null ? '' : shownNumber(value),
        optional: true,
        ...(usual !== undefined && { usual: shownNumber(usual) }),
      },
      text => {
        const number = typedNumber(text);
        if (text.trim() === '') this.#take(label, key)(null);
        else if (number !== undefined) this.#take(label, key)(within(number));
      },
    );
  }

  /** Likewise. */
  date(key: Key, label: string): FormatField {
    const value = this.#now[key] as number | null | undefined;
    const { date1904 = false } = this.#editor.facts ?? {};
    const shown = (date: number | null | undefined) =>
      date == null
        ? ''
        : withoutMarks(formatNumberValueWithFill(date, regionalDate(region()).date, { date1904 }));
    const field = { id: idOf(key), label, kind: 'text', optional: true } as const;
    return formatField<string>({ ...field, value: shown(value), usual: shown(this.#usual(key)) }, text => {
      const typed = parseNumeric(text.trim(), date1904 ? 1904 : 1900, region());
      if (text.trim() === '') this.#take(label, key)(null);
      else if (typed) this.#take(label, key)(typed.value);
    });
  }

  /** The line around markers. */
  get markerLine(): readonly FormatField[] {
    const { markerOutline } = this.#now;
    if (!markerOutline) return [];
    const label = tr('Marker Border');
    const width = tr('Marker Border Width');
    return [
      colorField(this.#editor, 'markerLine', label, markerOutline.color ?? undefined, color =>
        this.#change(label, { markerOutline: { color } }),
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
        widthPt => this.#change(width, { markerOutline: widthPt > 0 ? { widthPt } : { none: true } }),
      ),
    ];
  }

  /** Of texts, clockwise; empty for the one that the program finds. */
  get angle(): FormatField {
    return this.automatic('rotation', tr('Angle'), between(-90, 90));
  }

  text(key: Key, label: string, lines?: number): FormatField {
    const value = String(this.#now[key] ?? '');
    return formatField<string>(
      { id: idOf(key), label, kind: 'text', value, optional: true, ...(lines && { lines, isWide: true }) },
      text => this.#take(label, key)(text || null),
    );
  }

  /** Cells, pointed at or typed, or numbers. */
  source(key: Key, label: string): FormatField {
    const value = String(this.#now[key] ?? '');
    return formatField<string>(
      { id: idOf(key), label, kind: 'range', value, optional: true, written: reference => `=${reference}` },
      text => this.#take(label, key)(/^['$\p{L}_]/u.test(text) ? `=${text}` : text || null),
    );
  }

  choice(key: Key, label: string, choices: Choices): FormatField {
    const list = choices.map(([value, name]) => ({ value, label: name }));
    return formatField<string>(
      { id: idOf(key), label, kind: 'choice', value: String(this.#now[key] ?? ''), choices: list },
      value => this.#take(label, key)(value || null),
    );
  }

  /** Where the other axis crosses this one: at a side, or at a number. */
  get crossing(): FormatField {
    const label = tr('Other Axis Crosses At');
    const { crossing } = this.#now;
    const names = { autoZero: '', min: tr('Minimum'), max: tr('Maximum') };
    const value = typeof crossing === 'string' ? names[crossing] : shownNumber(crossing ?? 0);
    return formatField<string>({ id: 'crossing', label, kind: 'text', value, optional: true }, text => {
      const number = typedNumber(text);
      const side = (['min', 'max'] as const).find(
        each => names[each].toLowerCase() === text.trim().toLowerCase(),
      );
      if (text.trim() === '') this.#take(label, 'crossing')('autoZero');
      else if (side || number !== undefined) this.#take(label, 'crossing')(side ?? number);
    });
  }

  /** From where one looks at a solid chart. */
  get view(): readonly FormatField[] {
    return [
      this.number('turn', tr('X Rotation'), { unit: '°', most: 360 }),
      this.number('tilt', tr('Y Rotation'), { unit: '°', least: -90, most: 90 }),
      ...(this.has('isOblique')
        ? [
            this.toggle('isOblique', tr('Right Angle Axes')),
            this.number('perspective', tr('Perspective'), { unit: '°', most: 120 }),
            this.number('depth', tr('Depth (% of Base)'), { unit: '%', least: 20, most: 2000 }),
          ]
        : []),
      this.automatic('height', tr('Height (% of Base)'), between(5, 500)),
    ];
  }

  /** Empty for steps that fit the numbers. */
  get bins(): readonly FormatField[] {
    const { bins = {} } = this.#now;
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
          const value = text.trim() === '' ? null : typedNumber(text);
          if (value !== undefined) this.#change(label, { bins: { [key]: value } });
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
  get map(): readonly FormatField[] {
    const { mapColors } = this.#now;
    const label = tr('Series Color');
    const ends =
      mapColors?.length === 3
        ? [tr('Minimum'), tr('Midpoint'), tr('Maximum')]
        : [tr('Minimum'), tr('Maximum')];
    const colors = (mapColors ?? []).map((color, at) =>
      colorField(this.#editor, `mapColor${at}`, ends[at]!, color ?? undefined, next =>
        this.#change(label, { mapColors: mapColors!.with(at, next) }),
      ),
    );
    return [
      this.choice('projection', tr('Map Projection'), [
        ['automatic', tr('Automatic')],
        ['mercator', 'Mercator'],
        ['miller', 'Miller'],
        ['robinson', 'Robinson'],
        ['albers', 'Albers'],
      ]),
      this.choice('mapArea', tr('Map Area'), [
        ['automatic', tr('Automatic')],
        ['dataOnly', tr('Only Regions with Data')],
        ['countryRegion', tr('Country/Region')],
        ['world', tr('World')],
      ]),
      this.choice('regionNames', tr('Map Labels'), [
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
              count => this.#change(label, { mapColors: new Array(Number(count)).fill(null) }),
            ),
            ...colors,
          ]
        : []),
    ];
  }

  get negativeColor(): FormatField {
    const label = tr('Color below Zero');
    const take = (negativeColor: string) => this.#change(label, { negativeColor });
    return colorField(this.#editor, 'negativeColor', label, this.#now.negativeColor, take);
  }

  get letters(): readonly FormatField[] {
    const font = this.#now.font;
    if (!font) return [];
    const change = (label: string, key: string) => (value: unknown) =>
      this.#change(label, { font: { [key]: value } });
    type Flag = 'bold' | 'italic' | 'underline' | 'strikethrough' | 'smallCaps' | 'allCaps';
    const flag = (key: Flag, label: string) =>
      formatField<boolean>(
        { id: idOf(key), label, kind: 'switch', value: font[key] === true },
        change(label, key),
      );
    const size = tr('Font Size');
    return [
      formatField<string>(
        { id: 'fontName', label: tr('Font'), kind: 'font', value: font.fontName ?? '' },
        change(tr('Font'), 'fontName'),
      ),
      formatField<number>(
        {
          id: 'fontSize',
          label: size,
          kind: 'number',
          unit: 'pt',
          value: font.fontSize ?? undefined,
          least: 1,
          most: 400,
        },
        change(size, 'fontSize'),
      ),
      colorField(
        this.#editor,
        'textColor',
        tr('Font Color'),
        font.color ?? undefined,
        change(tr('Font Color'), 'color'),
      ),
      flag('bold', tr('Bold')),
      flag('italic', tr('Italic')),
      flag('underline', tr('Underline')),
      flag('strikethrough', tr('Strikethrough')),
      flag('smallCaps', tr('Small Caps')),
      flag('allCaps', tr('All Caps')),
      formatField<number>(
        {
          id: 'letterSpacing',
          label: tr('Character Spacing'),
          kind: 'number',
          unit: 'pt',
          value: font.letterSpacing ?? 0,
          least: -100,
          most: 400,
        },
        change(tr('Character Spacing'), 'letterSpacing'),
      ),
    ];
  }
}

const sides: Choices = [
  ['r', tr('Right')],
  ['t', tr('Top')],
  ['l', tr('Left')],
  ['b', tr('Bottom')],
  ['tr', tr('Top Right')],
];

const ticks: Choices = [
  ['none', tr('None')],
  ['in', tr('Inside')],
  ['out', tr('Outside')],
  ['cross', tr('Cross')],
];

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

const shapes: Choices = [
  ['rect', tr('Rectangle')],
  ['roundRect', tr('Rounded Rectangle')],
  ['ellipse', tr('Oval')],
  ['wedgeRectCallout', tr('Callout')],
  ['wedgeRoundRectCallout', tr('Rounded Callout')],
  ['wedgeEllipseCallout', tr('Oval Callout')],
];

const pictureForms: Choices = [
  ['stretch', tr('Stretch')],
  ['stack', tr('Stack')],
  ['stackScale', tr('Stack and Scale')],
];

const separators: Choices = [
  [', ', tr('Comma')],
  ['; ', tr('Semicolon')],
  ['. ', tr('Dot')],
  ['\n', tr('New Line')],
  [' ', tr('Space')],
];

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

const splits: Choices = [
  ['auto', tr('Automatic')],
  ['pos', tr('Position')],
  ['val', tr('Value')],
  ['percent', tr('Percentage')],
];

const timeUnits: Choices = [
  ['days', tr('Days')],
  ['months', tr('Months')],
  ['years', tr('Years')],
];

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

const newerPositions = ['ctr', 'inEnd', 'outEnd'];

function positionsOf(form: ClassicFormName): readonly string[] {
  const { element, head } = classicForms[form];
  return labelPositions(element, String(head.find(([name]) => name === 'grouping')?.[1]));
}

/** Slices are parts of a whole, and so are the pieces of a pile. */
const hasShares = (form: ClassicFormName) =>
  classicForms[form].axes === 'none' ||
  classicForms[form].head.some(([, value]) => /stacked/i.test(String(value)));

type KnownFields = readonly (readonly [key: Key, make: (fields: Fields) => FormatField])[];

/** Those that the element has. */
const fieldsOf = (fields: Fields, known: KnownFields): readonly FormatField[] =>
  known.filter(([key]) => fields.has(key)).map(([, make]) => make(fields));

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
  ['negativeColor', fields => fields.negativeColor],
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
  ['marker', fields => fields.choice('marker', tr('Marker'), markers)],
  ['markerSize', fields => fields.number('markerSize', tr('Marker Size'), { least: 2, most: 72 })],
  ['smooth', fields => fields.toggle('smooth', tr('Smooth Line'))],
  [
    'firstSliceAngle',
    fields => fields.number('firstSliceAngle', tr('First Slice'), { unit: '°', most: 360 }),
  ],
  ['explosion', fields => fields.number('explosion', tr('Explosion'), { unit: '%', most: 400 })],
  ['holeSize', fields => fields.number('holeSize', tr('Hole Size'), { unit: '%', least: 10, most: 90 })],
  ['split', fields => fields.choice('split', tr('Split Series By'), splits)],
  ['splitAt', fields => fields.automatic('splitAt', tr('Values in Second Plot'))],
  [
    'secondSize',
    fields => fields.number('secondSize', tr('Second Plot Size'), { unit: '%', least: 5, most: 200 }),
  ],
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

/** What the younger kinds have, each as far as it is drawn with it. */
function newerFields(fields: Fields): readonly FormatField[] {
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
  if (fields.has('projection')) return fields.map;
  const own = fieldsOf(fields, known);
  return fields.has('bins') ? [...own, ...fields.bins] : own;
}

type Maker = (fields: Fields, editor: ChartEditor, element: ElementFacts) => readonly FormatField[];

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
  plot: fields => (fields.has('tilt') ? fields.view : []),
  dataTable: fields => [
    fields.toggle('horizontalLines', tr('Horizontal Borders')),
    fields.toggle('verticalLines', tr('Vertical Borders')),
    fields.toggle('frame', tr('Outline')),
    fields.toggle('keys', tr('Legend Keys')),
  ],
  bars: fields => [fields.number('gapWidth', tr('Gap Width'), { unit: '%', most: 500 })],
  axis(fields, editor, element) {
    const { axes = [], isNewer = false } = editor.facts ?? {};
    const isValue = axes.find(({ name }) => name === element.name)?.isValue;
    // The axis of a histogram tells its bins.
    const counted = isValue ? undefined : editor.facts?.elements.find(({ now }) => now.bins);
    const shown = {
      ...element,
      now: { ...element.now, displayUnits: unitOf[element.now.displayUnits ?? ''] ?? '' },
    };
    return [
      ...(counted ? new Fields(editor, counted).bins : []),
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
                  new Fields(editor, shown).choice('displayUnits', tr('Display Units'), units),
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
      ...(fields.has('crossing') && !isNewer ? [fields.crossing] : []),
      fields.text('numberFormat', tr('Number Format')),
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
  },
  series: (fields, editor) =>
    isNewerForm(editor.facts?.form)
      ? newerFields(fields)
      : [...fieldsOf(fields, classicFields), ...fields.markerLine],
  labels(fields, editor, element) {
    const { series = [], isNewer = false } = editor.facts ?? {};
    const form = series.find(({ name }) => element.name.startsWith(`${name}/`))?.form;
    const allowed = isNewer ? newerPositions : form ? positionsOf(form) : [];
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
      fields.text('numberFormat', tr('Number Format')),
      ...(isNewer ? [] : [fields.choice('separator', tr('Separator'), separators), fields.angle]),
    ];
  },
  point: fields => [
    ...(fields.has('explosion')
      ? [fields.number('explosion', tr('Explosion'), { unit: '%', most: 400 })]
      : []),
    ...(fields.has('invertsNegative') ? [fields.toggle('invertsNegative', tr('Invert if Negative'))] : []),
    ...(fields.has('isTotal') ? [fields.toggle('isTotal', tr('Set as Total'))] : []),
  ],
  trendline: (fields, _, { now }) => [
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
  ],
  trendLabel: fields => [
    fields.text('text', tr('Text'), 2),
    fields.text('numberFormat', tr('Number Format')),
    fields.angle,
  ],
  errorBars: (fields, _, { now }) => [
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
  ],
};

/** None where no chart is selected. */
export function chartSections(editor: ChartEditor): readonly FormatSection[] {
  const { facts, element } = editor;
  if (!facts || !element) return [];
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
  const fields = new Fields(editor, element);
  const own = makers[element.kind]?.(fields, editor, element) ?? [];
  const { letters } = fields;
  return [
    { label: tr('Chart'), fields: [choice] },
    ...(own.length > 0 ? [{ label: element.label, fields: own }] : []),
    ...(letters.length > 0 ? [{ label: tr('Text'), fields: letters }] : []),
  ];
}
