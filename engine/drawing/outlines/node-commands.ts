// What can be done with the points and lines of an outline, apart from pulling them.
import {
  changedNodes,
  isSmooth,
  type NodePath,
  type NodePlace,
  neighborOf,
  nodesAt,
  type OutlineNode,
  segmentsAt,
  smoothed,
} from './nodes.ts';
import { between, distance, type Point } from './outline.ts';

export type NodeKind = 'smooth' | 'straight' | 'corner';

/** The line goes straight through both kinds that are no corner; a smooth one bends it as far on both sides. */
export function nodeKind(node: OutlineNode): NodeKind {
  if (!isSmooth(node)) return 'corner';
  const [before, after] = [distance(node.at, node.before!), distance(node.at, node.after!)];
  return Math.abs(before - after) <= 0.02 * Math.max(before, after) ? 'smooth' : 'straight';
}

/** Nothing where the point is of that kind, or is the end of a line. */
export function withNodeKind(
  paths: readonly NodePath[],
  place: NodePlace,
  kind: NodeKind,
): readonly NodePath[] | undefined {
  const path = paths[place.path]!;
  const ends = [neighborOf(path, place.node, 'before'), neighborOf(path, place.node, 'after')];
  if (nodeKind(path.nodes[place.node]!) === kind || ends.includes(undefined)) return undefined;
  return changedNodes(paths, place, (node, each) => {
    if (kind === 'corner') return { at: node.at };
    const { at, before, after } = isSmooth(node) ? node : smoothed(paths[each.path]!, each.node);
    if (!before || !after) return node;
    const [back, on] = [distance(at, before), distance(at, after)];
    const length = (back + on) / 2;
    // As far on both sides, or as far as before: half as much again ahead, where both were alike.
    const [reachBack, reachOn] =
      kind === 'smooth' ? [length, length] : [back, Math.abs(back - on) < 0.02 * length ? on * 1.5 : on];
    const away = (to: Point, reach: number, now: number) => between(at, to, now > 0 ? reach / now : 1);
    return { at, before: away(before, reachBack, back), after: away(after, reachOn, on) };
  });
}

/** Far enough apart to take hold of each end. */
const gap = 8;

/** All closed paths through a point are open there, and begin with it; nothing where there are none. */
export function openedAt(paths: readonly NodePath[], place: NodePlace): readonly NodePath[] | undefined {
  if (!paths[place.path]!.closed) return undefined;
  const places = nodesAt(paths, place);
  return paths.map((each, path) => {
    const here = places.find(other => other.path === path);
    if (!here || !each.closed) return each;
    const [first, ...others] = from(each, here.node) as [OutlineNode, ...OutlineNode[]];
    const { before, ...start } = first;
    const end = { at: { x: first.at.x + gap, y: first.at.y + gap }, ...(before && { before }) };
    return { ...each, closed: false, nodes: [start, ...others, end] };
  });
}

/** Ends that lie as near to each other as an opened path has them become one point. */
export function closedPath(paths: readonly NodePath[], index: number): readonly NodePath[] | undefined {
  const path = paths[index]!;
  const [first, last] = [path.nodes[0]!, path.nodes.at(-1)!];
  const meets = distance(first.at, last.at) <= gap * 1.5;
  if (path.closed || path.nodes.length < (meets ? 4 : 3)) return undefined;
  const start = { ...first, ...(last.before && { before: last.before }) };
  const nodes = meets ? [start, ...path.nodes.slice(1, -1)] : path.nodes;
  return paths.with(index, { ...path, closed: true, nodes });
}

/** Without the line behind a node, in all paths that have it; nothing where none would be left. */
export function withoutLine(paths: readonly NodePath[], line: NodePlace): readonly NodePath[] | undefined {
  const lines = segmentsAt(paths, line);
  const left = paths.flatMap((each, path): readonly NodePath[] => {
    const gone = lines.find(other => other.path === path);
    if (!gone) return [each];
    const { node } = gone;
    if (each.closed) return [ended({ ...each, closed: false, nodes: from(each, node + 1) })];
    const parts = [each.nodes.slice(0, node + 1), each.nodes.slice(node + 1)];
    return parts.filter(({ length }) => length > 1).map(nodes => ended({ ...each, nodes }));
  });
  return lines.length > 0 && left.length > 0 ? left : undefined;
}

/** The nodes of a closed path from one on. */
const from = ({ nodes }: NodePath, start: number): readonly OutlineNode[] => [
  ...nodes.slice(start % nodes.length),
  ...nodes.slice(0, start % nodes.length),
];

/** Nothing bends a line before the first point of an open path, or behind its last one. */
function ended(path: NodePath): NodePath {
  const { before: _, ...first } = path.nodes[0]!;
  const { after: __, ...last } = path.nodes.at(-1)!;
  return { ...path, nodes: [first, ...path.nodes.slice(1, -1), last] };
}

export function isCurved(paths: readonly NodePath[], { path, node }: NodePlace): boolean {
  const next = neighborOf(paths[path]!, node, 'after');
  return Boolean(paths[path]!.nodes[node]!.after ?? next?.before);
}

/** Makes the line behind a node straight, or one that can be bent; nothing where it is that already. */
export function withLineKind(
  paths: readonly NodePath[],
  line: NodePlace,
  kind: 'straight' | 'curved',
): readonly NodePath[] | undefined {
  const lines = segmentsAt(paths, line);
  if (lines.length === 0 || isCurved(paths, line) === (kind === 'curved')) return undefined;
  const bends = kind === 'curved';
  return paths.map((each, path) => {
    const here = lines.filter(other => other.path === path);
    if (here.length === 0) return each;
    const nodes = [...each.nodes];
    for (const { node } of here) {
      const next = (node + 1) % nodes.length;
      const [{ after: _, ...start }, { before: __, ...end }] = [nodes[node]!, nodes[next]!];
      nodes[node] = { ...start, ...(bends && { after: between(start.at, end.at, 1 / 3) }) };
      nodes[next] = { ...end, ...(bends && { before: between(end.at, start.at, 1 / 3) }) };
    }
    return { ...each, nodes };
  });
}
