// The series of old charts: what cells they show, how they look, and the values that were kept of them.
import { escapeText, escapeXml } from '#core/xml/entities.ts';
import { f64, i16, stretch, tried, u8, u16, u32 } from '#legacy/shared/bytes.ts';
import type { FormulaContext } from '#legacy/workbook/formula/context.ts';
import { formulaText } from '#legacy/workbook/formula/formula-text.ts';
import { cellRecord } from '#legacy/workbook/records/record-types.ts';
import { longText, shortText } from '#legacy/workbook/records/texts.ts';
import { type ChartLooks, exactLook, frameMarkup, letterMarkup, lineMarkup, lookPart } from './chart-look.ts';
import { CHART, type ChartNode, childOf, childrenOf } from './chart-tree.ts';

/** Values and names of all series, by list, series and point. */
export type KeptLists = ReadonlyMap<number, ReadonlyMap<number, ReadonlyMap<number, number | string>>>;

/**
 * These number the kept lists as the marks in the chart do, and are keys into `KeptLists`. `kinds`
 * below happens to hold the same numbers, but it is matched against the first byte of a reference
 * record.
 */
const lists = { values: 1, categories: 2, sizes: 3 } as const;

/** They stand behind the chart as cells: a column for each series. */
export function keptLists(chart: ChartNode): KeptLists {
  const kept = new Map<number, Map<number, Map<number, number | string>>>();
  // Cells that stand before the first mark go under list 0, which the series writer never asks
  // for.
  let list = 0;
  for (const { type, data } of chart.children) {
    // The mark applies to the cells after it, so the children must be walked in the order of the
    // file.
    if (type === CHART.keptList) list = u16(data, 0);
    const value =
      type === cellRecord.number
        ? f64(data, 6)
        : type === cellRecord.label
          ? tried(() => longText(data, 6).text)
          : undefined;
    // Records that are no cells, or that give no value, leave no entry. A point may thus be
    // missing between others, but a series that is in the map has at least one point, and `points`
    // relies on that for its count.
    if (value === undefined) continue;
    const series = kept.get(list) ?? new Map<number, Map<number, number | string>>();
    const points = series.get(u16(data, 2)) ?? new Map<number, number | string>();
    // The cell's row is the point and its column the series. A second cell for the same place
    // replaces the first.
    kept.set(list, series.set(u16(data, 2), points.set(u16(data, 0), value)));
  }
  return kept;
}

/**
 * Trend lines are series records too, so they take up an index like the others; `parent` tells
 * them apart.
 */
export interface OldSeries {
  readonly index: number;
  readonly node: ChartNode;
  /** The place of the group that shows it. */
  readonly group: number;
  /** Of a trend line: the series that it belongs to. */
  readonly parent?: number;
}

export const readSeries = (chart: ChartNode): readonly OldSeries[] =>
  childrenOf(childOf(chart, CHART.chart), CHART.series).map((node, index) => {
    const group = childOf(node, CHART.seriesGroup);
    const parent = childOf(node, CHART.seriesParent);
    // The file counts parents from 1 and the index here starts at 0: a stored 3 means the series
    // with index 2. Without a parent record the property is absent, so such a series is never
    // taken for a trend line.
    return {
      index,
      node,
      group: group ? u16(group.data, 0) : 0,
      ...(parent && { parent: u16(parent.data, 0) - 1 }),
    };
  });

/** The texts that tell how all labels of a series look, by its number. */
export const seriesLabels = (chart: ChartNode): ReadonlyMap<number, ChartNode> =>
  new Map(
    childrenOf(chart, CHART.textBox).flatMap(box => {
      // The link holds what is meant at 0, the series at 2 and the point at 4. Texts for a single
      // point have another number than `wholeSeries` there and are passed over. If two texts name
      // the same series, the later one stays.
      const link = childOf(box, CHART.objectLink)?.data;
      const isMeant = link && u16(link, 0) === labelLink && u16(link, 4) === wholeSeries;
      return isMeant ? [[u16(link, 2), box] as const] : [];
    }),
  );

