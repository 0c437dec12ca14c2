// Single values of a chart part: elements that hold nothing but a `val`.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { first, valueIn } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';

/** Programs refuse fractions of these. */
const whole = new Set(
  'gapWidth overlap gapDepth firstSliceAng holeSize bubbleScale secondPieSize explosion size order period rotX rotY depthPercent hPercent perspective lblOffset tickLblSkip tickMarkSkip'.split(
    ' ',
  ),
);

/** Sets the value, takes it away for null, and leaves it where nothing is said. */
export function writeValue(
  parent: LosslessNode,
  name: string,
  value: string | number | boolean | null | undefined,
): void {
  if (value === undefined) return;
  if (value === null) {
    removeChildren(parent, name);
    return;
  }
  const stored = typeof value === 'boolean' ? Number(value) : value;
  const val = typeof stored === 'number' && whole.has(name) ? Math.round(stored) : stored;
  const found = first(parent, name);
  if (found) setAttribute(found, 'val', String(val));
  else setChild(parent, create(sameNamespace(parent, name), { val }));
}

export function writeFormatCode(parent: LosslessNode, code: string | null | undefined): void {
  if (code === undefined) return;
  const linked = code === null;
  const stored = attribute(first(parent, 'numFmt'), 'formatCode') ?? 'General';
  const attributes = { formatCode: code ?? stored, sourceLinked: linked ? 1 : 0 };
  setChild(parent, create(sameNamespace(parent, 'numFmt'), attributes));
}

/** Whether a chart draws hidden cells, too. */
export const showsHidden = (root: LosslessNode): boolean =>
  /^(?:0|false)$/.test(valueIn(first(root, 'chart'), 'plotVisOnly') ?? '');
