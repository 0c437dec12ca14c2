// Where a diagram shows its items, for editors in which its shapes are no objects of their own.
import { attr, child, descendants, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { Box } from '#types/scene.ts';

export interface ItemBox {
  readonly item: string;
  /** In fractions of the diagram's frame. */
  readonly box: Box;
  /** As it is drawn. */
  readonly shape: XmlNode;
}

/** Back to front. `drawing` is the saved one, and `frame` the size of the diagram in EMU. */
export function itemBoxes(
  data: XmlNode,
  drawing: XmlNode,
  frame: { readonly width: number; readonly height: number },
): readonly ItemBox[] {
  const points = new Map(descendants(data, 'pt').map(point => [attr(point, 'modelId'), point]));
  return descendants(drawing, 'sp').flatMap(shape => {
    const set = child(points.get(attr(shape, 'modelId')), 'prSet');
    const item = attr(set, 'presAssocID');
    const properties = child(shape, 'spPr');
    const isItem = ['', 'node', 'asst'].includes(attr(points.get(item), 'type')) && points.has(item);
    const isSeen = child(shape, 'txBody') !== undefined || child(properties, 'noFill') === undefined;
    const box = isItem && isSeen ? boxOf(child(properties, 'xfrm'), frame) : undefined;
    return box ? [{ item, box, shape }] : [];
  });
}

/** Upright, in fractions of the frame. */
export function boxOf(
  transform: XmlNode | undefined,
  frame: { readonly width: number; readonly height: number },
): Box | undefined {
  const [off, ext] = [child(transform, 'off'), child(transform, 'ext')];
  if (!off || !ext) return undefined;
  const isOnSide = Math.abs((Math.abs(numberAttr(transform, 'rot', 0) / 60_000) % 180) - 90) < 45;
  const [cx, cy] = [numberAttr(ext, 'cx', 0), numberAttr(ext, 'cy', 0)];
  const [width, height] = isOnSide ? [cy, cx] : [cx, cy];
  return {
    x: (numberAttr(off, 'x', 0) + (cx - width) / 2) / frame.width,
    y: (numberAttr(off, 'y', 0) + (cy - height) / 2) / frame.height,
    width: width / frame.width,
    height: height / frame.height,
  };
}
