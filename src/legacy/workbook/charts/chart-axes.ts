// The axes of old charts.
import { escapeXml } from '#core/xml/entities.ts';
import { f64, tried, u8, u16 } from '#legacy/shared/bytes.ts';
import { angleOf, type ChartLooks, exactLook, letterMarkup, lineMarkup, lookPart } from './chart-look.ts';
import { CHART, type ChartNode, childOf, childrenOf } from './chart-tree.ts';

export type AxisKind = 'category' | 'value' | 'series';

export interface AxisWriting {
  readonly looks: ChartLooks;
  /**
   * Gives the whole title element, or an empty string for an axis without one.
   */
  readonly title: (kind: AxisKind) => string;
}

/** How the axes of one pair lie. */
export interface AxesForm {
  /**
   * The second pair lies at the top and right and has ids of its own.
   */
  readonly isSecond: boolean;
  /** Bars run from left to right. */
  readonly isLevel: boolean;
  /** Both axes count, as places do. */
  readonly isPlaced: boolean;
  /**
   * A third axis, for the series, goes with the pair.
   */
  readonly hasDepth: boolean;
  /** Values are shares of a whole. */
  readonly isShared: boolean;
}

/**
 * The first word of an axis record tells its kind by these numbers.
 */
const numbers = { category: 0, value: 1, series: 2 } as const;
/**
 * This list and the next two are indexed by stored numbers, so their order must not change.
 */
const marks = ['none', 'in', 'out', 'cross'];
const labelPlaces = ['none', 'low', 'high', 'nextTo'];
const timeUnits = ['days', 'months', 'years'];

/** The ids by which groups name the axes. */
export const axisIds = ({ isSecond, hasDepth }: AxesForm): readonly number[] => {
  // The pairs count from 1 and from 11, so their ids never meet in one plot: a second pair with
  // depth has 11, 12 and 13.
  const first = isSecond ? 11 : 1;
  return hasDepth ? [first, first + 1, first + 2] : [first, first + 1];
};

/**
 * Writes the axes in the order of `axisIds`. The form must be the one that the group's ids were
 * made from, or the group would name axes that don't exist.
 */
export function axesMarkup(axes: ChartNode, form: AxesForm, writing: AxisWriting): string {
  const all = childrenOf(axes, CHART.axis);
  const axis = (kind: AxisKind) => all.find(({ data }) => u16(data, 0) === numbers[kind]);
  const [category, value] = [axis('category'), axis('value')];
  const [first, second, third] = axisIds(form);
  const across = form.isSecond ? 't' : 'b';
  const aside = form.isSecond ? 'r' : 'l';
  // Level bars swap the sides: in the first pair the category axis goes to the left and the value
  // axis to the bottom.
  const places = form.isLevel ? [aside, across] : [across, aside];
  const writer = new AxisWriter(writing, form.isShared);
  // Each axis gets its own id first, then the id of the axis that it crosses. It also gets that
  // other axis's record, because the crossing is stored there.
  return [
    form.isPlaced
      ? writer.counting(category, 'category', [first!, second!], across, value)
      : writer.naming(category, [first!, second!], places[0]!, value),
    writer.counting(value, 'value', [second!, first!], form.isPlaced ? aside : places[1]!, category),
    third === undefined ? '' : writer.depth(axis('series'), [third, first!]),
  ].join('');
}

/**
 * Writes one element for each axis; the methods differ in scaling and tail and share `#head`.
 */
class AxisWriter {
  readonly #writing: AxisWriting;
  readonly #isShared: boolean;

  constructor(writing: AxisWriting, isShared: boolean) {
    this.#writing = writing;
    this.#isShared = isShared;
  }

