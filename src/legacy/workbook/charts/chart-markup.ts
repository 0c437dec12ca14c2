// An old chart as the part of a new one.

import { escapeText } from '#core/xml/entities.ts';
import { i16, tried, u8, u16, u32 } from '#legacy/shared/bytes.ts';
import type { FormulaContext } from '#legacy/workbook/formula/context.ts';
import { formulaText } from '#legacy/workbook/formula/formula-text.ts';
import { paragraphs } from '#legacy/workbook/objects/text-markup.ts';
import type { BiffRecord } from '#legacy/workbook/records/biff-records.ts';
import { paletteColor } from '#legacy/workbook/write/colors.ts';
import { type AxesForm, type AxisKind, axesMarkup, axisIds } from './chart-axes.ts';
import { type ChartLooks, frameMarkup, letterMarkup, lineMarkup } from './chart-look.ts';
import {
  keptLists,
  labels,
  type OldSeries,
  readSeries,
  type SeriesForm,
  SeriesWriter,
  seriesLabels,
  textOf,
} from './chart-series.ts';
import { CHART, type ChartNode, chartTree, childOf, childrenOf } from './chart-tree.ts';

/**
 * Adds what titles made by formulas and the date system need.
 */
export interface ChartSource extends ChartLooks {
  readonly context: FormulaContext;
  readonly date1904: boolean;
}

/** One kind of chart within a chart, and the axes that it goes by. */
interface Group {
  readonly node: ChartNode;
  /**
   * Counts through the groups of all axes records, since series name their group by this number.
   */
  readonly index: number;
  readonly axes: ChartNode;
  /**
   * True for groups below any axes record but the first.
   */
  readonly isSecond: boolean;
}

const namespaces =
  'xmlns:c="http://schemas.openxmlformats.org/drawingml/2006/chart" xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"';

/** Fails for a chart that shows no series, or whose kind nobody knows. */
export function chartPart(records: readonly BiffRecord[], source: ChartSource): string {
  // The constructor finds the chart and reads its series before anything is written; both it and
  // `written` may throw.
  return new ChartWriter(chartTree(records), source).written();
}

/**
 * The number in an object link record that tells what a text belongs to. The axis names are those
 * of `AxisKind`, so `#axisTitle` can look them up directly.
 */
const linked = { title: 1, value: 2, category: 3, series: 7 } as const;

/**
 * Holds one chart while it is written: `written` lays out the whole part, `#plot` makes each group
 * with its axes, and the other methods make titles, extra lines and the legend.
 */
class ChartWriter {
  readonly #source: ChartSource;
  readonly #chart: ChartNode;
  readonly #series: readonly OldSeries[];
  readonly #writer: SeriesWriter;

