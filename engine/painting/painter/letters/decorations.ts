// Lines under and through text.
import { seenWidth } from '#painting/painter/layers.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { GlyphRun } from '#painting/text/glyph-run.ts';

/**
 * Nothing here has an absolute size: `paintUnderline` scales weight and dashes by a unit taken
 * from the font size.
 */
interface UnderlineStyle {
  readonly lines: 1 | 2;
  /** Thickness of each line beside a plain one. */
  readonly weight: number;
  /** Lengths drawn and left out, in thicknesses of a plain line. */
  readonly dash?: readonly number[];
  readonly wavy?: boolean;
}

/**
 * Each list alternates lengths drawn and left out, and has an even count, so that the pattern
 * repeats unchanged. At font size 18, where the unit is 1, `dotDash` draws 4, skips 2, draws 1 and
 * skips 2.
 */
const dashes = {
  dotted: [1, 1],
  dash: [4, 2],
  longDash: [8, 3],
  dotDash: [4, 2, 1, 2],
  dotDotDash: [4, 2, 1, 2, 1, 2],
} as const;

/**
 * `more` is spread last, so that it can override the single line set before it. Without a dash the
 * key is left out altogether.
 */
const style = (
  weight: number,
  dash?: readonly number[],
  more: Partial<UnderlineStyle> = {},
): UnderlineStyle => ({ lines: 1, weight, ...(dash && { dash }), ...more });

/** By the names of all three kinds of document, in lower case; any other name is a plain line. */
const underlines: Readonly<Record<string, UnderlineStyle>> = {
  double: style(0.8, undefined, { lines: 2 }),
  dbl: style(0.8, undefined, { lines: 2 }),
  doubleaccounting: style(0.8, undefined, { lines: 2 }),
  thick: style(2),
  heavy: style(2),
  dotted: style(1, dashes.dotted),
  dottedheavy: style(2, dashes.dotted),
  dash: style(1, dashes.dash),
  dashedheavy: style(2, dashes.dash),
  dashheavy: style(2, dashes.dash),
  dashlong: style(1, dashes.longDash),
  dashlongheavy: style(2, dashes.longDash),
  dotdash: style(1, dashes.dotDash),
  dashdotheavy: style(2, dashes.dotDash),
  dotdashheavy: style(2, dashes.dotDash),
  dotdotdash: style(1, dashes.dotDotDash),
  dashdotdotheavy: style(2, dashes.dotDotDash),
  dotdotdashheavy: style(2, dashes.dotDotDash),
  wave: style(0.7, undefined, { wavy: true }),
  wavy: style(0.7, undefined, { wavy: true }),
  wavyheavy: style(1.4, undefined, { wavy: true }),
  wavydouble: style(0.6, undefined, { wavy: true, lines: 2 }),
  wavydbl: style(0.6, undefined, { wavy: true, lines: 2 }),
};

/**
 * Also serves `words`, which has no entry in the table: it differs in where the line runs, not in
 * how it looks.
 */
const plain = style(1);

/** Strikes the text through once or twice, in its own color. */
export function paintStrike(context: PaintContext, run: GlyphRun): void {
  const { font, x, y, width } = run;
  // A sixteenth of the font size, thus 1 at size 16; below size 8 the floor of 0.5 holds.
  const thickness = Math.max(0.5, font.size / 16);
  const middle = y - 0.3 * font.size;
  context.save();
  context.strokeStyle = font.color;
  context.lineWidth = thickness;
  context.setLineDash([]);
  // Two lines lie one thickness above and below the middle, which leaves a gap as thick as a line.
  // Double wins where both kinds of strike are set.
  for (const away of font.doubleStrike ? [-thickness, thickness] : [0]) {
    strokeLine(context, x, middle + away, width);
  }
  context.restore();
}

/** Underlines the text in its own style and color; `words` leaves out the blanks between them. */
export function paintUnderline(context: PaintContext, run: GlyphRun): void {
  const { font, x, y, width } = run;
  const name = typeof font.underline === 'string' ? font.underline.toLowerCase() : '';
  const { lines, weight, dash, wavy } = underlines[name] ?? plain;
  // The thickness of a plain line: 1 at size 18, and never below 0.4, which is reached at size
  // 7.2.
  const unit = Math.max(0.4, font.size / 18);
  const thickness = unit * weight;
  const top = y + 0.11 * font.size;
  context.save();
  context.strokeStyle = font.underlineColor ?? font.color;
  // Only the stroke is widened for small pages; the distance between double lines and the dash
  // lengths still follow the font size.
  context.lineWidth = seenWidth(context, thickness);
  // Dashes are measured in `unit`, not in `thickness`, so a heavy dashed line has the same rhythm
  // as a light one.
  context.setLineDash(dash ? dash.map(length => length * unit) : []);
  // A wave must grow with a widened stroke, or its swings would run together into a bar. A
  // thickness of 0.3 that is seen at 0.75 makes a wave for 0.375.
  const waveThickness = Math.max(thickness, context.lineWidth / 2);
  const parts = name === 'words' ? wordSpans(context, run) : [{ from: x, width }];
  for (let line = 0; line < lines; line++) {
    // For a double line at size 18 the thickness is 0.8 and the second line lies 1.6 lower,
    // leaving a gap of 0.8. Waves need more distance because they swing by 1.5 thicknesses to
    // either side.
    const at = top + line * thickness * (wavy ? 3.5 : 2);
    for (const part of parts) {
      if (wavy) strokeWave(context, part.from, part.from + part.width, at, waveThickness);
      else strokeLine(context, part.from, at, part.width);
    }
  }
  context.restore();
}

/**
 * Measures with the font set on the context, so the run's font has to be in place. Each start is
 * the width of all text before the word, blanks included; text of blanks alone gives no spans and
 * no line.
 */
function wordSpans(context: PaintContext, run: GlyphRun): { from: number; width: number }[] {
  return [...run.text.matchAll(/\S+/g)].map(word => ({
    from: run.x + context.measureText(run.text.slice(0, word.index)).width * run.stretch,
    width: context.measureText(word[0]).width * run.stretch,
  }));
}

function strokeLine(context: PaintContext, x: number, y: number, width: number): void {
  context.beginPath();
  context.moveTo(x, y);
  context.lineTo(x + width, y);
  context.stroke();
}

function strokeWave(context: PaintContext, from: number, to: number, y: number, thickness: number): void {
  context.beginPath();
  for (const [index, [px, py]] of wavePath(from, to, y, thickness).entries()) {
    if (index === 0) context.moveTo(px, py);
    else context.lineTo(px, py);
  }
  context.stroke();
}

/** The points of a wavy line, which begins on the line and ends exactly at `to`. */
function wavePath(from: number, to: number, y: number, thickness: number): [number, number][] {
  // With a thickness of 1 a wave is 8 long and gets a point every 0.5. The thickness must be above
  // zero, or the loop below would never move on from `from`.
  const length = 8 * thickness;
  const at = (x: number): [number, number] => [
    x,
    y + 1.5 * thickness * Math.sin((2 * Math.PI * (x - from)) / length),
  ];
  const points: [number, number][] = [];
  for (let step = 0; from + (step * length) / 16 <= to; step++) points.push(at(from + (step * length) / 16));
  // The steps seldom hit the end exactly, so a last point closes the rest. A negative width gives
  // no points at all, and nothing is stroked.
  if (points.length && points.at(-1)![0] < to) points.push(at(to));
  return points;
}
