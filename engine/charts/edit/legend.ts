// The legend, and the table of numbers below the plot.

import type { SeriesSource } from '#charts/data/series-source.ts';
import { readSources } from '#charts/data/series-sources.ts';
import { grayText, paleLine } from '#charts/design/axes-for-form.ts';
import { legendMarkup } from '#charts/design/new-chart.ts';
import { ChartEditError, notThere } from '#charts/stored/refused.ts';
import { writeValue } from '#charts/stored/values.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, valueIn } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';
import type { DataTableChange, LegendChange, LetteredChange } from './element-change.ts';
import { type LookWriting, writeFont, writeLook, writePlace } from './looks.ts';
import { newElement } from './titles.ts';

/**
 * Only these longer words are translated. A value not listed passes through `sideOf` as it stands,
 * so the short codes are accepted as well.
 */
const sides: Readonly<Record<string, string>> = {
  right: 'r',
  left: 'l',
  top: 't',
  bottom: 'b',
  topRight: 'tr',
};

/** As files write it. Programs refuse those whose legends stand elsewhere. */
export function sideOf<Position extends LegendChange['position']>(position: Position): Position {
  // An absent position comes back as it is, so callers can pass the result on without asking
  // first. `topRight` becomes `tr` and `tr` stays `tr`, while `middle` finds no entry, stays
  // `middle` and is refused by the test below.
  const side = position && (sides[position] ?? position);
  if (side && !/^(?:[rltb]|tr)$/.test(side))
    throw new ChartEditError(tr('A legend stands at the right, left, top or bottom.'));
  return side as Position;
}

/**
 * An empty change is enough to make sure that a legend exists, and `tellApart` relies on this.
 * Null takes the legend out.
 */
export function changeLegend(chart: LosslessNode, change: LegendChange | null, writing: LookWriting): void {
  if (change === null) {
    removeChildren(chart, 'legend');
    return;
  }
  if (!first(chart, 'legend')) setChild(chart, newElement(legendMarkup, writing));
  const legend = first(chart, 'legend')!;
  writeValue(legend, 'legendPos', sideOf(change.position));
  // On another side, the place that a person gave it means nothing any more.
  if (change.position && change.place === undefined) removeChildren(legend, 'layout');
  writeValue(legend, 'overlay', change.overlay);
  writeFont(legend, change.font);
  writeLook(legend, change, writing);
  // This comes after the layout was dropped for a new side, so a place given together with a side
  // holds. A null place leaves an empty `layout`.
  writePlace(legend, change.place);
}

/** The title tells the name of a single series; once others join it, a legend is needed. `before` are those it was. */
export function tellApart(root: LosslessNode, before: readonly SeriesSource[], writing: LookWriting): void {
  const chart = first(root, 'chart')!;
  // `before` must be read before the edit and `root` after it. From one series to two a legend is
  // added; from two to three nothing happens, so a legend that was taken out stays out.
  if (before.length === 1 && readSources(root).length > 1 && !first(chart, 'legend'))
    changeLegend(chart, {}, writing);
}

/** One name of the legend, by its position; null takes it out. */
export function changeLegendEntry(chart: LosslessNode, index: number, change: LetteredChange | null): void {
  const legend = first(chart, 'legend');
  if (!legend) throw notThere();
  const c = (local: string) => sameNamespace(legend, local);
  const isMeant = (entry: LosslessNode) => valueIn(entry, 'idx') === String(index);
  const found = elements(legend, 'legendEntry').find(isMeant);
  // An entry marked as deleted has to go before letters are written, or they would belong to a
  // name that stays hidden. For null an entry with letters goes too, so that one entry remains for
  // this index.
  if (found && (change === null || first(found, 'delete')))
    legend.children.splice(legend.children.indexOf(found), 1);
  if (change === null) {
    // The removal is stated by an entry of its own, because a name without an entry shows as
    // usual.
    const gone = create(c('legendEntry'), {}, [
      create(c('idx'), { val: index }),
      create(c('delete'), { val: 1 }),
    ]);
    insertEntry(legend, gone);
    return;
  }
  // A change without letters ends here, yet it has already brought back a name that was marked as
  // deleted.
  if (!change.font) return;
  const entry =
    elements(legend, 'legendEntry').find(isMeant) ??
    insertEntry(legend, create(c('legendEntry'), {}, [create(c('idx'), { val: index })]));
  writeFont(entry, change.font);
}

function insertEntry(legend: LosslessNode, entry: LosslessNode): LosslessNode {
  const isBefore = (child: LosslessNode | string) =>
    typeof child !== 'string' && /(?:legendPos|legendEntry)$/.test(child.name);
  // Without a match the index is -1, so the entry goes to the front. With `legendPos`,
  // `legendEntry`, `layout` the last match is 1 and the new entry lands at 2, before the layout.
  legend.children.splice(legend.children.findLastIndex(isBefore) + 1, 0, entry);
  return entry;
}

export function changeDataTable(
  plot: LosslessNode,
  change: DataTableChange | null,
  writing: LookWriting,
): void {
  if (change === null) {
    removeChildren(plot, 'dTable');
    return;
  }
  if (!first(plot, 'dTable')) {
    // A new table starts with all borders and keys on; the values of the change are written after
    // this and win over these.
    const shows = ['showHorzBorder', 'showVertBorder', 'showOutline', 'showKeys'];
    const flags = shows.map(name => `<c:${name} val="1"/>`).join('');
    setChild(plot, newElement(`<c:dTable>${flags}${paleLine}${grayText(9)}</c:dTable>`, writing));
  }
  const table = first(plot, 'dTable')!;
  writeValue(table, 'showHorzBorder', change.horizontalLines);
  writeValue(table, 'showVertBorder', change.verticalLines);
  writeValue(table, 'showOutline', change.frame);
  writeValue(table, 'showKeys', change.keys);
  writeFont(table, change.font);
  writeLook(table, change, writing);
}
