// Rules as dialogs ask for them, and their markup.
import { elementMaker } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { RuleFormat } from '#xlsx/edit/data/formats/differential-formats.ts';
import { parseCellInput } from '#xlsx/entry/parse-cell-input.ts';

export type Comparison =
  | 'equal'
  | 'notEqual'
  | 'greaterThan'
  | 'greaterThanOrEqual'
  | 'lessThan'
  | 'lessThanOrEqual'
  | 'between'
  | 'notBetween';

export type TextTest = 'containsText' | 'notContainsText' | 'beginsWith' | 'endsWith';

/** Values are as typed: a number, a date, a text, or a formula behind an equals sign. */
export type RuleTest =
  | { readonly kind: 'cell'; readonly operator: Comparison; readonly values: readonly string[] }
  | { readonly kind: 'text'; readonly test: TextTest; readonly text: string }
  | { readonly kind: 'period'; readonly period: string }
  | {
      readonly kind: 'content';
      readonly test:
        | 'containsBlanks'
        | 'notContainsBlanks'
        | 'containsErrors'
        | 'notContainsErrors'
        | 'duplicateValues'
        | 'uniqueValues';
    }
  | { readonly kind: 'top'; readonly rank: number; readonly percent: boolean; readonly bottom: boolean }
  | {
      readonly kind: 'average';
      readonly above: boolean;
      readonly orEqual?: boolean;
      /** How many standard deviations beside the average; the average itself without it. */
      readonly deviations?: number;
    }
  | { readonly kind: 'formula'; readonly formula: string };

/** "auto" is for bars: they begin at zero, or below it with the lowest value, and end with the highest one. */
export type StopType = 'auto' | 'min' | 'max' | 'num' | 'percent' | 'percentile' | 'formula';

/** Where a scale, bar or set of icons changes; the least and the largest value need no text. */
export interface NewStop {
  readonly type: StopType;
  readonly text: string;
}

/** Marks that grow with the values of cells. */
export type GraphicRule =
  /** From the lowest value's color to the highest one's. */
  | { readonly kind: 'scale'; readonly stops: readonly (NewStop & { readonly color: string })[] }
  | {
      readonly kind: 'bar';
      readonly color: string;
      readonly stops: readonly NewStop[];
      readonly showsValue: boolean;
      /** It doesn’t fade out towards its end. */
      readonly isSolid?: boolean;
    }
  | {
      readonly kind: 'icons';
      /** Such as "3Arrows". */
      readonly set: string;
      /** The first one is always reached. */
      readonly stops: readonly NewStop[];
      readonly reversed: boolean;
      readonly showsValue: boolean;
    };

export type NewRule = { readonly test: RuleTest; readonly format: RuleFormat } | GraphicRule;

export interface RuleGround {
  readonly root: LosslessNode;
  /** The address of the first cell. */
  readonly cell: string;
  readonly date1904: boolean;
  readonly locale: string | undefined;
  readonly formulaLanguage: string | undefined;
  /** 1 counts first. */
  readonly priority: number;
  /** The place of the rule's format. */
  readonly format: number | undefined;
  /** A typed formula in its stored form, written for the first cell. */
  readonly stored: (formula: string) => string;
}

export function ruleElement(rule: NewRule, ground: RuleGround): LosslessNode {
  const { root, format, priority } = ground;
  const made = elementMaker(root);
  if ('kind' in rule) return graphicElement(rule, ground, made);
  const { attrs, formulas } = testMarkup(rule.test, ground);
  const { type, ...others } = attrs;
  return made(
    'cfRule',
    { type, dxfId: format, priority, ...others },
    formulas.map(formula => made('formula', {}, [escapeText(formula)])),
  );
}

type Made = (
  name: string,
  attrs: Readonly<Record<string, string | number | undefined>>,
  children?: readonly (LosslessNode | string)[],
) => LosslessNode;

function graphicElement(rule: GraphicRule, ground: RuleGround, made: Made): LosslessNode {
  const { priority } = ground;
  const color = (rgb: string) => made('color', { rgb: `FF${rgb.slice(1).toUpperCase()}` });
  const stop = ({ type, text }: NewStop, at: number) => {
    // Older programs know nothing between the values and zero.
    const known = type === 'auto' ? (at === 0 ? 'min' : 'max') : type;
    const val = known === 'min' || known === 'max' ? undefined : stopValue(type, text, ground);
    return made('cfvo', { type: known, val });
  };
  const stops = rule.stops.map(stop);
  const showValue = rule.kind !== 'scale' && !rule.showsValue ? 0 : undefined;
  switch (rule.kind) {
    case 'scale': {
      const colors = rule.stops.map(each => color(each.color));
      const content = made('colorScale', {}, [...stops, ...colors]);
      return made('cfRule', { type: 'colorScale', priority }, [content]);
    }
    case 'bar': {
      const content = made('dataBar', { showValue }, [...stops, color(rule.color)]);
      return made('cfRule', { type: 'dataBar', priority }, [content]);
    }
    case 'icons': {
      const reverse = rule.reversed ? 1 : undefined;
      const content = made('iconSet', { iconSet: rule.set, showValue, reverse }, stops);
      return made('cfRule', { type: 'iconSet', priority }, [content]);
    }
  }
}

