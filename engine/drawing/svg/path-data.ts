// Path data of SVG with all its commands, and the outlines of its basic shapes.
import type { FreeformPath, FreeformSegment, Point } from '#drawing/outlines/outline.ts';
import { between } from '#drawing/outlines/outline.ts';
import { length, numbers } from './values.ts';

/**
 * How many numbers one use of each command takes. A longer list repeats the command.
 */
const counts: Readonly<Record<string, number>> = {
  M: 2,
  L: 2,
  H: 1,
  V: 1,
  C: 6,
  S: 4,
  Q: 4,
  T: 2,
  A: 7,
  Z: 0,
};

/** Letters with their numbers; the flags of arcs may stand without a gap. */
function* commandsIn(data: string): Generator<readonly [letter: string, values: readonly number[]]> {
  // The letter e is no command, so exponents such as 1e-5 stay within the text of their numbers.
  for (const [, letter = '', text = ''] of data.matchAll(/([MLHVCSQTAZ])([^MLHVCSQTAZ]*)/gi)) {
    const count = counts[letter.toUpperCase()]!;
    const values = letter.toUpperCase() === 'A' ? arcNumbers(text) : numbers(text);
    if (count === 0) yield [letter, []];
    // A group that is cut short is dropped: L with 1 2 3 4 5 yields two points' worth of steps but
    // only for 1 2 and 3 4, and the 5 is lost.
    for (let at = 0; count > 0 && at + count <= values.length; at += count) {
      // Further pairs behind a move are lines.
      const next = at > 0 && /m/i.test(letter) ? (letter === 'm' ? 'l' : 'L') : letter;
      yield [next, values.slice(at, at + count)];
    }
  }
}

const number = '[-+]?(?:\\d+\\.?\\d*|\\.\\d+)(?:e[-+]?\\d+)?';
/**
 * Each flag is a single digit, so that "5 5 0 0110 10" reads as 5, 5, 0, 0, 1, 10, 10. A general
 * reader of numbers would take 0110 as one.
 */
const arc = new RegExp(
  `(${number})[\\s,]*(${number})[\\s,]*(${number})[\\s,]*([01])[\\s,]*([01])[\\s,]*(${number})[\\s,]*(${number})`,
  'gi',
);
const arcNumbers = (text: string) => [...text.matchAll(arc)].flatMap(found => found.slice(1).map(Number));

/**
 * Walks the commands with the current point `now` and turns each into lines and cubic curves in
 * absolute coordinates. Subpaths that only move and draw nothing are left out at the end.
 */
export function parsePathData(data: string): readonly FreeformPath[] {
  const paths: { start: Point; closed: boolean; segments: FreeformSegment[] }[] = [];
  let now: Point = { x: 0, y: 0 };
  /** The control point that S and T mirror. */
  let bend: { readonly point: Point; readonly of: 'C' | 'Q' } | undefined;
  // After Z the last path is closed, so a command other than a move begins a new one at `now`,
  // which Z has set back to the start.
  const open = () => {
    let path = paths.at(-1);
    if (!path || path.closed) paths.push((path = { start: now, closed: false, segments: [] }));
    return path;
  };
  // Only a curve of the same family just before is mirrored; otherwise the control point is the
  // current point. With `now` at 10, 0 and a bend at 8, 4 the result is 12, -4.
  const mirrored = (of: 'C' | 'Q') =>
    bend?.of === of ? { x: 2 * now.x - bend.point.x, y: 2 * now.y - bend.point.y } : now;
  for (const [letter, values] of commandsIn(data)) {
    const name = letter.toUpperCase();
    // Lowercase letters count from the current point as it was before the command, for all points
    // of a curve alike.
    const from = letter === name ? { x: 0, y: 0 } : now;
    const point = (at: number): Point => ({ x: from.x + values[at]!, y: from.y + values[at + 1]! });
    // Stays undefined for anything but C, S, Q and T, so a line, arc, move or close in between
    // ends the mirroring.
    let next: typeof bend;
    if (name === 'Z') {
      const path = open();
      path.closed = true;
      now = path.start;
    } else if (name === 'M') {
      now = point(0);
      paths.push({ start: now, closed: false, segments: [] });
    } else {
      const path = open();
      if (name === 'A') {
        const to = point(5);
        path.segments.push(...arcSegments(now, values, to));
        now = to;
      } else if (name === 'C' || name === 'S') {
        const isWhole = name === 'C';
        const [c1, c2, to] = [
          isWhole ? point(0) : mirrored('C'),
          point(isWhole ? 2 : 0),
          point(isWhole ? 4 : 2),
        ];
        path.segments.push({ kind: 'cubic', c1, c2, to });
        next = { point: c2, of: 'C' };
        now = to;
      } else if (name === 'Q' || name === 'T') {
        const [control, to] = [name === 'Q' ? point(0) : mirrored('Q'), point(name === 'Q' ? 2 : 0)];
        // A quadratic curve is exactly a cubic one whose controls lie two thirds of the way from
        // each end to its control. Along one axis, 0, 3 and 6 give controls at 2 and 4.
        path.segments.push({
          kind: 'cubic',
          c1: between(now, control, 2 / 3),
          c2: between(to, control, 2 / 3),
          to,
        });
        next = { point: control, of: 'Q' };
        now = to;
      } else {
        const to =
          name === 'H'
            ? { x: from.x + values[0]!, y: now.y }
            : name === 'V'
              ? { x: now.x, y: from.y + values[0]! }
              : point(0);
        path.segments.push({ kind: 'line', to });
        now = to;
      }
    }
    bend = next;
  }
  return paths.filter(({ segments }) => segments.length > 0);
}

