// Outlines as a person edits them: points on the way, each with what bends the line before and behind it. Forms such as a can
// have paths that lie on each other, some filled and one with the line: what stands at one place there is one point.
import { cubicAt, subCubic } from './cubic.ts';
import { distanceToEdge } from './inside.ts';
import {
  between,
  type Cubic,
  distance,
  type FreeformPath,
  type FreeformSegment,
  type Point,
} from './outline.ts';

export interface OutlineNode {
  readonly at: Point;
  /** Where the line comes from, and where it goes; it is straight without them. */
  readonly before?: Point;
  readonly after?: Point;
}

/** A path that begins at its first node; a closed one leads back there. */
export interface NodePath extends Pick<FreeformPath, 'closed' | 'fill' | 'unstroked'> {
  readonly nodes: readonly OutlineNode[];
}

/** One node of several paths. */
export interface NodePlace {
  readonly path: number;
  readonly node: number;
}

const isNear = (one: Point, other: Point) => distance(one, other) < 1e-6;

export function nodesOf({ start, segments, ...path }: FreeformPath): NodePath {
  const nodes: { at: Point; before?: Point; after?: Point }[] = [{ at: start }];
  for (const segment of segments) {
    const node = { at: segment.to };
    if (segment.kind === 'cubic') {
      if (!isNear(segment.c1, nodes.at(-1)!.at)) nodes.at(-1)!.after = segment.c1;
      if (!isNear(segment.c2, segment.to)) Object.assign(node, { before: segment.c2 });
    }
    nodes.push(node);
  }
  const last = nodes.at(-1)!;
  if (path.closed && nodes.length > 2 && isNear(last.at, start)) {
    nodes.pop();
    if (last.before) nodes[0]!.before = last.before;
  }
  return { ...path, nodes };
}

export function pathOf({ nodes, ...path }: NodePath): FreeformPath {
  const [first, ...others] = nodes as [OutlineNode, ...OutlineNode[]];
  const closing = path.closed && (first.before ?? nodes.at(-1)!.after) ? [first] : [];
  const segments = [...others, ...closing].map((node, at) => segmentTo(nodes[at]!, node));
  return { ...path, start: first.at, segments };
}

function segmentTo({ at: from, after }: OutlineNode, { at: to, before }: OutlineNode): FreeformSegment {
  return after || before ? { kind: 'cubic', c1: after ?? from, c2: before ?? to, to } : { kind: 'line', to };
}

/** Paths that lie on each other may have been rounded apart; lengths are about pixels. */
const isJoined = (one: Point, other: Point) => distance(one, other) < 0.05;

/** The node, and those of all paths that stand at its place. */
export const nodesAt = (paths: readonly NodePath[], { path, node }: NodePlace): readonly NodePlace[] => {
  const at = paths[path]?.nodes[node]?.at;
  if (!at) return [];
  return paths.flatMap(({ nodes }, each) =>
    nodes.flatMap((other, index) => (isJoined(other.at, at) ? [{ path: each, node: index }] : [])),
  );
};

/** Changes the nodes at one place in all paths. */
export function changedNodes(
  paths: readonly NodePath[],
  place: NodePlace,
  change: (node: OutlineNode, place: NodePlace) => OutlineNode,
): readonly NodePath[] {
  const places = nodesAt(paths, place);
  return paths.map((each, path) => {
    const here = new Set(places.filter(other => other.path === path).map(({ node }) => node));
    if (here.size === 0) return each;
    const nodes = each.nodes.map((node, index) =>
      here.has(index) ? change(node, { path, node: index }) : node,
    );
    return { ...each, nodes };
  });
}

export type Side = 'before' | 'after';

const otherSide = (side: Side): Side => (side === 'before' ? 'after' : 'before');

/** The next node on one side; none at the end of an open path. */
export function neighborOf({ nodes, closed }: NodePath, node: number, side: Side): OutlineNode | undefined {
  const next = node + (side === 'before' ? -1 : 1);
  return closed ? nodes[(next + nodes.length) % nodes.length] : nodes[next];
}

/** What bends the line on one side, or would: a third of the way along a straight one. */
export function handleOf(
  paths: readonly NodePath[],
  { path, node }: NodePlace,
  side: Side,
): Point | undefined {
  const here = paths[path]?.nodes[node];
  const next = here && neighborOf(paths[path]!, node, side);
  return next && (here[side] ?? between(here.at, next.at, 1 / 3));
}