/** A number as it is read in the person's region, or a formula. */
function stopValue(type: StopType, text: string, { date1904, locale, stored }: RuleGround): string {
  if (text.startsWith('=')) return stored(text.slice(1));
  // Percentages are stored as they are typed, with or without their sign.
  const plain = type === 'percent' || type === 'percentile' ? text.replace(/\s*%\s*$/, '') : text;
  const read = parseCellInput(plain, date1904, locale);
  if (read.kind === 'value' && typeof read.value === 'number') return String(read.value);
  if (type === 'formula') return stored(text);
  throw new UserFacingError(tr('“{text}” is neither a number nor a formula.', { text }));
}

interface TestMarkup {
  readonly attrs: Readonly<Record<string, string | number | undefined>>;
  readonly formulas: readonly string[];
}

function testMarkup(test: RuleTest, ground: RuleGround): TestMarkup {
  const { cell, stored } = ground;
  switch (test.kind) {
    case 'cell':
      return {
        attrs: { type: 'cellIs', operator: test.operator },
        formulas: test.values.map(value => valueFormula(value, ground)),
      };
    case 'text': {
      // A text behind an equals sign stands in another cell.
      const isReference = test.text.startsWith('=') && test.text.length > 1;
      const text = isReference ? stored(test.text.slice(1)) : quoted(test.text);
      const formula = {
        containsText: `NOT(ISERROR(SEARCH(${text},${cell})))`,
        notContainsText: `ISERROR(SEARCH(${text},${cell}))`,
        beginsWith: `LEFT(${cell},LEN(${text}))=${text}`,
        endsWith: `RIGHT(${cell},LEN(${text}))=${text}`,
      }[test.test];
      const operator = test.test === 'notContainsText' ? 'notContains' : test.test;
      const attrs = { type: test.test, operator, text: isReference ? undefined : test.text };
      return { attrs, formulas: [formula] };
    }
    case 'period':
      return {
        attrs: { type: 'timePeriod', timePeriod: test.period },
        formulas: [periodFormula(test.period, cell)],
      };
    case 'content': {
      const formula = {
        containsBlanks: `LEN(TRIM(${cell}))=0`,
        notContainsBlanks: `LEN(TRIM(${cell}))>0`,
        containsErrors: `ISERROR(${cell})`,
        notContainsErrors: `NOT(ISERROR(${cell}))`,
        duplicateValues: undefined,
        uniqueValues: undefined,
      }[test.test];
      return { attrs: { type: test.test }, formulas: formula ? [formula] : [] };
    }
    case 'top': {
      const { rank, percent, bottom } = test;
      const flags = { percent: percent ? 1 : undefined, bottom: bottom ? 1 : undefined };
      return { attrs: { type: 'top10', ...flags, rank }, formulas: [] };
    }
    case 'average':
      return {
        attrs: {
          type: 'aboveAverage',
          aboveAverage: test.above ? undefined : 0,
          equalAverage: test.orEqual ? 1 : undefined,
          stdDev: test.deviations || undefined,
        },
        formulas: [],
      };
    case 'formula':
      return { attrs: { type: 'expression' }, formulas: [stored(test.formula.replace(/^=/, ''))] };
  }
}

const quoted = (text: string) => `"${text.replaceAll('"', '""')}"`;

/** What somebody typed to compare with. */
function valueFormula(
  value: string | number,
  { date1904, locale, formulaLanguage, stored }: RuleGround,
): string {
  if (typeof value === 'number') return String(value);
  const text = value;
  if (text.startsWith('=')) return stored(text.slice(1));
  const read = parseCellInput(text, date1904, locale, formulaLanguage);
  if (read.kind !== 'value' || typeof read.value === 'string') return quoted(text);
  return typeof read.value === 'boolean' ? String(read.value).toUpperCase() : String(read.value ?? 0);
}

function periodFormula(period: string, c: string): string {
  const day = `FLOOR(${c},1)`;
  const whole = `ROUNDDOWN(${c},0)`;
  const month = (away: string) =>
    `AND(MONTH(${c})=MONTH(EDATE(TODAY(),${away})),YEAR(${c})=YEAR(EDATE(TODAY(),${away})))`;
  const formulas: Readonly<Record<string, string>> = {
    today: `${day}=TODAY()`,
    yesterday: `${day}=TODAY()-1`,
    tomorrow: `${day}=TODAY()+1`,
    last7Days: `AND(TODAY()-${day}<=6,${day}<=TODAY())`,
    thisWeek: `AND(TODAY()-${whole}<=WEEKDAY(TODAY())-1,${whole}-TODAY()<=7-WEEKDAY(TODAY()))`,
    lastWeek: `AND(TODAY()-${whole}>=(WEEKDAY(TODAY())),TODAY()-${whole}<(WEEKDAY(TODAY())+7))`,
    nextWeek: `AND(${whole}-TODAY()>(7-WEEKDAY(TODAY())),${whole}-TODAY()<(15-WEEKDAY(TODAY())))`,
    thisMonth: `AND(MONTH(${c})=MONTH(TODAY()),YEAR(${c})=YEAR(TODAY()))`,
    lastMonth: month('0-1'),
    nextMonth: month('0+1'),
  };
  return formulas[period] ?? formulas.today;
}
