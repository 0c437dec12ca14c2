// The signs of what is never printed: blanks, tabs, line ends and the ends of paragraphs.
import { remembered } from '#core/lists/remembered.ts';
import type { LaidPage } from '#docx/layout/page.ts';
import { type PageLine, pageLines } from '#docx/layout/places/page-lines.ts';
import { drawnFont } from '#docx/layout/text/drawn-font.ts';
import type { WordMeasurer } from '#docx/layout/text/word-measurer.ts';
import type { SceneFont, TextPrimitive } from '#types/scene.ts';

const MARK_COLOR = '#2b6cb0';

/** What to paint over a page that shows them; the same list for the same page. */
export const formattingMarks = remembered((page: LaidPage, measure: WordMeasurer): readonly TextPrimitive[] =>
  pageLines(page).flatMap(line => lineMarks(line, measure)),
);

function lineMarks(line: PageLine, measure: WordMeasurer): TextPrimitive[] {
  const { placed, x, y, plane, bent } = line;
  // Turned and bent text shows none: it is read, seldom written.
  if (plane || bent) return [];
  const marks: TextPrimitive[] = [];
  const baseline = y + placed.line.baseline;
  const put = (text: string, at: number, font: SceneFont) =>
    marks.push({ kind: 'text', x: x + at, y: baseline, text, font: markFont(font) });
  for (const { run, text, x: left, width, rtl } of placed.line.runs) {
    const { font } = run;
    if (text === '\t') put(rtl ? '←' : '→', left + Math.max(0, width - font.size) / 2, font);
    else if (text === '\n') put(run.of.break ? '⋯' : '↵', left, font);
    else if (text.includes(' ') && !rtl) {
      const own = measure.measure(text, font) || 1;
      for (const { index } of text.matchAll(/ /g)) {
        const before = (measure.measure(text.slice(0, index), font) * width) / own;
        const blank = (measure.measure(' ', font) * width) / own;
        put('·', left + before + (blank - measure.measure('·', font)) / 2, font);
      }
    }
  }
  if (placed.line.last) {
    const { line: own, paragraph } = placed;
    put(
      '¶',
      paragraph.style.bidi ? own.x - paragraph.paragraphMarkFont.size / 2 : own.x + own.width,
      drawnFont(paragraph.paragraphMarkFont).font,
    );
  }
  return marks;
}

const markFont = remembered((font: SceneFont): SceneFont => {
  const { family, size } = font;
  return { family, size, color: MARK_COLOR, kerning: false };
});
