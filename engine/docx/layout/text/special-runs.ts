// Runs that are more than a row of letters: guides above their text, characters drawn over one another, the boxes of
// forms, equations.
import { OBJECT_CHARACTER, type RubyGuide, type WordTextRun } from '#docx/model/run.ts';
import type { LineExtent } from '#lines/text-line.ts';
import { layoutMath } from '#math/layout/layout-math.ts';
import type { MathBox } from '#math/layout/math-box.ts';
import { mathMeasure, mathPrimitives } from '#math/layout/paint-math.ts';
import { splitMathBox } from '#math/layout/split-lines.ts';
import { numberedEquation } from '#math/layout/stacks.ts';
import { defaultFont } from '#math/model/fonts.ts';
import { orPrompt } from '#math/model/prompt.ts';
import { readMath } from '#math/model/read-math.ts';
import type { PathCommand, Primitive } from '#types/scene.ts';
import { drawnFont } from './drawn-font.ts';
import type { LayoutRun, RunMark } from './layout-run.ts';
import type { WordMeasurer } from './word-measurer.ts';

/** The run as it is laid out; nothing where it is text like any other. */
export function specialRun(
  run: WordTextRun,
  layout: LayoutRun,
  measure: WordMeasurer,
): readonly LayoutRun[] | undefined {
  if (run.formCheckbox) return [checkbox(run, layout)];
  if (run.enclosed) return [enclosed(run, layout, measure)];
  if (run.combined) return [combined(run, layout, measure)];
  if (run.math) return equation(run, layout, measure);
  return run.ruby && run.ruby.text !== '' ? [withGuide(run.ruby, layout, measure)] : undefined;
}

const marked = (
  layout: LayoutRun,
  counts: number,
  advance: number,
  marks: readonly RunMark[],
): LayoutRun => ({
  ...layout,
  text: OBJECT_CHARACTER,
  counts,
  advance,
  marks,
});

function checkbox({ formCheckbox, text }: WordTextRun, layout: LayoutRun): LayoutRun {
  const { size, checked } = formCheckbox!;
  const { font } = layout;
  const side = typeof size === 'number' ? size : font.size;
  return marked(layout, text.length, side, [{ kind: 'checkbox', size: side, checked, color: font.color }]);
}

/** How far above the baseline the middle of a sign and that of letters lie, in ems. */
const [signMiddle, letterMiddle] = [0.38, 0.34];

const polygon =
  (...points: readonly (readonly [number, number])[]) =>
  (half: number): readonly PathCommand[] => [
    ...points.map(([x, y], at): PathCommand => [at ? 'L' : 'M', half * (x + 1.087), half * y]),
    ['Z'],
  ];

/** Signs around text are as wide as it is high; in many fonts they are smaller than the text. */
const outlines: Readonly<Record<string, (half: number) => readonly PathCommand[]>> = {
  '○': half => {
    const [middle, bend] = [half * 1.087, half * 0.5523];
    return [
      ['M', middle + half, 0],
      ['C', middle + half, bend, middle + bend, half, middle, half],
      ['C', middle - bend, half, middle - half, bend, middle - half, 0],
      ['C', middle - half, -bend, middle - bend, -half, middle, -half],
      ['C', middle + bend, -half, middle + half, -bend, middle + half, 0],
      ['Z'],
    ];
  },
  '□': polygon([-0.9, -0.9], [0.9, -0.9], [0.9, 0.9], [-0.9, 0.9]),
  '△': polygon([0, -1], [1, 0.8], [-1, 0.8]),
  '◇': polygon([0, -1], [1, 0], [0, 1], [-1, 0]),
};

