// The paths of older shapes as moves, lines and curves in the shape's own coordinates.
import { type Arc, arcCurves, type Point } from './arcs.ts';
import type { VmlFormulaValues } from './formulas.ts';

/**
 * Reads a path's text into sub-paths of absolute commands. parseVmlPath splits it into command
 * letters with their lists, pathValues turns each list into numbers, and PathBuilder runs them in
 * order, keeping the current point on which relative commands and arcs depend. Arcs and quadrants
 * end up as cubic curves. One unknown command or value discards the whole path, so callers never
 * get half an outline.
 */
export interface VmlPathCommand {
  readonly kind: 'moveTo' | 'lnTo' | 'quadBezTo' | 'cubicBezTo' | 'close';
  readonly points: readonly Point[];
}

export interface VmlPathSegment {
  readonly fill: boolean;
  readonly stroke: boolean;
  readonly commands: readonly VmlPathCommand[];
}

const VALUE = /@\d+|#\d+|[-+]?(?:\d+\.?\d*|\.\d+)(?:e[-+]?\d+)?/gi;

/** The numbers behind one command, formulas and adjustments put in; nothing when one can't be told. */
export function pathValues(text: string, values?: VmlFormulaValues): number[] | undefined {
  const numbers: number[] = [];
  for (const slot of text.split(',')) {
    const tokens = slot.match(VALUE) ?? [];
    // Anything left between the values makes the list unreadable.
    if (slot.replace(VALUE, '').trim() !== '') return undefined;
    // An empty slot is 0, so ",5" means 0 and 5, and an empty list still yields one 0.
    if (tokens.length === 0) numbers.push(0);
    for (const token of tokens) {
      const value = valueOfToken(token, values);
      if (value === undefined || !Number.isFinite(value)) return undefined;
      numbers.push(value);
    }
  }
  return numbers;
}

function valueOfToken(token: string, values: VmlFormulaValues | undefined): number | undefined {
  // Without formula values a reference stays unknown and fails the list.
  if (token.startsWith('@')) return values?.formula(Number(token.slice(1)));
  if (token.startsWith('#')) return values?.adjust(Number(token.slice(1)));
  return Number(token);
}

/** How many numbers each command takes at a time; a longer list repeats it. */
const LENGTHS: Readonly<Record<string, number>> = {
  m: 2,
  t: 2,
  l: 2,
  r: 2,
  c: 6,
  v: 6,
  qx: 2,
  qy: 2,
  qb: 4,
  ae: 6,
  al: 6,
  at: 8,
  ar: 8,
  wa: 8,
  wr: 8,
  x: 0,
  e: 0,
  nf: 0,
  ns: 0,
  // These only say how curves are edited.
  ha: 0,
  hb: 0,
  hc: 0,
  hd: 0,
  he: 0,
  hf: 0,
  hg: 0,
  hh: 0,
  hi: 0,
};

/**
 * Repetitions count as well, which bounds the work for very long lists.
 */
const MAX_COMMANDS = 100000;

class PathBuilder {
  readonly segments: VmlPathSegment[] = [];
  #commands: VmlPathCommand[] = [];
  #fill = true;
  #stroke = true;
  /**
   * The last point reached, from which relative commands count. It outlives end(), as does the
   * start of the sub-path.
   */
  #at: Point = [0, 0];
  #start: Point = [0, 0];

  end(): void {
    if (this.#commands.length > 0) {
      this.segments.push({ fill: this.#fill, stroke: this.#stroke, commands: this.#commands });
    }
    // A new array is needed, since the finished segment keeps the old one.
    this.#commands = [];
    this.#fill = true;
    this.#stroke = true;
  }

  run(name: string, values: readonly number[], repeat: number): void {
    const [x = 0, y = 0] = values;
    const [cx, cy] = this.#at;
    switch (name) {
      case 'm':
      case 't':
        this.#move(name === 'm' ? [x, y] : [cx + x, cy + y], repeat);
        return;
      case 'l':
        this.#line([x, y]);
        return;
      case 'r':
        this.#line([cx + x, cy + y]);
        return;
      case 'c':
        this.#curve(pairs(values));
        return;
      case 'v':
        // All three points are relative to the point before the curve, not to one another.
        this.#curve(pairs(values).map(([dx, dy]) => [cx + dx, cy + dy]));
        return;
      case 'qb':
        this.#add('quadBezTo', pairs(values));
        return;
      case 'qx':
      case 'qy':
        // Repeated quadrants alternate their axis: the second pair of a qx leaves vertically, the
        // third horizontally again.
        this.#quadrant([x, y], (name === 'qx') === (repeat % 2 === 0));
        return;
      case 'x':
        this.#commands.push({ kind: 'close', points: [] });
        // Closing returns to the start, so a relative command behind it counts from there.
        this.#at = this.#start;
        return;
      case 'ha':
      case 'hb':
      case 'hc':
      case 'hd':
      case 'he':
      case 'hf':
      case 'hg':
      case 'hh':
      case 'hi':
        return;
      case 'nf':
        // The flag is read only in end(), so it holds for the whole sub-path wherever it stands in
        // it.
        this.#fill = false;
        return;
      case 'ns':
        this.#stroke = false;
        return;
      case 'e':
        this.end();
        return;
      case 'ae':
      case 'al':
        this.#angledArc(values, name === 'al');
        return;
      default:
        this.#boxedArc(values, name);
        return;
    }
  }

  #add(kind: VmlPathCommand['kind'], points: readonly Point[]): void {
    this.#commands.push({ kind, points });
    this.#at = points.at(-1) ?? this.#at;
  }

  /** Further points of a move are joined to it by lines. */
  #move(to: Point, repeat: number): void {
    // Only the first pair sets the start to which a close returns: "m0,0,10,0" moves to 0,0 and
    // draws a line to 10,0.
    if (repeat > 0) this.#line(to);
    else {
      this.#add('moveTo', [to]);
      this.#start = to;
    }
  }

