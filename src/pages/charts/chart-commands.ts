// What can be done with charts, alike in every editor.

import { rangeUseOf } from '#charts/design/forms.ts';
import { colorRows } from '#charts/design/recolor.ts';
import type { ChartEdit, DrawnForm } from '#charts/edit/chart-edit.ts';
import { type AnyChange, lookKeys } from '#charts/edit/element-change.ts';
import type { ChartFacts } from '#charts/edit/facts/chart-facts.ts';
import type { ElementFacts } from '#charts/edit/facts/element-facts.ts';
import { chartStyles, styleEdit } from '#charts/edit/galleries/chart-styles.ts';
import { layoutsFor, mostLayouts, type QuickLayout } from '#charts/edit/galleries/quick-layouts.ts';
import { type CommandRow, type CommandTable, commandTable } from '#pages/shared/commands/command-table.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { ChartEditor } from './chart-editor.ts';
import { isForm } from './chart-gallery.ts';
import type { ChartHost } from './chart-host.ts';
import { formatName } from './chart-menu.ts';
import { updateFromFile } from './data/linked-file.ts';
import {
  changedLabels,
  type MeantFacts,
  meantFacts,
  meantLabels,
  showsLabels,
} from './elements/meant-labels.ts';

/**
 * Facts about a chart are turned into command rows, whose runs hand edits to the chart's host. An
 * `ElementCommand` keeps no state: it reads from the facts whether its element shows, and answers
 * with pairs of element name and change, where null takes the element away. `designTable` makes a
 * row of each, and asks for the same pairs twice: first to tell whether the row can be used, then
 * to carry it out as one edit. The exported id lists set the order of the menus, apart from the
 * order of the rows.
 */
type Change = readonly [element: string, change: AnyChange | null];

interface ElementCommand {
  readonly id: string;
  readonly label: string;
  /** Only few charts can have it: others don't list it. */
  readonly isRare?: true;
  isOn(facts: MeantFacts): boolean;
  /**
   * An empty list means that this chart can't have the element. The row is then disabled, or
   * absent if it `isRare`.
   */
  change(facts: MeantFacts): readonly Change[];
}

/** Its PivotTable says what it shows. */
export const isPivot = ({ fieldButtons }: ChartFacts): boolean => fieldButtons !== undefined;

const has = ({ elements }: ChartFacts, name: string) => elements.some(each => each.name === name);

/** Comes as `look` where the chart has none of the named elements, and goes otherwise. */
const flip = (
  id: string,
  label: string,
  names: (facts: ChartFacts) => readonly string[],
  look: AnyChange = {},
): ElementCommand => {
  const isOn = (facts: ChartFacts) => names(facts).some(name => has(facts, name));
  // One element is enough to count as on, and all of them then go together. With a trendline on
  // the first of two series, the first run takes it away, and the next one puts one on both.
  return { id, label, isOn, change: facts => names(facts).map(name => [name, isOn(facts) ? null : look]) };
};

const rare = (command: ElementCommand): ElementCommand => ({ ...command, isRare: true });

const legend = (position: string, label: string): ElementCommand => ({
  id: `chart.legend.${position}`,
  label,
  // Unlike the commands from `flip`, these don't switch off: choosing the position that the legend
  // already has asks for it again. 'chart.legend.none' is what takes it away.
  isOn: ({ elements }) => elements.find(({ name }) => name === 'legend')?.now.position === position,
  change: () => [['legend', { position }]],
});

/**
 * Gives the names of axes, or an empty list where the chart has no such axis. They come from
 * `axes` and not from `elements`, so an axis that was taken away can come back only as long as
 * `axes` still lists it.
 */
type Axes = (facts: ChartFacts) => readonly string[];

/** The main axis on that side, or the one beside it for some of the series. */
const axesAt =
  (isUpright: boolean, isSecond = false): Axes =>
  ({ axes }) =>
    axes
      .filter(axis => axis.isUpright === isUpright && axis.isSecond === isSecond)
      .slice(0, 1)
      .map(({ name }) => name);

/**
 * Without the axis there are no names either, so titles and gridlines are not offered for an axis
 * that the chart lacks.
 */
const partOf =
  (axes: Axes, part: string): Axes =>
  facts =>
    axes(facts).map(name => `${name}/${part}`);

