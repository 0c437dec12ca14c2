// Whether the blanks of a filled line shrink for one more word, or grow without it.
import { isElastic } from '#painting/text/break-opportunities.ts';
import type { Placed } from './prepared-text.ts';
import type { TextRun } from './text-line.ts';

/** Blanks never grow beyond this to make a line whole, and growing counts for so much less than shrinking. */
const MOST_EXPANSION = 1.5;
const EXPANSION_WEIGHT = 1.7;

/**
 * The cheaper of two ways to fill a line that the next word overflows. Blanks keep at least `least` of their width;
 * a tab among the pieces settles it, since nothing before a tab moves.
 */
export function compressOrWrap(
  placed: readonly Placed<TextRun>[],
  overflow: number,
  available: number,
  least: number,
): 'compress' | 'wrap' {
  if (placed.some(({ atom }) => atom.kind === 'tab' || atom.kind === 'object')) return 'wrap';
  const blanks = placed.filter(isElasticBlank);
  const natural = widthOf(blanks);
  if (!(natural > 0) || !(overflow > 0)) return 'wrap';
  const ratio = 1 - overflow / natural;
  if (!(ratio >= least)) return 'wrap';
  return 1 - ratio <= expansionCost(placed, available) ? 'compress' : 'wrap';
}

function expansionCost(placed: readonly Placed<TextRun>[], available: number): number {
  const ink = placed.findLastIndex(({ atom }) => atom.kind !== 'blank') + 1;
  const inside = widthOf(placed.slice(0, ink).filter(isElasticBlank));
  const content = widthOf(placed.slice(0, ink));
  if (!(inside > 0) || content > available) return Number.POSITIVE_INFINITY;
  const expansion = Math.max(1, (available - content + inside) / inside);
  return expansion <= MOST_EXPANSION ? (expansion - 1) / EXPANSION_WEIGHT : Number.POSITIVE_INFINITY;
}

const isElasticBlank = ({ atom }: Placed<TextRun>) => atom.kind === 'blank' && isElastic(atom.text);

const widthOf = (placed: readonly Placed<TextRun>[]): number =>
  placed.reduce((sum, { width }) => sum + width, 0);
