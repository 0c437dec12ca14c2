// Conditional formats of a sheet: cells that fulfil a rule look different.
import { escapeText } from '#core/xml/entities.ts';
import { stretch, tried, u8, u16, u32 } from '#legacy/shared/bytes.ts';
import type { LeftOut } from '#legacy/shared/left-out.ts';
import { attributes } from '#legacy/shared/markup.ts';
import type { FormulaContext } from '#legacy/workbook/formula/context.ts';
import { relativeTo } from '#legacy/workbook/formula/context.ts';
import { formulaText } from '#legacy/workbook/formula/formula-text.ts';
import type { PartRecords } from '#legacy/workbook/read/sheet-records.ts';
import { joinedData } from '#legacy/workbook/records/biff-records.ts';
import { sheetRecord } from '#legacy/workbook/records/record-types.ts';
import { rangeList } from '#legacy/workbook/write/ranges.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { readDxfn } from './differential-format.ts';
import { colorScaleXml, dataBarXml, iconSetXml } from './drawn-rules.ts';

export interface ConditionalRule {
  readonly type: string;
  readonly operator?: string;
  readonly formulae: readonly string[];
  /** The elements of its look; nothing for a rule that draws the value. */
  readonly look?: string;
  readonly drawn?: string;
  /** How many of the first or last cells it means, and such. */
  readonly more?: Readonly<Record<string, number | boolean>>;
  /** No further rule counts for a cell that fulfils this one. */
  stops?: boolean;
  /** What the file says of its rank; 0 where it says nothing. */
  priority: number;
}

export interface ConditionalFormat {
  readonly sqref: string;
  /** The cell from which the references of its rules count. */
  readonly base: { readonly row: number; readonly col: number };
  /** By which later records refer to it; nothing for those of newer programs. */
  readonly id?: number;
  readonly rules: ConditionalRule[];
}

const newerHead = 12;

/** Nothing for a format without cells. `cf12` is the form of newer programs. */
function readConditionalFormat(
  data: Uint8Array,
  { cf12 = false }: { readonly cf12?: boolean } = {},
): ConditionalFormat | undefined {
  const at = cf12 ? newerHead : 0;
  const ranges = rangeList(data, at + 12);
  if (ranges.length === 0) return undefined;
  return {
    sqref: ranges.join(' '),
    base: { row: u16(data, at + 4), col: u16(data, at + 8) },
    rules: [],
    ...(!cf12 && { id: u16(data, at + 2) >> 1 }),
  };
}

const operators = [
  undefined,
  'between',
  'notBetween',
  'equal',
  'notEqual',
  'greaterThan',
  'lessThan',
  'greaterThanOrEqual',
  'lessThanOrEqual',
];
const cellValue = 1;
const byFormula = 2;

export interface RuleReading {
  readonly context: FormulaContext;
  readonly palette: readonly string[];
  readonly numberFormat: (index: number) => string | undefined;
}

function comparing(
  kind: number,
  operatorNumber: number,
  formulae: readonly string[],
  look: string,
): ConditionalRule | undefined {
  const [first, second] = formulae;
  if (first === undefined || first === '') return undefined;
  if (kind === byFormula) return { type: 'expression', formulae: [first], look, priority: 0 };
  const operator = operators[operatorNumber];
  if (kind !== cellValue || !operator) return undefined;
  const hasTwo = operator === 'between' || operator === 'notBetween';
  return {
    type: 'cellIs',
    operator,
    formulae: hasTwo ? [first, second || first] : [first],
    look,
    priority: 0,
  };
}

/** Nothing for a rule that nobody knows. */
function readConditionalRule(
  data: Uint8Array,
  { base }: ConditionalFormat,
  { context, numberFormat }: RuleReading,
): ConditionalRule | undefined {
  const { markup, end } = readDxfn(data, 6, numberFormat);
  const formulae = formulasAt(data, end, [u16(data, 2), u16(data, 4)], context, base);
  const rule = comparing(u8(data, 0), u8(data, 1), formulae, markup);
  // Older programs went by the first rule that a cell fulfils.
  return rule && { ...rule, stops: true };
}

function formulasAt(
  data: Uint8Array,
  at: number,
  lengths: readonly number[],
  context: FormulaContext,
  base: ConditionalFormat['base'],
): readonly string[] {
  let next = at;
  return lengths.map(length => {
    next += length;
    if (length === 0) return '';
    const rgce = stretch(data, next - length, length);
    return formulaText(rgce, new Uint8Array(), context, relativeTo(base.row, base.col));
  });
}

const drawnKinds = { scale: 3, bar: 4, top: 5, icons: 6 } as const;

