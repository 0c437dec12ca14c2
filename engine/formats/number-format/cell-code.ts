// The short codes by which the function CELL tells number formats apart.
import { chooseSection } from './format-number.ts';
import { type FormatSection, parseFormat } from './parse.ts';
import type { FormatToken } from './tokens.ts';

export interface CellFormatInfo {
  /** Such as "F2", ",0-" or "D4". */
  readonly code: string;
  /** Negative numbers have a color. */
  readonly color: boolean;
  /** Positive numbers stand in parentheses. */
  readonly parentheses: boolean;
}

/**
 * The letter and the places come from the section that takes 1; the two flags look at sections
 * that negative and positive numbers reach. "0.00;[Red](0.00)" gives "F2-", since its parentheses
 * belong to negative numbers.
 */
export function cellFormatInfo(formatCode: string): CellFormatInfo {
  const format = parseFormat(formatCode);
  // Conditions can hide a section from -1 and 1, so each limit is tried with a neighbor on either
  // side. In "[>=100](0);0" the number 1 takes the second section, and 100 finds the parentheses.
  const limits = format.sections.slice(0, 2).flatMap(({ condition }) => {
    if (!condition) return [];
    // For a limit of 0 the product is 0, so the smallest positive number keeps the neighbors apart
    // from it.
    const step = Math.max(Math.abs(condition.value) * 2 ** -52, Number.MIN_VALUE);
    return [condition.value - step, condition.value, condition.value + step];
  });
  const sectionsFor = (test: (value: number) => boolean) =>
    [-1, 0, 1, ...limits].filter(test).flatMap(value => chooseSection(format, value)?.section ?? []);
  const color = sectionsFor(value => value < 0).some(section => section.color !== undefined);
  const parentheses = sectionsFor(value => value > 0).some(inParentheses);
  const code = sectionCode(chooseSection(format, 1)?.section);
  return { code: code + (color ? '-' : '') + (parentheses ? '()' : ''), color, parentheses };
}

function literals({ tokens }: FormatSection): string {
  return tokens.map(token => (token.type === 'literal' ? token.text : '')).join('');
}

function inParentheses(section: FormatSection): boolean {
  return /\(.*\)/.test(literals(section));
}

function sectionCode(section: FormatSection | undefined): string {
  if (section?.kind === 'date') return dateCode(section.tokens);
  if (section?.kind !== 'number') return 'G';
  const { tokens } = section;
  const has = (type: FormatToken['type']) => tokens.some(token => token.type === type);
  if (!has('digit') || has('slash')) return 'G';
  const point = tokens.findIndex(token => token.type === 'point');
  let decimals = 0;
  while (point >= 0 && tokens[point + 1 + decimals]?.type === 'digit') decimals++;
  // The first match wins: "$#,##0.00" is "C2" although it has a comma.
  const kind = has('percent')
    ? 'P'
    : has('exponent')
      ? 'S'
      : /[$€£¥]/.test(literals(section))
        ? 'C'
        : has('comma')
          ? ','
          : 'F';
  return kind + decimals;
}

function dateCode(tokens: readonly FormatToken[]): string {
  const widthOf = (part: string) =>
    tokens.reduce((width, token) => (token.type === 'date' && token.part === part ? token.width : width), 0);
  const seconds = widthOf('second') > 0;
  // The half of the day decides before any date part does, so "m/d/yyyy h:mm AM/PM" is "D7".
  if (widthOf('half') > 0) return seconds ? 'D6' : 'D7';
  const [day, year] = [widthOf('day') > 0, widthOf('year') > 0];
  if (!day && !year) return seconds ? 'D8' : 'D9';
  // Below three letters the month is a number or absent; from three on it is a name, as in
  // "d-mmm-yy", which gives "D1".
  if (widthOf('month') < 3) return year ? 'D4' : 'D5';
  return day ? (year ? 'D1' : 'D2') : 'D3';
}
