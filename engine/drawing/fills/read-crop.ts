// What a picture's frame leaves out of it.
import { child, type XmlNode } from '#core/xml/node.ts';
import { readRelativeRect } from '#drawing/model/attribute-values.ts';
import type { RelativeRect } from '#drawing/model/paint.ts';

/**
 * Shares of the picture that are cut off at each side of its frame; negative ones where it doesn't reach that far. Nothing
 * for a picture that is shown as it is. Files may also say it the other way round: which part of the frame is filled.
 */
export function readCrop(blipFill: XmlNode | undefined): RelativeRect | undefined {
  const [cut, filled] = [child(blipFill, 'srcRect'), child(child(blipFill, 'stretch'), 'fillRect')];
  const crop = { left: 0, top: 0, right: 0, bottom: 0, ...(cut && readRelativeRect(cut)) };
  const insets = filled && readRelativeRect(filled);
  const [left, right] = along([crop.left, crop.right], [insets?.left, insets?.right]);
  const [top, bottom] = along([crop.top, crop.bottom], [insets?.top, insets?.bottom]);
  return left || right || top || bottom ? { left, top, right, bottom } : undefined;
}

type Pair<Value> = readonly [before: Value, after: Value];

function along([before, after]: Pair<number>, [from = 0, to = 0]: Pair<number | undefined>): Pair<number> {
  const filled = 1 - from - to;
  if (filled <= 0 || filled === 1) return [before, after];
  const shown = (1 - before - after) / filled;
  return [before - from * shown, after - to * shown];
}
