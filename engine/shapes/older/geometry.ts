// The outlines of older shapes as DrawingML geometry, which the shared painter draws.
import { attr, attrIfAny, child, type XmlNode } from '#core/xml/node.ts';
import { element } from './elements.ts';
import { type VmlMetrics, vmlFormulaContext } from './paths/formulas.ts';
import { parseVmlPath } from './paths/path-parser.ts';
import { presetBySpt, shapeTypeNumber } from './standard-types.ts';
import { numberPair, vmlFraction } from './style.ts';

/**
 * Turns shape elements into DrawingML geometry. vmlGeometry chooses by element name: simple ones
 * become presets, polylines an outline of their points, and general shapes go through
 * shapeGeometry, which weighs an own path, the preset of the type's number and the type's path.
 * Paths are parsed with their formulas filled in, then shifted so that the coordinate origin lies
 * at 0,0. The box functions measure lines and polylines in whatever unit the caller's reader
 * returns; undefined means that nothing can be drawn or measured.
 */
type Maybe = XmlNode | undefined;

/** A path stands on the shape or in its `path` element. */
const pathOf = (shape: Maybe) =>
  attrIfAny(shape, 'path') || attrIfAny(child(shape, 'path'), 'v') || undefined;

/** The outline that a shape's path draws, its own or its type's. */
function vmlCustomGeometry(shape: XmlNode, shapetype: Maybe, metrics?: VmlMetrics): Maybe {
  const path = pathOf(shape) ?? pathOf(shapetype);
  if (path === undefined) return undefined;
  // An empty attribute counts as missing, so the type's value takes its place.
  const inherited = (name: string) => attrIfAny(shape, name) || attrIfAny(shapetype, name);
  const size = numberPair(inherited('coordsize'), [1000, 1000]);
  const origin = numberPair(inherited('coordorigin'), [0, 0]);
  // A coordinate space without width or height can't be scaled to the shape.
  if (size[0] <= 0 || size[1] <= 0) return undefined;
  const segments = parseVmlPath(path, vmlFormulaContext(shape, shapetype, size, origin, metrics));
  if (segments === undefined) return undefined;
  const whole = (value: number) => String(Math.round(value));
  // Points are taken relative to the origin: with an origin of -500,-500 the point 0,0 is written
  // as 500,500. Fill and stroke are written only where a sub-path turns them off.
  const paths = segments.map(({ fill, stroke, commands }) =>
    element(
      'path',
      {
        w: whole(size[0]),
        h: whole(size[1]),
        ...(!fill && { fill: 'none' }),
        ...(!stroke && { stroke: '0' }),
      },
      commands.map(({ kind, points }) =>
        element(
          kind,
          {},
          points.map(([x, y]) => element('pt', { x: whole(x - origin[0]), y: whole(y - origin[1]) })),
        ),
      ),
    ),
  );
  return element('custGeom', {}, [
    ...['avLst', 'gdLst', 'ahLst', 'cxnLst'].map(name => element(name)),
    element('rect', { l: 'l', t: 't', r: 'r', b: 'b' }),
    element('pathLst', {}, paths),
  ]);
}

function preset(name: string, guides: readonly (readonly [string, string])[] = []): XmlNode {
  const list = guides.map(([guide, formula]) => element('gd', { name: guide, fmla: formula }));
  return element('prstGeom', { prst: name }, [element('avLst', {}, list)]);
}

/** The geometry that a shape draws; nothing for elements and paths that draw none. */
export function vmlGeometry(shape: XmlNode, shapetype: Maybe, metrics?: VmlMetrics): Maybe {
  switch (shape.name) {
    case 'rect':
      return preset('rect');
    case 'oval':
      return preset('ellipse');
    case 'line':
      return preset('line');
    case 'roundrect': {
      // An arcsize of 0.2 becomes the guide 10000, one of 0.5 becomes 25000.
      const arc = vmlFraction(attrIfAny(shape, 'arcsize')) ?? 0.2;
      return preset('roundRect', [['adj', `val ${Math.round(arc * 50000)}`]]);
    }
    case 'polyline':
      return polylineGeometry(shape);
    case 'shape':
      return shapeGeometry(shape, shapetype, metrics);
    default:
      return undefined;
  }
}