/** What a kind of chart has beside the usual. */
export interface SeriesForm {
  readonly kind: 'bar' | 'line' | 'pie' | 'area' | 'scatter' | 'bubble' | 'radar' | 'surface';
  /** The look of its group, for series that say nothing themselves. */
  readonly usual: ChartNode | undefined;
  /**
   * Decides what happens where a format has no marker record: with true nothing is written about
   * markers, with false they are turned off.
   */
  readonly hasMarkers: boolean;
}

/**
 * What all series of a chart share. `all` has to include the trend lines, since they are found
 * through it by their parent, and the numbers in `kept` and `labels` must be those of
 * `OldSeries.index`.
 */
export interface SeriesWriting {
  readonly looks: ChartLooks;
  readonly context: FormulaContext;
  readonly kept: KeptLists;
  readonly all: readonly OldSeries[];
  readonly labels: ReadonlyMap<number, ChartNode>;
}

/**
 * Stands in place of a point's number, in data formats as well as in links of texts, where the
 * whole series is meant.
 */
const wholeSeries = 0xffff;
const labelLink = 4;
const byReference = 2;
const kinds = { name: 0, values: 1, categories: 2, sizes: 3 } as const;

/**
 * Turns one series after another into markup. The private methods each give a piece of it, or an
 * empty string where there is nothing to say, and none of them changes what was passed in, so
 * series can be written in any order.
 */
export class SeriesWriter {
  readonly #writing: SeriesWriting;

  constructor(writing: SeriesWriting) {
    this.#writing = writing;
  }

  /** Nothing for a series whose values no formula can name. */
  series(series: OldSeries, form: SeriesForm): string {
    const { index, node } = series;
    const { kind } = form;
    const values = this.#reference(node, kinds.values);
    const kept = this.#kept(lists.values, index);
    // Either one is enough: a formula without kept values gives a reference without a cache, and
    // kept values without a formula are written as literals. Trend lines are not left out here by
    // their parent.
    if (!values && !kept) return '';
    const formats = childrenOf(node, CHART.dataFormat);
    const own = formats.find(({ data }) => u16(data, 0) === wholeSeries);
    const isPlaced = kind === 'scatter' || kind === 'bubble';
    const isLine = kind === 'line' || kind === 'scatter' || kind === 'radar';
    const categories = this.#list(isPlaced ? 'c:xVal' : 'c:cat', node, kinds.categories, index);
    // Looked up apart from the rest of the look: a series with a format of its own but no smooth
    // record in it still follows its group.
    const smooth = childOf(own, CHART.smooth) ?? childOf(form.usual, CHART.smooth);
    const isSmooth = smooth !== undefined && (u16(smooth.data, 0) & 1) === 1;
    // The schema of chart markup fixes the order of these elements, so a new one must go in its
    // proper place and not simply at the end. Pieces that a kind of chart doesn't allow are empty
    // strings.
    return [
      `<c:ser><c:idx val="${index}"/><c:order val="${index}"/>`,
      this.#name(node),
      this.#look(own ?? form.usual, index, form),
      kind === 'bar' || kind === 'bubble' ? '<c:invertIfNegative val="0"/>' : '',
      isLine ? this.#marker(own ?? form.usual, index, form) : '',
      kind === 'pie' ? explosion(own ?? form.usual) : '',
      kind === 'surface' ? '' : this.#points(formats, index, form),
      kind === 'surface'
        ? ''
        : labels(own ?? form.usual, this.#writing.looks, this.#writing.labels.get(index)),
      kind === 'pie' || kind === 'radar' || kind === 'surface' ? '' : this.#trends(index),
      categories,
      this.#numbers(isPlaced ? 'c:yVal' : 'c:val', node, kinds.values, kept),
      kind === 'bubble' ? this.#list('c:bubbleSize', node, kinds.sizes, index) : '',
      kind === 'line' || kind === 'scatter' ? `<c:smooth val="${isSmooth ? 1 : 0}"/>` : '',
      '</c:ser>',
    ].join('');
  }

  #look(format: ChartNode | undefined, index: number, { kind }: SeriesForm): string {
    const { looks } = this.#writing;
    const line = childOf(format, CHART.line);
    if (kind === 'line' || kind === 'scatter' || kind === 'radar') {
      const exact = exactLook(format);
      // Undefined means that there is no exact look, and the older records decide. An empty string
      // is an answer too: then no `c:spPr` is written at all.
      if (exact !== undefined) return exact && `<c:spPr>${exact}</c:spPr>`;
      return `<c:spPr>${lineMarkup(line, automaticColor(looks, index, 'line'))}</c:spPr>`;
    }
    // Slices have a color each.
    if (kind === 'pie' && !childOf(format, CHART.area)) return '';
    return frameMarkup(format, { fill: automaticColor(looks, index, 'fill'), line: '000000' }, looks);
  }

