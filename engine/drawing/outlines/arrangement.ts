// Two outlines as edges that meet in common points only. Curves count as many short edges, each of which knows its curve.
// Points that nearly coincide become one, and edges go through the points that they nearly touch: what snapping and rounding
// put a fraction of a unit apart lies on each other here.
import { pointAt } from './cubic.ts';
import { distanceToEdge } from './inside.ts';
import { distance, type Outline, type OutlineSegment, type Point } from './outline.ts';

/** A stretch of a segment, from one share of the way to another; backwards where the first is larger. */
export interface Stretch {
  readonly segment: OutlineSegment;
  readonly from: number;
  readonly to: number;
}

/** Each edge is there once, whichever outlines run along it. */
export interface Edge {
  readonly from: number;
  readonly to: number;
  /** What lies along it, on the way from `from` to `to`. */
  readonly stretches: readonly Stretch[];
  /** Whether the filled area of each outline ends here. */
  readonly bounds: readonly [boolean, boolean];
}

export interface Arrangement {
  readonly points: readonly Point[];
  readonly edges: readonly Edge[];
}

interface Piece {
  from: number;
  to: number;
  readonly outline: 0 | 1;
  readonly stretch: Stretch;
}

/** Edges settle within a few rounds. */
const mostRounds = 24;
const mostChords = 512;

export function arrange(outlines: readonly [Outline, Outline]): Arrangement {
  const near = nearnessOf(outlines);
  const points = new JoinedPoints(near);
  let pieces = outlines.flatMap(({ loops }, outline) =>
    loops.flat().flatMap(segment => chordsOf(segment, outline as 0 | 1, points, near)),
  );
  for (let round = 0; round < mostRounds; round++) {
    const cuts = cutsBetween(pieces, points, near);
    if (cuts.size === 0) break;
    pieces = pieces.flatMap(piece => divided(piece, cuts.get(piece), points.all));
  }
  return { points: points.all, edges: uniqueEdges(pieces) };
}

/** A few EMU on a slide; small drawings count in finer units. */
function nearnessOf(outlines: readonly Outline[]): number {
  const all = outlines.flatMap(({ loops }) => loops.flat().map(({ from }) => from));
  const span = (values: readonly number[]) =>
    values.reduce((most, value) => Math.max(most, value), -Infinity) -
    values.reduce((least, value) => Math.min(least, value), Infinity);
  const extent = Math.max(span(all.map(({ x }) => x)), span(all.map(({ y }) => y)));
  return Math.min(6, Math.max(0.75, extent * 1.5e-6));
}

/** Whole points; those nearer to each other than that are the same. */
class JoinedPoints {
  readonly all: Point[] = [];
  readonly #near: number;
  readonly #cells = new Map<string, number[]>();

  constructor(near: number) {
    this.#near = near;
  }