/**
 * The order here must match that of the calls below. Gridlines cross the axis they belong to: the
 * horizontal ones are parts of `up`, the vertical ones of `across`.
 */
const [across, up, secondAcross, secondUp] = [
  axesAt(false),
  axesAt(true),
  axesAt(false, true),
  axesAt(true, true),
];

/**
 * Gives names such as 'series:0/trendline:0', and leaves out series that can't have trendlines.
 */
const trendsOf =
  (part: string) =>
  ({ series }: ChartFacts) =>
    series.filter(({ canHaveTrends }) => canHaveTrends).map(({ name }) => `${name}/${part}`);

/**
 * Picks from what the chart lists in `between`, so a chart without such a name there can't have
 * the part. Several parts work as one: up bars and down bars come and go together.
 */
const betweenSeries =
  (...parts: readonly string[]) =>
  ({ between }: ChartFacts) =>
    between.filter(name => parts.some(part => name.endsWith(`/${part}`)));

/** Only points with places across have bars along both axes. */
const errorBarsOf = ({ series }: ChartFacts) =>
  series
    .filter(({ canHaveTrends }) => canHaveTrends)
    .flatMap(({ name, form }) =>
      (form && rangeUseOf(form).points ? ['x', 'y'] : ['y']).map(side => `${name}/errorBars:${side}`),
    );

/** What the younger kinds don't have. */
const unlessNewer = (names: (facts: ChartFacts) => readonly string[]) => (facts: ChartFacts) =>
  facts.isNewer ? [] : names(facts);

/**
 * The shape tells a callout from a plain label: 'wedgeRectCallout' matches, thanks to the `i` of
 * the pattern. One such label is enough, and a label without a shape counts as plain.
 */
const hasCallouts = (facts: MeantFacts) =>
  meantLabels(facts).some(label =>
    /callout/i.test([...facts.elements, ...facts.points].find(({ name }) => name === label)?.now.shape ?? ''),
  );

const legendPlaces = { r: tr('Legend at Right'), t: tr('Legend at Top'), b: tr('Legend at Bottom') };
const labelNames = { values: tr('Data Labels'), shares: tr('Percentages') };

/** What a chart shows in that layout. */
const contentsOf = ({ title, axisTitles, legend, labels, dataTable }: QuickLayout): string =>
  [
    title && tr('Title'),
    axisTitles && tr('Axis Titles'),
    legend && legendPlaces[legend],
    labels && labelNames[labels],
    dataTable && tr('Data Table'),
  ]
    .filter(Boolean)
    .join(', ');

/** Fill, line and letters of the element alone go back to those of the chart's style. */
function resetOf({ name, kind, now }: ElementFacts): ChartEdit {
  // A series is reset by its number: 'series:2' becomes `reset: [2]`.
  if (kind === 'series') return { reset: [Number(name.slice('series:'.length))] };
  if (kind === 'point') return { elements: { [name]: null } };
  // Each key is set to null by itself. Null for the element as a whole would take it away, as it
  // does in `flip`.
  const look = Object.fromEntries(lookKeys.map(key => [key, null])) as AnyChange;
  // Only the font settings that the element has now are cleared, and an element without any gets
  // no `font` at all.
  const font = Object.fromEntries(Object.keys(now.font ?? {}).map(key => [key, null]));
  return { elements: { [name]: { ...look, ...(now.font && { font }) } }, styled: name };
}

/** White, with a thin line, and with the name of each point. */
const callout: AnyChange = {
  showValue: true,
  showCategory: true,
  shape: 'wedgeRectCallout',
  fill: { type: 'solid', color: 'theme:lt1' },
  outline: { color: 'theme:dk1|lumMod=25000|lumOff=75000', widthPt: 0.75 },
};

/** Of another kind, such as an average beside a straight line, for series that have one. */
const otherTrendlines: ElementCommand['change'] = ({ series, elements: shown }) =>
  series.flatMap(({ name }) => {
    // The count serves as the next number: with 'trendline:0' and 'trendline:1' there, the new one
    // is 'trendline:2'. This relies on numbers without gaps. The slash keeps 'series:1' from
    // counting the trendlines of 'series:10'.
    const count = shown.filter(each => each.kind === 'trendline' && each.name.startsWith(`${name}/`)).length;
    return count > 0 ? [[`${name}/trendline:${count}`, {}] as const] : [];
  });

