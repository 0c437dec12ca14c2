// Lines and bars between the series of a group, such as those between the highest and the lowest value.
import { paleLine } from '#charts/design/axes-for-form.ts';
import type { BetweenBarsChange, ElementLook } from '#charts/edit/element-change.ts';
import { type LookWriting, writeLook } from '#charts/edit/looks.ts';
import { ChartEditError } from '#charts/stored/refused.ts';
import { writeValue } from '#charts/stored/values.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { first, valueIn } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { tr } from '#types/tr.ts';

/**
 * Adds, restyles or takes away the lines and bars that a group draws between its series. Both
 * exported functions go the same way: null removes the element and returns, anything else has the
 * kind of chart checked, puts in a missing element with default content and then writes the look
 * onto it. This table turns the names that callers use into those of the elements.
 */
const stored = { dropLines: 'dropLines', highLowLines: 'hiLowLines', seriesLines: 'serLines' } as const;

export type GroupLines = keyof typeof stored;

/**
 * The patterns match whole element names, so a stacked `bar3DChart` is refused series lines, while
 * a `barChart` gets them with a grouping such as `percentStacked`.
 */
const canHave: Readonly<Record<GroupLines | 'upDownBars', (element: string, grouping: string) => boolean>> = {
  dropLines: element => /^(?:line|area|stock|line3D|area3D)Chart$/.test(element),
  highLowLines: element => /^(?:line|stock)Chart$/.test(element),
  seriesLines: (element, grouping) =>
    element === 'ofPieChart' || (element === 'barChart' && /stacked/i.test(grouping)),
  upDownBars: element => /^(?:line|stock)Chart$/.test(element),
};

/**
 * A group without a grouping is tested with an empty string, so such a `barChart` counts as not
 * stacked.
 */
function assertFitting(group: LosslessNode, what: keyof typeof canHave): void {
  if (!canHave[what](localName(group), valueIn(group, 'grouping') ?? ''))
    throw new ChartEditError(tr('This kind of chart has no such lines.'));
}

export function changeGroupLines(
  group: LosslessNode,
  what: GroupLines,
  change: ElementLook | null,
  writing: LookWriting,
): void {
  const name = stored[what];
  if (change === null) {
    removeChildren(group, name);
    return;
  }
  // Checked before anything is added, so a refused change leaves the group untouched.
  assertFitting(group, what);
  if (!first(group, name)) setChild(group, parseElement(`<c:${name}>${paleLine}</c:${name}>`));
  writeLook(first(group, name)!, change, writing);
}

/** Bars from the first series to the last one; both kinds come and go together. */
export function changeUpDownBars(
  group: LosslessNode,
  name: 'upBars' | 'downBars',
  change: BetweenBarsChange | null,
  writing: LookWriting,
): void {
  if (change === null) {
    removeChildren(group, 'upDownBars');
    return;
  }
  assertFitting(group, 'upDownBars');
  if (!first(group, 'upDownBars'))
    setChild(
      group,
      parseElement('<c:upDownBars><c:gapWidth val="150"/><c:upBars/><c:downBars/></c:upDownBars>'),
    );
  const bars = first(group, 'upDownBars')!;
  writeValue(bars, 'gapWidth', change.gapWidth);
  // Bars that were there before may hold just one of the two kinds.
  if (!first(bars, name)) setChild(bars, parseElement(`<c:${name}/>`));
  writeLook(first(bars, name)!, change, writing);
}