/** An arc between two points as curves of a quarter turn at most. */
function arcSegments(from: Point, values: readonly number[], to: Point): readonly FreeformSegment[] {
  const [width = 0, height = 0, degrees = 0, isLarge, isForward] = values;
  // Equal ends fix no ellipse, so nothing is drawn; returning here also avoids a division by zero
  // below.
  if (from.x === to.x && from.y === to.y) return [];
  if (width === 0 || height === 0) return [{ kind: 'line', to }];
  const angle = (degrees * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const [dx, dy] = [(from.x - to.x) / 2, (from.y - to.y) / 2];
  // Half the chord, turned into the axes of the ellipse. In this frame the chord's middle is the
  // origin, so the two ends are x, y and -x, -y.
  const [x, y] = [cos * dx + sin * dy, cos * dy - sin * dx];
  // Above 1 the radii are too small to span the ends, and both grow by this factor: ends 20 apart
  // with radii of 5 give 2, hence radii of 10.
  const reach = Math.hypot(x / width, y / height);
  const [rx, ry] = [width, height].map(radius => Math.abs(radius) * Math.max(1, reach)) as [number, number];
  // Rounding can bring this just below zero when the radii barely reach, and the root would then
  // be NaN. With radii of 10 and half a chord of 6 it is about 1.78, which puts the center 8 from
  // the chord.
  const rest = Math.max(0, 1 / ((x / rx) ** 2 + (y / ry) ** 2) - 1);
  // Two ellipses fit through both ends; the flags choose between their centers.
  const side = (isLarge === isForward ? -1 : 1) * Math.sqrt(rest);
  const [cx, cy] = [(side * rx * y) / ry, (-side * ry * x) / rx];
  const start = Math.atan2((y - cy) / ry, (x - cx) / rx);
  const end = Math.atan2((-y - cy) / ry, (-x - cx) / rx);
  const full = 2 * Math.PI;
  // Brought into one full turn in the wanted direction. Forward from 170 to -170 degrees the
  // difference is -340, which becomes 20.
  const sweep = isForward
    ? (((end - start) % full) + full) % full
    : -((((start - end) % full) + full) % full);
  // The small allowance keeps a quarter turn that rounding made slightly too large from being
  // split in two.
  const count = Math.max(1, Math.ceil(Math.abs(sweep) / (Math.PI / 2) - 1e-9));
  const step = sweep / count;
  // Length of the control handles relative to the radius, about 0.552 for a quarter turn. It takes
  // the sign of the sweep, so backward arcs need no case of their own.
  const handle = (4 / 3) * Math.tan(step / 4);
  const middle = {
    x: (from.x + to.x) / 2 + cos * cx - sin * cy,
    y: (from.y + to.y) / 2 + sin * cx + cos * cy,
  };
  // The point at angle `turn`, moved by `along` times the tangent there, then rotated and shifted
  // back to the path's coordinates.
  const at = (turn: number, along: number): Point => {
    const [across, down] = [
      rx * (Math.cos(turn) - along * Math.sin(turn)),
      ry * (Math.sin(turn) + along * Math.cos(turn)),
    ];
    return { x: middle.x + cos * across - sin * down, y: middle.y + sin * across + cos * down };
  };
  // The last curve ends at `to` itself rather than at a computed point, so rounding leaves no gap
  // before the next segment.
  return Array.from({ length: count }, (_, index): FreeformSegment => {
    const [one, two] = [start + index * step, start + (index + 1) * step];
    return {
      kind: 'cubic',
      c1: at(one, handle),
      c2: at(two, -handle),
      to: index === count - 1 ? to : at(two, 0),
    };
  });
}

/** Four quarters; nothing for one without a size. */
function ellipsePath(cx: number, cy: number, rx: number, ry: number): readonly FreeformPath[] {
  // Two half turns, because an arc that ends where it starts would draw nothing.
  return rx > 0 && ry > 0
    ? parsePathData(
        `M${cx + rx} ${cy}A${rx} ${ry} 0 0 1 ${cx - rx} ${cy}A${rx} ${ry} 0 0 1 ${cx + rx} ${cy}Z`,
      )
    : [];
}

function polyPath(points: string, closed: boolean): readonly FreeformPath[] {
  const values = numbers(points);
  // A last x without its y is ignored.
  const pairs = Array.from(
    { length: Math.floor(values.length / 2) },
    (_, at): Point => ({
      x: values[at * 2]!,
      y: values[at * 2 + 1]!,
    }),
  );
  const [start, ...others] = pairs;
  return start && others.length > 0
    ? [{ start, closed, segments: others.map(to => ({ kind: 'line', to })) }]
    : [];
}

function rectPath(x: number, y: number, width: number, height: number, rx: number, ry: number) {
  if (width <= 0 || height <= 0) return [];
  const [right, bottom] = [x + width, y + height];
  if (rx <= 0 || ry <= 0) return polyPath(`${x} ${y} ${right} ${y} ${right} ${bottom} ${x} ${bottom}`, true);
  // Radii stop at half the side, so opposite corners can't overlap: a width of 10 with rx 8 uses
  // 5, and the straight part shrinks to nothing.
  const [a, b] = [Math.min(rx, width / 2), Math.min(ry, height / 2)];
  const turn = (toX: number, toY: number) => `A${a} ${b} 0 0 1 ${toX} ${toY}`;
  return parsePathData(
    `M${x + a} ${y}H${right - a}${turn(right, y + b)}V${bottom - b}${turn(right - a, bottom)}H${x + a}${turn(x, bottom - b)}V${y + b}${turn(x + a, y)}Z`,
  );
}

/** The outline of a basic shape by its element's name; none for other elements. */
export function shapePaths(
  name: string,
  attributes: Readonly<Record<string, string>>,
): readonly FreeformPath[] {
  const at = (attribute: string) => length(attributes[attribute]);
  switch (name) {
    case 'path':
      return parsePathData(attributes.d ?? '');
    case 'rect': {
      const [rx, ry] = [at('rx') || at('ry'), at('ry') || at('rx')];
      return rectPath(at('x'), at('y'), at('width'), at('height'), rx, ry);
    }
    case 'circle':
      return ellipsePath(at('cx'), at('cy'), at('r'), at('r'));
    case 'ellipse':
      return ellipsePath(at('cx'), at('cy'), at('rx'), at('ry'));
    case 'line':
      return polyPath(`${at('x1')} ${at('y1')} ${at('x2')} ${at('y2')}`, false);
    case 'polyline':
    case 'polygon':
      return polyPath(attributes.points ?? '', name === 'polygon');
    default:
      return [];
  }
}