/** Elements that are put in or taken away. */
const elements: readonly ElementCommand[] = [
  flip('chart.title', tr('Chart Title'), () => ['title']),
  legend('r', tr('Legend at Right')),
  legend('t', tr('Legend at Top')),
  legend('l', tr('Legend at Left')),
  legend('b', tr('Legend at Bottom')),
  {
    id: 'chart.legend.none',
    label: tr('No Legend'),
    isOn: facts => !has(facts, 'legend'),
    change: () => [['legend', null]],
  },
  flip('chart.axis.across', tr('Horizontal Axis'), across),
  flip('chart.axis.up', tr('Vertical Axis'), up),
  rare(flip('chart.axis.secondAcross', tr('Secondary Horizontal Axis'), secondAcross)),
  rare(flip('chart.axis.secondUp', tr('Secondary Vertical Axis'), secondUp)),
  flip('chart.axisTitle.across', tr('Horizontal Axis Title'), partOf(across, 'title')),
  flip('chart.axisTitle.up', tr('Vertical Axis Title'), partOf(up, 'title')),
  rare(flip('chart.axisTitle.secondUp', tr('Secondary Vertical Axis Title'), partOf(secondUp, 'title'))),
  flip('chart.gridlines', tr('Horizontal Gridlines'), partOf(up, 'gridlines')),
  flip('chart.gridlines.up', tr('Vertical Gridlines'), partOf(across, 'gridlines')),
  flip('chart.minorGridlines', tr('Minor Horizontal Gridlines'), partOf(up, 'minorGridlines')),
  flip('chart.minorGridlines.up', tr('Minor Vertical Gridlines'), partOf(across, 'minorGridlines')),
  {
    id: 'chart.labels',
    label: tr('Data Labels'),
    isOn: showsLabels,
    // The same test sets the check mark and picks the change, so a checked row takes the labels
    // away.
    change: facts => changedLabels(facts, showsLabels(facts) ? null : { showValue: true }),
  },
  {
    id: 'chart.callouts',
    label: tr('Data Callouts'),
    isOn: hasCallouts,
    // The empty list disables the row for the newer kinds.
    change: facts => (facts.isNewer ? [] : changedLabels(facts, hasCallouts(facts) ? null : callout)),
  },
  rare({
    id: 'chart.stackTotals',
    label: tr('Stack Totals'),
    isOn: ({ stackTotals }) => stackTotals === true,
    // There are three cases: undefined means that the chart can't have totals, false that it
    // could, and true that it shows them. Testing for falsy instead would lose the difference
    // between the first two.
    change: ({ stackTotals }) =>
      stackTotals === undefined ? [] : [['stackTotals', stackTotals ? null : {}]],
  }),
  rare({
    id: 'chart.fieldButtons',
    label: tr('Field Buttons'),
    isOn: ({ fieldButtons }) => fieldButtons === true,
    // Works like the totals above; undefined here also marks a chart without a PivotTable, as
    // `isPivot` tells.
    change: ({ fieldButtons }) =>
      fieldButtons === undefined ? [] : [['fieldButtons', fieldButtons ? null : {}]],
  }),
  flip(
    'chart.dataTable',
    tr('Data Table'),
    unlessNewer(() => ['dataTable']),
  ),
  flip('chart.trendline', tr('Trendline'), trendsOf('trendline:0')),
  rare({
    id: 'chart.otherTrendline',
    label: tr('Another Trendline'),
    // Never checked, because each run adds one more and none takes one away.
    isOn: () => false,
    change: otherTrendlines,
  }),
  flip('chart.errorBars', tr('Error Bars'), errorBarsOf),
  rare(flip('chart.dropLines', tr('Drop Lines'), betweenSeries('dropLines'))),
  rare(flip('chart.highLowLines', tr('High-Low Lines'), betweenSeries('highLowLines'))),
  rare(flip('chart.seriesLines', tr('Series Lines'), betweenSeries('seriesLines'))),
  rare(flip('chart.upDownBars', tr('Up/Down Bars'), betweenSeries('upBars', 'downBars'))),
];

/**
 * The empty entries part the groups. Each other id must belong to a row in `chartTables`, because
 * the menu beside the chart looks it up there without a check.
 */
