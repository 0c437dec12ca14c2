// What the dialog of a sheet's page setup asks for, on four tabs, and the edit that its answers come to.
import {
  choicesOf,
  type FormField,
  type FormTab,
  type FormValues,
  lengthField,
} from '#pages/shared/dialogs/forms/form.ts';
import type { AskedChartSetup, AskedPageSetup } from '#pages/sheet/worker/actions/printing.ts';
import { tr } from '#types/tr.ts';
import type { PageFields } from '#xlsx/edit/page-setup/page-kinds.ts';
import type { ChartPage } from '#xlsx/print/chart-sheet-page.ts';
import {
  type HeaderCode,
  joinHeaderFooter,
  namedFields,
  type Section,
  splitHeaderFooter,
  storedFields,
} from '#xlsx/print/headers/header-codes.ts';
import { headerPresets } from '#xlsx/print/headers/header-presets.ts';
import type { HeaderFooter, PageSetup, PrintedErrors, PrintedNotes } from '#xlsx/print/page-setup.ts';
import { usualPapers } from '#xlsx/print/paper-sizes.ts';

/**
 * Points in an inch. Answers for margins come in points, and `inches` divides by this before they
 * are stored.
 */
const inch = 72;

type Choice = Extract<FormField, { kind: 'choice' }>['choices'][number];

const choice = (id: string, label: string, value: string, choices: readonly Choice[]) =>
  ({ id, label, kind: 'choice', value, choices }) as const;
const flag = (id: string, label: string, value: boolean) => ({ id, label, kind: 'switch', value }) as const;

/**
 * The ids of the fields are the keys under which `changedSetup` looks for answers, so an id must
 * be changed in both places. The parts that take a `ChartPage` also serve `chartSetupTabs`.
 */
export function pageSetupTabs(asked: AskedPageSetup): readonly FormTab[] {
  const { setup } = asked;
  return [
    {
      label: tr('Page'),
      groups: [
        { fields: paperFields(setup) },
        { fields: scalingFields(setup) },
        { fields: numberFields(setup) },
      ],
    },
    { label: tr('Margins'), groups: [{ fields: marginFields(setup) }, centerGroup(setup)] },
    { label: tr('Header/Footer'), groups: headerGroups(asked) },
    { label: tr('Sheet ¦of a workbook'), groups: sheetGroups(asked) },
  ];
}

/** A chart sheet has one page, and no cells. */
export const chartSetupTabs = (asked: AskedChartSetup): readonly FormTab[] => [
  {
    label: tr('Page'),
    groups: [{ fields: paperFields(asked.setup) }, { fields: numberFields(asked.setup) }],
  },
  { label: tr('Margins'), groups: [{ fields: marginFields(asked.setup) }] },
  { label: tr('Header/Footer'), groups: headerGroups(asked) },
];

function paperFields({ landscape, paperSize }: ChartPage): readonly FormField[] {
  const papers = usualPapers.map(([size, label]) => ({ value: String(size), label }));
  // A paper outside the usual list gets an entry of its own in front. Without it the current value
  // would match no choice.
  const isUsual = usualPapers.some(([size]) => size === paperSize);
  return [
    choice('orientation', tr('Orientation'), landscape ? 'landscape' : 'portrait', [
      { value: 'portrait', label: tr('Portrait') },
      { value: 'landscape', label: tr('Landscape') },
    ]),
    choice('paperSize', tr('Paper'), String(paperSize), [
      ...(isUsual ? [] : [{ value: String(paperSize), label: tr('As the file says') }]),
      ...papers,
    ]),
  ];
}

/**
 * Sets only the upper limit; a field that needs a lower one adds `least`, as the scale does with
 * 10.
 */
const whole = (id: string, label: string, value: number, most: number) =>
  ({ id, label, kind: 'number', value, most }) as const;

/**
 * A stored `fit` decides which way of scaling is chosen at first. The percentage and the two page
 * counts are never shown together, as their conditions are opposites.
 */
