// Where a tab leads.
import { remembered } from '#core/lists/remembered.ts';

export interface TabStop {
  /** From the column's left edge. */
  readonly position: number;
  readonly alignment: 'left' | 'center' | 'right' | 'decimal' | 'bar' | 'num';
  readonly leader?: string;
}

export interface TabRules {
  /** The stops that the paragraph sets, and its hanging indent where that counts as one; in any order. */
  readonly stops: readonly TabStop[];
  /** The distance between the stops that stand everywhere else. */
  readonly every: number;
  readonly decimalSymbol?: string;
}

/** Those at which text can stand, from left to right. */
const stopsInOrder = remembered((stops: readonly TabStop[]): readonly TabStop[] =>
  stops.filter(({ alignment }) => alignment !== 'bar').sort((one, other) => one.position - other.position),
);

function firstBehind(x: number, stops: readonly TabStop[]): TabStop | undefined {
  let [low, high] = [0, stops.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (stops[middle]!.position <= x) low = middle + 1;
    else high = middle;
  }
  return stops[low];
}

/** The first stop behind `x`: one of the paragraph's own, or the next of those that repeat behind them. */
export function nextTabStop(x: number, { stops, every }: TabRules): TabStop & { readonly own: boolean } {
  const found = firstBehind(x + 0.05, stopsInOrder(stops));
  if (found) return { ...found, own: true };
  const step = every > 0 ? every : 36;
  return { position: (Math.floor((x + 0.05) / step) + 1) * step, alignment: 'left', own: false };
}

const leaders: Readonly<Record<string, string>> = {
  dot: '.',
  hyphen: '-',
  underscore: '_',
  middleDot: '·',
  heavy: '•',
};

/**
 * The text that fills a tab which begins at `from` and is `advance` wide. Its glyphs stand on a grid that counts from the
 * line's start, so that those of several lines stand below one another; `offset` is where the first one begins.
 */
export function leaderText(
  leader: string | undefined,
  advance: number,
  from: number,
  widthOf: (text: string) => number,
): { readonly text: string; readonly offset: number } | undefined {
  const glyph = leader && leaders[leader];
  const width = glyph ? widthOf(glyph) : 0;
  if (!glyph || !(advance > 0) || !(width > 0) || !Number.isFinite(width)) return undefined;
  const offset = Math.max(0, Math.ceil(from / width - 0.01) * width - from);
  const count = Math.min(1000, Math.floor((advance - offset) / width + 0.01));
  return count > 0 ? { text: glyph.repeat(count), offset } : undefined;
}
