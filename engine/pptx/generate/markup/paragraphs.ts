// Paragraphs of new text, and the forms in which whoever writes a slide may give them.
import { elementXml, named, names } from './element.ts';
import { pointsOf, pointsToEmu } from './lengths.ts';
import { colorXml } from './paint.ts';
import { type Run, type RunStyle, runPropsXml, runXml } from './runs.ts';

export interface BulletSpec {
  /** A character, or a number. */
  readonly type?: 'none' | 'char' | 'number';
  readonly color?: string;
  /** Percent of the text. */
  readonly sizePct?: number;
  readonly font?: string;
  readonly char?: string;
  /** How numbers are written, such as `arabicPeriod`. */
  readonly scheme?: string;
  readonly startAt?: number;
}

export interface ParagraphStyle {
  readonly align?: string;
  /** From 0 to 8. */
  readonly level?: number;
  /** Points, as the indent and the spaces around it. */
  readonly marginLeft?: number;
  readonly indent?: number;
  /** Percent: 100 is single. */
  readonly lineSpacing?: number;
  readonly spaceBefore?: number;
  readonly spaceAfter?: number;
  /** Without one the text's style decides. */
  readonly bullet?: boolean | BulletSpec;
  readonly rtl?: boolean;
  readonly defaultRunStyle?: RunStyle;
}

export interface Paragraph extends ParagraphStyle {
  readonly runs: readonly Run[];
}

export type TextStyle = RunStyle & ParagraphStyle;

const schemes = names(
  ...'arabicPeriod arabicParenR arabicParenBoth arabicPlain alphaLcPeriod alphaLcParenR alphaLcParenBoth alphaUcPeriod alphaUcParenR alphaUcParenBoth romanLcPeriod romanLcParenR romanLcParenBoth romanUcPeriod romanUcParenR romanUcParenBoth circleNumDbPlain'.split(
    ' ',
  ),
);

/** The marks before a paragraph; nothing where its style has the word. */
export function bulletXml(bullet: boolean | BulletSpec | undefined): string {
  if (bullet === undefined) return '';
  const spec: BulletSpec = typeof bullet === 'boolean' ? { type: bullet ? 'char' : 'none' } : bullet;
  if (spec.type === 'none') return elementXml('a:buNone');
  const { color, sizePct, font = 'Arial', char = '•', scheme = 'arabicPeriod', startAt } = spec;
  const isCharacter = spec.type === 'char' || (spec.type === undefined && spec.char !== undefined);
  return [
    color === undefined ? '' : elementXml('a:buClr', {}, colorXml(color)),
    sizePct === undefined ? '' : elementXml('a:buSzPct', { val: Math.round(sizePct * 1000) }),
    ...(isCharacter
      ? [elementXml('a:buFont', { typeface: font }), elementXml('a:buChar', { char })]
      : [elementXml('a:buAutoNum', { type: named(schemes, scheme, 'numbering'), startAt })]),
  ].join('');
}

const alignments = {
  left: 'l',
  center: 'ctr',
  right: 'r',
  justify: 'just',
  distributed: 'dist',
};

/** How far each level of a list without margins of its own is set in: 22.5 points. */
const hangingEmu = 285_750;

const percentXml = (percent: number) =>
  elementXml('a:spcPct', { val: Math.round(Number.parseFloat(String(percent)) * 1000) });
const pointsXml = (points: number) => elementXml('a:spcPts', { val: Math.round(pointsOf(points) * 100) });

export function paragraphPropsXml(style: ParagraphStyle): string {
  const { marginLeft, indent, lineSpacing, spaceBefore, spaceAfter, bullet } = style;
  const level = Math.min(8, Math.max(0, style.level ?? 0));
  const shows = bullet !== undefined && bullet !== false && (bullet === true || bullet.type !== 'none');
  const hangs = shows && marginLeft === undefined && indent === undefined;
  const emu = (points: number | undefined) => (points === undefined ? undefined : pointsToEmu(points));
  const space = (name: string, value: number | undefined, written: (value: number) => string) =>
    value === undefined ? '' : elementXml(name, {}, written(value));
  return elementXml(
    'a:pPr',
    {
      marL: hangs ? hangingEmu * (level + 1) : emu(marginLeft),
      lvl: level || undefined,
      indent: hangs ? -hangingEmu : emu(indent),
      algn: named(alignments, style.align, 'alignment'),
      rtl: style.rtl ? 1 : undefined,
    },
    space('a:lnSpc', lineSpacing, percentXml),
    space('a:spcBef', spaceBefore, pointsXml),
    space('a:spcAft', spaceAfter, pointsXml),
    bulletXml(bullet),
  );
}

export function paragraphXml({ runs, ...style }: Paragraph): string {
  const { defaultRunStyle } = style;
  const end = defaultRunStyle || runs.length === 0 ? runPropsXml(defaultRunStyle ?? {}, 'a:endParaRPr') : '';
  return elementXml('a:p', {}, paragraphPropsXml(style), ...runs.map(runXml), end);
}

export const paragraphKeys = [
  'align',
  'level',
  'marginLeft',
  'indent',
  'lineSpacing',
  'spaceBefore',
  'spaceAfter',
  'bullet',
  'rtl',
  'defaultRunStyle',
] as const satisfies readonly (keyof ParagraphStyle)[];

/** Divides a style into what belongs to paragraphs and what to their text. */
function splitStyle(base: TextStyle = {}): { runStyle: RunStyle; paraStyle: ParagraphStyle } {
  const isOfParagraph = ([key]: readonly [string, unknown]) =>
    (paragraphKeys as readonly string[]).includes(key);
  const entries = Object.entries(base);
  return {
    runStyle: Object.fromEntries(entries.filter(entry => !isOfParagraph(entry))),
    paraStyle: Object.fromEntries(entries.filter(isOfParagraph)),
  };
}

/** A text with a line for each paragraph, the runs of one paragraph, or whole paragraphs. */
export type TextInput = string | readonly Run[] | readonly Paragraph[];

const areParagraphs = (input: readonly Run[] | readonly Paragraph[]): input is readonly Paragraph[] =>
  input.some(item => 'runs' in item);

/** What is said of a paragraph or run itself goes before `baseStyle`. */
export function normalizeParagraphs(input: TextInput, baseStyle?: TextStyle): Paragraph[] {
  const { runStyle, paraStyle } = splitStyle(baseStyle);
  if (typeof input === 'string')
    return input
      .split('\n')
      .map(line => ({ ...paraStyle, runs: line === '' ? [] : [{ ...runStyle, text: line }] }));
  if (input.length === 0) return [{ ...paraStyle, runs: [] }];
  const styled = (runs: readonly Run[]) => runs.map(run => ({ ...runStyle, ...run }));
  if (!areParagraphs(input)) return [{ ...paraStyle, runs: styled(input) }];
  return input.map(paragraph => ({ ...paraStyle, ...paragraph, runs: styled(paragraph.runs) }));
}
