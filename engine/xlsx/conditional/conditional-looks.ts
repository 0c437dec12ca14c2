// What conditional formats make of a sheet's cells: other colors and fonts, bars and icons.
import type { ChangedArea } from '#xlsx/calculation/changes/changed-areas.ts';
import { type HostOptions, WorkbookHost } from '#xlsx/calculation/workbook-host.ts';
import { evaluateFormulaValue } from '#xlsx/formula/evaluate/evaluator.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { scalarOf } from '#xlsx/formula/values/arr.ts';
import { lastColumn, type Range, rangeHolds } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { CellStyle } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { firstCell } from '#xlsx/read/ranges.ts';
import { changedFont, type DifferentialFormat } from '#xlsx/read/styles/differential-formats.ts';
import { type RuleReads, reachedCells, ruleReads } from './reached-cells.ts';
import { conditionalRules, type Rule, type Stop } from './read-rules.ts';
import { RuleIndex } from './rule-index.ts';
import { ruleHolds, type TestedCell } from './rule-tests.ts';
import { Statistics } from './statistics.ts';

export interface DataBar {
  /** The part of the cell's width that it covers, from 0 to 1. */
  readonly from: number;
  readonly to: number;
  readonly color: string;
  readonly gradient: boolean;
  /** It leads from an axis to the left, and is palest there. */
  readonly leftward?: true;
  /** Where bars to both sides begin. */
  readonly axis?: { readonly at: number; readonly color: string };
}

export interface RuleIcon {
  readonly set: string;
  /** Counts from 0, the lowest values first. */
  readonly place: number;
}

/** What rules add to a cell beside its format. */
export interface RuleMarks {
  readonly bar?: DataBar;
  readonly icon?: RuleIcon;
  /** Only the bar or the icon is shown. */
  readonly hidesValue?: boolean;
}

interface RuleResult extends RuleMarks {
  readonly format?: DifferentialFormat;
}

/**
 * Shared by many cells, so it must not be changed. It also stands for a rule that holds but has no
 * format, which differs from undefined, where the rule doesn't hold.
 */
const nothing: RuleResult = {};
/**
 * Bounds the memory that scrolling through a large sheet can take; #result empties the map when it
 * is reached.
 */
const mostResults = 200_000;
/**
 * One more than the highest column, so that row * columnsEnd + column is different for each cell.
 * Dividing gives the row back and the remainder the column, which #forget relies on.
 */
const columnsEnd = lastColumn + 1;

/** The rules of a sheet. A cell is looked at when it is asked for, and only once until something changes for it. */
export class ConditionalLooks {
  readonly isEmpty: boolean;
  readonly #options: HostOptions;
  readonly #rules: RuleIndex;
  /** The rules that were asked so far, with what they read once that was looked up. */
  readonly #asked = new Map<Rule, RuleReads | undefined>();
  #sheet: Sheet;
  #host: WorkbookHost;
  /**
   * Statistics and thresholds come from cell values, so follow drops them when a rule is reached.
   * The translators depend on the formula's text alone and the styles on their two parts, so those
   * outlive changes.
   */
  readonly #statistics = new Map<Rule, Statistics>();
  readonly #thresholds = new Map<Rule, readonly (number | undefined)[]>();
  readonly #translators = new Map<string, (rows: number, columns: number) => string>();
  readonly #results = new Map<number, RuleResult>();
  readonly #styles = new WeakMap<CellStyle, Map<DifferentialFormat, CellStyle>>();

  constructor(book: Workbook, sheet: Sheet, locale?: string) {
    // The rules are read here and not again in follow: other rules or other ranges for them need a
    // new object.
    const rules = withoutRepeated(conditionalRules(book, sheet).filter(hasEffect));
    this.isEmpty = rules.length === 0;
    this.#rules = new RuleIndex(rules);
    this.#options = locale === undefined ? {} : { locale };
    this.#sheet = sheet;
    this.#host = new WorkbookHost(book, this.#options);
  }