  constructor(top: ChartNode, source: ChartSource) {
    this.#source = source;
    const chart = childOf(top, CHART.chart);
    if (!chart) throw new Error('The chart is gone');
    this.#chart = chart;
    this.#series = readSeries(top);
    const { context } = source;
    this.#writer = new SeriesWriter({
      looks: source,
      context,
      kept: keptLists(top),
      all: this.#series,
      labels: seriesLabels(chart),
    });
  }

  written(): string {
    const chart = this.#chart;
    let index = 0;
    // The index runs on from one axes record to the next: two groups below the first and one below
    // the second get 0, 1 and 2. Filtering before this count would hand series to the wrong group.
    const groups = childrenOf(chart, CHART.axes).flatMap((axes, second) =>
      childrenOf(axes, CHART.group).map(
        (node): Group => ({ node, index: index++, axes, isSecond: second > 0 }),
      ),
    );
    // The first group's view makes the whole chart solid, also for groups that have no view
    // themselves.
    const view = childOf(groups[0]?.node, CHART.view3d);
    const plots = groups.map(group => this.#plot(group, view !== undefined));
    // A single group of an unknown kind, or without series, is left out quietly; the chart fails
    // only when no group gives markup.
    if (!plots.some(({ markup }) => markup)) throw new Error('The chart shows no series');
    // Groups on the same axes share a key, so their axes are written once, though each group made
    // them. With columns and a line on the first pair, the line's version replaces that of the
    // columns. Writing both would repeat the ids.
    const axes = new Map(
      plots.flatMap(plot => (plot.markup && plot.axes ? [[plot.axes.key, plot.axes.markup]] : [])),
    );
    const [first] = childrenOf(chart, CHART.axes);
    // The frame counts as the plot's ground only where a plot area record stands beside it.
    const ground = childOf(first, CHART.plotArea) && childOf(first, CHART.frame);
    const legend = groups.map(({ node }) => childOf(node, CHART.legend)).find(Boolean);
    const title = this.#linkedText(linked.title);
    const options = childOf(chart, CHART.options)?.data;
    // Byte 2 chooses among gap, zero and span; without options, or with another number, blanks are
    // gaps.
    const blanks = ['gap', 'zero', 'span'][options ? u8(options, 2) : 0] ?? 'gap';
    const frame = childOf(chart, CHART.frame);
    const usual = { fill: 'FFFFFF', line: '000000' };
    // The schema fixes the order of these elements. An untitled chart is marked as having its
    // title deleted, so that the program doesn't add one by itself.
    return [
      `<c:chartSpace ${namespaces}><c:date1904 val="${this.#source.date1904 ? 1 : 0}"/><c:roundedCorners val="0"/><c:chart>`,
      title,
      `<c:autoTitleDeleted val="${title ? 0 : 1}"/>`,
      view ? view3d(view) : '',
      `<c:plotArea><c:layout/>${plots.map(({ markup }) => markup).join('')}${[...axes.values()].join('')}`,
      ground
        ? frameMarkup(ground, { fill: 'C0C0C0', line: '808080' }, this.#source)
        : '<c:spPr><a:noFill/><a:ln><a:noFill/></a:ln></c:spPr>',
      '</c:plotArea>',
      legend ? this.#legend(legend) : '',
      `<c:plotVisOnly val="${options && (u16(options, 0) & 2) === 0 ? 0 : 1}"/><c:dispBlanksAs val="${blanks}"/></c:chart>`,
      frame
        ? frameMarkup(frame, usual, this.#source)
        : '<c:spPr><a:noFill/><a:ln><a:noFill/></a:ln></c:spPr>',
      '<c:txPr><a:bodyPr/><a:lstStyle/><a:p><a:pPr><a:defRPr sz="1000"><a:latin typeface="Arial"/></a:defRPr></a:pPr><a:endParaRPr lang="en-US"/></a:p></c:txPr></c:chartSpace>',
    ].join('');
  }

  /** The group with its series, and the axes that it shares with others. */
  #plot(
    group: Group,
    isSolid: boolean,
  ): { readonly markup: string; readonly axes?: { readonly key: string; readonly markup: string } } {
    const { node, isSecond } = group;
    // The first child with an entry in `writers` decides the kind.
    const type = node.children.find(({ type: each }) => writers.has(each));
    const plot = type && writers.get(type.type)?.(type.data, isSolid, childOf(node, CHART.view3d)?.data);
    if (!plot) return { markup: '' };
    // The group's first data format is what its series look like unless they say otherwise.
    const usual = childrenOf(node, CHART.dataFormat)[0];
    const { kind } = plot;
    const lineFormat = childOf(usual, CHART.marker);
    // Without a marker record the series have markers; only a stored type of 0 turns them off.
    const hasMarkers = !lineFormat || u16(lineFormat.data, 8) !== 0;
    const form: SeriesForm = { kind, usual, hasMarkers };
    // Series that have a parent aren't written as series of the group.
    const series = this.#series
      .filter(each => each.group === group.index && each.parent === undefined)
      .map(each => this.#writer.series(each, form))
      .join('');
    // Returns before any axes are made, so an empty group leaves none behind.
    if (!series) return { markup: '' };
    const varied = u16(node.data, 16) & 1;
    const hasAxes = kind !== 'pie';
    // A surface claims depth at all times, so the view is asked too: without it only two axes are
    // written.
    const hasDepth = isSolid && plot.hasDepth === true;
    const axesForm: AxesForm = {
      isSecond,
      isLevel: plot.isLevel === true,
      isPlaced: kind === 'scatter' || kind === 'bubble',
      hasDepth,
      isShared: plot.head.includes('percentStacked'),
    };
    const ids = hasAxes
      ? axisIds(axesForm)
          .map(id => `<c:axId val="${id}"/>`)
          .join('')
      : '';
    // The schema has no such element for surfaces.
    const colors = kind === 'surface' ? '' : `<c:varyColors val="${varied}"/>`;
    // The order matters: labels, then gap and overlap, then joining lines, then the tail. For a
    // flat line chart the tail is its marker element, which must follow the lines.
    const between = `${labels(usual, this.#source)}${plot.before ?? ''}${isSolid ? '' : this.#extraLines(node, kind)}${plot.tail}`;
    const markup = `<c:${plot.element}>${plot.head}${colors}${series}${between}${ids}</c:${plot.element}>`;
    if (!hasAxes) return { markup };
    // Titles are written for the first pair of axes only.
    const title = (which: AxisKind) => (isSecond ? '' : this.#axisTitle(group.axes, which));
    const axes = axesMarkup(group.axes, axesForm, { looks: this.#source, title });
    return { markup, axes: { key: isSecond ? 'second' : 'first', markup: axes } };
  }

  /** Lines that join or drop from points, and bars between the first and last series. */
  #extraLines(group: ChartNode, kind: SeriesForm['kind']): string {
    // Other kinds have no such elements in the new format, and `#plot` doesn't ask for those of
    // solid charts.
    if (kind !== 'line' && kind !== 'area' && kind !== 'bar') return '';
    const found = new Map<number, string>();
    for (const [at, { type, data }] of group.children.entries()) {
      if (type !== CHART.extraLine) continue;
      const next = group.children[at + 1];
      // Each of these records is followed by the line that it draws with. If something else
      // follows, the line is black and 12700 wide.
      const look = `<c:spPr>${lineMarkup(next?.type === CHART.line ? next : undefined, '000000')}</c:spPr>`;
      found.set(u16(data, 0), look);
    }
    const element = (name: string, number: number) =>
      found.has(number) ? `<c:${name}>${found.get(number)}</c:${name}>` : '';
    if (kind === 'bar') return element('serLines', 2);
    if (kind === 'area') return element('dropLines', 0);
    // The first record is for rising bars and the second for falling ones; one alone gives no
    // bars.
    const [up, down] = childrenOf(group, CHART.upDownBar);
    const bar = (name: string, node: ChartNode, fill: string) =>
      `<c:${name}>${frameMarkup(node, { fill, line: '000000' }, this.#source)}</c:${name}>`;
    const bars =
      up && down
        ? `<c:upDownBars><c:gapWidth val="${Math.min(u16(up.data, 0), 500)}"/>${bar('upBars', up, 'FFFFFF')}${bar('downBars', down, '000000')}</c:upDownBars>`
        : '';
    return element('dropLines', 0) + element('hiLowLines', 1) + bars;
  }

  #axisTitle(axes: ChartNode, kind: AxisKind): string {
    return this.#linkedText(linked[kind], axes);
  }

  /** The text that belongs to the chart or to an axis. */
  #linkedText(link: number, node: ChartNode = this.#chart): string {
    // The first text box with this link number wins, and boxes without a link are passed over.
    const box = childrenOf(node, CHART.textBox).find(each => {
      const found = childOf(each, CHART.objectLink);
      return found && u16(found.data, 0) === link;
    });
    const reference = childOf(box, CHART.reference)?.data;
    // A 2 in byte 1 says that a formula follows; its length stands at 6 and its bytes begin at 8.
    const length = reference && reference[1] === 2 ? u16(reference, 6) : 0;
    // When the formula can't be written, the stored text takes its place.
    const formula = length
      ? tried(() => formulaText(reference!.subarray(8, 8 + length), new Uint8Array(), this.#source.context))
      : undefined;
    const text = textOf(childOf(box, CHART.text));
    if (!box) return '';
    const look = frameMarkup(childOf(box, CHART.frame), {}, this.#source);
    if (!text && !formula) {
      // The program writes the name of the only series there.
      const isWritten = link === linked.title && (u16(box.data, 24) & 0x50) === 0x10;
      // A title without text of its own lets the program fill in the series' name. That needs
      // exactly one series, bit 0x10 set and 0x40 clear: 0x10 passes, 0x50 doesn't.
      return isWritten && this.#series.length === 1
        ? `<c:title><c:overlay val="0"/>${look}${letterMarkup(box, this.#source)}</c:title>`
        : '';
    }
    const angle = tried(() => u16(box.data, 30)) ?? 0;
    // DrawingML turns clockwise in 60000ths of a degree, while stored angles up to 90 turn the
    // other way: 45 becomes -2700000. Angles from 91 to 180 turn clockwise by what exceeds 90, so
    // 120 becomes 1800000. Others give no turn.
    const turn =
      angle > 0 && angle <= 180 ? ` rot="${(angle <= 90 ? -angle : angle - 90) * 60_000}" vert="horz"` : '';
    // The stored text goes along with a formula as its cached value, empty if there is none.
    const content = formula
      ? `<c:strRef><c:f>${escapeText(formula)}</c:f><c:strCache><c:ptCount val="1"/><c:pt idx="0"><c:v>${escapeText(text ?? '')}</c:v></c:pt></c:strCache></c:strRef>`
      : `<c:rich><a:bodyPr${turn}/><a:lstStyle/>${this.#letters(box, text!)}</c:rich>`;
    // Plain text has its fonts in its runs, so letters are described separately only for a
    // formula.
    const letters = formula ? letterMarkup(box, this.#source) : '';
    return `<c:title><c:tx>${content}</c:tx><c:overlay val="0"/>${look}${letters}</c:title>`;
  }

  #letters(box: ChartNode, text: string): string {
    const font = childOf(box, CHART.font);
    const runs = childOf(box, CHART.textRuns)?.data;
    // The stated count is held to what the record has room for, at 4 bytes a run after the 2 of
    // the count: with 10 bytes a count of 5 becomes 2.
    const count = runs ? Math.min(u16(runs, 0), Math.floor((runs.length - 2) / 4)) : 0;
    // Runs that begin at or behind the end of the text are dropped.
    const own = Array.from({ length: count }, (_, index) => ({
      at: u16(runs!, 2 + index * 4),
      font: u16(runs!, 4 + index * 4),
    })).filter(({ at }) => at < text.length);
    // One run over the whole text in the box's font, or font 0, serves where no run is left.
    const usual = [{ at: 0, font: font ? u16(font.data, 0) : 0 }];
    const { fonts, palette } = this.#source;
    const written = {
      text,
      runs: own.length > 0 ? own : usual,
      horizontal: 0,
      vertical: 0,
      rotation: 0,
      rest: [],
    };
    return paragraphs(written, fonts, index => paletteColor(index, palette)?.slice(2));
  }

  #legend(legend: ChartNode): string {
    const { data } = legend;
    // Numbers 0 to 4 name a side; any other sends the choice to the legend's position.
    const place = ['b', 'tr', 't', 'r', 'l'][u8(data, 16)] ?? freePlace(data);
    // Newer programs may keep nothing beside the old font.
    const letters =
      letterMarkup(legend, this.#source) || letterMarkup(childOf(legend, CHART.textBox), this.#source);
    return `<c:legend><c:legendPos val="${place}"/><c:overlay val="0"/>${frameMarkup(childOf(legend, CHART.frame), { fill: 'FFFFFF', line: '000000' }, this.#source)}${letters}</c:legend>`;
  }
}

/** The side at which a legend lies that somebody moved; places count in 4000ths of the chart. */
function freePlace(data: Uint8Array): string {
  // A legend at 2800, 1600 with a size of 800 by 800 gives 0.7, 0.4, 0.2 and 0.2. That leaves 0.1
  // on the right, the smallest distance, so the answer is 'r'.
  const [x, y, width, height] = [0, 4, 8, 12].map(at => u32(data, at) / 4000) as [
    number,
    number,
    number,
    number,
  ];
  const [right, bottom] = [1 - x - width, 1 - y - height];
  const sides = { l: x, t: y, r: right, b: bottom };
  // A side must be strictly nearer to win, so on a tie the earlier one in this list stays.
  return (['r', 'b', 't', 'l'] as const).reduce((best, side) => (sides[side] < sides[best] ? side : best));
}

function view3d({ data }: ChartNode): string {
  const flags = u16(data, 12);
  // The new format counts in half degrees, so a stored 30 is written as 60, up to its limit of
  // 240.
  const perspective = flags & 1 ? `<c:perspective val="${Math.min(u16(data, 4) * 2, 240)}"/>` : '';
  // Bit 4 leaves the height to the program; a stated one is held between 5 and 500.
  const height = flags & 4 ? '' : `<c:hPercent val="${Math.min(Math.max(u16(data, 6), 5), 500)}"/>`;
  // The remainder by 361 keeps a full turn of 360 as it is. Right-angled axes and perspective
  // exclude each other, so both come from bit 1.
  return `<c:view3D><c:rotX val="${i16(data, 2)}"/>${height}<c:rotY val="${u16(data, 0) % 361}"/><c:depthPercent val="${Math.min(Math.max(u16(data, 8), 20), 2000)}"/><c:rAngAx val="${flags & 1 ? 0 : 1}"/>${perspective}</c:view3D>`;
}

interface Plot {
  /**
   * Steers series, axes and extra lines; several elements share one kind, such as pies and
   * doughnuts.
   */
  readonly kind: SeriesForm['kind'];
  readonly element: string;
  /**
   * Goes before the color setting and the series.
   */
  readonly head: string;
  /** What stands before lines that join the series. */
  readonly before?: string;
  /**
   * Goes behind the joining lines and before the axis ids.
   */
  readonly tail: string;
  /**
   * Bars lie flat, so the two axes change sides.
   */
  readonly isLevel?: boolean;
  /** Series stand behind one another. */
  readonly hasDepth?: boolean;
}

/**
 * Gets the bytes of the kind's own record, whether the whole chart is solid, and the group's own
 * view, which may be absent even in a solid chart.
 */
type WritePlot = (data: Uint8Array, isSolid: boolean, view: Uint8Array | undefined) => Plot;

/**
 * Without a view the answer is no, so unstacked solid bars then stand behind one another.
 */
const isClustered = (view: Uint8Array | undefined) => view !== undefined && (u16(view, 12) & 2) !== 0;

/**
 * `#plot` both recognizes a group's kind and draws it through this map, so a kind without an entry
 * is left out.
 */
const writers: ReadonlyMap<number, WritePlot> = new Map<number, WritePlot>([
  [
    CHART.barGroup,
    (data, isSolid, view) => {
      const flags = u16(data, 4);
      const isStacked = (flags & 6) !== 0;
      // Only solid bars that are neither stacked nor side by side need a series axis.
      const hasDepth = isSolid && !isStacked && !isClustered(view);
      // Shares are asked first: flags 6 have both stacking bits and give percentStacked. Bit 1 is
      // the direction here, so the stacking bits lie one higher than in the `grouping` function.
      const grouping =
        flags & 4 ? 'percentStacked' : isStacked ? 'stacked' : hasDepth ? 'standard' : 'clustered';
      // The sign is the opposite of the new format's: a stored -100 becomes 100, full overlap.
      const overlap = -i16(data, 0);
      return {
        kind: 'bar',
        element: isSolid ? 'bar3DChart' : 'barChart',
        head: `<c:barDir val="${flags & 1 ? 'bar' : 'col'}"/><c:grouping val="${grouping}"/>`,
        before: `<c:gapWidth val="${Math.min(u16(data, 2), 500)}"/>${isSolid ? '' : `<c:overlap val="${Math.min(Math.max(overlap, -100), 100)}"/>`}`,
        tail: '',
        isLevel: (flags & 1) !== 0,
        hasDepth,
      };
    },
  ],
  [
    CHART.lineGroup,
    (data, isSolid) => ({
      kind: 'line',
      element: isSolid ? 'line3DChart' : 'lineChart',
      head: `<c:grouping val="${grouping(u16(data, 0))}"/>`,
      tail: isSolid ? '' : '<c:marker val="1"/>',
      hasDepth: isSolid,
    }),
  ],
  [
    CHART.areaGroup,
    (data, isSolid) => ({
      kind: 'area',
      element: isSolid ? 'area3DChart' : 'areaChart',
      head: `<c:grouping val="${grouping(u16(data, 0))}"/>`,
      tail: '',
      hasDepth: isSolid && (u16(data, 0) & 3) === 0,
    }),
  ],
  [
    CHART.pieGroup,
    (data, isSolid) => {
      const hole = u16(data, 2);
      const angle = `<c:firstSliceAng val="${u16(data, 0) % 361}"/>`;
      // A hole of any size makes a doughnut, flat even in a solid chart. Its size is held between
      // 10 and 90, so 5 becomes 10.
      if (hole > 0) {
        const size = Math.min(Math.max(hole, 10), 90);
        return {
          kind: 'pie',
          element: 'doughnutChart',
          head: '',
          tail: `${angle}<c:holeSize val="${size}"/>`,
        };
      }
      // The schema gives solid pies no slice angle; the view turns them instead.
      return {
        kind: 'pie',
        element: isSolid ? 'pie3DChart' : 'pieChart',
        head: '',
        tail: isSolid ? '' : angle,
      };
    },
  ],
  [
    CHART.scatterGroup,
    data =>
      data.length >= 6 && u16(data, 4) & 1
        ? {
            kind: 'bubble',
            element: 'bubbleChart',
            head: '',
            tail: `<c:bubbleScale val="${Math.min(u16(data, 0), 300)}"/><c:showNegBubbles val="${u16(data, 4) & 2 ? 1 : 0}"/>`,
          }
        : { kind: 'scatter', element: 'scatterChart', head: '<c:scatterStyle val="lineMarker"/>', tail: '' },
  ],
  [
    CHART.radarGroup,
    () => ({ kind: 'radar', element: 'radarChart', head: '<c:radarStyle val="marker"/>', tail: '' }),
  ],
  [
    CHART.filledRadarGroup,
    () => ({ kind: 'radar', element: 'radarChart', head: '<c:radarStyle val="filled"/>', tail: '' }),
  ],
  [
    CHART.surfaceGroup,
    data => ({
      kind: 'surface',
      element: 'surface3DChart',
      head: `<c:wireframe val="${u16(data, 0) & 1 ? 0 : 1}"/>`,
      tail: '',
      hasDepth: true,
    }),
  ],
  [
    CHART.secondPieGroup,
    data => ({
      kind: 'pie',
      element: 'ofPieChart',
      head: `<c:ofPieType val="${u8(data, 0) === 2 ? 'bar' : 'pie'}"/>`,
      tail: `<c:gapWidth val="${Math.min(u16(data, 10), 500)}"/><c:secondPieSize val="${Math.min(Math.max(u16(data, 8), 5), 200)}"/>`,
    }),
  ],
]);

/**
 * Serves lines and areas. Bit 2 is asked first, so 3 gives percentStacked. The map above may use
 * it although it is defined later, because its functions run only when a chart is written.
 */
const grouping = (flags: number) => (flags & 2 ? 'percentStacked' : flags & 1 ? 'stacked' : 'standard');