  #marker(format: ChartNode | undefined, index: number, { hasMarkers }: SeriesForm): string {
    const marker = childOf(format, CHART.marker);
    // An empty string leaves the choice of the symbol to the program that shows the chart.
    if (!marker) return hasMarkers ? '' : '<c:marker><c:symbol val="none"/></c:marker>';
    const { data } = marker;
    const flags = u16(data, 10);
    // A number beyond the table becomes `auto`.
    const symbol = symbols[u16(data, 8)] ?? 'auto';
    if (symbol === 'none') return '<c:marker><c:symbol val="none"/></c:marker>';
    // The size is stored in twentieths and must end between 2 and 72: 100 gives 5, while 20 gives
    // 1 and is raised to 2. Records shorter than 20 bytes don't hold it and get 5.
    const size = data.length >= 20 ? Math.min(Math.max(Math.round(u32(data, 16) / 20), 2), 72) : 5;
    const start = `<c:marker><c:symbol val="${symbol}"/><c:size val="${size}"/>`;
    const exact = exactLook(format, lookPart.marker);
    if (exact !== undefined) return `${start}${exact && `<c:spPr>${exact}</c:spPr>`}</c:marker>`;
    const usual = automaticColor(this.#writing.looks, index, 'line');
    // Bit 0 of the flags puts the automatic color in place of both stored ones. Otherwise three
    // bytes are read as red, green and blue, from 0 for the border and from 4 for the inside.
    const color = (at: number) =>
      flags & 1
        ? usual
        : Buffer.from(stretch(data, at, 3))
            .toString('hex')
            .toUpperCase();
    const paint = (at: number, isHidden: boolean) =>
      isHidden ? '<a:noFill/>' : `<a:solidFill><a:srgbClr val="${color(at)}"/></a:solidFill>`;
    return `${start}<c:spPr>${paint(4, (flags & 0x10) !== 0)}<a:ln>${paint(0, (flags & 0x20) !== 0)}</a:ln></c:spPr></c:marker>`;
  }

  /** Points that look different from their series. */
  #points(formats: readonly ChartNode[], index: number, form: SeriesForm): string {
    // `filter` makes a new array, so sorting it leaves the caller's list as it was.
    const points = formats
      .filter(({ data }) => u16(data, 0) !== wholeSeries)
      .sort((one, other) => u16(one.data, 0) - u16(other.data, 0));
    return points
      .map(point => {
        const number = u16(point.data, 0);
        const isLine = form.kind === 'line' || form.kind === 'scatter' || form.kind === 'radar';
        // A line point without colors falls back to those of its series, hence `index` and not the
        // point's number. Slices of a pie count by their own number instead: slice 9 takes the
        // second of the eight fill colors.
        const look = isLine
          ? this.#look(point, index, form)
          : frameMarkup(
              point,
              {
                fill: automaticColor(this.#writing.looks, form.kind === 'pie' ? number : index, 'fill'),
                line: '000000',
              },
              this.#writing.looks,
            );
        const marker = isLine ? this.#marker(point, index, form) : '';
        const apart = form.kind === 'pie' ? explosion(point) : '';
        return `<c:dPt><c:idx val="${number}"/>${marker}<c:bubble3D val="0"/>${apart}${look}</c:dPt>`;
      })
      .join('');
  }