/** A rule of the newer form. */
function readNewerRule(
  data: Uint8Array,
  { base }: ConditionalFormat,
  { context, palette, numberFormat }: RuleReading,
): ConditionalRule | undefined {
  const kind = u8(data, newerHead);
  const lengths = [u16(data, newerHead + 2), u16(data, newerHead + 4)];
  const lookBytes = u32(data, newerHead + 6);
  const lookAt = newerHead + 10;
  const look = lookBytes > 0 ? readDxfn(data, lookAt, numberFormat).markup : '';
  let at = lookAt + (lookBytes || 2);
  const formulae = formulasAt(data, at, lengths, context, base);
  at += lengths[0]! + lengths[1]!;
  at += 2 + u16(data, at);
  const stops = (u8(data, at) & 2) !== 0;
  const priority = u16(data, at + 1);
  const own = at + 6 + u8(data, at + 5);
  const formula = (rgce: Uint8Array) =>
    formulaText(rgce, new Uint8Array(), context, relativeTo(base.row, base.col));
  const drawn = (type: string, markup: string): ConditionalRule => ({
    type,
    formulae: [],
    drawn: markup,
    priority,
  });
  switch (kind) {
    case drawnKinds.scale:
      return drawn('colorScale', colorScaleXml(data, own, formula, palette));
    case drawnKinds.bar:
      return drawn('dataBar', dataBarXml(data, own, formula, palette));
    case drawnKinds.icons:
      return drawn('iconSet', iconSetXml(data, own, formula));
    case drawnKinds.top: {
      const flags = u8(data, own + 3);
      const rank = u16(data, own + 4);
      const more = { rank, percent: (flags & 2) !== 0, bottom: (flags & 1) === 0 };
      return { type: 'top10', formulae: [], look, more, stops, priority };
    }
    default: {
      const rule = comparing(kind, u8(data, newerHead + 1), formulae, look);
      return rule && { ...rule, stops, priority };
    }
  }
}

/** Ranks by the file come first, then rules without one as they stand there; no two are equal. */
export function assignPriorities(formats: readonly Pick<ConditionalFormat, 'rules'>[]): void {
  const key = ({ priority }: ConditionalRule, at: number) => priority || 65_536 + at;
  // Rules that draw values come behind the others of their format.
  const rules = formats.flatMap(format => [
    ...format.rules.filter(({ drawn }) => drawn === undefined),
    ...format.rules.filter(({ drawn }) => drawn !== undefined),
  ]);
  rules
    .map((rule, at) => ({ rule, key: key(rule, at) }))
    .sort((one, other) => one.key - other.key)
    .forEach(({ rule }, at) => {
      rule.priority = at + 1;
    });
}

export interface ConditionsWriting extends RuleReading {
  /** Stores a look, and gives the number by which rules name it. */
  readonly differential: (markup: string) => number;
  readonly leftOut: LeftOut;
}

export function conditionalFormats(sheet: PartRecords, writing: ConditionsWriting): string {
  const { conditions, condition, conditions12, condition12, conditionMore } = sheetRecord;
  const formats: ConditionalFormat[] = [];
  let open: ConditionalFormat | undefined;
  const missed = () => writing.leftOut.add('rules');
  for (const record of sheet.inOrder(conditions, condition, conditions12, condition12, conditionMore)) {
    const data = joinedData(record);
    tried(() => {
      if (record.type === conditions || record.type === conditions12) {
        open = readConditionalFormat(data, { cf12: record.type === conditions12 });
        if (open) formats.push(open);
      } else if (record.type === conditionMore) open = formatOfMore(data, formats) ?? open;
      else if (open) {
        const isNewer = record.type === condition12;
        const rule = (isNewer ? readNewerRule : readConditionalRule)(data, open, writing);
        if (rule) open.rules.push(rule);
        else missed();
      }
    }, missed);
  }
  assignPriorities(formats);
  return formats.map(format => formatMarkup(format, writing)).join('');
}

/** Tells the rank of a rule of the older form, or to which format the newer rule behind it belongs. */
function formatOfMore(
  data: Uint8Array,
  formats: readonly ConditionalFormat[],
): ConditionalFormat | undefined {
  const isNewer = u32(data, newerHead) !== 0;
  const format = formats.find(({ id }) => id === u16(data, newerHead + 4));
  const rule = isNewer ? undefined : format?.rules[u16(data, newerHead + 6)];
  if (rule) {
    rule.priority = u16(data, newerHead + 10);
    rule.stops = (u8(data, newerHead + 12) & 2) !== 0;
  }
  return format;
}

function formatMarkup(
  { sqref, rules }: ConditionalFormat,
  { differential }: Pick<ConditionsWriting, 'differential'>,
): string {
  const elements = rules.map(({ type, operator, formulae, look, drawn, more, stops, priority }) => {
    const values = attributes({
      dxfId: look === undefined ? undefined : differential(look),
      priority,
      stopIfTrue: stops,
      operator,
      ...more,
    });
    const formulas = formulae.map(text => `<formula>${escapeText(escapedText(text))}</formula>`);
    return `<cfRule type="${type}"${values}>${formulas.join('')}${drawn ?? ''}</cfRule>`;
  });
  return elements.length > 0
    ? `<conditionalFormatting sqref="${sqref}">${elements.join('')}</conditionalFormatting>`
    : '';
}
