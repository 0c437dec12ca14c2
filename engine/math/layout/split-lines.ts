// Cuts an equation that is wider than its line where it may break.
import { itemSpan, type MathBox } from './math-box.ts';

export interface MathLinePiece {
  readonly box: MathBox;
  /** The space behind the piece, which a line break there drops. */
  readonly gap: number;
}

const tolerance = 1e-6;

/** The box in pieces between all of its breaks; a box without any is its own only piece. */
export function splitMathBox(box: MathBox): readonly MathLinePiece[] {
  const breaks = (box.breaks ?? [])
    .filter(({ end, start }) => end > 0 && start < box.width)
    .toSorted((one, other) => one.start - other.start);
  if (breaks.length === 0) return [{ box, gap: 0 }];
  const starts = [0, ...breaks.map(({ start }) => start)];
  const ends = [...breaks.map(({ end }) => end), box.width];
  const isIn = (x: number, index: number) =>
    x >= starts[index]! - tolerance && x < (starts[index + 1] ?? Number.POSITIVE_INFINITY) - tolerance;
  return starts.map((start, index) => {
    const items = box.items.filter(item => isIn(itemSpan(item).left, index));
    const spans = items.map(itemSpan);
    const piece: MathBox = {
      width: Math.max(0, ends[index]! - start),
      ascent: Math.max(0, ...spans.map(({ top }) => -top)),
      descent: Math.max(0, ...spans.map(({ bottom }) => bottom)),
      items: items.map(item => ({ ...item, x: item.x - start })),
      carets: box.carets.filter(({ x }) => isIn(x, index)).map(caret => ({ ...caret, x: caret.x - start })),
    };
    return { box: piece, gap: Math.max(0, (starts[index + 1] ?? ends[index]!) - ends[index]!) };
  });
}