  /**
   * Goes on with a version of the workbook in which nothing but the content of these cells changed. Tells for which other
   * cells rules may give something else now.
   */
  follow(book: Workbook, sheet: Sheet, changed: readonly ChangedArea[]): readonly Range[] {
    this.#sheet = sheet;
    this.#host = new WorkbookHost(book, this.#options);
    // A changed cell's own result goes even if no rule reads other cells. These cells aren't part
    // of what is returned, unless a rule reaches them too.
    for (const area of changed) if (area.sheet === sheet.id) this.#forget(area);
    const reached: Range[] = [];
    for (const [rule, known] of this.#asked) {
      // What a rule reads is looked up at the first change after it was asked, and kept from then
      // on. Rules that were never asked have no results to drop, so they are left out.
      const reads = known ?? ruleReads(rule, this.#host, sheet.id);
      if (!known) this.#asked.set(rule, reads);
      const cells = reachedCells(reads, sheet.id, changed);
      if (cells.length === 0) continue;
      // Both must go before the cells are looked at again, or a new maximum would still be
      // measured against the old one.
      this.#statistics.delete(rule);
      this.#thresholds.delete(rule);
      for (const range of cells) this.#forget(range);
      reached.push(...cells);
    }
    return reached;
  }

  #forget(range: Range): void {
    const { top, left, bottom, right } = range;
    // Takes the shorter way: with 300 results kept, a whole column is cleared by testing those 300
    // keys instead of counting through each of its rows. Deleting from a Map while going through
    // its keys is allowed.
    if ((bottom - top + 1) * (right - left + 1) > this.#results.size) {
      for (const key of this.#results.keys()) {
        if (rangeHolds(range, Math.floor(key / columnsEnd), key % columnsEnd)) this.#results.delete(key);
      }
      return;
    }
    for (let row = top; row <= bottom; row++) {
      for (let column = left; column <= right; column++) this.#results.delete(row * columnsEnd + column);
    }
  }

  /**
   * Shares its result with look, so asking for both evaluates the rules once.
   */
  marks(row: number, column: number): RuleMarks {
    return this.#result(row, column);
  }

  /**
   * A property with an arrow function, so it can be handed on by itself and keeps its object.
   * Without a format the very same style comes back, which lets callers compare by identity.
   */
  readonly look = (row: number, column: number, style: CellStyle): CellStyle => {
    const { format } = this.#result(row, column);
    if (!format) return style;
    // Cells with the same style and the same format object share one made style. The weak key lets
    // the entries go together with a style that is no longer used.
    let made = this.#styles.get(style);
    if (!made) this.#styles.set(style, (made = new Map()));
    let changed = made.get(format);
    if (!changed) made.set(format, (changed = withFormat(style, format)));
    return changed;
  };

  #result(row: number, column: number): RuleResult {
    const key = row * columnsEnd + column;
    let result = this.#results.get(key);
    if (!result) {
      // Everything goes at once instead of the oldest first; cells still in view are simply
      // evaluated again.
      if (this.#results.size >= mostResults) this.#results.clear();
      this.#results.set(key, (result = this.#evaluate(row, column)));
    }
    return result;
  }

  #evaluate(row: number, column: number): RuleResult {
    let result = nothing;
    for (const rule of this.#rules.at(row, column)) {
      // Noted before the rule may be passed over below, so that follow also watches rules that had
      // no effect on this cell yet.
      if (!this.#asked.has(rule)) this.#asked.set(rule, undefined);
      // A rule that stops must be tested even if its fill couldn't show, because it decides
      // whether later rules are looked at.
      if (!rule.stops && isCovered(rule, result.format)) continue;
      const found = this.#apply(rule, this.#cell(rule, row, column));
      if (!found) continue;
      // What a rule of a lower number says stays.
      result = { ...found, ...result, format: merged(found.format, result.format) };
      // Reached just when the rule holds, including one without a format, for which #apply gives
      // an empty result instead of undefined.
      if (rule.stops) break;
    }
    return result;
  }