function shapeGeometry(shape: XmlNode, shapetype: Maybe, metrics: VmlMetrics | undefined): Maybe {
  // An own path decides alone: if it can't be parsed, the shape has no geometry and no preset
  // steps in.
  if (pathOf(shape) !== undefined) return vmlCustomGeometry(shape, shapetype, metrics);
  const name = presetBySpt.get(shapeTypeNumber(shape, shapetype));
  // Commas and blanks alone, as in ", ,", adjust nothing.
  const adjusted = /[^,\s]/.test(attr(shape, 'adj'));
  if (name !== undefined && !adjusted) return preset(name);
  // The preset is written without guides, so adjustments show only when the type's path is
  // computed with them. The plain preset remains for types whose path is missing or can't be
  // parsed.
  const custom = shapetype && vmlCustomGeometry(shape, shapetype, metrics);
  return custom ?? (name === undefined ? undefined : preset(name));
}

export interface VmlLineBox {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  readonly flipH: boolean;
  readonly flipV: boolean;
}

export type VmlLengthReader = (text: string) => number | undefined;

/** The box that a line runs through, from its start corner by way of the flips. */
export function vmlLineBox(line: XmlNode, length: VmlLengthReader): VmlLineBox | undefined {
  const point = (name: string, usual: string) => {
    // A blank attribute takes the usual point and a blank part is 0, but a part without its comma
    // is unknown: "5," has a second coordinate, "5" has none and leaves the line without a box.
    const parts = (attr(line, name).trim() || usual).split(',');
    return [0, 1].map(at => (parts[at] === undefined ? undefined : length(parts[at]!.trim() || '0')));
  };
  const [x0, y0] = point('from', '0,0');
  const [x1, y1] = point('to', '10,10');
  if (x0 === undefined || y0 === undefined || x1 === undefined || y1 === undefined) return undefined;
  // From 10,20 to 4,50 gives x 4, y 20, width 6 and height 30 with flipH set, as the line runs
  // leftwards.
  return {
    x: Math.min(x0, x1),
    y: Math.min(y0, y1),
    width: Math.abs(x1 - x0),
    height: Math.abs(y1 - y0),
    flipH: x1 < x0,
    flipV: y1 < y0,
  };
}

function polylinePoints(shape: XmlNode, length: VmlLengthReader): (readonly [number, number])[] | undefined {
  const values = attr(shape, 'points')
    .trim()
    .split(/[\s,]+/)
    .map(length);
  // A line needs two points. One unreadable value discards them all, while an odd number at the
  // end is dropped: five values make two points.
  if (values.length < 4 || values.some(value => value === undefined)) return undefined;
  return Array.from({ length: Math.floor(values.length / 2) }, (_, at) => [
    values[at * 2]!,
    values[at * 2 + 1]!,
  ]);
}

/** The box around a polyline's points. */
export function vmlPolyline(shape: XmlNode, length: VmlLengthReader): VmlLineBox | undefined {
  const points = polylinePoints(shape, length);
  if (points === undefined) return undefined;
  const [xs, ys] = [points.map(point => point[0]), points.map(point => point[1])];
  const [x, y] = [Math.min(...xs), Math.min(...ys)];
  // No flips are needed, since the order of the points already holds the direction.
  return { x, y, width: Math.max(...xs) - x, height: Math.max(...ys) - y, flipH: false, flipV: false };
}

function polylineGeometry(shape: XmlNode): Maybe {
  const read = (text: string) => {
    const value = Number.parseFloat(text);
    // Hundredfold values keep two decimals through the later rounding: 1.25 becomes 125. The path
    // states its own size, so the scale cancels out.
    return Number.isFinite(value) ? value * 100 : undefined;
  };
  const points = polylinePoints(shape, read);
  const box = vmlPolyline(shape, read);
  if (!points || !box) return undefined;
  const whole = (value: number) => String(Math.round(value));
  const commands = points.map(([x, y], at) =>
    element(at === 0 ? 'moveTo' : 'lnTo', {}, [element('pt', { x: whole(x - box.x), y: whole(y - box.y) })]),
  );
  // A level or upright polyline has no extent in one direction; 1 keeps the path's size above 0.
  const size = { w: whole(box.width || 1), h: whole(box.height || 1) };
  return element('custGeom', {}, [element('pathLst', {}, [element('path', size, commands)])]);
}
