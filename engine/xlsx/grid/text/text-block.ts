// Lines of text set into a box: to its sides, its middle, or spread over its width.
import type { WrappedLine } from '#painting/text/wrap-runs.ts';
import type { SceneSource, TextPrimitive } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { isPadding, splitPadding, textWidth } from './text-width.ts';

export type Side = 'left' | 'center' | 'right' | 'spread' | 'spreadAll';

export interface TextBlock {
  readonly lines: readonly WrappedLine[];
  readonly width: number;
  readonly height: number;
}

export function blockOf(lines: readonly WrappedLine[]): TextBlock {
  const height = lines.reduce((sum, line) => sum + line.ascent + line.descent, 0);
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
  /** Between two lines. */
  readonly gap?: number;
  /** What comes first in a line stands at its right end. */
  readonly reversed?: boolean;
}

const hasArabic = /[\u0620-\u06ff\ufb50-\ufeff]/;

export function placeBlock(
  { lines }: TextBlock,
  { left, right, top, side, source, wholeUnits, gap = 0, reversed = false }: BlockPlace,
  measure: TextMeasurer,
): TextPrimitive[] {
  const primitives: TextPrimitive[] = [];
  const add = (text: string, font: TextPrimitive['font'], x: number, y: number) => {
    if (text.trim() === '' && !font.underline && !font.strike) return;
    // The face that shows Arabic letters here may be wider than the one that the sheet was made with.
    const layoutWidth = hasArabic.test(text) ? textWidth(measure, text, font) : undefined;
    primitives.push({
      kind: 'text',
      x,
      y,
      text,
      font,
      ...(layoutWidth && { layoutWidth }),
      ...(source && { source }),
    });
  };
  let y = top;
  for (const line of lines) {
    const exact = y + line.ascent;
    const baseline = wholeUnits ? Math.round(exact) : exact;
    const spread = (side === 'spread' && !line.isLast) || side === 'spreadAll';
    if (spread) {
      const ordered = reversed ? { ...line, pieces: reversedWords(line.pieces) } : line;
      spreadLine(ordered, left, right, baseline, side === 'spreadAll', add, measure);
    } else {
      const start = startOf(side, left, right, line.width);
      for (const { text, font, x, width, raise = 0 } of line.pieces) {
        let at = (wholeUnits ? Math.round(start) : start) + (reversed ? line.width - x - width : x);
        for (const part of splitPadding(text)) {
          if (!isPadding(part)) add(part, font, at, baseline - raise);
          at += textWidth(measure, part, font);
        }
      }
    }
    y += line.ascent + line.descent + gap;
  }
  return primitives;
}

/** Each word by itself, the last one first. */
const reversedWords = (pieces: WrappedLine['pieces']): WrappedLine['pieces'] =>
  pieces.flatMap(piece => (piece.text.match(/\S+/g) ?? []).map(text => ({ ...piece, text }))).toReversed();

function startOf(side: Side, left: number, right: number, width: number): number {
  if (side === 'right') return right - width;
  return side === 'center' ? (left + right - width) / 2 : left;
}

/** The words of the line with equal gaps from side to side; a single word begins the line, or stands in its middle. */
function spreadLine(
  { pieces }: WrappedLine,
  left: number,
  right: number,
  baseline: number,
  centersWord: boolean,
  add: (text: string, font: TextPrimitive['font'], x: number, y: number) => void,
  measure: TextMeasurer,
): void {
  const words = pieces.flatMap(({ text, font, raise = 0 }) =>
    (text.match(/\S+/g) ?? []).map(word => ({ word, font, raise, width: measure.measure(word, font) })),
  );
  const taken = words.reduce((sum, { width }) => sum + width, 0);
  const gap = words.length > 1 ? (right - left - taken) / (words.length - 1) : 0;
  let x = words.length === 1 && centersWord ? (left + right - taken) / 2 : left;
  for (const { word, font, raise, width } of words) {
    add(word, font, x, baseline - raise);
    x += width + gap;
  }
}
