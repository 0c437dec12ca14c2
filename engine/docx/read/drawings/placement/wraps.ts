// How text keeps clear of a floating drawing.
import { attr, attrIfAny, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { EffectExtent, Placement } from '#docx/model/drawing.ts';
import { emuPerPoint } from '#types/units.ts';

const points = (node: XmlNode | undefined, name: string) => numberAttr(node, name, 0) / emuPerPoint;

/** How far a floating drawing's effects reach beyond its frame; nothing when they don't, or when it is damaged. */
const anchorEffectExtent = (positioning: XmlNode | undefined): EffectExtent | undefined =>
  positioning?.name === 'anchor' ? effectExtent(positioning) : undefined;

/** The same for a drawing in the line, which takes that room there too. */
export const inlineEffectExtent = (positioning: XmlNode | undefined): EffectExtent | undefined =>
  positioning?.name === 'inline' ? effectExtent(positioning) : undefined;

function effectExtent(positioning: XmlNode): EffectExtent | undefined {
  const node = child(positioning, 'effectExtent');
  if (node === undefined) return undefined;
  const side = (name: string) => Number(attrIfAny(node, name) ?? 0) / emuPerPoint;
  const extent = { left: side('l'), top: side('t'), right: side('r'), bottom: side('b') };
  const sides = Object.values(extent);
  return sides.every(each => each >= 0 && Number.isFinite(each)) && sides.some(each => each > 0)
    ? extent
    : undefined;
}

const WRAPS = ['wrapSquare', 'wrapTight', 'wrapThrough', 'wrapTopAndBottom'] as const;
const SIDES = new Set(['left', 'right', 'largest']);

/** Sides and distances of the text; an empty record for a drawing that text runs under or over. */
export function anchorWrapGeometry(
  positioning: XmlNode | undefined,
): Pick<Placement, 'wrapText' | 'wrapEffect' | 'wrapDistance' | 'wrapPolygon'> {
  const wrap = WRAPS.map(name => child(positioning, name)).find(each => each !== undefined);
  if (wrap === undefined) return {};
  const effect = anchorEffectExtent(positioning);
  const sides = attr(wrap, 'wrapText');
  const polygon = wrapPolygon(child(wrap, 'wrapPolygon'));
  return {
    ...(wrap.name !== 'wrapTopAndBottom' && { wrapText: SIDES.has(sides) ? sides : 'bothSides' }),
    ...(effect && { wrapEffect: effect }),
    wrapDistance: {
      top: points(positioning, 'distT'),
      right: points(positioning, 'distR'),
      bottom: points(positioning, 'distB'),
      left: points(positioning, 'distL'),
    },
    ...(polygon && { wrapPolygon: polygon }),
  };
}

/** A polygon's points count 21600 to the frame's width and height. */
function wrapPolygon(node: XmlNode | undefined): Placement['wrapPolygon'] {
  const corners = [...children(node, 'start'), ...children(node, 'lineTo')];
  if (corners.length < 3) return undefined;
  return corners.map(each => [numberAttr(each, 'x', 0) / 21600, numberAttr(each, 'y', 0) / 21600] as const);
}
