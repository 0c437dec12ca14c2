// The outlines of freeforms: points and segments, written as the paths of older shapes, which one reader knows.

import { i16, i32, u16 } from '#legacy/shared/bytes.ts';
import type { Point } from '#shapes/older/paths/arcs.ts';
import { parseVmlPath, type VmlPathSegment } from '#shapes/older/paths/path-parser.ts';
import { guidesOf } from './guides.ts';
import { listElements, signedValue } from './properties.ts';
import type { ArtProperties, ArtShape } from './shape.ts';

const VERTICES = 0x145;
const SEGMENTS = 0x146;
const LINES_CLOSED = 1;
const CURVES = 2;
const CURVES_CLOSED = 3;
const usualSize = 21600;
const ARC = 19;
const arcPoints = 9;

/** Commands by the number of an escape, and whether they take their points one by one. */
const escapes = ['', 'ae', 'al', 'at', 'ar', 'wa', 'wr', 'qx', 'qy', 'qb', 'nf', 'ns'];

export const isFreeform = (properties: ArtProperties): boolean =>
  (properties.get(VERTICES)?.data?.length ?? 0) > 6;

/** The paths in a box of 1 by 1, as formats of drawn objects have them; nothing when none can be read. */
export function freeformPaths({ type, properties }: ArtShape): readonly string[] | undefined {
  const points = listElements(properties.get(VERTICES)).map(point);
  const segments = listElements(properties.get(SEGMENTS)).map(each => u16(each, 0));
  const kind = properties.get(0x144)?.value ?? LINES_CLOSED;
  const isArc = type === ARC && points.length === arcPoints;
  const text =
    segments.length > 0 ? pathText(points, segments) : isArc ? arcText(points) : joined(points, kind);
  const left = signedValue(properties, 0x140) ?? 0;
  const top = signedValue(properties, 0x141) ?? 0;
  const adjust = (index: number) => signedValue(properties, 0x147 + index) ?? 0;
  const read = parseVmlPath(text, { formula: guidesOf(properties), adjust });
  const drawn = read?.flatMap(({ commands }) => commands.flatMap(each => each.points)) ?? [];
  // Where the room has no size, the points themselves tell it.
  const size = (side: number, start: number, axis: 0 | 1) =>
    (signedValue(properties, side) ?? usualSize) - start ||
    drawn.reduce((most, each) => Math.max(most, each[axis] - start), 0) ||
    1;
  const [width, height] = [size(0x142, left, 0), size(0x143, top, 1)];
  const inBox = ([x, y]: Point) => `${round((x - left) / width)} ${round((y - top) / height)}`;
  const paths = read?.map(segment => written(segment, inBox)).filter(path => path !== '');
  return paths?.length ? paths : undefined;
}

const round = (value: number) => Number(value.toFixed(6));
const point = (data: Uint8Array): string =>
  data.length >= 8 ? [0, 4].map(at => coordinate(i32(data, at))).join() : `${i16(data, 0)},${i16(data, 2)}`;
/** A number, or the place of the formula that gives it. */
const coordinate = (value: number): string => (value >>> 16 === 0x8000 ? `@${value & 0xffff}` : `${value}`);

/** Arcs have no segments: four points tell their line, four the filled piece, whose tip is the last one. */
const arcText = (points: readonly string[]): string =>
  `wr${points.slice(0, 4).join()}nfewr${points.slice(4, 8).join()}l${points[8]}nsxe`;

/** Without segments the points are joined one after another. */
function joined([first, ...others]: readonly string[], kind: number): string {
  if (first === undefined || others.length === 0) return '';
  const isCurved = (kind === CURVES || kind === CURVES_CLOSED) && others.length % 3 === 0;
  const end = kind === LINES_CLOSED || kind === CURVES_CLOSED ? 'xe' : 'e';
  return `m${first}${isCurved ? 'c' : 'l'}${others.join(',')}${end}`;
}

/** Each segment takes its points from the list; where they run out the path ends. */
function pathText(points: readonly string[], segments: readonly number[]): string {
  const text: string[] = [];
  let at = 0;
  const take = (command: string, count: number) => {
    const taken = points.slice(at, at + count);
    at += count;
    if (taken.length === count) text.push(command + taken.join(','));
    return taken.length === count;
  };
  for (const segment of segments) {
    const [kind, count] = [segment >> 13, segment & 0x1fff];
    let isWhole = true;
    if (kind === 0) isWhole = take('l', Math.max(1, count));
    else if (kind === 1) isWhole = take('c', Math.max(1, count) * 3);
    else if (kind === 2) isWhole = take('m', 1);
    else if (kind === 3) text.push('x');
    else if (kind === 4) text.push('e');
    else {
      const command = escapes[(segment >> 8) & 31];
      const own = segment & 255;
      if (command) isWhole = own === 0 ? text.push(command) > 0 : take(command, own);
      else at += own;
    }
    if (!isWhole) break;
  }
  return text.join('');
}

const letters = { moveTo: 'M', lnTo: 'L', quadBezTo: 'Q', cubicBezTo: 'C', close: 'Z' } as const;

function written({ fill, stroke, commands }: VmlPathSegment, inBox: (point: Point) => string): string {
  if (commands.length === 0) return '';
  const data = commands.map(({ kind, points }) => letters[kind] + points.map(inBox).join(' '));
  return `${fill ? '' : '[F:0]'}${stroke ? '' : '[S:0]'}${data.join('')}`;
}
