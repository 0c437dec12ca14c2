// Lines of text set into a box: to its sides, its middle, or spread over its width.
import type { WrappedLine } from '#painting/text/wrap-runs.ts';
import type { SceneSource, TextPrimitive } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { isPadding, splitPadding, textWidth } from './text-width.ts';

/**
 * "spread" leaves a line marked as the last one at the left side, while "spreadAll" stretches that
 * one as well.
 */
export type Side = 'left' | 'center' | 'right' | 'spread' | 'spreadAll';

export interface TextBlock {
  readonly lines: readonly WrappedLine[];
  readonly width: number;
  readonly height: number;
}

export function blockOf(lines: readonly WrappedLine[]): TextBlock {
  const height = lines.reduce((sum, line) => sum + line.ascent + line.descent, 0);
  // The 0 is the width of a block without lines; `Math.max` of nothing would be -Infinity.
  return { lines, height, width: Math.max(0, ...lines.map(line => line.width)) };
}

export interface BlockPlace {
  readonly left: number;
  readonly right: number;
  readonly top: number;
  readonly side: Side;
  readonly source?: SceneSource;
  /** Baselines lie on whole units. */
  readonly wholeUnits: boolean;
}

export function placeBlock(
  { lines }: TextBlock,
  { left, right, top, side, source, wholeUnits }: BlockPlace,
  measure: TextMeasurer,
): TextPrimitive[] {
  const primitives: TextPrimitive[] = [];
  const add = (text: string, font: TextPrimitive['font'], x: number, y: number) => {
    // Blank text makes no primitive unless a line is drawn under or through it, which would be
    // seen.
    if (text.trim() === '' && !font.underline && !font.strike) return;
    primitives.push({ kind: 'text', x, y, text, font, ...(source && { source }) });
  };
  let y = top;
  for (const line of lines) {
    const exact = y + line.ascent;
    const baseline = wholeUnits ? Math.round(exact) : exact;
    const spread = (side === 'spread' && !line.isLast) || side === 'spreadAll';
    if (spread) spreadLine(line, left, right, baseline, add, measure);
    else {
      const start = startOf(side, left, right, line.width);
      for (const { text, font, x, raise = 0 } of line.pieces) {
        // The start is rounded before the piece's own offset is added, so all pieces of a line
        // move by the same amount and keep their distances.
        let at = (wholeUnits ? Math.round(start) : start) + x;
        for (const part of splitPadding(text)) {
          // Padding isn't drawn, yet its width still moves `at`, so what follows stands as if a
          // digit or a slash came before it.
          if (!isPadding(part)) add(part, font, at, baseline - raise);
          at += textWidth(measure, part, font);
        }
      }
    }
    y += line.ascent + line.descent;
  }
  return primitives;
}

function startOf(side: Side, left: number, right: number, width: number): number {
  if (side === 'right') return right - width;
  return side === 'center' ? (left + right - width) / 2 : left;
}

/** The words of the line with equal gaps from side to side; a single word stands in the middle. */
function spreadLine(
  { pieces }: WrappedLine,
  left: number,
  right: number,
  baseline: number,
  add: (text: string, font: TextPrimitive['font'], x: number, y: number) => void,
  measure: TextMeasurer,
): void {
  const words = pieces.flatMap(({ text, font, raise = 0 }) =>
    (text.match(/\S+/g) ?? []).map(word => ({ word, font, raise, width: measure.measure(word, font) })),
  );
  const taken = words.reduce((sum, { width }) => sum + width, 0);
  // With sides 200 apart and three words that take 120 together, each of the two gaps is 40. A
  // single word gets no gap, which also avoids dividing by zero.
  const gap = words.length > 1 ? (right - left - taken) / (words.length - 1) : 0;
  let x = words.length > 1 ? left : (left + right - taken) / 2;
  for (const { word, font, raise, width } of words) {
    add(word, font, x, baseline - raise);
    x += width + gap;
  }
}