  /** An axis that counts; `other` says where it crosses that one. */
  counting(
    axis: ChartNode | undefined,
    kind: AxisKind,
    ids: readonly [number, number],
    place: string,
    other: ChartNode | undefined,
  ): string {
    const range = childOf(axis, CHART.valueRange)?.data;
    // Without a record all five automatic bits are set, so no limit or step is stated and the axis
    // is neither logarithmic nor reversed.
    const flags = range ? u16(range, 40) : 0x1f;
    // A set bit means that the program chooses the number itself. With flags 0x1e only bit 1 is
    // clear, so just the minimum is read, at 0.
    const stated = (at: number, bit: number) => (range && (flags & bit) === 0 ? f64(range, at) : undefined);
    const isLogarithmic = (flags & 0x20) !== 0;
    // Logarithmic axes store exponents: a maximum of 3 is written as 1000, a minimum of 0 as 1.
    const own = (name: string, value: number | undefined) =>
      value === undefined
        ? ''
        : `<c:${name} val="${isLogarithmic && name !== 'logBase' ? 10 ** value : value}"/>`;
    const scaling = `<c:scaling>${isLogarithmic ? '<c:logBase val="10"/>' : ''}<c:orientation val="${flags & 0x40 ? 'maxMin' : 'minMax'}"/>${own('max', stated(8, 2))}${own('min', stated(0, 1))}</c:scaling>`;
    // Steps must be above zero in the new format. They are tested before the power is taken, so a
    // stored 0 is dropped and doesn't become 1.
    const steps = own('majorUnit', positive(stated(16, 4))) + own('minorUnit', positive(stated(24, 8)));
    // Whether values cross between categories is kept with the category axis, not with this one.
    const between = categoryFlags(other) & 1 ? 'between' : 'midCat';
    return `<c:valAx>${this.#head(axis, kind, ids[0], scaling, place)}<c:crossAx val="${ids[1]}"/>${crossing(other)}<c:crossBetween val="${between}"/>${steps}</c:valAx>`;
  }

  naming(
    axis: ChartNode | undefined,
    ids: readonly [number, number],
    place: string,
    other: ChartNode | undefined,
  ): string {
    const range = childOf(axis, CHART.categoryRange)?.data;
    const isBackward = (categoryFlags(axis) & 4) !== 0;
    const scaling = `<c:scaling><c:orientation val="${isBackward ? 'maxMin' : 'minMax'}"/></c:scaling>`;
    const head = this.#head(axis, 'category', ids[0], scaling, place);
    const tail = `<c:crossAx val="${ids[1]}"/>${crossing(other)}`;
    const dates = childOf(axis, CHART.dateRange)?.data;
    // A date range record alone isn't enough: without bit 0x10 the axis is written as plain
    // categories.
    if (dates && u16(dates, 16) & 0x10) {
      const unit = (at: number) => timeUnits[u16(dates, at)] ?? 'days';
      // Bit 4 leaves the steps to the program; otherwise a stored 0 is raised to 1.
      const steps =
        u16(dates, 16) & 4
          ? ''
          : `<c:majorUnit val="${Math.max(u16(dates, 4), 1)}"/><c:majorTimeUnit val="${unit(6)}"/>`;
      return `<c:dateAx>${head}${tail}<c:auto val="1"/><c:lblOffset val="100"/><c:baseTimeUnit val="${unit(12)}"/>${steps}</c:dateAx>`;
    }
    // Only a skip above 1 is written: 3 labels every third category, while 0 and 1 leave the
    // element out.
    const skipped = (name: string, at: number) =>
      range && u16(range, at) > 1 ? `<c:${name} val="${u16(range, at)}"/>` : '';
    return `<c:catAx>${head}${tail}<c:auto val="1"/><c:lblAlgn val="ctr"/><c:lblOffset val="100"/>${skipped('tickLblSkip', 2)}${skipped('tickMarkSkip', 4)}<c:noMultiLvlLbl val="0"/></c:catAx>`;
  }

  depth(axis: ChartNode | undefined, ids: readonly [number, number]): string {
    const scaling = '<c:scaling><c:orientation val="minMax"/></c:scaling>';
    return `<c:serAx>${this.#head(axis, 'series', ids[0], scaling, 'b')}<c:crossAx val="${ids[1]}"/><c:crosses val="autoZero"/></c:serAx>`;
  }