function scalingFields({ scale, fit }: PageSetup): readonly FormField[] {
  const fits = (values: FormValues) => values.scaling === 'fit';
  return [
    {
      ...choice('scaling', tr('Scaling'), fit ? 'fit' : 'scale', [
        { value: 'scale', label: tr('Adjust to a percentage') },
        { value: 'fit', label: tr('Fit to a number of pages') },
      ]),
      isWide: true,
    },
    {
      ...whole('scale', tr('Adjust to'), scale, 400),
      least: 10,
      unit: '%',
      when: values => !fits(values),
    },
    { ...whole('wide', tr('Pages wide (0: as many as needed)'), fit?.width ?? 1, 32_767), when: fits },
    { ...whole('tall', tr('Pages tall (0: as many as needed)'), fit?.height ?? 1, 32_767), when: fits },
  ];
}

/**
 * No stored number means automatic numbering. The number field then starts at 1 and stays hidden
 * until the switch is turned off.
 */
const numberFields = ({ firstPageNumber }: ChartPage): readonly FormField[] => [
  flag('countsOn', tr('Automatic first page number'), firstPageNumber === undefined),
  {
    ...whole('firstPageNumber', tr('First page number'), firstPageNumber ?? 1, 32_767),
    when: values => values.countsOn === false,
  },
];

/**
 * Each name is at once a key of `margins` and the id of a field, so `marginFields` and
 * `changedSetup` can walk the same list.
 */
const sides = [
  ['top', tr('Top')],
  ['bottom', tr('Bottom')],
  ['left', tr('Left')],
  ['right', tr('Right')],
  ['header', tr('Header')],
  ['footer', tr('Footer')],
] as const;

const marginFields = ({ margins }: ChartPage) =>
  sides.map(([side, label]) => lengthField(side, label, margins[side]));

const centerGroup = ({ centeredAcross, centeredDown }: PageSetup) => ({
  label: tr('Center on page'),
  fields: [
    flag('centeredAcross', tr('Horizontally'), centeredAcross),
    flag('centeredDown', tr('Vertically'), centeredDown),
  ],
});

const isAlways = () => true;
/**
 * Each name is a key of the stored `headerFooter` and the id of its choice field. The function
 * tells from the current answers whether the part is shown: those for first and even pages need
 * their switch turned on.
 */
const codes: readonly (readonly [HeaderCode, string, (values: FormValues) => boolean])[] = [
  ['oddHeader', tr('Header'), isAlways],
  ['oddFooter', tr('Footer'), isAlways],
  ['firstHeader', tr('Header of the first page'), values => values.differentFirst === true],
  ['firstFooter', tr('Footer of the first page'), values => values.differentFirst === true],
  ['evenHeader', tr('Header of even pages'), values => values.differentOddEven === true],
  ['evenFooter', tr('Footer of even pages'), values => values.differentOddEven === true],
];
const sections: readonly (readonly [Section, string])[] = [
  ['left', tr('Left section')],
  ['center', tr('Center section')],
  ['right', tr('Right section')],
];
/**
 * The choice that means "none of the presets". It reveals the three section fields, and it tells
 * `changedHeaders` to look at them instead of taking the choice itself as the code.
 */
const own = 'custom';
/**
 * These are both the ids of the switches in `headerGroups` and the keys stored in `headerFooter`,
 * so `changedHeaders` copies their answers without a mapping.
 */
const headerFlags = ['differentOddEven', 'differentFirst', 'scaleWithDoc', 'alignWithMargins'] as const;

