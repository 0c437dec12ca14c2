// Text bodies that every host must lay out alike.
import type { SlideTextLine } from '#drawing/model/text.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { layOutTextBody } from './body/lay-out-body.ts';
import type { TextBody } from './model/text-body.ts';
import type { TextContext } from './model/text-context.ts';

/**
 * Pairs text bodies with the box they are laid out in, and reduces a layout to plain records that
 * can be compared between hosts. The bodies are built by `paragraph`, which fills in a common size
 * and font. A host wraps its own measurer with `contextOf` and passes that with a case to
 * `linesOf`, so that the measurer is the only part of the context that differs.
 */
export interface Case {
  readonly name: string;
  readonly body: TextBody;
  readonly width: number;
  readonly height?: number;
}

/** A paragraph whose runs differ by what each states. */
export function paragraph(
  runs: string | readonly Partial<SlideTextLine['runs'][number]>[],
  look: Partial<SlideTextLine> = {},
): SlideTextLine {
  const parts = typeof runs === 'string' ? [{ text: runs }] : runs;
  // Later spreads win: a run's own values beat the paragraph's look, which beats Calibri at 18. In
  // the case of several looks, `fox` therefore gets 32 and Arial, while `es` keeps 18 and Calibri.
  const shown = parts.map(run => ({ fontSize: 18, fontName: 'Calibri', ...look, ...run }));
  const text = parts.map(run => run.text ?? '').join('');
  // The text is joined from the runs and set after `look`, so the two can't disagree. An empty
  // paragraph has no runs, only its own font size.
  return { level: 0, fontSize: 18, ...look, text, runs: text ? (shown as SlideTextLine['runs']) : [] };
}

const latin =
  'The Paragraphs and Rich Formatting portion of the framework stores text and related information.';
/**
 * Like the Hebrew below, it mixes digits and bracketed Latin letters into text that runs from
 * right to left.
 */
const arabic = 'دليل الطالب لسنة 2018 في مؤسسات التعليم العالي (PROGRES) والبحث العلمي';
const hebrew = 'כל בני האדם נולדו בני חורין ושווים בערכם ובזכויותיהם, 30 סעיפים (UDHR) בסך הכול.';
/**
 * Has no spaces, so line breaks must be found between characters, next to brackets and
 * punctuation.
 */
const japanese = '「すべての人間は、生まれながらにして自由であり、かつ、尊厳と権利とについて平等である。」';
const thai = 'มนุษย์ทั้งหลายเกิดมามีอิสระและเสมอภาคกันในเกียรติศักดิ์และสิทธิ';

/**
 * Fills all three font slots, so that Latin letters and digits within the other scripts don't fall
 * back to the Calibri that `paragraph` sets.
 */
const inFont = (fontName: string) => ({
  fontName,
  eastAsianFontName: fontName,
  complexScriptFontName: fontName,
});

/**
 * The widths are narrow so that long texts wrap. In the bullet's case the indent of -27 cancels
 * the margin of 27 on the first line, and the lines after it start at 27.
 */
export const cases: readonly Case[] = [
  { name: 'Latin', body: { textLines: [paragraph(latin, { kerningMinPt: 12 })] }, width: 240 },
  { name: 'Latin, filled', body: { textLines: [paragraph(latin, { align: 'justify' })] }, width: 240 },
  {
    name: 'runs of several looks',
    body: {
      textLines: [
        paragraph([
          { text: 'A ', fontSize: 12 },
          { text: 'quick brown ', bold: true, smallCaps: true },
          { text: 'fox', fontSize: 32, fontName: 'Arial' },
          { text: 'es', baseline: 30 },
          { text: ' jumped over the lazy dog', allCaps: true, letterSpacing: 1.5 },
        ]),
      ],
    },
    width: 200,
  },
  {
    name: 'tabs and bullets',
    body: {
      textLines: [
        paragraph('Bullet with a text that goes on below itself', {
          bulletChar: '•',
          marginLeftPt: 27,
          indentPt: -27,
        }),
        paragraph('Name\tPrice\t12.50', {
          tabStops: [
            { positionPt: 75, align: 'ctr' },
            { positionPt: 180, align: 'dec' },
          ],
        }),
      ],
    },
    width: 220,
  },
  {
    name: 'columns of fitted text',
    body: {
      textLines: [paragraph(latin), paragraph(latin, { spaceBeforePct: 20 })],
      textColumnCount: 2,
      textColumnGapPt: 12,
      autoSize: 'TEXT_TO_FIT_SHAPE',
      autoFitFontScale: 0.775,
      autoFitLineSpacingReduction: 0.2,
    },
    width: 400,
    height: 120,
  },
  {
    name: 'Arabic',
    body: { textLines: [paragraph(arabic, { rtl: true, ...inFont('Noto Sans Arabic') })] },
    width: 200,
  },
  {
    name: 'Hebrew',
    body: { textLines: [paragraph(hebrew, { rtl: true, ...inFont('Noto Sans Hebrew') })] },
    width: 200,
  },
  { name: 'Japanese', body: { textLines: [paragraph(japanese, inFont('Noto Sans JP'))] }, width: 180 },
  {
    name: 'Japanese from top to bottom',
    body: { textDirection: 'eaVert', textLines: [paragraph(japanese, inFont('Noto Sans JP'))] },
    width: 180,
    height: 160,
  },
  { name: 'Thai', body: { textLines: [paragraph(thai, inFont('Noto Sans Thai'))] }, width: 180 },
];

export const contextOf = (measure: TextMeasurer): TextContext => ({
  measure,
  colors: {},
  family: 'Calibri',
  color: '#000000',
});

export interface LineRecord {
  readonly text: string;
  readonly x: number;
  readonly y: number;
  readonly width: number;
}

/**
 * The box starts at 0, 0, so positions are relative to the body. A case without a height gets 300.
 */
export function linesOf({ body, width, height = 300 }: Case, context: TextContext): LineRecord[] {
  const { lines } = layOutTextBody(body, { x: 0, y: 0, width, height }, context);
  // A line knows its paragraph by index and its text by offsets into that paragraph. Its `x` is
  // added to that of the placed entry, so the record has the position where the line really
  // begins.
  return lines.map(({ paragraph: index, line, x, y }) => ({
    text: body.textLines![index]!.text.slice(line.start, line.end),
    x: x + line.x,
    y,
    width: line.width,
  }));
}
