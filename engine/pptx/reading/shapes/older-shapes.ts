// Shapes of older programs (VML) as slides store shapes of their own.
import { attr, attrIfAny, childElements, descendants, type XmlNode } from '#core/xml/node.ts';
import { element } from '#shapes/older/elements.ts';
import { vmlShapeProperties } from '#shapes/older/shape-look.ts';
import { numberPair, vmlNumber, vmlRotation, vmlStyleOf } from '#shapes/older/style.ts';
import { turnOfOlder } from '#shapes/older/turn.ts';
import type { Box } from '#types/scene.ts';
import { emuPerPoint } from '#types/units.ts';

const emu = (points: number) => String(Math.round(points * emuPerPoint));

/** An older shape in a box in points. `text` is its `txBody`. */
export function shapeFromOlder(
  shape: XmlNode,
  { x, y, width, height }: Box,
  id: number,
  type?: XmlNode,
  text?: XmlNode,
): XmlNode {
  const { rotation, flipH, flipV } = turnOfOlder(vmlStyleOf(shape));
  // Turns are stored in 60,000ths of a degree, so 45 becomes 2,700,000. A zero turn is left out.
  const turns = {
    ...(rotation && { rot: String(Math.round(rotation * 60_000)) }),
    ...(flipH && { flipH: '1' }),
    ...(flipV && { flipV: '1' }),
  };
  const place = element('xfrm', turns, [
    element('off', { x: emu(x), y: emu(y) }),
    element('ext', { cx: emu(width), cy: emu(height) }),
  ]);
  // The place made above is the one that counts; a second `xfrm` from the look would contradict
  // it.
  const look = vmlShapeProperties(shape, type, width, height).children.filter(each => each.name !== 'xfrm');
  const name = element('cNvPr', { id: String(id), name: attr(shape, 'id') });
  const properties = element('spPr', {}, [place, ...look]);
  return element('sp', {}, [element('nvSpPr', {}, [name]), properties, ...(text ? [text] : [])]);
}

/** Invisible shapes around a diagram only hold it together. */
const isDrawn = (shape: XmlNode) =>
  ['shape', 'rect', 'roundrect', 'oval'].includes(shape.name) && !/_t75$/.test(attr(shape, 'type'));

/**
 * The members of a group as an `spTree` that fills a frame of that size in EMU. `textOf` gives the letters of a shape,
 * which stand in its middle.
 */
export function treeFromOlderGroup(
  group: XmlNode,
  frame: { readonly width: number; readonly height: number },
  textOf: (shape: XmlNode) => string | undefined,
): XmlNode {
  const [width, height] = numberPair(attrIfAny(group, 'coordsize'), [1000, 1000]);
  const [left, top] = numberPair(attrIfAny(group, 'coordorigin'), [0, 0]);
  // Points for each unit of the group: a frame of 2,540,000 EMU is 200 points wide, so 2,000 units
  // across give 0.1.
  const [across, down] = [frame.width / emuPerPoint / width, frame.height / emuPerPoint / height];
  const types = new Map(descendants(group, 'shapetype').map(type => [attr(type, 'id'), type]));
  // A missing, zero or unreadable size falls back to the usual one.
  const letters = Number(attr(descendants(group, 'diagram')[0], 'dgmfontsize')) || usualSize;
  // Direct members only; what a nested group holds isn't taken.
  const shapes = childElements(group).filter(isDrawn);
  return element(
    'spTree',
    {},
    shapes.map((shape, at) => {
      const style = vmlStyleOf(shape);
      const number = (name: string) => vmlNumber(style.get(name)) ?? 0;
      // True for turns strictly between 45 and 135 degrees, and likewise half a turn further: 90
      // and 270 are on their side, 45 is not.
      const isOnSide = Math.abs(Math.abs(vmlRotation(style.get('rotation')) % 180) - 90) < 45;
      const [wide, high] = [number('width'), number('height')];
      // Width and height are those before the turn. On its side a shape's width runs down the
      // frame and takes that scale: with scales 0.1 across and 0.2 down, 500 by 100 units become
      // 100 by 10 points.
      const size = {
        width: wide * (isOnSide ? down : across),
        height: high * (isOnSide ? across : down),
      };
      const middle = [number('left') + wide / 2 - left, number('top') + high / 2 - top] as const;
      // Placed from the middle, which a turn leaves where it is; scaling the left corner would
      // shift shapes whose scales are swapped.
      const box = {
        x: middle[0] * across - size.width / 2,
        y: middle[1] * down - size.height / 2,
        ...size,
      };
      const text = textOf(shape);
      // Shapes refer to their type as `#id`, while the map has the bare id.
      const type = types.get(attr(shape, 'type').replace('#', ''));
      // Ids count from 1 within this tree. Missing or empty text gives no `txBody`.
      return shapeFromOlder(shape, box, at + 1, type, text ? centered(text, letters) : undefined);
    }),
  );
}

const usualSize = 12;

function centered(text: string, size: number): XmlNode {
  const letters = element('t', {}, [{ name: '#text', attributes: {}, children: [], text }]);
  // `sz` is in hundredths of a point: 12 becomes 1200.
  const paragraph = element('p', {}, [
    element('pPr', { algn: 'ctr' }),
    element('r', {}, [element('rPr', { sz: String(size * 100) }), letters]),
  ]);
  // Without insets or wrapping, letters wider than their shape stay on one line around its middle.
  const insets = { lIns: '0', tIns: '0', rIns: '0', bIns: '0' };
  return element('txBody', {}, [element('bodyPr', { anchor: 'ctr', wrap: 'none', ...insets }), paragraph]);
}
