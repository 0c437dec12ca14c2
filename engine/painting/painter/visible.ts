// Leaves out what lies above or below the visible part of a page that is painted again and again.
import { remembered } from '#core/lists/remembered.ts';
import { mapBox, transformAffine } from '#painting/scene/affine.ts';
import type { Box, Primitive } from '#types/scene.ts';

/** The tops and bottoms of a list's primitives, in turn. */
const knownSpans = remembered(spansOf);
const painted = new WeakSet<readonly Primitive[]>();

/** Text that runs on far below its shape makes such lists. */
const longList = 2000;

/**
 * The places in the list that may show in the box, in painting order; nothing when all are to be painted. A list
 * is measured only when it is painted a second time, since most of a long document is painted once; but at once where it
 * is longer than any page.
 */
export function sceneCandidates(
  primitives: readonly Primitive[],
  visible: Box,
): readonly number[] | undefined {
  if (!painted.has(primitives) && primitives.length < longList) {
    painted.add(primitives);
    return undefined;
  }
  const own = knownSpans(primitives);
  const bottom = visible.y + visible.height;
  const candidates: number[] = [];
  for (let index = 0; index < primitives.length; index++) {
    if (own[2 * index]! <= bottom && own[2 * index + 1]! >= visible.y) candidates.push(index);
  }
  return candidates;
}

function spansOf(primitives: readonly Primitive[]): Float64Array {
  const all = new Float64Array(2 * primitives.length);
  for (const [index, item] of primitives.entries()) {
    const { y, height } = mapBox(transformAffine(item.transform), reachOf(item));
    all[2 * index] = y;
    all[2 * index + 1] = y + height;
  }
  return all;
}

/** Generous, for whatever an effect adds around an item. */
function reachOf(item: Primitive): Box {
  if (isUnbounded(item)) return { x: -1e9, y: -1e9, width: 2e9, height: 2e9 };
  switch (item.kind) {
    case 'text': {
      const { size } = item.font;
      const width = item.layoutWidth ?? item.text.length * size * 2;
      return { x: item.x - size, y: item.y - 1.5 * size, width: width + 2 * size, height: 2.5 * size };
    }
    case 'line': {
      const { x1, y1, x2, y2, width } = item;
      const [left, top] = [Math.min(x1, x2) - width, Math.min(y1, y2) - width];
      return { x: left, y: top, width: Math.abs(x2 - x1) + 2 * width, height: Math.abs(y2 - y1) + 2 * width };
    }
    default: {
      const room = 8 * ('strokeWidth' in item ? (item.strokeWidth ?? 1) : 1);
      return {
        x: item.x - room,
        y: item.y - room,
        width: item.width + 2 * room,
        height: item.height + 2 * room,
      };
    }
  }
}

/** Shared effects are worked out from all their items, and outlines may leave their box. */
function isUnbounded(item: Primitive): boolean {
  if (item.rasterGroup || item.kind === 'path') return true;
  if (item.kind === 'image')
    return Boolean(item.reflection || item.shapeSoftEdge || item.cast || item.innerShadow || item.upright);
  if (item.kind !== 'text') return false;
  const { shadow, reflection, glow } = item.font;
  return Boolean(item.shapeReflection || shadow || reflection || glow);
}