function headerGroups({ setup: { headerFooter }, sheet, file }: AskedChartSetup) {
  const presets = headerPresets(sheet, file).map(({ code, label }) => ({ value: code, label }));
  // Each header or footer becomes one group: a choice of presets, then a text for each section
  // with an id such as `oddHeader.left`.
  const groups = codes.map(([name, label, when]) => {
    const parts = splitHeaderFooter(headerFooter[name]);
    // The presets are compared with the code as `joinHeaderFooter` writes it, not with the stored
    // spelling.
    const code = joinHeaderFooter(parts);
    const isPreset = presets.some(({ value }) => value === code);
    const choices = [...presets, { value: own, label: tr('Custom') }];
    return {
      fields: [
        { ...choice(name, label, isPreset ? code : own, choices), isWide: true, when },
        ...sections.map(([section, sectionLabel]): FormField => {
          // Fields are shown by name. On the way back `storedFields` turns them into codes again,
          // such as `&[Page]` into `&P`.
          const text = namedFields(parts[section]);
          return {
            id: `${name}.${section}`,
            label: sectionLabel,
            kind: 'text',
            value: text,
            optional: true,
            // A section shows only while its header or footer does and Custom is chosen there.
            // Text that already has a line break gets two lines.
            when: values => when(values) && values[name] === own,
            ...(text.includes('\n') && { lines: 2 }),
          };
        }),
      ],
    };
  });
  const { differentOddEven, differentFirst, scaleWithDoc, alignWithMargins } = headerFooter;
  const flags = [
    flag('differentOddEven', tr('Different odd and even pages'), differentOddEven),
    flag('differentFirst', tr('Different first page'), differentFirst),
    flag('scaleWithDoc', tr('Scale with document'), scaleWithDoc),
    flag('alignWithMargins', tr('Align with page margins'), alignWithMargins),
  ];
  return [...groups, { fields: flags }];
}

const printedNotes: readonly (readonly [PrintedNotes, string])[] = [
  ['none', tr('(none)')],
  ['atEnd', tr('At end of sheet')],
  ['asDisplayed', tr('As displayed on sheet (notes only)')],
];
const printedErrors: readonly (readonly [PrintedErrors, string])[] = [
  ['displayed', tr('As displayed')],
  ['blank', tr('Blank')],
  ['dash', '--'],
  ['NA', '#N/A'],
];

/** Whoever points at cells means their whole rows or columns. */
const wholeLines = (signs: RegExp) => (reference: string) => {
  // The sheet's name is cut off first, since its own letters or digits would match too. In
  // `Sheet1!$B$2:$D$5` the digits found are 2 and 5, which gives `$2:$5`, and the letters give
  // `$B:$D`.
  const found = reference.slice(reference.lastIndexOf('!') + 1).match(signs);
  // The first and last matches are the ends, so a single cell `C7` gives `$7:$7`. The pattern
  // needs its `g` flag, or only the first match would be found. A reference without a match is
  // kept.
  return found ? `$${found[0]}:$${found.at(-1)}` : reference;
};

function sheetGroups({ setup, areas, repeatedRows, repeatedColumns }: AskedPageSetup) {
  // `written` rewrites a reference, as `wholeLines` does for the titles. The print area passes
  // none.
  const range = (id: string, label: string, value: string, written?: (reference: string) => string) =>
    ({ id, label, kind: 'range', value, optional: true, ...(written && { written }) }) as const;
  const { gridlines, blackAndWhite, headings, notes, errors, overThenDown } = setup;
  return [
    { fields: [{ ...range('areas', tr('Print area'), areas), isWide: true }] },
    {
      label: tr('Print titles'),
      fields: [
        range('repeatedRows', tr('Rows to repeat at top'), repeatedRows, wholeLines(/\d+/g)),
        range('repeatedColumns', tr('Columns to repeat at left'), repeatedColumns, wholeLines(/[A-Z]+/g)),
      ],
    },
    {
      label: tr('Print'),
      fields: [
        flag('gridlines', tr('Gridlines'), gridlines),
        flag('headings', tr('Row and column headings'), headings),
        flag('blackAndWhite', tr('Black and white'), blackAndWhite),
        choice('notes', tr('Comments and notes'), notes, choicesOf(printedNotes)),
        choice('errors', tr('Cell errors as'), errors, choicesOf(printedErrors)),
        choice('order', tr('Page order'), overThenDown ? 'over' : 'down', [
          { value: 'down', label: tr('Down, then over') },
          { value: 'over', label: tr('Over, then down') },
        ]),
      ],
    },
  ];
}

/** Fields whose answers are stored as they are. */
const plainFields = [
  'areas',
  'repeatedRows',
  'repeatedColumns',
  'gridlines',
  'headings',
  'blackAndWhite',
  'notes',
  'errors',
  'centeredAcross',
  'centeredDown',
] as const;