  #cell(rule: Rule, row: number, column: number): TestedCell {
    const { cells } = this.#sheet;
    const value = cells.valueAt(row, column);
    return {
      value,
      isError: typeof value === 'string' && cells.at(row, column)?.valueType === 'e',
      // Given as functions because few tests need them: statistics go through the rule's whole
      // ranges, and formulas have to be calculated.
      statistics: () => this.#statisticsOf(rule),
      formula: index => this.#formula(rule, index, row, column),
      today: () => this.#host.now(),
      date1904: this.#host.dateSystem === 1904,
    };
  }

  #statisticsOf(rule: Rule): Statistics {
    let found = this.#statistics.get(rule);
    if (!found) this.#statistics.set(rule, (found = new Statistics(this.#sheet.cells, rule.ranges)));
    return found;
  }

  #formula(rule: Rule, index: number, row: number, column: number): unknown {
    const formula = rule.formulas[index]?.replace(/^=/, '');
    if (!formula) return undefined;
    const first = firstCell(rule.ranges);
    try {
      let translate = this.#translators.get(formula);
      if (!translate) this.#translators.set(formula, (translate = formulaTranslator(formula)));
      // The formula is written for the first cell of the rule's ranges and moves along with the
      // cell. For a rule on A1:A8, A1=3 is shifted by 5 rows at A6 and becomes A6=3, while $A$1
      // stays.
      const own = translate(row - first.row, column - first.column);
      return scalarOf(evaluateFormulaValue(own, this.#host, { sheet: this.#sheet.id, row, column }));
    } catch {
      // A rule whose formula can't be calculated doesn't hold.
      return undefined;
    }
  }

  #apply(rule: Rule, cell: TestedCell): RuleResult | undefined {
    // Scales, bars and icons grade numbers, so text, errors and blank cells get nothing from them.
    if (rule.scale || rule.bar || rule.icons) {
      return typeof cell.value === 'number' ? this.#graded(rule, cell.value) : undefined;
    }
    if (!ruleHolds(rule, cell)) return undefined;
    return rule.format ? { format: rule.format } : nothing;
  }

  #graded(rule: Rule, value: number): RuleResult | undefined {
    const { scale, bar, icons } = rule;
    const levels = this.#levels(rule, (scale ?? bar ?? icons)!.stops);
    // If one threshold can't be determined, the whole rule has no effect, as the others don't
    // suffice to place a value.
    if (levels.some(level => level === undefined)) return undefined;
    const known = levels as readonly number[];
    if (scale) return { format: { fill: { kind: 'solid', color: colorAt(value, known, scale.colors) } } };
    if (bar) {
      const { gradient, showsValue, negative } = bar;
      const color = value < 0 && negative ? negative : bar.color;
      return {
        bar: {
          ...barSpan(value, known, bar),
          color,
          gradient,
          ...(value < 0 && negative && { leftward: true }),
        },
        ...(!showsValue && { hidesValue: true }),
      };
    }
    const { set, own, stops, reversed, showsValue } = icons!;
    // The last stop that the value reaches counts. With stops at 0, 3 and 7, the value 5 gets
    // place 1; a value of exactly 7 gets 2, or still 1 if that stop asks for more than its number.
    const place = stops.findLastIndex(({ above }, at) => (above ? value > known[at] : value >= known[at]));
    // A value below the first stop gives -1 and takes the lowest icon.
    const shown = Math.max(place, 0);
    // The rule's own list may have no icon at a place; the value can be hidden even then.
    // Reversing turns place 2 of three into 0.
    const icon = own ? own[shown] : { set, place: reversed ? stops.length - 1 - shown : shown };
    return {
      ...(icon && { icon }),
      ...(!showsValue && { hidesValue: true }),
    };
  }

  #levels(rule: Rule, stops: readonly Stop[]): readonly (number | undefined)[] {
    let levels = this.#thresholds.get(rule);
    if (!levels) {
      // Formulas in thresholds are calculated at the first cell of the rule and don't move along:
      // one set of levels serves all of its cells.
      const site = { sheet: this.#sheet.id, ...firstCell(rule.ranges) };
      const evaluate = (formula: string) => {
        try {
          return scalarOf(evaluateFormulaValue(formula.replace(/^=/, ''), this.#host, site));
        } catch {
          return undefined;
        }
      };
      const statistics = this.#statisticsOf(rule);
      this.#thresholds.set(rule, (levels = stops.map(stop => statistics.threshold(stop, evaluate))));
    }
    return levels;
  }
}

/** Copied cells leave many rules behind that say the same. */
function withoutRepeated(rules: readonly Rule[]): readonly Rule[] {
  // The number is set to 0 so that rules differing in nothing else get the same key. Later entries
  // of a Map replace earlier ones, so the reversed order leaves the first of the equal rules.
  const known = new Map(rules.toReversed().map(rule => [JSON.stringify({ ...rule, priority: 0 }), rule]));
  const first = new Set(known.values());
  return rules.filter(rule => first.has(rule));
}

/**
 * A rule that does nothing but stop must stay, since it keeps later rules from applying.
 */
const hasEffect = ({ format, stops, scale, bar, icons }: Rule): boolean =>
  Boolean(format || stops || scale || bar || icons);

/** Whether the rule could only fill a cell that rules before it have filled. */
function isCovered({ format, scale, bar, icons }: Rule, above: DifferentialFormat | undefined): boolean {
  if (bar || icons || !above?.fill) return false;
  // A scale gives nothing but a fill. A format with a font or borders beside its fill still has
  // something to add, so it isn't covered.
  return scale !== undefined || (format !== undefined && Object.keys(format).every(each => each === 'fill'));
}

function merged(
  below: DifferentialFormat | undefined,
  above: DifferentialFormat | undefined,
): DifferentialFormat | undefined {
  if (!below || !above) return above ?? below;
  // Fonts are joined property by property, the rest is taken whole: bold and red below a green
  // fill give bold on green, but borders above replace those below with all their sides.
  return { ...below, ...above, font: { ...below.font, ...above.font } };
}

/**
 * Sides of the border that the rule leaves out keep the cell's own. A number format from the rule
 * must also clear the built-in one, which would otherwise be copied from the style and contradict
 * it.
 */
function withFormat(style: CellStyle, { font, fill, borders, numberFormat }: DifferentialFormat): CellStyle {
  return {
    ...style,
    font: changedFont(style.font, font),
    fill: fill ?? style.fill,
    borders: {
      ...style.borders,
      top: borders?.top ?? style.borders.top,
      bottom: borders?.bottom ?? style.borders.bottom,
      left: borders?.left ?? style.borders.left,
      right: borders?.right ?? style.borders.right,
    },
    ...(numberFormat && { numberFormat, builtinNumberFormat: undefined }),
  };
}

function colorAt(value: number, levels: readonly number[], colors: readonly string[]): string {
  const next = levels.findIndex(level => value <= level);
  // 0 means at or below the lowest level, and -1 that the value lies above the highest: the outer
  // colors go on beyond the ends.
  if (next <= 0) return next === 0 ? colors[0] : colors.at(-1)!;
  const [from, to] = [levels[next - 1], levels[next]];
  // Between levels 1 and 10 the value 4 has the share 3 / 9. From #000000 to #FFFFFF that makes 85
  // in each channel, so #555555.
  const share = to === from ? 0 : (value - from) / (to - from);
  const channel = (color: string, shift: number) => (Number.parseInt(color.slice(1), 16) >> shift) & 255;
  const mixed = [16, 8, 0].map(shift => {
    const [one, other] = [channel(colors[next - 1], shift), channel(colors[next], shift)];
    return Math.round(one + (other - one) * share)
      .toString(16)
      .padStart(2, '0');
  });
  return `#${mixed.join('').toUpperCase()}`;
}

/** With an axis, bars begin where nothing would be, and lead to the left for what lies below. */
function barSpan(
  value: number,
  [low, high = low]: readonly number[],
  { lengths: [shortest, longest], negative, axis }: NonNullable<Rule['bar']>,
): Pick<DataBar, 'from' | 'to' | 'axis'> {
  const span = high - low;
  // Kept from 0 to 1, so values beyond the levels don't leave the cell. Where both levels are
  // equal there is nothing to divide by, and the value has either the full share or none.
  const share = (at: number) => (span > 0 ? Math.min(Math.max((at - low) / span, 0), 1) : Number(at >= high));
  // From -5 to 15 zero lies at 0.25: the value -5 covers 0 to 0.25 and 15 covers 0.25 to 1, both
  // then scaled by the longest length. If the highest level is below 0 too, the axis moves to the
  // right end.
  if (negative && low < 0) {
    const [start, end] = [share(0), share(value)];
    return {
      from: Math.min(start, end) * longest,
      to: Math.max(start, end) * longest,
      ...(axis && { axis: { at: start * longest, color: axis } }),
    };
  }
  // The lowest value still gets the shortest bar. With lengths of 0.1 and 0.9, a value halfway
  // gives 0.5.
  return { from: 0, to: shortest + (longest - shortest) * share(value) };
}