  /**
   * The children that all axis elements begin with, in the order that the schema demands.
   */
  #head(axis: ChartNode | undefined, kind: AxisKind, id: number, scaling: string, place: string): string {
    const { looks, title } = this.#writing;
    const start = `<c:axId val="${id}"/>${scaling}<c:delete val="${axis ? 0 : 1}"/><c:axPos val="${place}"/>`;
    // A missing axis is still written, marked as deleted, because its partner names its id.
    if (!axis) return start;
    // Each kind of line is named by a record before it.
    const lines = new Map<number, ChartNode>();
    for (const [at, { type, data }] of axis.children.entries()) {
      const next = axis.children[at + 1];
      if (type === CHART.axisLine && next?.type === CHART.line) lines.set(u16(data, 0), next);
    }
    // An empty exact look means the usual one, so no properties are written at all; only undefined
    // falls back to the old line record.
    const look = (number: number) => {
      const exact = exactLook(axis, number);
      if (exact !== undefined) return exact && `<c:spPr>${exact}</c:spPr>`;
      return `<c:spPr>${lineMarkup(lines.get(number), '000000')}</c:spPr>`;
    };
    // The old line record decides whether a grid is drawn, even where an exact look exists.
    const grid = (name: string, number: number) =>
      lines.has(number) ? `<c:${name}>${look(number)}</c:${name}>` : '';
    const tick = childOf(axis, CHART.tick)?.data;
    // Numbers beyond the lists give undefined here and get the same defaults below as an axis
    // without a tick record.
    const [major, minor] = tick ? [marks[u8(tick, 0)], marks[u8(tick, 1)]] : ['out', 'none'];
    const labels = tick ? labelPlaces[u8(tick, 2)] : 'nextTo';
    const angle = tick ? (tried(() => angleOf(u16(tick, 28))) ?? 0) : 0;
    const format = childOf(axis, CHART.numberFormat);
    const own = format && u16(format.data, 0);
    // Format 0 and unknown formats count as none. Then the value axis of shares shows '0%', and
    // others are written as General, linked to the source.
    const code =
      (own ? looks.formatCode(own) : undefined) ?? (this.#isShared && kind === 'value' ? '0%' : undefined);
    return [
      start,
      grid('majorGridlines', lookPart.majorGrid),
      grid('minorGridlines', lookPart.minorGrid),
      title(kind),
      `<c:numFmt formatCode="${escapeXml(code ?? 'General')}" sourceLinked="${code ? 0 : 1}"/>`,
      `<c:majorTickMark val="${major ?? 'out'}"/><c:minorTickMark val="${minor ?? 'none'}"/><c:tickLblPos val="${labels ?? 'nextTo'}"/>`,
      look(lookPart.whole),
      letterMarkup(axis, looks, angle),
    ].join('');
  }
}

const positive = (value: number | undefined) => (value !== undefined && value > 0 ? value : undefined);

/**
 * Without a record the answer is 1: values cross between categories, which run forward, and the
 * crossing isn't at the far end.
 */
function categoryFlags(axis: ChartNode | undefined): number {
  const range = childOf(axis, CHART.categoryRange);
  return range ? u16(range.data, 6) : 1;
}

/** Where an axis crosses another one, which that one's record tells. */
function crossing(other: ChartNode | undefined): string {
  const counts = childOf(other, CHART.valueRange)?.data;
  if (counts) {
    const flags = u16(counts, 40);
    // The far end is asked first, so flags 0x90 give max although the automatic bit 0x10 is set
    // too.
    if (flags & 0x80) return '<c:crosses val="max"/>';
    return flags & 0x10 ? '<c:crosses val="autoZero"/>' : `<c:crossesAt val="${f64(counts, 32)}"/>`;
  }
  const names = childOf(other, CHART.categoryRange)?.data;
  if (!names) return '<c:crosses val="autoZero"/>';
  if (u16(names, 6) & 2) return '<c:crosses val="max"/>';
  // Categories count from 1, so 1 is the usual crossing and only a later one, such as 4, is
  // stated.
  return u16(names, 0) > 1 ? `<c:crossesAt val="${u16(names, 0)}"/>` : '<c:crosses val="autoZero"/>';
}