/** What the person changed; nothing else of the sheet's setup is touched. */
export function changedSetup(
  { setup }: { readonly setup: ChartPage & Partial<PageSetup> },
  changed: FormValues,
): PageFields {
  // Tests whether the key is there, not its value: a switch turned off or a text made empty is a
  // change too.
  const has = (...ids: readonly string[]) => ids.some(id => id in changed);
  // An answer that wasn't changed falls back to `usual`, the stored value or its default.
  // Fractions are rounded, so 79.6 becomes 80.
  const answer = (id: string, usual: number) => Math.round(Number(changed[id] ?? usual));
  const plain = Object.fromEntries(plainFields.flatMap(id => (has(id) ? [[id, changed[id]]] : [])));
  const margins = sides.flatMap(([side]) => (has(side) ? [[side, inches(Number(changed[side]))]] : []));
  const headerFooter = changedHeaders(setup.headerFooter, changed);
  const { fit, firstPageNumber } = setup;
  // The stored setup decides where the way of scaling itself wasn't changed, so a new page width
  // alone still counts as fitting if the sheet fits already.
  const fits = (changed.scaling ?? (fit ? 'fit' : 'scale')) === 'fit';
  // `===` binds tighter than `??`: the answer counts if there is one, else numbering is automatic
  // when no number is stored.
  const countsOn = changed.countsOn ?? firstPageNumber === undefined;
  // A key that is left out means untouched, while `null` is an answer: automatic numbering sends
  // `firstPageNumber: null`, and a percentage sends `fit: null` beside the scale. Width and height
  // go together, so changing one sends the other with its stored value or 1.
  return {
    ...plain,
    ...(margins.length > 0 && { margins: Object.fromEntries(margins) }),
    ...(has('orientation') && { landscape: changed.orientation === 'landscape' }),
    ...(has('paperSize') && { paperSize: Number(changed.paperSize) }),
    ...(has('order') && { overThenDown: changed.order === 'over' }),
    ...(has('scaling', 'scale', 'wide', 'tall') &&
      (fits
        ? { fit: { width: answer('wide', fit?.width ?? 1), height: answer('tall', fit?.height ?? 1) } }
        : { fit: null, scale: answer('scale', setup.scale ?? 100) })),
    ...(has('countsOn', 'firstPageNumber') && {
      firstPageNumber: countsOn ? null : answer('firstPageNumber', firstPageNumber ?? 1),
    }),
    ...(Object.keys(headerFooter).length > 0 && { headerFooter }),
  };
}

/** Without the noise that centimeters leave behind. */
const inches = (points: number) => Number((points / inch).toFixed(5));

/**
 * Gives only the headers, footers and switches that were touched. When nothing was, the result is
 * empty and `changedSetup` leaves `headerFooter` out.
 */
function changedHeaders(stored: HeaderFooter, changed: FormValues): Partial<HeaderFooter> {
  const texts = codes.flatMap(([name]): readonly (readonly [string, string])[] => {
    const chosen = changed[name];
    // A preset replaces the whole code, whatever was typed into the sections before it was chosen.
    if (chosen !== undefined && chosen !== own) return [[name, String(chosen)]];
    const typed = sections.filter(([section]) => `${name}.${section}` in changed);
    // Choosing Custom without typing in a section changes nothing.
    if (typed.length === 0) return [];
    const parts = typed.map(([section]) => [section, storedFields(String(changed[`${name}.${section}`]))]);
    // Changed sections are laid over the stored ones. With `&LPlan  &C&A` stored, typing `Page
    // &[Page]` on the right gives `&LPlan  &C&A&RPage &P`. Untouched sections come straight from
    // the stored code, not from the text shown, and so keep their blanks.
    return [[name, joinHeaderFooter({ ...splitHeaderFooter(stored[name]), ...Object.fromEntries(parts) })]];
  });
  const flags = headerFlags.flatMap(name => (name in changed ? [[name, changed[name]] as const] : []));
  return Object.fromEntries([...texts, ...flags]);
}