  #line(to: Point): void {
    this.#add('lnTo', [to]);
  }

  #curve(points: readonly Point[]): void {
    this.#add('cubicBezTo', points);
  }

  /** A quarter of an ellipse that leaves along one axis and arrives along the other. */
  #quadrant([x, y]: Point, horizontalFirst: boolean): void {
    const [cx, cy] = this.#at;
    // The same factor that arcCurves computes for a quarter turn, 4/3 * tan(π/8). From 0,0 to
    // 100,50, horizontal first, the control points are about 55,0 and 100,22.
    const reach = 0.5522847498;
    this.#curve(
      horizontalFirst
        ? [
            [cx + (x - cx) * reach, cy],
            [x, y - (y - cy) * reach],
            [x, y],
          ]
        : [
            [cx, cy + (y - cy) * reach],
            [x - (x - cx) * reach, y],
            [x, y],
          ],
    );
  }

  #arc(arc: Arc, moves: boolean): void {
    // With no command yet there is nothing to join the arc to, so it starts with a move.
    if (moves || this.#commands.length === 0) this.#move(arc.start, 0);
    else this.#line(arc.start);
    for (const curve of arc.curves) this.#curve(curve);
  }

  /** Center, radii, start and sweep in 65536ths of a degree, counter-clockwise. */
  #angledArc(values: readonly number[], moves: boolean): void {
    const [x = 0, y = 0, rx = 0, ry = 0, start = 0, sweep = 0] = values;
    // The sign turns because arcCurves runs clockwise: 5898240, or 90 degrees, becomes -π/2, the
    // top of the ellipse.
    const angle = (value: number) => (-value / 65536) * (Math.PI / 180);
    this.#arc(arcCurves([x, y], [rx, ry], angle(start), angle(sweep)), moves);
  }

  /** The box of the ellipse, and the points towards which the arc starts and ends. */
  #boxedArc(values: readonly number[], name: string): void {
    const [left = 0, top = 0, right = 0, bottom = 0, x0 = 0, y0 = 0, x1 = 0, y1 = 0] = values;
    const center: Point = [(left + right) / 2, (top + bottom) / 2];
    // A flat box would give a radius of 0, by which the angles below are divided.
    const radii: Point = [Math.abs(right - left) / 2 || 1, Math.abs(bottom - top) / 2 || 1];
    // Dividing by the radii turns the ellipse into a circle, which gives the angle along the
    // ellipse that arcCurves expects.
    const towards = (x: number, y: number) =>
      Math.atan2((y - center[1]) / radii[1], (x - center[0]) / radii[0]);
    const start = towards(x0, y0);
    const clockwise = name === 'wa' || name === 'wr';
    const turn = 2 * Math.PI;
    // The remainder keeps its sign in JavaScript, so a turn is added to land between 0 and a full
    // turn. From 90 to 0 degrees this is 270 clockwise, or -90 the other way. Equal angles draw
    // the whole ellipse in both directions.
    const ahead = (((towards(x1, y1) - start) % turn) + turn) % turn;
    const sweep = clockwise ? ahead || turn : ahead - turn;
    this.#arc(arcCurves(center, radii, start, sweep), name === 'ar' || name === 'wr');
  }
}

function pairs(values: readonly number[]): Point[] {
  return Array.from({ length: Math.floor(values.length / 2) }, (_, at) => [
    values[at * 2]!,
    values[at * 2 + 1]!,
  ]);
}

/** The sub-paths of a path; nothing when it holds something unknown. */
export function parseVmlPath(text: string, values: VmlFormulaValues): VmlPathSegment[] | undefined {
  const builder = new PathBuilder();
  let commands = 0;
  const pattern = /(h[a-i]|nf|ns|ae|al|at|ar|wa|wr|qx|qy|qb|[mtlrcvxe])([^a-z]*)/gy;
  const source = text.trim().toLowerCase();
  for (let at = 0; at < source.length; at = pattern.lastIndex) {
    // The sticky pattern must match exactly here, so stray text before a command fails instead of
    // being skipped.
    pattern.lastIndex = at;
    const found = pattern.exec(source);
    if (!found) return undefined;
    const [, name = '', list = ''] = found;
    const length = LENGTHS[name]!;
    // Numbers behind commands that take none are ignored unread.
    const numbers = length === 0 ? [] : pathValues(list, values);
    if (numbers === undefined) return undefined;
    // Missing numbers at the end count as 0.
    while (length > 0 && numbers.length % length !== 0) numbers.push(0);
    // "l1,2,3" was filled up to four numbers and makes two lines, to 1,2 and to 3,0.
    const repeats = length === 0 ? 1 : numbers.length / length;
    // Checked before the commands run, so a list that is too long adds nothing.
    if ((commands += repeats) > MAX_COMMANDS) return undefined;
    for (let repeat = 0; repeat < repeats; repeat++) {
      builder.run(name, numbers.slice(repeat * length, (repeat + 1) * length), repeat);
    }
  }
  // Keeps a last sub-path that no "e" has ended; after an "e" it adds nothing.
  builder.end();
  return builder.segments;
}