  #name(node: ChartNode): string {
    // A usable reference is written with the text as its cache; without one the text stands alone,
    // and with neither the series gets no name element.
    const reference = this.#reference(node, kinds.name);
    const text = textOf(childOf(node, CHART.text));
    const cache = text
      ? `<c:strCache><c:ptCount val="1"/><c:pt idx="0"><c:v>${escapeText(text)}</c:v></c:pt></c:strCache>`
      : '';
    // Some programs write an error in place of a name that they lost.
    if (reference && !reference.startsWith('#'))
      return `<c:tx><c:strRef><c:f>${escapeText(reference)}</c:f>${cache}</c:strRef></c:tx>`;
    return text ? `<c:tx><c:v>${escapeText(text)}</c:v></c:tx>` : '';
  }

  #list(element: string, node: ChartNode, kind: 2 | 3, index: number): string {
    const reference = this.#reference(node, kind);
    const kept = this.#kept(kind === kinds.sizes ? lists.sizes : lists.categories, index);
    if (!reference && !kept) return '';
    const values = [...(kept?.values() ?? [])];
    // One text among the kept values makes the whole list text, and its numbers are then written
    // as strings. Where nothing was kept, the first field of the series record decides.
    const isText =
      values.length > 0 ? values.some(value => typeof value === 'string') : u16(node.data, 0) === 3;
    if (!isText) return this.#numbers(element, node, kind, kept);
    const cache = points('c:strCache', '', kept);
    // Without a reference the same points are written as a literal, which differs from a cache by
    // the name of its element. The check above makes sure that there are kept values in that case.
    const content = reference
      ? `<c:strRef><c:f>${escapeText(reference)}</c:f>${cache}</c:strRef>`
      : cache.replaceAll('c:strCache', 'c:strLit');
    return `<${element}>${content}</${element}>`;
  }

  #numbers(
    element: string,
    node: ChartNode,
    kind: number,
    kept: ReadonlyMap<number, number | string> | undefined,
  ): string {
    const reference = this.#reference(node, kind);
    const source = sourceOf(node, kind);
    // The reference record names the number format even if it holds no formula. `General` stands
    // in where the record or its code is missing.
    const code = (source && this.#writing.looks.formatCode(u16(source.data, 4))) ?? 'General';
    const cache = points('c:numCache', `<c:formatCode>${escapeText(code)}</c:formatCode>`, kept);
    const content = reference
      ? `<c:numRef><c:f>${escapeText(reference)}</c:f>${cache}</c:numRef>`
      : cache.replaceAll('c:numCache', 'c:numLit');
    return `<${element}>${content}</${element}>`;
  }

  #kept(list: number, index: number): ReadonlyMap<number, number | string> | undefined {
    return this.#writing.kept.get(list)?.get(index);
  }

  /** The cells that a list comes from; nothing where it was typed, or no formula can say it. */
  #reference(node: ChartNode, kind: number): string | undefined {
    const found = sourceOf(node, kind);
    if (!found || u8(found.data, 1) !== byReference) return undefined;
    // From 8 on stand as many bytes of formula as this says, and whatever follows them is handed
    // over as the formula's extra data.
    const length = u16(found.data, 6);
    if (length === 0) return undefined;
    return tried(() =>
      formulaText(stretch(found.data, 8, length), found.data.subarray(8 + length), this.#writing.context),
    );
  }

  #trends(index: number): string {
    return this.#writing.all
      .filter(({ parent }) => parent === index)
      .map(({ node }) => {
        const trend = childOf(node, CHART.trend);
        if (!trend) return '';
        const { data } = trend;
        const [type, order] = [u8(data, 0), u8(data, 1)];
        // Type 0 covers two cases: with order 0 or 1 it is a straight line, with order 3 a
        // polynomial of order 3. Types beyond the table give no trend line.
        const name = type === 0 && order <= 1 ? 'linear' : trendTypes[type];
        if (!name) return '';
        const [forward, backward] = [f64(data, 12), f64(data, 20)];
        const format = childrenOf(node, CHART.dataFormat)[0];
        const text = textOf(childOf(node, CHART.text));
        // The order of the elements is fixed here as well. Polynomials are capped at order 6 and
        // moving averages get a period of at least 2; forecasts that are zero, negative or not a
        // number are left out.
        return [
          '<c:trendline>',
          text ? `<c:name>${escapeText(text)}</c:name>` : '',
          `<c:spPr>${lineMarkup(childOf(format, CHART.line), '000000')}</c:spPr>`,
          `<c:trendlineType val="${name}"/>`,
          name === 'poly' ? `<c:order val="${Math.min(order, 6)}"/>` : '',
          name === 'movingAvg' ? `<c:period val="${Math.max(order, 2)}"/>` : '',
          forward > 0 ? `<c:forward val="${forward}"/>` : '',
          backward > 0 ? `<c:backward val="${backward}"/>` : '',
          `<c:dispRSqr val="${u8(data, 11) ? 1 : 0}"/><c:dispEq val="${u8(data, 10) ? 1 : 0}"/>`,
          '</c:trendline>',
        ].join('');
      })
      .join('');
  }
}