/** What bends the line goes along. */
export const movedNode = (paths: readonly NodePath[], place: NodePlace, to: Point): readonly NodePath[] =>
  changedNodes(paths, place, ({ at, before, after }) => {
    const moved = ({ x, y }: Point) => ({ x: x + to.x - at.x, y: y + to.y - at.y });
    return { at: to, ...(before && { before: moved(before) }), ...(after && { after: moved(after) }) };
  });

/** Bends the line on one side of a node. On a smooth one the other side follows, unless the node shall break there. */
export function bentNode(
  paths: readonly NodePath[],
  place: NodePlace,
  side: Side,
  to: Point,
  breaks = false,
): readonly NodePath[] {
  const next = neighborOf(paths[place.path]!, place.node, side);
  return changedNodes(paths, place, (node, each) => {
    // Paths that lie on each other may run in opposite directions.
    const isIt = each.path === place.path && each.node === place.node;
    const own = isIt
      ? side
      : ([side, otherSide(side)] as const).find(way => {
          const neighbor = neighborOf(paths[each.path]!, each.node, way);
          return neighbor && next && isJoined(neighbor.at, next.at);
        });
    return own ? bent(node, own, to, breaks) : node;
  });
}

function bent(node: OutlineNode, side: Side, to: Point, breaks: boolean): OutlineNode {
  const next = { ...node, [side]: to };
  const opposite = node[otherSide(side)];
  const length = distance(node.at, to);
  if (breaks || !opposite || length === 0 || !isSmooth(node)) return next;
  const share = -distance(node.at, opposite) / length;
  return { ...next, [otherSide(side)]: between(node.at, to, share) };
}

/** Whether the line goes through a node without a corner. */
export function isSmooth({ at, before, after }: OutlineNode): boolean {
  if (!before || !after) return false;
  const [ax, ay, bx, by] = [at.x - before.x, at.y - before.y, after.x - at.x, after.y - at.y];
  const lengths = Math.hypot(ax, ay) * Math.hypot(bx, by);
  return lengths > 0 && (ax * bx + ay * by) / lengths > 0.999;
}

/** Makes a corner of a bent node, and a bend of a corner. */
export const turnedNode = (paths: readonly NodePath[], place: NodePlace): readonly NodePath[] => {
  const { before, after } = paths[place.path]!.nodes[place.node]!;
  return changedNodes(paths, place, ({ at }, { path, node }) => {
    if (before ?? after) return { at };
    return smoothed(paths[path]!, node);
  });
};

/** A node through which the line goes in the direction of its neighbors. */
export function smoothed(path: NodePath, index: number): OutlineNode {
  const { at } = path.nodes[index]!;
  const [last, next] = [neighborOf(path, index, 'before'), neighborOf(path, index, 'after')];
  const [dx, dy] = [(next?.at.x ?? at.x) - (last?.at.x ?? at.x), (next?.at.y ?? at.y) - (last?.at.y ?? at.y)];
  const away = (share: number) => ({ x: at.x + dx * share, y: at.y + dy * share });
  return { at, ...(last && { before: away(-1 / 6) }), ...(next && { after: away(1 / 6) }) };
}

/** A smooth line through points. */
export function smoothPath(points: readonly Point[], closed: boolean): NodePath {
  const nodes = points.map(at => ({ at }));
  return { closed, nodes: nodes.map((_, index) => smoothed({ closed, nodes }, index)) };
}

/** Without a node; a path of two points goes as a whole, and nothing is left of the last one. */
export function withoutNode(paths: readonly NodePath[], place: NodePlace): readonly NodePath[] {
  const places = nodesAt(paths, place);
  return paths.flatMap((each, at) => {
    const gone = new Set(places.filter(({ path }) => path === at).map(({ node }) => node));
    if (gone.size === 0) return [each];
    const nodes = each.nodes.filter((_, node) => !gone.has(node));
    return nodes.length > (each.closed ? 2 : 1) ? [{ ...each, nodes }] : [];
  });
}

export interface Insertion {
  readonly paths: readonly NodePath[];
  readonly place: NodePlace;
}

const steps = 32;

/** With a new node where the outline is nearest to a point; the outline looks as before. */
export function withNodeNear(paths: readonly NodePath[], point: Point): Insertion | undefined {
  const best = lineNear(paths, point);
  return best && best.t > 0 && best.t < 1 ? withNodeOn(paths, best, best.t) : undefined;
}

