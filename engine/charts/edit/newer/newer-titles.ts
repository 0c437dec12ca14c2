// Titles and legends of newer charts.

import type { LegendChange, TitleChange } from '#charts/edit/element-change.ts';
import { sideOf } from '#charts/edit/legend.ts';
import { type LookWriting, writeFont, writeLook, writeRotation } from '#charts/edit/looks.ts';
import { writeText } from '#charts/edit/titles.ts';
import { cannotChange } from '#charts/stored/refused.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { writeAttribute } from './newer-values.ts';

/** `owner` is the chart or the axis. */
export function changeNewerTitle(
  owner: LosslessNode,
  change: TitleChange | null,
  writing: LookWriting,
): void {
  if (change === null) {
    removeChildren(owner, 'title');
    return;
  }
  // Titles here have a side but no free place. A null place asks for nothing and passes.
  if (change.place) throw cannotChange();
  if (!first(owner, 'title')) {
    // Only the title of a chart needs a side and an alignment; that of an axis follows its axis.
    // The end of the name is compared because a prefix may stand before it.
    const place = { pos: 't', align: 'ctr', overlay: 0 };
    const title = create(sameNamespace(owner, 'title'), owner.name.endsWith('axis') ? {} : place);
    setChild(owner, title);
  }
  const title = first(owner, 'title')!;
  writeText(title, change.text);
  writeFont(title, change.font);
  writeRotation(title, change.rotation);
  writeLook(title, change, writing);
  writeAttribute(title, 'overlay', change.overlay);
}

export function changeNewerLegend(
  chart: LosslessNode,
  change: LegendChange | null,
  writing: LookWriting,
): void {
  if (change === null) {
    removeChildren(chart, 'legend');
    return;
  }
  if (change.place) throw cannotChange();
  // A new legend starts at the top, and a position in the change is written over this.
  if (!first(chart, 'legend'))
    setChild(chart, create(sameNamespace(chart, 'legend'), { pos: 't', align: 'ctr', overlay: 0 }));
  const legend = first(chart, 'legend')!;
  // Corners are a place and an alignment here.
  const side = sideOf(change.position);
  // `tr` becomes the side `r` with the alignment `min`, the upper end of that side.
  writeAttribute(legend, 'pos', side === 'tr' ? 'r' : side);
  // The alignment is written with each new side, so a legend that leaves the corner for the left
  // is centered again. Without a side it stays as it was.
  if (side) writeAttribute(legend, 'align', side === 'tr' ? 'min' : 'ctr');
  writeAttribute(legend, 'overlay', change.overlay);
  writeFont(legend, change.font);
  writeLook(legend, change, writing);
}
