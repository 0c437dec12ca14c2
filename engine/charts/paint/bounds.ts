// The box around primitives that were painted.
import { intersectBox, mapBox, transformAffine } from '#painting/scene/affine.ts';
import type { Box, Primitive } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

/** Around what shows of all primitives from the given one on, without what effects add; nothing where there is none. */
export function boundsOf(
  primitives: readonly Primitive[],
  first: number,
  measure: TextMeasurer,
): Box | undefined {
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  for (let index = first; index < primitives.length; index++) {
    const item = primitives[index]!;
    // Shadows and glows have no source.
    if (!item.source) continue;
    const box = intersectBox(item.clip, mapBox(transformAffine(item.transform), boxOf(item, measure)));
    left = Math.min(left, box.x);
    top = Math.min(top, box.y);
    right = Math.max(right, box.x + box.width);
    bottom = Math.max(bottom, box.y + box.height);
  }
  return left <= right ? { x: left, y: top, width: right - left, height: bottom - top } : undefined;
}

function boxOf(item: Primitive, measure: TextMeasurer): Box {
  if (item.kind === 'line') {
    const { x1, x2, y1, y2 } = item;
    return { x: Math.min(x1, x2), y: Math.min(y1, y2), width: Math.abs(x2 - x1), height: Math.abs(y2 - y1) };
  }
  if (item.kind === 'text') {
    const { text, font, x, y } = item;
    return { x, y: y - font.size * 0.95, width: measure.measure(text, font), height: font.size * 1.2 };
  }
  return item;
}
