// Outlines as a person edits them: points on the way, each with what bends the line before and behind it.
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

const changed = (
  paths: readonly NodePath[],
  { path, node }: NodePlace,
  change: (node: OutlineNode) => OutlineNode,
): readonly NodePath[] =>
  paths.map((each, at) =>
    at === path ? { ...each, nodes: each.nodes.with(node, change(each.nodes[node]!)) } : each,
  );

/** What bends the line goes along. */
export const movedNode = (paths: readonly NodePath[], place: NodePlace, to: Point): readonly NodePath[] =>
  changed(paths, place, ({ at, before, after }) => {
    const moved = ({ x, y }: Point) => ({ x: x + to.x - at.x, y: y + to.y - at.y });
    return { at: to, ...(before && { before: moved(before) }), ...(after && { after: moved(after) }) };
  });

/** Bends the line on one side of a node. On a smooth one the other side follows, unless the node shall break there. */
export const bentNode = (
  paths: readonly NodePath[],
  place: NodePlace,
  side: 'before' | 'after',
  to: Point,
  breaks = false,
): readonly NodePath[] =>
  changed(paths, place, node => {
    const bent = { ...node, [side]: to };
    const other = side === 'before' ? 'after' : 'before';
    const opposite = node[other];
    const length = distance(node.at, to);
    if (breaks || !opposite || length === 0 || !isSmooth(node)) return bent;
    const share = -distance(node.at, opposite) / length;
    return { ...bent, [other]: between(node.at, to, share) };
  });

/** Whether the line goes through a node without a corner. */
export function isSmooth({ at, before, after }: OutlineNode): boolean {
  if (!before || !after) return false;
  const [ax, ay, bx, by] = [at.x - before.x, at.y - before.y, after.x - at.x, after.y - at.y];
  const lengths = Math.hypot(ax, ay) * Math.hypot(bx, by);
  return lengths > 0 && (ax * bx + ay * by) / lengths > 0.999;
}

/** Makes a corner of a bent node, and a bend of a corner. */
export const turnedNode = (paths: readonly NodePath[], place: NodePlace): readonly NodePath[] => {
  const { nodes, closed } = paths[place.path]!;
  return changed(paths, place, node => {
    if (node.before ?? node.after) return { at: node.at };
    return smoothed(nodes, closed, place.node);
  });
};

/** A node through which the line goes in the direction of its neighbors. */
function smoothed(nodes: readonly OutlineNode[], closed: boolean, index: number): OutlineNode {
  const { at } = nodes[index]!;
  const neighbor = (step: number) =>
    nodes[closed ? (index + step + nodes.length) % nodes.length : index + step];
  const [last, next] = [neighbor(-1), neighbor(1)];
  const [dx, dy] = [(next?.at.x ?? at.x) - (last?.at.x ?? at.x), (next?.at.y ?? at.y) - (last?.at.y ?? at.y)];
  const away = (share: number) => ({ x: at.x + dx * share, y: at.y + dy * share });
  return { at, ...(last && { before: away(-1 / 6) }), ...(next && { after: away(1 / 6) }) };
}

/** A smooth line through points. */
export function smoothPath(points: readonly Point[], closed: boolean): NodePath {
  const nodes = points.map(at => ({ at }));
  return { closed, nodes: nodes.map((_, index) => smoothed(nodes, closed, index)) };
}

/** Without a node; a path of two points goes as a whole, and nothing is left of the last one. */
export const withoutNode = (paths: readonly NodePath[], { path, node }: NodePlace): readonly NodePath[] =>
  paths.flatMap((each, at) => {
    if (at !== path) return [each];
    const nodes = each.nodes.toSpliced(node, 1);
    return nodes.length > (each.closed ? 2 : 1) ? [{ ...each, nodes }] : [];
  });

export interface Insertion {
  readonly paths: readonly NodePath[];
  readonly place: NodePlace;
}

const steps = 32;

/** With a new node where the outline is nearest to a point; the outline looks as before. */
export function withNodeNear(paths: readonly NodePath[], point: Point): Insertion | undefined {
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
  if (!best || best.t <= 0 || best.t >= 1) return undefined;
  const { path, after, t } = best;
  const { nodes } = paths[path]!;
  const nextIndex = (after + 1) % nodes.length;
  const [node, next] = [nodes[after]!, nodes[nextIndex]!];
  const curve = curveBetween(node, next);
  const isStraight = !(node.after ?? next.before);
  const [front, back] = [subCubic(curve, 0, t), subCubic(curve, t, 1)];
  const made: OutlineNode = isStraight
    ? { at: front.to }
    : { at: front.to, before: front.c2, after: back.c1 };
  const bent = isStraight
    ? nodes
    : nodes
        .with(after, { ...node, after: front.c1 })
        .map((each, at) => (at === nextIndex ? { ...each, before: back.c2 } : each));
  return {
    paths: paths.with(path, { ...paths[path]!, nodes: bent.toSpliced(after + 1, 0, made) }),
    place: { path, node: after + 1 },
  };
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
export function simplified(points: readonly Point[], slack: number): readonly Point[] {
  const [first, last] = [points[0], points.at(-1)];
  if (!first || !last || points.length < 3) return points;
  const away = points.map(point => distanceToEdge(point, first, last));
  const farthest = away.reduce((most, distance) => Math.max(most, distance), 0);
  if (farthest <= slack) return [first, last];
  const at = away.indexOf(farthest);
  return [...simplified(points.slice(0, at + 1), slack).slice(0, -1), ...simplified(points.slice(at), slack)];
}
