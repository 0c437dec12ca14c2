// One line of text as primitives: what lies behind its letters, the letters, and what fills its tabs.

import { borderExtent, joinedCorners, tableBorderLines } from '#docx/layout/borders/border-strokes.ts';
import type { PlacedLine } from '#docx/layout/page.ts';
import type { LayoutRun, RunMark } from '#docx/layout/text/layout-run.ts';
import { sharesBorder } from '#docx/layout/text/layout-runs.ts';
import type { WordLine } from '#docx/layout/text/word-line.ts';
import type { WordMeasurer } from '#docx/layout/text/word-measurer.ts';
import { OBJECT_CHARACTER } from '#docx/model/run.ts';
import { WORD_JOINER } from '#lines/prepared-text.ts';
import type { LinePiece } from '#lines/text-line.ts';
import { translatePrimitive } from '#painting/scene/move-primitive.ts';
import { mirrored } from '#painting/text/bidi.ts';
import type { PathCommand, Primitive, RectPrimitive, TextPrimitive } from '#types/scene.ts';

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

/** The highlighted and shaded stretches of a line that stands at `x` and `y`. */
export function paintHighlights({ line }: PlacedLine, x: number, y: number): RectPrimitive[] {
  const painted: RectPrimitive[] = [];
  // Each piece gets its own rect, all from the line's top and of its shown height, so stretches in
  // fonts of different sizes still make an even band.
  for (const { run, width, x: left } of line.runs) {
    const { highlight, shading, source } = run.of;
    // A highlight wins over shading; a name that isn't in the table counts as none and falls back
    // to the shading.
    const fill = (highlight && highlights[highlight]) ?? shading;
    if (!fill || width <= 0) continue;
    painted.push({ kind: 'rect', x: x + left, y, width, height: line.shown, fill, source });
  }
  return painted;
}

/** The letters of a line, and what fills its tabs. */
export function paintText({ line }: PlacedLine, x: number, y: number, measure: WordMeasurer): Primitive[] {
  // Marks, letters and boxes all hang from this one baseline, while `y` is the line's top.
  const baseline = y + line.baseline;
  const painted: Primitive[] = [];
  for (const piece of line.runs) {
    const { run, start } = piece;
    // A run may be split into several pieces; only the one with its first character brings the
    // marks, or they would be painted again with each piece.
    if (run.marks && start === 0)
      painted.push(...run.marks.flatMap(mark => paintMark(mark, x + piece.x, baseline, run)));
    const text = paintPiece(piece, x, baseline, measure);
    // Compared with undefined, not tested for truth, so that a field numbered 0 is shaded too.
    if (text)
      painted.push(
        run.of.fieldId === undefined
          ? text
          : { ...text, fieldShade: fieldShade(run.of.fieldId, piece, line) },
      );
  }
  // Gradients are matched by neighbors in the list, so the boxes join only afterwards; being last,
  // they also lie over the letters.
  return [...withSharedGradients(painted), ...paintBoxes(line, x, baseline, measure)];
}

/** One gradient runs through all of a run's text on the line, not through each of its pieces. */
function withSharedGradients(painted: readonly Primitive[]): readonly Primitive[] {
  const isFilled = (item: Primitive | undefined): item is TextPrimitive =>
    item?.kind === 'text' && item.font.gradientFill !== undefined;
  if (!painted.some(isFilled)) return painted;
  return painted.map((item, at) => {
    if (!isFilled(item)) return item;
    // Fonts are compared by identity: pieces belong together only if they share the very same font
    // object, and a mark painted between two of them ends the stretch.
    const isSame = (other: Primitive | undefined) => isFilled(other) && other.font === item.font;
    let [from, to] = [at, at];
    // Beyond either end of the list the item is undefined, which isn't filled, so both loops stop
    // there.
    while (isSame(painted[from - 1])) from--;
    while (isSame(painted[to + 1])) to++;
    if (from === to) return item;
    const pieces = painted.slice(from, to + 1) as readonly TextPrimitive[];
    // The list's order needn't go from left to right, as with right-to-left text, so the edges are
    // sought among all pieces.
    const left = Math.min(...pieces.map(piece => piece.x));
    const right = Math.max(...pieces.map(piece => piece.x + (piece.layoutWidth ?? 0)));
    // The offset counts from the item's own x: with pieces at 10 (30 wide) and 40 (20 wide), the
    // second gets offset -30 and width 50, the first offset 0 and the same width.
    return { ...item, fillSpan: { offset: left - item.x, width: right - left } };
  });
}