  at({ x, y }: Point): number {
    const point = { x: Math.round(x) || 0, y: Math.round(y) || 0 };
    const [column, row] = [Math.floor(point.x / this.#near), Math.floor(point.y / this.#near)];
    for (let right = -1; right <= 1; right++)
      for (let down = -1; down <= 1; down++)
        for (const known of this.#cells.get(`${column + right} ${row + down}`) ?? [])
          if (distance(this.all[known]!, point) < this.#near) return known;
    const made = this.all.push(point) - 1;
    const key = `${column} ${row}`;
    this.#cells.set(key, [...(this.#cells.get(key) ?? []), made]);
    return made;
  }
}

function chordsOf(segment: OutlineSegment, outline: 0 | 1, points: JoinedPoints, near: number): Piece[] {
  const count = segment.kind === 'line' ? 1 : chordCount(segment, near / 2);
  const pieces: Piece[] = [];
  let from = points.at(segment.from);
  for (let step = 1, last = 0; step <= count; step++) {
    const share = step / count;
    const to = points.at(step === count ? segment.to : pointAt(segment, share));
    if (to === from) continue;
    pieces.push({ from, to, outline, stretch: { segment, from: last, to: share } });
    [from, last] = [to, share];
  }
  return pieces;
}

/** So many that none lies farther from its curve than that. */
function chordCount({ from, c1, c2, to }: Extract<OutlineSegment, { kind: 'cubic' }>, away: number): number {
  const bend = (one: Point, middle: Point, other: Point) =>
    Math.hypot(one.x - 2 * middle.x + other.x, one.y - 2 * middle.y + other.y);
  const most = Math.max(bend(from, c1, c2), bend(c1, c2, to));
  return Math.min(mostChords, Math.max(1, Math.ceil(Math.sqrt((0.75 * most) / away))));
}

/** The points at which pieces have to be divided: where they cross, and where others end on them. */
function cutsBetween(pieces: readonly Piece[], joined: JoinedPoints, near: number): Map<Piece, Set<number>> {
  const cuts = new Map<Piece, Set<number>>();
  const cut = (piece: Piece, point: number) => {
    if (point === piece.from || point === piece.to) return;
    const known = cuts.get(piece);
    if (known) known.add(point);
    else cuts.set(piece, new Set([point]));
  };
  const boxed = pieces
    .map(piece => {
      const [a, b] = [joined.all[piece.from]!, joined.all[piece.to]!];
      const [left, right] = a.x < b.x ? [a.x, b.x] : [b.x, a.x];
      const [top, bottom] = a.y < b.y ? [a.y, b.y] : [b.y, a.y];
      return { piece, a, b, left, right, top, bottom };
    })
    .sort((one, other) => one.left - other.left);
  for (const [at, one] of boxed.entries())
    for (let next = at + 1; next < boxed.length; next++) {
      const other = boxed[next]!;
      if (other.left > one.right + near) break;
      if (other.top > one.bottom + near || other.bottom < one.top - near) continue;
      const [p, q] = [one.piece, other.piece];
      let touches = false;
      const meet = (on: typeof one, point: number) => {
        if (point === on.piece.from || point === on.piece.to) touches = true;
        else if (distanceToEdge(joined.all[point]!, on.a, on.b) < near) {
          cut(on.piece, point);
          touches = true;
        }
      };
      for (const point of [q.from, q.to]) meet(one, point);
      for (const point of [p.from, p.to]) meet(other, point);
      if (touches) continue;
      const crossing = crossingOf(one.a, one.b, other.a, other.b);
      if (!crossing) continue;
      const point = joined.at(crossing);
      cut(p, point);
      cut(q, point);
    }
  return cuts;
}

function crossingOf(a: Point, b: Point, c: Point, d: Point): Point | undefined {
  const [abx, aby, cdx, cdy] = [b.x - a.x, b.y - a.y, d.x - c.x, d.y - c.y];
  const across = abx * cdy - aby * cdx;
  if (across === 0) return undefined;
  const s = ((c.x - a.x) * cdy - (c.y - a.y) * cdx) / across;
  const u = ((c.x - a.x) * aby - (c.y - a.y) * abx) / across;
  return s > 0 && s < 1 && u > 0 && u < 1 ? { x: a.x + abx * s, y: a.y + aby * s } : undefined;
}

function divided(piece: Piece, cuts: ReadonlySet<number> | undefined, points: readonly Point[]): Piece[] {
  if (!cuts) return [piece];
  const { from, to, stretch } = piece;
  const [a, b] = [points[from]!, points[to]!];
  const [dx, dy] = [b.x - a.x, b.y - a.y];
  const along = (point: number) =>
    ((points[point]!.x - a.x) * dx + (points[point]!.y - a.y) * dy) / (dx * dx + dy * dy);
  const stops = [...cuts]
    .map(point => ({ point, share: Math.min(1, Math.max(0, along(point))) }))
    .sort((one, other) => one.share - other.share);
  let [start, last] = [from, 0];
  return [...stops, { point: to, share: 1 }].map(({ point, share }): Piece => {
    const shareOf = (part: number) => stretch.from + (stretch.to - stretch.from) * part;
    const made = {
      ...piece,
      from: start,
      to: point,
      stretch: { ...stretch, from: shareOf(last), to: shareOf(share) },
    };
    [start, last] = [point, share];
    return made;
  });
}

/** Edges of one outline that lie on each other an even number of times bound nothing. */
function uniqueEdges(pieces: readonly Piece[]): readonly Edge[] {
  const edges = new Map<
    string,
    { from: number; to: number; stretches: Stretch[]; bounds: [boolean, boolean] }
  >();
  for (const { from, to, outline, stretch } of pieces) {
    const [first, last] = from < to ? [from, to] : [to, from];
    const key = `${first} ${last}`;
    let edge = edges.get(key);
    if (!edge) edges.set(key, (edge = { from: first, to: last, stretches: [], bounds: [false, false] }));
    edge.stretches.push(from === first ? stretch : { ...stretch, from: stretch.to, to: stretch.from });
    edge.bounds[outline] = !edge.bounds[outline];
  }
  return [...edges.values()].filter(({ bounds }) => bounds[0] || bounds[1]);
}