/**
 * The place in this table and in the next is the number stored in the file, so entries must not be
 * moved.
 */
const trendTypes = ['poly', 'exp', 'log', 'power', 'movingAvg'];
const symbols = ['none', 'square', 'diamond', 'triangle', 'x', 'star', 'dot', 'dash', 'circle', 'plus'];

/** Where a list comes from, and how its numbers are written. */
const sourceOf = (node: ChartNode, kind: number) =>
  childrenOf(node, CHART.reference).find(({ data }) => u8(data, 0) === kind);

/** The colors of the palette that old charts took in turn: one row for lines, one for areas. */
function automaticColor({ palette }: ChartLooks, index: number, of: 'line' | 'fill'): string {
  // After eight series the colors start over: index 10 takes entry 26 for a line and 18 for a
  // fill. An entry that the palette lacks becomes black.
  const first = of === 'line' ? 24 : 16;
  return palette[first + (index % 8)] ?? '000000';
}

function explosion(format: ChartNode | undefined): string {
  const pie = childOf(format, CHART.pie);
  // Zero and negative distances count as not pulled out, and larger ones stop at 400.
  const apart = pie ? i16(pie.data, 0) : 0;
  return apart > 0 ? `<c:explosion val="${Math.min(apart, 400)}"/>` : '';
}

/**
 * What is written at each point, by its bits: value, percentage, both with the name, name, size, series. `text` tells how
 * it looks.
 */
export function labels(format: ChartNode | undefined, looks: ChartLooks, text?: ChartNode): string {
  const label = childOf(format, CHART.label);
  const flags = label ? u16(label.data, 0) : 0;
  if (flags === 0) return '';
  // True if at least one of the bits is set. Name and percentage share bit 4, so flags of 4 turn
  // on both `showCatName` and `showPercent`, while 0x10 turns on the name alone.
  const has = (bits: number) => ((flags & bits) !== 0 ? 1 : 0);
  return `<c:dLbls>${ownFormat(text, looks)}${letterMarkup(text ?? format, looks)}<c:showLegendKey val="0"/><c:showVal val="${has(1)}"/><c:showCatName val="${has(0x14)}"/><c:showSerName val="${has(0x40)}"/><c:showPercent val="${has(6)}"/><c:showBubbleSize val="${has(0x20)}"/></c:dLbls>`;
}

/** Texts that follow the format of their cells say nothing. */
function ownFormat(text: ChartNode | undefined, { formatCode }: ChartLooks): string {
  const source = childOf(text, CHART.reference)?.data;
  // Bit 0 at 2 says that the text has a format of its own; its number at 4 counts only then.
  const code = source && u16(source, 2) & 1 ? formatCode(u16(source, 4)) : undefined;
  return code ? `<c:numFmt formatCode="${escapeXml(code)}" sourceLinked="0"/>` : '';
}

function points(
  element: string,
  head: string,
  kept: ReadonlyMap<number, number | string> | undefined,
): string {
  if (!kept) return '';
  // The count reaches to the last point and includes gaps: points 0 and 4 give a count of 5 with
  // two entries. An empty map would give minus infinity, but `keptLists` makes none.
  const count = Math.max(...kept.keys()) + 1;
  const each = [...kept]
    .sort(([one], [other]) => one - other)
    .map(([at, value]) => `<c:pt idx="${at}"><c:v>${escapeText(String(value))}</c:v></c:pt>`);
  return `<${element}>${head}<c:ptCount val="${count}"/>${each.join('')}</${element}>`;
}

/**
 * The text starts after two bytes. A missing node gives undefined, so callers can pass what
 * `childOf` found without a check.
 */
export const textOf = (node: ChartNode | undefined): string | undefined =>
  node && tried(() => shortText(node.data, 2).text);