/** The line that is nearest to a point, told by the node where it begins, and how far along that is. */
export function lineNear(
  paths: readonly NodePath[],
  point: Point,
): (NodePlace & { readonly t: number }) | undefined {
  let best:
    | { readonly away: number; readonly path: number; readonly after: number; readonly t: number }
    | undefined;
  for (const [path, { nodes, closed }] of paths.entries())
    for (const [after, node] of nodes.entries()) {
      const next = nodes[after + 1] ?? (closed ? nodes[0]! : undefined);
      if (!next) continue;
      const curve = curveBetween(node, next);
      for (let step = 0; step < steps; step++) {
        const [from, to] = [cubicAt(curve, step / steps), cubicAt(curve, (step + 1) / steps)];
        const away = distanceToEdge(point, from, to);
        const length = distance(from, to) || 1;
        const along =
          ((point.x - from.x) * (to.x - from.x) + (point.y - from.y) * (to.y - from.y)) / length ** 2;
        const t = (step + Math.min(1, Math.max(0, along))) / steps;
        if (!best || away < best.away) best = { away, path, after, t };
      }
    }
  return best && { path: best.path, node: best.after, t: best.t };
}

interface PlacedLine extends NodePlace {
  readonly isReversed: boolean;
}

/** The line from a node to the next one, and those of all paths that lie on it; some may run the other way. */
export function segmentsAt(paths: readonly NodePath[], { path, node }: NodePlace): readonly PlacedLine[] {
  const segmentFrom = (each: number, from: number) => {
    const next = neighborOf(paths[each]!, from, 'after');
    return next && curveBetween(paths[each]!.nodes[from]!, next);
  };
  const line = segmentFrom(path, node);
  if (!line) return [];
  const isSame = (one: Cubic, { from, c1, c2, to }: Cubic) =>
    isJoined(one.from, from) && isJoined(one.c1, c1) && isJoined(one.c2, c2) && isJoined(one.to, to);
  const reversed = { ...line, from: line.to, c1: line.c2, c2: line.c1, to: line.from };
  return paths.flatMap(({ nodes }, each) =>
    nodes.flatMap((_, from): PlacedLine[] => {
      const other = segmentFrom(each, from);
      if (!other) return [];
      if (isSame(other, line)) return [{ path: each, node: from, isReversed: false }];
      return isSame(other, reversed) ? [{ path: each, node: from, isReversed: true }] : [];
    }),
  );
}

/** With a new node on the line behind one, `t` of the way along; the outline looks as before. */
export function withNodeOn(paths: readonly NodePath[], line: NodePlace, t: number): Insertion {
  const lines = segmentsAt(paths, line);
  const made = paths.map((each, path) =>
    lines
      .filter(other => other.path === path)
      .toSorted((one, other) => other.node - one.node)
      .reduce((now, { node, isReversed }) => divided(now, node, isReversed ? 1 - t : t), each),
  );
  const earlier = lines.filter(({ path, node }) => path === line.path && node < line.node).length;
  return { paths: made, place: { path: line.path, node: line.node + earlier + 1 } };
}

function divided(path: NodePath, after: number, t: number): NodePath {
  const { nodes } = path;
  const nextIndex = (after + 1) % nodes.length;
  const [node, next] = [nodes[after]!, nodes[nextIndex]!];
  const curve = curveBetween(node, next);
  const isStraight = !(node.after ?? next.before);
  const [front, back] = [subCubic(curve, 0, t), subCubic(curve, t, 1)];
  const made: OutlineNode = isStraight
    ? { at: front.to }
    : { at: front.to, before: front.c2, after: back.c1 };
  const bentNodes = isStraight
    ? nodes
    : nodes
        .with(after, { ...node, after: front.c1 })
        .map((each, at) => (at === nextIndex ? { ...each, before: back.c2 } : each));
  return { ...path, nodes: bentNodes.toSpliced(after + 1, 0, made) };
}

/** A straight line as a curve whose places are evenly spread. */
function curveBetween({ at: from, after }: OutlineNode, { at: to, before }: OutlineNode): Cubic {
  const isStraight = !(after ?? before);
  return {
    kind: 'cubic',
    from,
    c1: isStraight ? between(from, to, 1 / 3) : (after ?? from),
    c2: isStraight ? between(from, to, 2 / 3) : (before ?? to),
    to,
  };
}

/** The points of a drawn line that matter: all others lie nearer to it than `slack`. */
export function simplified<P extends Point>(points: readonly P[], slack: number): readonly P[] {
  const [first, last] = [points[0], points.at(-1)];
  if (!first || !last || points.length < 3) return points;
  const away = points.map(point => distanceToEdge(point, first, last));
  const farthest = away.reduce((most, distance) => Math.max(most, distance), 0);
  if (farthest <= slack) return [first, last];
  const at = away.indexOf(farthest);
  return [...simplified(points.slice(0, at + 1), slack).slice(0, -1), ...simplified(points.slice(at), slack)];
}