export const elementMenu: readonly string[] = [
  'chart.title',
  'chart.axis.across',
  'chart.axis.up',
  'chart.axis.secondAcross',
  'chart.axis.secondUp',
  'chart.axisTitle.across',
  'chart.axisTitle.up',
  'chart.axisTitle.secondUp',
  '',
  'chart.legend.r',
  'chart.legend.t',
  'chart.legend.l',
  'chart.legend.b',
  'chart.legend.none',
  '',
  'chart.labels',
  'chart.callouts',
  'chart.stackTotals',
  'chart.dataTable',
  'chart.gridlines',
  'chart.gridlines.up',
  'chart.minorGridlines',
  'chart.minorGridlines.up',
  'chart.trendline',
  'chart.otherTrendline',
  'chart.errorBars',
  '',
  'chart.dropLines',
  'chart.highLowLines',
  'chart.seriesLines',
  'chart.upDownBars',
  '',
  'chart.fieldButtons',
];

/** Shows what the cells hold now: those that the chart brought along, or those of its file. */
async function refreshData(host: ChartHost): Promise<void> {
  // A link goes first, and its file is read again. Without a link, data that is already current
  // ends in the message below, as a refresh would change nothing. A host without `data` falls
  // through to the plain edit.
  const linked = await host.data?.linked();
  if (linked) await updateFromFile(host.data!, linked.address);
  else if (await host.data?.isCurrent())
    throw new UserFacingError(
      tr(
        'This chart has a copy of the numbers of its own, and shows what that holds. To have it follow a workbook, copy the chart there again and choose Paste Link.',
      ),
    );
  else host.edit(tr('Refresh Data'), { refresh: true });
}

/**
 * Gives undefined while the editor has no facts, so the rows can count on `facts` being there.
 * `choose` is wrapped so that it is still called on the editor after a row has taken it out of the
 * object.
 */
function chartFacts(editor: ChartEditor) {
  const { facts, element, host, readOnly } = editor;
  const choose = (name: string) => editor.choose(name);
  return facts && { facts, element, host, choose, enabled: !readOnly };
}

type Facts = NonNullable<ReturnType<typeof chartFacts>>;
type Row = CommandRow<Facts>;

/** Shapes on the chart itself, which go where it goes. */
const drawn: readonly (readonly [form: DrawnForm, label: string])[] = [
  ['textBox', tr('Text Box')],
  ['rect', tr('Rectangle')],
  ['roundRect', tr('Rounded Rectangle')],
  ['ellipse', tr('Oval')],
  ['callout', tr('Callout')],
  ['blockArrow', tr('Block Arrow')],
  ['line', tr('Line')],
  ['arrow', tr('Arrow')],
];

/**
 * Built from `drawn`, as the rows are, so a new form there reaches both.
 */
export const drawMenu: readonly string[] = drawn.map(([form]) => `chart.draw.${form}`);

/**
 * Needs only the host, not `chartFacts`, since a chart can be inserted where none is selected yet.
 */
const insertTable = commandTable(
  ({ host, readOnly }: ChartEditor) => ({ host, enabled: !readOnly }),
  [
    {
      id: 'insert.chart',
      label: tr('Chart'),
      icon: 'DataBarVertical',
      // A missing or unknown form gives a column chart, whereas 'chart.form' leaves the chart
      // alone in that case.
      run: ({ host }, form) => host.insert(isForm(form) ? form : 'column'),
    },
  ],
);

