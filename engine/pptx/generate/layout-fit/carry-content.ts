// Moves and scales stored content from one area into another.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { scaleTextStyleAttributes } from '#pptx/building/slide-size/fit-frames.ts';
import { transformOf } from '#shapes/place/write-box.ts';
import { emuPerPoint } from '#types/units.ts';
import type { Bounds } from './bounds.ts';

/** A position is scaled, then moved by points; a size is only scaled. */
export interface ContentTransform {
  readonly scale: number;
  readonly offsetX: number;
  readonly offsetY: number;
}

export interface Alignment {
  readonly horizontal?: 'left' | 'center' | 'right';
  readonly vertical?: 'top' | 'center' | 'bottom';
}

/** Smaller text can't be read any more. */
const minScale = 0.4;

/** What fits one area into another; nothing when there is nothing worth moving. Content shrinks, and never grows. */
export function calculateContentAreaRemapping(
  source: Bounds,
  dest: Bounds,
  { horizontal = 'left', vertical = 'top' }: Alignment = {},
): ContentTransform | undefined {
  if (Math.min(source.width, source.height, dest.width, dest.height) <= 0) return undefined;
  const scale = Math.max(minScale, Math.min(1, dest.width / source.width, dest.height / source.height));
  const share = { left: 0, top: 0, center: 0.5, right: 1, bottom: 1 };
  const offsetX = dest.left - source.left * scale + share[horizontal] * (dest.width - source.width * scale);
  const offsetY = dest.top - source.top * scale + share[vertical] * (dest.height - source.height * scale);
  const stays = Math.abs(scale - 1) < 0.001 && Math.abs(offsetX) < 1 && Math.abs(offsetY) < 1;
  return stays ? undefined : { scale, offsetX, offsetY };
}

const shapeNames = new Set(['sp', 'pic', 'graphicFrame', 'grpSp', 'cxnSp']);

/** A shape's text in its new place: text, cells and the members of a group shrink with it. */
export function transformSingleShape(shape: LosslessNode, transform: ContentTransform): string {
  if (localName(shape) === 'AlternateContent') {
    for (const branch of elements(shape))
      for (const each of elements(branch)) if (shapeNames.has(localName(each))) place(each, transform);
  } else place(shape, transform);
  const text = serialize(shape);
  return transform.scale === 1 ? text : scaleTextStyleAttributes(text, transform.scale);
}

function place(shape: LosslessNode, { scale, offsetX, offsetY }: ContentTransform): void {
  const frame = transformOf(shape);
  const change = (node: LosslessNode | undefined, name: string, offset = 0) => {
    const value = Number(attribute(node, name) ?? Number.NaN);
    if (node && Number.isFinite(value))
      setAttribute(node, name, String(Math.round(value * scale) + Math.round(offset * emuPerPoint)));
  };
  change(first(frame, 'off'), 'x', offsetX);
  change(first(frame, 'off'), 'y', offsetY);
  change(first(frame, 'ext'), 'cx');
  change(first(frame, 'ext'), 'cy');
  if (localName(shape) !== 'graphicFrame') return;
  for (const column of walk(shape, 'gridCol')) change(column, 'w');
  for (const row of walk(shape, 'tr')) change(row, 'h');
}
