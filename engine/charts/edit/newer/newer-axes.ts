// The axes of newer charts: their scale, names, ticks and gridlines.
import { assertScale } from '#charts/edit/axes.ts';
import type { AxisChange, ElementLook } from '#charts/edit/element-change.ts';
import { type LookWriting, writeFont, writeLook, writeRotation } from '#charts/edit/looks.ts';
import { cannotChange } from '#charts/stored/refused.ts';
import { writeFormatCode } from '#charts/stored/values.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { ensureChild, removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { writeAttribute } from './newer-values.ts';

/** As the chart's record has them: that of the names, that of the values, and that of their shares. */
export function newerAxes(root: LosslessNode): readonly (LosslessNode | undefined)[] {
  const all = elements(first(first(root, 'chart'), 'plotArea')!, 'axis');
  // The first place belongs to the axis of the names even when there is none. A chart with only an
  // axis of values gives `[undefined, axis]`, so values keep index 1 and shares index 2.
  return [all.find(axis => first(axis, 'catScaling')), ...all.filter(axis => first(axis, 'valScaling'))];
}

const unknown = ['logBase', 'reversed', 'displayUnits', 'crossing'] as const;

export function changeNewerAxis(
  axis: LosslessNode | undefined,
  change: AxisChange | null,
  writing: LookWriting,
): void {
  // A null for one of the unknown keys is refused too. A missing axis is an error even when it is
  // to be removed, unlike with gridlines.
  if (!axis || unknown.some(key => change?.[key] !== undefined)) throw cannotChange();
  // Which side they stand on follows from the kind.
  if (change?.labels === 'high' || change?.labels === 'low') throw cannotChange();
  if (change === null) {
    // The axis is hidden rather than removed, so its scale is kept and the positions in
    // `newerAxes` do not move.
    writeAttribute(axis, 'hidden', true);
    return;
  }
  // An empty change asks for the axis itself: it drops `hidden` and brings the tick labels back.
  const isAsked = Object.keys(change).length === 0;
  if (change.hidden !== undefined || isAsked) writeAttribute(axis, 'hidden', change.hidden || null);
  const scaling = first(axis, 'valScaling');
  if (scaling) {
    for (const key of ['max', 'min', 'majorUnit', 'minorUnit'] as const)
      writeAttribute(scaling, key, change[key]);
    // The limits are read back after writing, so a change that gives only `min` is checked
    // together with the `max` that was stored before.
    assertScale(change, { min: attribute(scaling, 'min'), max: attribute(scaling, 'max') });
  }
  writeTicks(axis, 'majorTickMarks', change.majorTicks);
  writeTicks(axis, 'minorTickMarks', change.minorTicks);
  // Labels and ticks have no value for "none" here; the absence of the element says it.
  if (change.labels === 'none') removeChildren(axis, 'tickLabels');
  else if (change.labels || isAsked) ensureChild(axis, 'tickLabels');
  writeFormatCode(axis, change.numberFormat);
  writeFont(axis, change.font);
  writeRotation(axis, change.rotation);
  writeLook(axis, change, writing);
}

function writeTicks(axis: LosslessNode, name: string, type: AxisChange['majorTicks']): void {
  if (type === undefined) return;
  if (type === 'none') removeChildren(axis, name);
  else setChild(axis, create(sameNamespace(axis, name), { type }));
}

export function changeNewerGridlines(
  axis: LosslessNode | undefined,
  name: 'majorGridlines' | 'minorGridlines',
  change: ElementLook | null,
  writing: LookWriting,
): void {
  if (change === null) {
    // Without an axis there are no gridlines to take out, so this is no error, while asking for
    // some is.
    if (axis) removeChildren(axis, name);
    return;
  }
  if (!axis) throw cannotChange();
  // The element alone turns the gridlines on, so an empty change shows them without a look of
  // their own.
  writeLook(ensureChild(axis, name), change, writing);
}
