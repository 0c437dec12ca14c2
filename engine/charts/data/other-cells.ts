// Cells that a chart names besides those of the series that it shows: of labels, error bars, titles, and hidden series.
import { elements, textContent, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { areasOf } from './area.ts';
import { isNewerRoot } from './newer-data.ts';
import { seriesOf } from './series-sources.ts';

const sources = ['tx', 'cat', 'val', 'xVal', 'yVal', 'bubbleSize'];

function otherFormulas(root: LosslessNode): readonly LosslessNode[] {
  if (isNewerRoot(root)) return [];
  const ofSources = seriesOf(root).flatMap(({ series }) =>
    sources.flatMap(name => elements(series, name).flatMap(source => walk(source, 'f'))),
  );
  const known = new Set(ofSources);
  return walk(root, 'f').filter(formula => !known.has(formula) && areasOf(textContent(formula)));
}

/** Each reference once. */
export const otherCells = (root: LosslessNode): readonly string[] => [
  ...new Set(otherFormulas(root).map(textContent)),
];

/** Where these cells are now. */
export function moveOtherCells(
  root: LosslessNode,
  moves: readonly (readonly [was: string, is: string])[],
): void {
  const places = new Map(moves);
  for (const formula of otherFormulas(root)) {
    const place = places.get(textContent(formula));
    if (place !== undefined) formula.children = [escapeText(place)];
  }
}
