// Ink: strokes of pens, which a part of their own keeps as points.
import { attr, attrIfAny, child, children, descendants, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { ColorText } from '#drawing/model/paint.ts';
import { withOpacity } from '#drawing/write/color.ts';
import { relationshipIdOf } from '#pptx/reading/package/part-tree.ts';
import type { PartContext } from '#pptx/reading/part-context.ts';
import { element } from '#shapes/older/elements.ts';
import { emuPerPoint } from '#types/units.ts';

type Point = readonly [x: number, y: number];
type Line = readonly Point[];

/** What strokes of one look are drawn with. */
export interface InkPen {
  readonly color: ColorText;
  readonly widthPt: number;
}

/** Thousandths of a centimeter, in which points are counted. */
const emuPerCount = 360;

export const inkIn = (alternate: XmlNode): XmlNode | undefined =>
  child(child(alternate, 'Choice'), 'contentPart');

/** What a slide shows of ink. */
interface ShownInk {
  readonly element: XmlNode;
  /** One for each path of the element's form, where they differ. */
  readonly pens?: readonly InkPen[];
}

/**
 * The strokes as a form without picture, in the place of what stands for them in other programs. That is shown where they
 * can't be read, and where their pen does more than to draw in a color.
 */
export function shownInk(alternate: XmlNode, standIn: XmlNode, context: PartContext): ShownInk {
  const ink = inkIn(alternate);
  const link = ink && context.package.link(context.path, relationshipIdOf(ink));
  const root = link && !link.external ? context.package.tree(link.target) : undefined;
  const place = child(ink, 'xfrm');
  const pens = new Map<string, { readonly pen: InkPen; readonly lines: Line[] }>();
  for (const { pen, lines } of strokesIn(root)) {
    const key = `${pen.color} ${pen.widthPt}`;
    if (!pens.has(key)) pens.set(key, { pen, lines: [] });
    pens.get(key)!.lines.push(...lines);
  }
  const [first, ...others] = pens.values();
  const isPicture = standIn.name === 'pic';
  const hasPicture = isPicture && attrIfAny(child(child(standIn, 'blipFill'), 'blip'), 'embed') !== undefined;
  const isSpecial =
    hasPicture && descendants(root, 'brushProperty').some(each => /^inkEffects$/.test(attr(each, 'name')));
  // A form that was drawn for a single pen says all that the ink does.
  if (!place || !first || isSpecial || (!isPicture && others.length === 0)) return { element: standIn };
  const drawn = [first, ...others];
  const look = element('spPr', {}, [
    place,
    element('custGeom', {}, [
      element(
        'pathLst',
        {},
        outlines(
          drawn.map(({ lines }) => lines),
          child(place, 'ext'),
        ),
      ),
    ]),
    element('noFill'),
    lineOf(first.pen),
  ]);
  return {
    element: {
      ...standIn,
      children: [...standIn.children.filter(({ name }) => name.startsWith('nv')), look],
    },
    ...(others.length > 0 && { pens: drawn.map(({ pen }) => pen) }),
  };
}

/** The strokes in parts that are equally wide. */
function strokesIn(
  root: XmlNode | undefined,
): readonly { readonly pen: InkPen; readonly lines: readonly Line[] }[] {
  const brushes = descendants(root, 'brush').map(brush => [`#${attr(brush, 'id')}`, brushOf(brush)] as const);
  const usual = brushes[0]?.[1] ?? brushOf(undefined);
  const channels = children(descendants(root, 'traceFormat')[0], 'channel');
  const force = channels.findIndex(channel => attr(channel, 'name') === 'F');
  const strongest = numberAttr(channels[force], 'max', 0);
  return descendants(root, 'trace').flatMap(trace => {
    const rows = valuesOf(trace.children[0]?.text ?? '', Math.max(2, channels.length));
    const points = rows.map(([x, y]): Point => [x!, y!]);
    if (points.length === 0) return [];
    const { pen, feelsPressure } = brushes.find(([id]) => id === attr(trace, 'brushRef'))?.[1] ?? usual;
    if (!feelsPressure || force < 2 || strongest <= 0) return [{ pen, lines: [points] }];
    const widths = rows.map(row => widened(pen.widthPt, row[force]! / strongest));
    if (points.length === 1) return [{ pen: { ...pen, widthPt: widths[0]! }, lines: [points] }];
    return points.slice(1).map((point, at) => ({
      pen: { ...pen, widthPt: Math.max(widths[at]!, widths[at + 1]!) },
      lines: [[points[at]!, point]],
    }));
  });
}

/** A pen that is pressed half as hard as it can be draws as wide as it says; in steps that nobody sees. */
const widened = (widthPt: number, pressure: number): number =>
  (widthPt * Math.round(8 * (0.25 + 1.5 * Math.min(1, Math.max(0, pressure))))) / 8;

/**
 * What each channel says at each point of a stroke. A number is a value, or after `'` how much it differs from the one
 * before, or after `"` how much that difference grew; what was said of one point goes for those behind it.
 */
export function valuesOf(trace: string, count: number): (readonly number[])[] {
  const channels = Array.from({ length: count }, () => ({ form: '!', value: 0, step: 0 }));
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
    return channels.map(({ value }) => value);
  });
}

