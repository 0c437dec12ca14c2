// A chart on its way to where its cells mean something else, or nothing.
import { dropNewerLinks, isNewerRoot } from '#charts/data/newer-data.ts';
import { typedSources } from '#charts/data/typed-sources.ts';
import { writeText } from '#charts/edit/titles.ts';
import { first, textContent, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';

/** Beside the names of series, these may say what a cell does. */
const texts = ['title', 'dLbl', 'trendlineLbl', 'dispUnitsLbl'];

/** It keeps what it shows of its cells, as if a person had typed it. */
export function leaveCells(root: LosslessNode): void {
  if (isNewerRoot(root)) {
    dropNewerLinks(root);
    return;
  }
  for (const element of texts.flatMap(name => walk(root, name))) {
    const linked = first(first(element, 'tx'), 'strRef');
    if (linked) writeText(element, walk(linked, 'v').map(textContent).join(' '));
  }
  typedSources(root);
}
