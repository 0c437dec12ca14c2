// Writes lines as DrawingML: around shapes, along paths, around letters and table cells.

import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { LineEnd, Outline } from '#drawing/model/paint.ts';
import { makeColorElement } from './color.ts';
import { gradientStopList } from './fill.ts';

/** What is to change of a line: a field that is missing stays as it is, null takes it away. */
export type OutlineChange = { readonly [Key in keyof Outline]?: Outline[Key] | null };

/** The line's element after a change; `existing` is the one that stands there now. */
export function outlineElement(
  change: OutlineChange,
  existing?: LosslessNode,
  name = existing?.name ?? 'a:ln',
): LosslessNode {
  // The change is made on a copy, so `existing` stays untouched and the caller has to put the
  // returned element in place. `name` counts only when a new line is made.
  const line = existing === undefined ? create(name) : cloneTree(existing);
  // Points become EMU at 12,700 each: 1.5 pt gives 19050. A negative width is written as 0.
  setOrRemove(line, 'w', change.widthPt, width => String(Math.max(0, Math.round(width * 12_700))));
  setOrRemove(line, 'cap', change.lineCap, String);
  setOrRemove(line, 'cmpd', change.compound, String);
  setOrRemove(line, 'algn', change.alignment, String);
  writePaint(line, change);
  writeDash(line, change);
  writeJoin(line, change);
  writeEnd(line, 'headEnd', change.headEnd);
  writeEnd(line, 'tailEnd', change.tailEnd);
  return line;
}

/** Sets an attribute, takes it away for null, and leaves it for a missing value. */
function setOrRemove<Value>(
  node: LosslessNode,
  name: string,
  value: Value | null | undefined,
  written: (value: Value) => string,
): void {
  if (value === null) removeAttribute(node, name);
  else if (value !== undefined) setAttribute(node, name, written(value));
}

/**
 * The first paint that applies wins: none, then a gradient, then a color. A gradient of fewer than
 * two stops falls through to the color.
 */
function writePaint(line: LosslessNode, { none, color, gradientStops, gradientAngle }: OutlineChange): void {
  if (none) {
    setChild(line, create('a:noFill'));
    return;
  }
  if (gradientStops && gradientStops.length > 1) {
    // The angle is brought into 0 to 360 first, so -90 becomes 270 and is written as 16,200,000.
    // Without an angle the gradient spreads in a circle from the middle.
    const direction =
      typeof gradientAngle === 'number'
        ? create('a:lin', { ang: Math.round((((gradientAngle % 360) + 360) % 360) * 60_000), scaled: 1 })
        : create('a:path', { path: 'circle' }, [
            create('a:fillToRect', { l: 50_000, t: 50_000, r: 50_000, b: 50_000 }),
          ]);
    setChild(line, create('a:gradFill', {}, [gradientStopList(gradientStops), direction]));
    return;
  }
  if (color) {
    setChild(line, create('a:solidFill', {}, [makeColorElement(color)]));
    return;
  }
  if (color === null) removeChildren(line, 'solidFill');
}

function writeDash(line: LosslessNode, { dashStyle, customDash }: OutlineChange): void {
  // A custom dash goes before a named one. Lengths are written in 100,000ths, so a dash of 3
  // becomes 300,000.
  if (customDash) {
    const stops = customDash.map(({ dash, space }) =>
      create('a:ds', { d: Math.round(dash * 100_000), sp: Math.round(space * 100_000) }),
    );
    setChild(line, create('a:custDash', {}, stops));
  } else if (dashStyle) setChild(line, create('a:prstDash', { val: dashStyle }));
  else if (dashStyle === null || customDash === null) removeChildren(line, 'prstDash');
}

function writeJoin(line: LosslessNode, { lineJoin, miterLimit }: OutlineChange): void {
  if (lineJoin === null) {
    removeChildren(line, 'round');
    return;
  }
  // A limit that comes without a join applies only where the line already has a miter; it doesn't
  // turn another join into one.
  const isMiter = lineJoin === 'miter' || (lineJoin === undefined && first(line, 'miter') !== undefined);
  // With neither a join nor a limit given, an existing miter is left alone. A null limit falls
  // back to 800,000, as a missing one does beside an explicit miter.
  if (isMiter && (lineJoin || miterLimit !== undefined))
    setChild(line, create('a:miter', { lim: miterLimit ?? 800_000 }));
  else if (lineJoin) setChild(line, create(`a:${lineJoin}`));
}

/**
 * The element is built from `end` alone, so attributes of the former end that `end` doesn't name
 * are not carried over.
 */
function writeEnd(line: LosslessNode, name: string, end: LineEnd | null | undefined): void {
  if (end === null) removeChildren(line, name);
  else if (end !== undefined) setChild(line, create(`a:${name}`, { ...end }));
}
