// Runs that are more than a row of letters: guides above their text, characters drawn over one another, the boxes of
// forms, equations.
import type { XmlNode } from '#core/xml/node.ts';
import { OBJECT_CHARACTER, type RubyGuide, type WordTextRun } from '#docx/model/run.ts';
import type { LineExtent } from '#lines/text-line.ts';
import type { SceneFont } from '#types/scene.ts';
import { drawnFont } from './drawn-font.ts';
import type { LayoutRun } from './layout-runs.ts';
import type { WordMeasurer } from './word-measurer.ts';

/** Something that a run draws by itself; places count from its left end and the baseline. */
export type RunMark =
  | {
      readonly kind: 'text';
      readonly x: number;
      readonly y: number;
      readonly text: string;
      readonly font: SceneFont;
    }
  | { readonly kind: 'checkbox'; readonly size: number; readonly checked: boolean; readonly color: string };

/** The run as it is laid out; nothing where it is text like any other. */
export function specialRun(
  run: WordTextRun,
  layout: LayoutRun,
  measure: WordMeasurer,
): LayoutRun | undefined {
  if (run.formCheckbox) return checkbox(run, layout);
  if (run.enclosed) return enclosed(run, layout, measure);
  if (run.combined) return combined(run, layout, measure);
  if (run.math) return { ...layout, text: equationText(run.math.node), counts: run.text.length };
  return run.ruby && run.ruby.text !== '' ? withGuide(run.ruby, layout, measure) : undefined;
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

function enclosed({ enclosed, text }: WordTextRun, layout: LayoutRun, measure: WordMeasurer): LayoutRun {
  const { symbol, text: inner, symbolFont, textFont, shift } = enclosed!;
  const [around, inside] = [drawnFont(symbolFont).font, drawnFont(textFont).font];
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

/** An equation's letters in a row. */
function equationText(node: XmlNode): string {
  if (node.name === 't') return node.children.map(each => each.text).join('');
  return node.children.map(equationText).join('');
}
