// Ink: strokes of pens, which a part of their own keeps as points.
import { attr, attrIfAny, child, children, descendants, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { relationshipIdOf } from '#pptx/reading/package/part-tree.ts';
import type { PartContext } from '#pptx/reading/part-context.ts';
import { element } from '#shapes/older/elements.ts';

type Point = readonly [x: number, y: number];

/** Thousandths of a centimeter, in which points are counted. */
const emuPerCount = 360;

export const inkIn = (alternate: XmlNode): XmlNode | undefined =>
  child(child(alternate, 'Choice'), 'contentPart');

/**
 * The picture that stands for the ink of an `AlternateContent`. Some files keep none: it is then a form without picture,
 * whose outline is the strokes, all in the pen of the first.
 */
export function pictureOfInk(alternate: XmlNode, picture: XmlNode, context: PartContext): XmlNode {
  const ink = inkIn(alternate);
  if (!ink || attrIfAny(child(child(picture, 'blipFill'), 'blip'), 'embed')) return picture;
  const link = context.package.link(context.path, relationshipIdOf(ink));
  const root = link && !link.external ? context.package.tree(link.target) : undefined;
  const traces = descendants(root, 'trace');
  const strokes = traces
    .map(({ children: [points] }) => pointsOf(points?.text ?? ''))
    .filter(each => each[0]);
  const place = child(ink, 'xfrm');
  if (!place || strokes.length === 0) return picture;
  const look = element('spPr', {}, [
    place,
    element('custGeom', {}, [element('pathLst', {}, [outline(strokes, child(place, 'ext'))])]),
    element('noFill'),
    penOf(descendants(root, 'brush'), attr(traces[0], 'brushRef')),
  ]);
  return { ...picture, children: [...picture.children.filter(({ name }) => name.startsWith('nv')), look] };
}

/**
 * The points of a stroke. A number is a value, or after `'` how much it differs from the one before, or after `"` how much
 * that difference grew; what was said of one point goes for those behind it.
 */
export function pointsOf(trace: string): Point[] {
  const channels = [0, 1].map(() => ({ form: '!', value: 0, step: 0 }));
  const points = trace.split(',').filter(point => /\d/.test(point));
  return points.map(point => {
    const numbers = [...point.matchAll(/([!'"]?)\s*(-?(?:\d+\.?\d*|\.\d+))/g)];
    for (const [at, channel] of channels.entries()) {
      const [, form, number] = numbers[at] ?? [];
      if (number === undefined) continue;
      channel.form = form || channel.form;
      const before = channel.value;
      if (channel.form === '!') channel.value = Number(number);
      else channel.value += Number(number) + (channel.form === '"' ? channel.step : 0);
      channel.step = channel.value - before;
    }
    return [channels[0]!.value, channels[1]!.value];
  });
}

/** The strokes as large as their box. */
function outline(strokes: readonly Point[][], size: XmlNode | undefined): XmlNode {
  const sides = (['cx', 'cy'] as const).map((name, side) => {
    const values = strokes.flat().map(point => point[side]!);
    const [from, to] = values.reduce(([low, high], each) => [Math.min(low, each), Math.max(high, each)], [
      Infinity,
      -Infinity,
    ] as Point);
    const length = numberAttr(size, name, 0);
    return { from, length, scale: to > from && length > 0 ? length / (to - from) : emuPerCount };
  });
  const at = (point: Point, further = 0) => {
    const [x, y] = sides.map(({ from, scale }, side) => Math.round((point[side]! - from) * scale));
    return element('pt', { x: String(x! + further), y: String(y) });
  };
  const [width, height] = sides.map(({ length }) => String(length)) as [string, string];
  return element(
    'path',
    { w: width, h: height, fill: 'none' },
    strokes.flatMap(([first, ...others]) => [
      element('moveTo', {}, [at(first!)]),
      // A dot is a line too short to be seen, with round ends.
      ...(others.length > 0 ? others.map(point => at(point)) : [at(first!, 1)]).map(point =>
        element('lnTo', {}, [point]),
      ),
    ]),
  );
}

function penOf(brushes: readonly XmlNode[], reference: string): XmlNode {
  const brush = brushes.find(each => `#${attr(each, 'id')}` === reference) ?? brushes[0];
  const said = new Map(
    children(brush, 'brushProperty').map(each => [attr(each, 'name'), attr(each, 'value')]),
  );
  const color = /^#([0-9a-f]{6})$/i.exec(said.get('color') ?? '')?.[1] ?? '000000';
  const isHighlighter = said.get('rasterOp') === 'maskPen';
  return element(
    'ln',
    { w: String(Math.round(Number(said.get('width') ?? 0.05) * 360_000) || 1), cap: 'rnd' },
    [
      element('solidFill', {}, [
        element('srgbClr', { val: color }, isHighlighter ? [element('alpha', { val: '50000' })] : []),
      ]),
      element('round'),
    ],
  );
}