const designTable = commandTable(chartFacts, [
  {
    id: 'chart.form',
    label: tr('Change Chart Type'),
    icon: 'DataBarVertical',
    now: ({ facts }) => ({ value: facts.form ?? '' }),
    run: ({ host }, form) => (isForm(form) ? host.edit(tr('Change Chart Type'), { form }) : undefined),
  },
  {
    id: 'chart.colors',
    label: tr('Change Colors'),
    icon: 'Color',
    run({ host }, id) {
      // An id that no row of colors has changes nothing.
      const row = colorRows.find(each => each.id === id);
      if (row) host.edit(tr('Change Colors'), { colors: row.colors });
    },
  },
  {
    id: 'chart.style',
    label: tr('Chart Styles'),
    icon: 'PaintBrush',
    run({ facts, host }, at) {
      // Without an argument the first style is taken. A number past the end, or text that is no
      // number, finds no style and leaves the chart as it is.
      const style = chartStyles[Number(at ?? 0)];
      if (style) host.edit(tr('Chart Styles'), styleEdit(facts, style));
    },
  },
  {
    id: 'chart.reset',
    label: tr('Reset to Match Style'),
    icon: 'ArrowReset',
    // Does nothing unless an element of the chart is chosen.
    run: ({ host, element }) => element && host.edit(tr('Reset to Match Style'), resetOf(element)),
  },
  ...Array.from(
    { length: mostLayouts },
    (_, layout): Row => ({
      id: `chart.layout.${layout}`,
      label: tr('Layout {number}', { number: layout + 1 }),
      now({ facts }) {
        // Charts differ in how many layouts they have, but the rows are made once, for the largest
        // number. Those beyond the chart's own are absent. The ids count from 0 and the labels
        // from 1, so 'chart.layout.0' starts out as 'Layout 1', until its contents replace that
        // label.
        const own = layoutsFor(facts)[layout];
        return own ? { label: contentsOf(own) } : { absent: true };
      },
      run: ({ host }) => host.edit(tr('Quick Layout'), { layout }),
    }),
  ),
  ...drawn.map(
    ([form, label]): Row => ({
      id: `chart.draw.${form}`,
      label,
      now: ({ facts, enabled }) => ({ enabled: enabled && !facts.isNewer }),
      run({ host, facts, choose }) {
        host.edit(label, { draw: form });
        // The count from before the edit is the number of the new shape: with 'drawing:0' and
        // 'drawing:1' there, it is 'drawing:2'. `facts` must therefore still be the one from
        // before the edit.
        choose(`drawing:${facts.drawings}`);
      },
    }),
  ),
  {
    id: 'chart.switch',
    label: tr('Switch Row/Column'),
    icon: 'ArrowSwap',
    now: ({ facts, enabled }) => ({ enabled: enabled && !isPivot(facts) }),
    run: ({ host }) => host.edit(tr('Switch Row/Column'), { switched: true }),
  },
  {
    id: 'chart.sums',
    label: tr('Sum Up Totals'),
    icon: 'Autosum',
    // Absent both where totals are unknown and where the list is empty.
    now: ({ facts }) => ({ absent: !facts.totals?.length }),
    run({ facts, host }) {
      // The totals are marked on the first series alone.
      host.edit(tr('Sum Up Totals'), { sums: { series: 0, points: facts.totals ?? [] } });
    },
  },
  {
    id: 'chart.data',
    label: tr('Edit Data'),
    icon: 'TableEdit',
    now: ({ host }) => ({ absent: host.data === undefined }),
    run: ({ host }) => host.data?.open(),
  },
  {
    id: 'chart.refresh',
    label: tr('Refresh Data'),
    icon: 'ArrowSync',
    now: ({ host }) => ({ absent: host.data === undefined }),
    run: ({ host }) => refreshData(host),
  },
  ...elements.map(
    ({ id, label, isRare, ...element }): Row => ({
      id,
      label,
      now({ enabled, facts: all, element: chosen }) {
        // `run` narrows the facts by the chosen element in the same way. If the two differed, the
        // check mark could say one thing and the command do another.
        const facts = meantFacts(all, chosen?.name);
        const canHave = element.change(facts).length > 0;
        // Other rows stay in the list but disabled, so that only the rare ones come and go with
        // the kind of chart.
        return { enabled: enabled && canHave, checked: element.isOn(facts), absent: isRare && !canHave };
      },
      run({ host, facts, element: chosen }) {
        const change = element.change(meantFacts(facts, chosen?.name));
        // All pairs go into one object, and so into a single edit, even where several series
        // change. A name given twice would keep only its last change.
        host.edit(label, { elements: Object.fromEntries(change) });
      },
    }),
  ),
  {
    id: 'chart.format',
    label: tr('Format Chart Area'),
    // Stays enabled on a read-only chart too, unlike the rows that go by `enabled`. The label
    // follows the chosen element.
    now: ({ element }) => ({ label: formatName(element), enabled: true }),
    run: ({ host }) => host.openFormat(),
  },
]);

export const chartTables: readonly CommandTable<ChartEditor>[] = [insertTable, designTable];

/**
 * Must use the same length and id pattern as the layout rows in `designTable`.
 */
export const layoutMenu: readonly string[] = Array.from(
  { length: mostLayouts },
  (_, layout) => `chart.layout.${layout}`,
);
