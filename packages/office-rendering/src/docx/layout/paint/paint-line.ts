// One line of text as primitives: what lies behind its letters, the letters, and what fills its tabs.

import type { PlacedLine } from '#docx/layout/page.ts';
import type { LayoutRun } from '#docx/layout/text/layout-runs.ts';
import type { WordMeasurer } from '#docx/layout/text/word-measurer.ts';
import { mirrored } from '#lines/bidi.ts';
import type { LinePiece } from '#lines/text-line.ts';
import type { Primitive, RectPrimitive, TextPrimitive } from '#types/scene.ts';

/** The colors of highlighted text by their names in documents. */
const highlights: Readonly<Record<string, string>> = {
  black: '#000000',
  blue: '#0000ff',
  cyan: '#00ffff',
  darkBlue: '#000080',
  darkCyan: '#008080',
  darkGray: '#808080',
  darkGreen: '#008000',
  darkMagenta: '#800080',
  darkRed: '#800000',
  darkYellow: '#808000',
  green: '#00ff00',
  lightGray: '#c0c0c0',
  magenta: '#ff00ff',
  red: '#ff0000',
  white: '#ffffff',
  yellow: '#ffff00',
};

/** `x` and `y` are where the placed line stands on the page. */
export function paintLine(placed: PlacedLine, x: number, y: number, measure: WordMeasurer): Primitive[] {
  // Backgrounds are gathered apart from the text and returned first, so that a painter drawing in
  // list order can't cover one piece's letters with the fill of its neighbor.
  const behind: RectPrimitive[] = [];
  const text: Primitive[] = [];
  const baseline = y + placed.line.baseline;
  for (const piece of placed.line.runs) {
    const { of } = piece.run;
    // A highlight wins over shading, but a name that the table doesn't list falls back to the
    // shading.
    const fill = (of.highlight && highlights[of.highlight]) ?? of.shading;
    if (fill && piece.width > 0) {
      behind.push({
        kind: 'rect',
        x: x + piece.x,
        y,
        width: piece.width,
        height: placed.line.height,
        fill,
        source: of.source,
      });
    }
    const painted = paintPiece(piece, x, baseline, measure);
    if (painted) text.push(painted);
  }
  return [...behind, ...text];
}

function paintPiece(
  piece: LinePiece<LayoutRun>,
  x: number,
  baseline: number,
  measure: WordMeasurer,
): TextPrimitive | undefined {
  const { run, rtl, hyphen, leader, width } = piece;
  const { font, of } = run;
  // Runs with an extent give no text here, yet their background has already been added by
  // `paintLine`.
  if (run.extent || width <= 0) return undefined;
  const place = {
    kind: 'text' as const,
    x: x + piece.x,
    y: baseline + (run.baselineShift ?? 0),
    font,
    source: of.source,
    ...(of.hyperlink && { hyperlink: of.hyperlink }),
  };
  if (piece.text === '\t') return paintTab(place, leader, width, measure);
  // Soft hyphens in the text are dropped; the one that shows at a break comes from `hyphen`. A
  // piece of nothing but soft hyphens therefore vanishes unless it carries one.
  const letters = piece.text.replaceAll('\u00ad', '') + (hyphen ?? '');
  if (letters === '') return undefined;
  // A right-to-left piece without any letter or digit is put into visual order here, so it must
  // not be marked `rtl` again below. When the reordering changes nothing, as for a single full
  // stop, the mark stays.
  const text = rtl && /^[^\p{L}\p{N}]+$/u.test(letters) ? [...mirrored(letters)].reverse().join('') : letters;
  return { ...place, text, layoutWidth: width, ...(rtl && text === letters && { direction: 'rtl' }) };
}

/** A tab shows its leader, or else blanks, which carry an underline along. */
function paintTab(
  place: Omit<TextPrimitive, 'text'>,
  leader: string | undefined,
  width: number,
  measure: WordMeasurer,
): TextPrimitive | undefined {
  // The leader is set against the tab's right end: a tab at 100 that is 50 wide, with a leader
  // measuring 45, starts it at 105.
  if (leader) {
    const own = measure.measure(leader, place.font);
    return { ...place, x: place.x + width - own, text: leader, layoutWidth: own };
  }
  const { underline, strike } = place.font;
  if (!strike && (!underline || underline === 'none')) return undefined;
  // The blanks are a rounded count, at least one: 36 / 2.5 = 14.4 gives 14. `layoutWidth` still
  // holds the full 36. A blank without width gives no text, which also avoids dividing by zero.
  const blank = measure.measure(' ', place.font);
  return blank > 0
    ? { ...place, text: ' '.repeat(Math.max(1, Math.round(width / blank))), layoutWidth: width }
    : undefined;
}