/** The strokes as large as their box, a path for each pen. */
function outlines(pens: readonly (readonly Line[])[], size: XmlNode | undefined): readonly XmlNode[] {
  const all = pens.flat(2);
  const sides = (['cx', 'cy'] as const).map((name, side) => {
    const values = all.map(point => point[side]!);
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
  return pens.map(lines =>
    element(
      'path',
      { w: width, h: height, fill: 'none' },
      lines.flatMap(([first, ...others]) => [
        element('moveTo', {}, [at(first!)]),
        // A dot is a line too short to be seen, with round ends.
        ...(others.length > 0 ? others.map(point => at(point)) : [at(first!, 1)]).map(point =>
          element('lnTo', {}, [point]),
        ),
      ]),
    ),
  );
}

/** Lengths of pens are centimeters, unless they say otherwise. */
const pointsPerUnit: Readonly<Record<string, number>> = { mm: 72 / 25.4, in: 72, pt: 1, himetric: 72 / 2540 };

function brushOf(brush: XmlNode | undefined): { readonly pen: InkPen; readonly feelsPressure: boolean } {
  const properties = children(brush, 'brushProperty');
  const said = new Map(properties.map(each => [attr(each, 'name'), attr(each, 'value')]));
  const unit = attr(
    properties.find(each => attr(each, 'name') === 'width'),
    'units',
  );
  const color = /^#([0-9a-f]{6})$/i.exec(said.get('color') ?? '')?.[0].toLowerCase() ?? '#000000';
  const isHighlighter = said.get('rasterOp') === 'maskPen';
  const width = Number(said.get('width')) * (pointsPerUnit[unit.toLowerCase()] ?? 72 / 2.54);
  const pen = { color: isHighlighter ? withOpacity(color, 0.5) : color, widthPt: width > 0 ? width : 1.5 };
  return { pen, feelsPressure: !isHighlighter && !/^(?:1|true)$/.test(said.get('ignorePressure') ?? '') };
}

const lineOf = ({ color, widthPt }: InkPen): XmlNode => {
  const [, rgb = '000000', alpha] = /^#([0-9a-f]{6})(?:\|alpha=(\d+))?$/i.exec(color) ?? [];
  const fill = element('srgbClr', { val: rgb }, alpha ? [element('alpha', { val: alpha })] : []);
  return element('ln', { w: String(Math.round(widthPt * emuPerPoint) || 1), cap: 'rnd' }, [
    element('solidFill', {}, [fill]),
    element('round'),
  ]);
};