function enclosed({ enclosed, text }: WordTextRun, layout: LayoutRun, measure: WordMeasurer): LayoutRun {
  const { symbol, text: inner, symbolFont, textFont, shift } = enclosed!;
  const [around, inside] = [drawnFont(symbolFont).font, drawnFont(textFont).font];
  const outline = outlines[symbol];
  if (outline) {
    const { size, color } = around;
    const x = (size - measure.measure(inner, inside)) / 2;
    const path: Primitive = {
      kind: 'path',
      x: 0,
      y: -signMiddle * size,
      width: size,
      height: size,
      commands: outline(0.46 * size),
      stroke: color,
      strokeWidth: size / 20,
    };
    return marked(layout, text.length, size, [
      { kind: 'drawing', primitives: [path] },
      { kind: 'text', x, y: letterMiddle * inside.size - signMiddle * size, text: inner, font: inside },
    ]);
  }
  const width = measure.measure(symbol, around);
  const x = (width - measure.measure(inner, inside)) / 2;
  return marked(layout, text.length, width, [
    { kind: 'text', x: 0, y: shift, text: symbol, font: around },
    { kind: 'text', x, y: 0, text: inner, font: inside },
  ]);
}

function combined({ combined, text }: WordTextRun, layout: LayoutRun, measure: WordMeasurer): LayoutRun {
  const { top, bottom, topFont, bottomFont } = combined!;
  const [upper, lower] = [drawnFont(topFont).font, drawnFont(bottomFont).font];
  const widths = [measure.measure(top, upper), measure.measure(bottom, lower)];
  const width = Math.max(...widths);
  return marked(layout, text.length, width, [
    { kind: 'text', x: (width - widths[0]!) / 2, y: -0.85 * lower.size, text: top, font: upper },
    { kind: 'text', x: (width - widths[1]!) / 2, y: 0.1 * lower.size, text: bottom, font: lower },
  ]);
}

/** The guide stands over the middle of its text, and the line grows up to its top. */
function withGuide(guide: RubyGuide, layout: LayoutRun, measure: WordMeasurer): LayoutRun {
  const width = measure.measure(layout.text, layout.font);
  const font = drawnFont(guide.font).font;
  const own = measure.measure(guide.text, font);
  const text = measure.fontMetrics(layout.font);
  const extent: LineExtent = {
    ascent: Math.max(text.ascent, guide.raise + measure.fontMetrics(font).ascent),
    descent: text.descent,
  };
  const mark: RunMark = { kind: 'text', x: (width - own) / 2, y: -guide.raise, text: guide.text, font };
  return { ...layout, extent, marks: [mark] };
}

/**
 * The line grows until the equation has room. One that is wider than its line goes on in the next, so it comes in the
 * pieces between its operators; carets of the text around it stand beside the first one alone.
 */
function equation(run: WordTextRun, layout: LayoutRun, measure: WordMeasurer): LayoutRun[] {
  const { math, font, text, revision } = run;
  const { node, display, show, usual, isFixed } = math!;
  const changed = font.strike || font.doubleStrike ? 'through' : font.underline ? 'under' : undefined;
  const paint = (box: MathBox) =>
    mathPrimitives(box, 0, 0, layout.font.color, revision ? changed : undefined);
  const fontOf = defaultFont(font.size, font.family);
  const formula = orPrompt(readMath(node, fontOf, show, usual), fontOf);
  const { offset = 0, ...silent } = layout;
  const numbered = display ? numberedEquation(formula) : undefined;
  // Fractions of fields are as large as the text around.
  const style = display || isFixed ? 'display' : 'text';
  const whole = layoutMath(numbered?.equation ?? formula, mathMeasure(measure), style);
  const runs = splitMathBox(whole).map(({ box, gap }, index) => {
    const primitives = paint(box);
    const { ascent, descent, width, carets } = box;
    return {
      ...marked(index === 0 ? layout : silent, text.length, width + gap, [{ kind: 'drawing', primitives }]),
      extent: { ascent, descent },
      ...(!isFixed && { equation: { offset, carets } }),
    };
  });
  if (!numbered) return runs;
  const tab = (alignment: 'center' | 'right'): LayoutRun => ({
    ...silent,
    text: '\t',
    positionalTab: { alignment, relativeTo: 'indent' },
  });
  const number = layoutMath(numbered.number, mathMeasure(measure));
  const primitives = paint(number);
  const own = marked(silent, 0, number.width, [{ kind: 'drawing', primitives }]);
  return [tab('center'), ...runs, tab('right'), { ...own, equation: { offset, carets: number.carets } }];
}