/** The lines around bordered text; neighbors with the same ones stand in one box. */
function paintBoxes({ runs }: WordLine, x: number, baseline: number, measure: WordMeasurer): Primitive[] {
  const painted: Primitive[] = [];
  for (let at = 0; at < runs.length; at++) {
    const first = runs[at]!;
    const { border, source } = first.run.of;
    // Asked about itself, a run without a border to share is passed over here.
    if (!sharesBorder(first.run, first.run)) continue;
    // Moves the outer loop's own index to the last run of the box, so that no run starts a second
    // one inside it.
    while (sharesBorder(first.run, runs[at + 1]?.run)) at++;
    const pieces = runs.slice(runs.indexOf(first), at + 1);
    const metrics = pieces.map(({ run }) => measure.fontMetrics(run.font));
    // Only top and bottom move outward by this room; the sides stand at the edges of the text.
    const room = borderExtent(border);
    const [x1, x2] = [
      x + Math.min(...pieces.map(piece => piece.x)),
      x + Math.max(...pieces.map(piece => piece.x + piece.width)),
    ];
    // The tallest ascent and the deepest descent may come from different fonts, so the box
    // encloses both.
    const y1 = baseline - Math.max(...metrics.map(({ ascent }) => ascent)) - room;
    const y2 = baseline + Math.max(...metrics.map(({ descent }) => descent)) + room;
    const lines = {
      top: tableBorderLines(border, { x1, x2, y1, y2: y1, source }, 'top'),
      bottom: tableBorderLines(border, { x1, x2, y1: y2, y2, source }, 'bottom'),
      left: tableBorderLines(border, { x1, x2: x1, y1, y2, source }, 'left'),
      right: tableBorderLines(border, { x1: x2, x2, y1, y2, source }, 'right'),
    };
    painted.push(...joinedCorners(lines));
  }
  return painted;
}

/** The box that turns grey behind a field's result; it counts from the text's baseline. */
const fieldShade = (field: number, { width }: LinePiece<LayoutRun>, { baseline, shown }: WordLine) => ({
  field: String(field),
  top: -baseline,
  width,
  height: shown,
});

/**
 * Paints a mark from the piece's left edge and the run's baseline, raised or lowered with its
 * text; what is neither text nor a drawing is a box to check.
 */
function paintMark(
  mark: RunMark,
  x: number,
  baseline: number,
  { of, baselineShift = 0 }: LayoutRun,
): Primitive | readonly Primitive[] {
  const { source } = of;
  const y = baseline + baselineShift;
  if (mark.kind === 'text') {
    return { kind: 'text', x: x + mark.x, y: y + mark.y, text: mark.text, font: mark.font, source };
  }
  if (mark.kind === 'drawing') {
    // The source is set last, so each part of the drawing refers to this run whatever it carried
    // before.
    return mark.primitives.map(each => ({ ...translatePrimitive(each, x, y), source }));
  }
  const { size, checked, color } = mark;
  // The square stands on the baseline: at size 16 it reaches from 1.6 to 13.6 across and 12 up,
  // with a stroke of 1.
  const [left, right, top, bottom] = [0.1 * size, 0.85 * size, -0.75 * size, 0];
  const commands: PathCommand[] = [
    ['M', left, top],
    ['L', right, top],
    ['L', right, bottom],
    ['L', left, bottom],
    ['Z'],
  ];
  if (checked) commands.push(['M', left, top], ['L', right, bottom], ['M', right, top], ['L', left, bottom]);
  return {
    kind: 'path',
    x,
    y,
    width: size,
    height: size,
    commands,
    stroke: color,
    strokeWidth: size / 16,
    source,
  };
}

function paintPiece(
  piece: LinePiece<LayoutRun>,
  x: number,
  baseline: number,
  measure: WordMeasurer,
): TextPrimitive | undefined {
  const { run, rtl, hyphen, leader, width } = piece;
  const { font, of } = run;
  // Without text to draw, the piece yields nothing; its marks have been painted by the caller
  // already.
  if (run.text === OBJECT_CHARACTER || run.text === WORD_JOINER || width <= 0) return undefined;
  const place = {
    kind: 'text' as const,
    x: x + piece.x,
    y: baseline + (run.baselineShift ?? 0),
    font,
    source: of.source,
    ...(of.hyperlink && { hyperlink: of.hyperlink }),
  };
  if (piece.text === '\t') return paintTab(place, leader, width, measure);
  // A line break at the end would be drawn as a blank, and the letters be squeezed for it.
  const letters = piece.text.replace(/[\u00ad\n]/g, '') + (hyphen ?? '');
  // A piece of nothing but a line break or unused soft hyphens ends up here.
  if (letters === '') return undefined;
  // Right-to-left pieces without letters or digits are put into visual order here: `).` becomes
  // `.(`.
  const text = rtl && /^[^\p{L}\p{N}]+$/u.test(letters) ? [...mirrored(letters)].reverse().join('') : letters;
  // Text already turned gets no direction, or it would be turned twice.
  return { ...place, text, layoutWidth: width, ...(rtl && text === letters && { direction: 'rtl' }) };
}

/** A tab shows its leader, or else blanks, which carry an underline along. */
function paintTab(
  place: Omit<TextPrimitive, 'text'>,
  leader: string | undefined,
  width: number,
  measure: WordMeasurer,
): TextPrimitive | undefined {
  // A leader keeps its natural width and ends where the tab ends, so any remainder is left in
  // front of it.
  if (leader) {
    const own = measure.measure(leader, place.font);
    return { ...place, x: place.x + width - own, text: leader, layoutWidth: own };
  }
  const { underline, strike, doubleStrike } = place.font;
  if (!strike && !doubleStrike && (!underline || underline === 'none')) return undefined;
  const blank = measure.measure(' ', place.font);
  // The count is rounded and the layout width makes up the difference: a tab of 50 with blanks of
  // 3 gets 17. At least one blank stays, and a blank without width can't divide.
  return blank > 0
    ? { ...place, text: ' '.repeat(Math.max(1, Math.round(width / blank))), layoutWidth: width }
    : undefined;
}
